#include "pdf/forms/fields/sig_field.h"

#include "pdf/color/icc_color_space.h"
#include "pdf/content/drawing.h"
#include "pdf/document/output_intents.h"
#include "pdf/forms/appearance/field_painter.h"
#include "pdf/ground/pdf_standard.h"
#include "pdf/pages/templates.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr float kIconSide = 100;
constexpr size_t kLongestText = 127; // of each line

// What viewers show until they have checked the signature.
constexpr std::string_view kQuestionMark =
    "0.3 G\n0 J 0 j 4 M\n0.1 0 0 0.1 19.2 13.65 cm\n1.2 w\n242 208 m\n242 304 252 346 344 411 c\n"
    "383 438 406 469 406 510 c\n406 588 351 609 309 609 c\n219 609 206 541 201 494 c\n201 493 l\n60 493 l\n"
    "60 667 191 727 300 727 c\n360 727 556 709.97 556 514 c\n556 433 512 385 435 330 c\n392 299 374 280 374 208 c\n"
    "242 208 l\nh\n238 0 146 141 re\nB\nQ";

std::u16string TextOf(const CPDFNewSignature& signature)
{
    std::u16string text;
    const auto addLine = [&](std::u16string_view label, CString value) {
        if (!value.IsUTF16()) value.Truncate(kLongestText);
        if (!value.IsEmpty()) text.append(text.empty() ? u"" : u"\n").append(label).append(value.UTF16());
    };
    addLine(u"Digitally signed by: ", signature.Texts.Signer);
    addLine(u"Reason: ", signature.Texts.Reason);
    addLine(u"Location: ", signature.Texts.Location);
    addLine(u"", signature.Texts.ContactInfo);
    const TPDFDate& time = signature.Time;
    addLine(u"Date: ", CString(Format("%l.%l.%.4l %.2l:%l:%l", time.Day, time.Month, time.Year, time.Hour, time.Minute,
                                      time.Second)));
    return text;
}

// Viewers know the layers of a signature by their names.
CPDFTemplate& AsLayer(CPDFTemplate& drawing, const char* name)
{
    drawing.SetName(name);
    drawing.Matrix.reset(); // it's turned with the appearance as a whole
    return drawing;
}

CPDFTemplate& IconLayer(CPDFCore& core, const char* name, std::string_view content)
{
    CPDFTemplate& layer = core.In<CPDFTemplates>().Create({0, 0, kIconSide, kIconSide});
    layer.Content.Replace(BytesOf(content));
    return AsLayer(layer, name);
}

// In the colours of the output intent, as others aren't allowed in PDF/A.
std::string YellowFor(CPDFCore& core, ColorModel model)
{
    const auto& intents = core.In<CPDFOutputIntents>();
    const CICCProfStream* const profile = intents.Count() > 0 ? intents.Intent(0).Profile : nullptr;
    const uint32_t components = profile ? profile->Components : model == ColorModel::CMYK ? 4 : 3;
    return components == 4 ? "q\n0 0 0.6 0 k\n" : components == 1 ? "q\n0.9 g\n" : "q\n1 1 0.4 rg\n";
}

} // namespace

CPDFSigFieldCert* CPDFSigField::GetSignatureDict() const
{
    const CPDFSigField& holder = Holder();
    return holder.NewSignature ? &holder.NewSignature->Texts : holder.ImportedSignature.get();
}

void CPDFSigField::Sign(std::unique_ptr<CPDFNewSignature> signature)
{
    Holder().NewSignature = std::move(signature);
    ValueChanged();
}

void CPDFSigField::SetTextLayer(CPDFTemplate& layer)
{
    m_textLayer = &AsLayer(layer, "/n2");
}

void CPDFSigField::SetIconArea(const TFloatRect& area)
{
    const auto [width, height] = WidgetSize();
    Holder().m_hasIcon = area.Left >= 0 && area.Bottom >= 0 && area.Right <= width && area.Top <= height;
    Holder().m_iconArea = area;
}

TFloatRect CPDFSigField::IconArea() const
{
    if (Holder().m_iconArea) return *Holder().m_iconArea;
    const TSize size = WidgetSize();
    const auto width = static_cast<float>(size.Width), height = static_cast<float>(size.Height);
    const float side = std::min(width, height);
    return {(width - side) / 2, (height - side) / 2, (width + side) / 2, (height + side) / 2};
}

void CPDFSigField::MovePropertiesTo(CPDFBaseField& holder)
{
    CPDFBaseField::MovePropertiesTo(holder);
    auto& field = static_cast<CPDFSigField&>(holder);
    field.ImportedSignature = std::move(ImportedSignature);
    field.m_iconArea = m_iconArea;
    field.m_hasIcon = m_hasIcon;
}

void CPDFSigField::CreateAppearance(CPDFCore& core)
{
    if (!IsWidget() || (Flags & (PDF_ANNOT_FLAG_HIDDEN | PDF_ANNOT_FLAG_NO_VIEW))) return;
    if (Rect.Left == Rect.Right || Rect.Bottom == Rect.Top) {
        // Only PDF/A-1 asks for one that nobody can see.
        if (PDFAName(core.Settings.Document.PDFVersion).Part == 1) SetAppearance(core.In<CPDFTemplates>().Create({}));
        return;
    }
    CPDFTemplate& frame = DrawWidget(core, *this, [](CFieldPainter& painter) { painter.DrawFrame({}); });
    const CPDFNewSignature* const signature = Holder().NewSignature.get();
    if (!signature) return SetAppearance(frame);

    const auto drawText = [&](CFieldPainter& painter) { painter.DrawFittedText(TextOf(*signature)); };
    CPDFTemplate* text = TextLayer();
    if (!text) text = &AsLayer(DrawWidget(core, *this, drawText), "/n2");

    SetAppearance(DrawWidget(core, *this, [&](CFieldPainter& painter) {
        CPDFStack& stack = painter.Stack();
        stack.PlaceXObject({}, AsLayer(frame, "/n0"));
        stack.PlaceXObject({}, *text);
        if (!Holder().m_hasIcon) return;
        const auto [left, bottom, right, top] = IconArea();
        const CMatrix place{(right - left) / kIconSide, 0, 0, (top - bottom) / kIconSide, left, bottom};
        const std::string yellow = YellowFor(core, MK.BackColor.Model);
        stack.PlaceXObject(place, IconLayer(core, "/n1", yellow + std::string(kQuestionMark)));
        stack.PlaceXObject(place, IconLayer(core, "/n3", {}));
    }));
}

void CPDFSigField::ForEachChild(const Visitor& visit) const
{
    if (NewSignature) visit(*NewSignature);
    CPDFBaseField::ForEachChild(visit);
}

void CPDFSigField::WriteEntries(CEntryWriter& entries) const
{
    CPDFBaseField::WriteEntries(entries);
    entries.Reference("/V", Holder().NewSignature.get()); // many readers look for it only in the widget
}

} // namespace Corvane
