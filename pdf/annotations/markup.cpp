/*
 * Handles what remarks and their pop-up windows share: the record, the entries and the choice
 * between an old appearance and a new one. KeepsOldDrawing reads the appearance that came from the
 * file and compares it with the colours and features that the annotation tells of. What it read
 * stays in m_oldDrawing, where the kinds find it when they draw themselves.
 */
#include "pdf/annotations/markup.h"

#include "pdf/writer/entry_writer.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

void CPDFPopUpAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFBaseAnnot::WriteEntries(entries);
    if (IsOpen) entries.Boolean("/Open", true);
    entries.Reference("/Parent", Parent);
}

void CPDFMarkupAnnot::SetContents(CString contents)
{
    RemoveEntry("/RC"); // viewers would go on showing the formatted form of the old text
    CPDFBaseAnnot::SetContents(std::move(contents));
}

void CPDFMarkupAnnot::FillRecord(TAnnotRecordEx& record, const CPDFCore&) const
{
    record.IsMarkup = 1;
    record.Opacity = Opacity;
    record.CreationDate = TextOrNull(CreationDate);
    record.Intent = Intent.Name();
    // Without a pop-up the record keeps its values for Open and Popup.
    if (!Popup) return;
    record.Open = Popup->IsOpen;
    record.Popup = Popup->Handle;
}

void CPDFMarkupAnnot::ForEachChild(const Visitor& visit) const
{
    CPDFBaseAnnot::ForEachChild(visit);
    if (Popup) visit(*Popup);
}

// Such as a filled rectangle whose entries tell only of a border.
bool CPDFMarkupAnnot::HasUntoldArea() const
{
    return Type() != PDF_ANNOT_POLYLINE && BackColor().value_or(Color) == kNoAnnotColor &&
           ReadOldDrawing(*GetAppearanceTemplate(), Contents->UTF16()).Areas;
}

bool CPDFMarkupAnnot::ReadOldAppearance()
{
    const CPDFTemplate* const old = IsNew ? nullptr : FindOldAppearance();
    // Without an old appearance m_oldDrawing keeps what an earlier call read, so later redraws can
    // still mix as the file's one did.
    if (old) m_oldDrawing = ReadOldDrawing(*old, Contents->UTF16());
    return old != nullptr;
}

bool CPDFMarkupAnnot::KeepsOldDrawing(bool drawsText)
{
    if (!ReadOldAppearance()) return false;
    if (IsCloudy || m_oldDrawing.HasPictures || (m_oldDrawing.Text && !drawsText)) return true;
    if (HasLostColor()) return false;
    const bool hasArea = Type() != PDF_ANNOT_LINE && Type() != PDF_ANNOT_POLYLINE;
    const bool hasBorder = BorderColor().value_or(Color) != kNoAnnotColor;
    // Take a square with a border colour, no inner colour, and areas but no lines: the areas pass
    // for the border, and it's drawn anew. If the drawing had lines too, nothing would explain the
    // areas, and it would stay.
    const bool isFrame = hasBorder && !m_oldDrawing.Lines; // which may be drawn as an area
    return (m_oldDrawing.Lines && !hasBorder) ||
           (m_oldDrawing.Areas && hasArea && !isFrame && BackColor().value_or(Color) == kNoAnnotColor);
}

void CPDFMarkupAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFBaseAnnot::WriteEntries(entries);
    entries.Text("/CreationDate", CString(CreationDate));
    entries.Reference("/IRT", InReplyTo);
    entries.Name("/IT", Intent.Text());
    if (Opacity != 1) entries.Real("/CA", Opacity);
    entries.Reference("/Popup", Popup);
    entries.Text("/Subj", Subject);
    entries.Text("/T", Author);
}

} // namespace Corvane
