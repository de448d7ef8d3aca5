/*
 * Makes the annotations of a page from its /Annots and ties together those that refer to each
 * other. Add checks the budget and the type, Make registers the object by number, and Read picks
 * the class, which ReadAs fills in layers: common entries, then those of markup, then those of the
 * class by a ReadOwn overload. Connect resolves /Parent, /IRT and /Popup in a second pass, since
 * an annotation may refer to one that comes after it in the array. Widgets go to ImportWidget and
 * take no part in this.
 */
#include "pdf/annotations/annotations.h"

#include "core/errors/work_limits.h"
#include "pdf/actions/actions.h"
#include "pdf/annotations/kinds/circle.h"
#include "pdf/annotations/kinds/free_text.h"
#include "pdf/annotations/kinds/icons.h"
#include "pdf/annotations/kinds/line.h"
#include "pdf/annotations/kinds/link.h"
#include "pdf/annotations/kinds/other.h"
#include "pdf/annotations/kinds/text_markup.h"
#include "pdf/import/actions.h"
#include "pdf/import/annotation_entries.h"
#include "pdf/import/attachments.h"
#include "pdf/import/choice.h"
#include "pdf/import/parts.h"
#include "pdf/pages/page.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// A link is split into three types by its action; one with only a /Dest, or with any other action,
// is a page link. For the rest, the index in kAnnotKinds is the type, so the table must keep the
// order of the constants.
int32_t TypeOf(const CFileValue& annot)
{
    const CFileValue subtype = annot["/Subtype"];
    if (subtype.Is("/Link")) {
        const CFileValue action = annot["/A"]["/S"];
        if (action.Is("/URI")) return PDF_ANNOT_WEB_LINK;
        return action.Is("/Launch") || action.Is("/GoToR") || action.Is("/GoToE") ? PDF_ANNOT_FILE_LINK
                                                                                  : PDF_ANNOT_PAGE_LINK;
    }
    const auto kind =
        std::ranges::find_if(kAnnotKinds, [&](const TAnnotKind& kind) { return subtype.Is(kind.Subtype); });
    return kind == std::end(kAnnotKinds) ? PDF_ANNOT_UNKNOWN : static_cast<int32_t>(kind - kAnnotKinds);
}

// Picks the nearest quarter turn. (10, 2) gives 0, (1, -5) gives 270, and a tie such as (-3, 3)
// goes to the horizontal and gives 180. Without any direction, (0, 0) gives 0.
int32_t RotationTowards(double x, double y)
{
    if (std::abs(x) >= std::abs(y)) return x >= 0 ? 0 : 180;
    return y > 0 ? 90 : 270;
}

// The first two corners of a marked area lie in the direction of its text.
int32_t RotationOfText(std::span<const float> quad)
{
    // A quad that begins with 100 700 100 760 runs by (0, 60), so its text is turned by 90
    // degrees. One with fewer than two points counts as upright.
    return quad.size() < 4 ? 0 : RotationTowards(quad[2] - quad[0], quad[3] - quad[1]);
}

// Each of these reads what one class has more than the others.

void ReadOwn(CImporter&, const CFileValue&, CPDFBaseAnnot&)
{}

void ReadOwn(CImporter& importer, const CFileValue& value, CPDFLinkAnnot& link)
{
    link.Destination = ImportTarget(importer, value["/Dest"]);
    link.HighlightMode = ReadChoice(value["/H"], kHighlightModes).value_or(-1);

    // Manuals have links by the ten thousand, mostly with entries that the class writes just as well.
    const std::vector<float> color = value["/C"].Floats();
    // Colours are held as bytes, and only some values come back from them unchanged: 0 and 1 do,
    // while 0.5 doesn't. So only colours of 0 and 1 may lose their kept entry.
    const auto isWhole = [](float component) { return component == 0 || component == 1; };
    // -1 means that /H is absent or unknown, and then the entry has to stay. Likewise /Border goes
    // only if it's exactly [0 0 0] and no /BS overrides it.
    if (link.HighlightMode >= 0) link.RemoveEntry("/H");
    if (color.size() == 3 && std::ranges::all_of(color, isWhole)) link.RemoveEntry("/C");
    if (!value["/BS"] && value["/Border"].Floats() == std::vector<float>(3, 0)) link.RemoveEntry("/Border");
    link.KeptEntries().shrink_to_fit();
}

void ReadOwn(CImporter&, const CFileValue& value, CPDFOtherAnnot& annot)
{
    annot.Subtype = TNameValue(value["/Subtype"].Name());
}

void ReadOwn(CImporter&, const CFileValue& value, CPDFPopUpAnnot& popup)
{
    popup.IsOpen = value["/Open"].Bool().value_or(false);
}

void ReadOwn(CImporter&, const CFileValue& value, CPDFTextAnnot& note)
{
    // Without a name the icon stays at the default of the class. A name that isn't in the table
    // becomes the user icon, while /Name itself remains among the kept entries.
    if (value["/Name"].IsName())
        note.Icon = ReadChoice(value["/Name"], CPDFTextAnnot::kIcons).value_or(PDF_TEXT_ICON_USER);
    note.ReviewState = value["/State"].Text().Ansi();
    note.StateModel = value["/StateModel"].Text().Ansi();
}

void ReadOwn(CImporter&, const CFileValue& value, CPDFStampAnnot& stamp)
{
    if (value["/Name"].Is("/TopSecred")) { // as some programs misspell it
        // The misspelt entry has to go, or it would be kept beside the icon that was recognised.
        stamp.RemoveEntry("/Name");
        stamp.Icon = PDF_STAMP_TOP_SECRET;
    } else if (const auto icon = ReadChoice(value["/Name"], CPDFStampAnnot::kIcons)) {
        stamp.Icon = *icon;
    } else {
        stamp.IconName = TNameValue(value["/Name"].Name());
    }
}

void ReadOwn(CImporter& importer, const CFileValue& value, CPDFFileAttachAnnot& annot)
{
    if (value["/Name"].IsName())
        annot.Icon = ReadChoice(value["/Name"], CPDFFileAttachAnnot::kIcons).value_or(PDF_FILE_ICON_USER);
    annot.File = ImportFileSpec(importer, value["/FS"]);
    // Without a file object, the kept /FS is all that's left of the attachment, so it stays.
    if (annot.File) annot.RemoveEntry("/FS");
}

void ReadOwn(CImporter&, const CFileValue& value, CPDFCircleAnnot& shape)
{
    // Only dashes show how far it was turned.
    if (const auto matrix = value["/AP"]["/N"]["/Matrix"].Matrix())
        shape.Rotation = RotationTowards(matrix->a, matrix->b);
}

void ReadOwn(CImporter&, const CFileValue&, CPDFHighlightAnnot& markup)
{
    // Relies on QuadPoints, which ReadAnnotation has filled by now.
    markup.Rotation = RotationOfText(*markup.QuadPoints);
}

void ReadOwn(CImporter& importer, const CFileValue& value, CPDFFreeTextAnnot& box)
{
    box.Text = ImportDefaultAppearance(importer, value, box);
    box.Alignment = value["/Q"].Int().value_or(0);
    // The remainder keeps its sign: 450 becomes 90, but -90 stays -90.
    box.Rotation = value["/Rotate"].Int().value_or(0) % 360;
    // The intent comes from ReadRemark, which has to run first. ReadBorder gives width 1 where the
    // file tells none, and typewritten text would get a frame by that; a border that the file does
    // tell is left alone.
    const bool isTypewritten = box.Intent.Is("FreeTextTypewriter") || box.Intent.Is("FreeTextTypeWriter");
    if (isTypewritten && box.Border.IsUntold) box.Border.Width = 0;
}

void ReadOwn(CImporter&, const CFileValue& value, CPDFPolygonAnnot& lines)
{
    lines.Vertices = value[lines.Type() == PDF_ANNOT_LINE ? "/L" : "/Vertices"].Floats();
    for (size_t i = 0; i < lines.LineEnds.size(); ++i)
        lines.LineEnds[i] = ReadChoice(value["/LE"][i], kLineEnds).value_or(PDF_LINE_END_NONE);
}

void ReadOwn(CImporter& importer, const CFileValue& value, CPDFLineAnnot& line)
{
    // The cast picks the overload for polygons. Without it, this function would call itself
    // without end.
    ReadOwn(importer, value, static_cast<CPDFPolygonAnnot&>(line));
    // A line has exactly two points: missing coordinates become 0 and further ones are cut off.
    line.Vertices.resize(4);
    line.Parms = {.Caption = value["/Cap"].Bool().value_or(false),
                  .CaptionOffsetX = value["/CO"][0].Float().value_or(0),
                  .CaptionOffsetY = value["/CO"][1].Float().value_or(0),
                  .CaptionPos = value["/CP"].Is("/Top"),
                  .LeaderLength = value["/LL"].Float().value_or(0),
                  .LeaderExtension = value["/LLE"].Float().value_or(0),
                  .LeaderOffset = value["/LLO"].Float().value_or(0)};
}

void ReadRemark(const CFileValue& value, CPDFMarkupAnnot& remark)
{
    remark.Author = value["/T"].Text();
    remark.Subject = value["/Subj"].Text();
    remark.CreationDate = value["/CreationDate"].Text().Ansi();
    remark.Intent = TNameValue(value["/IT"].Name());
    remark.IsCloudy = value["/BE"]["/S"].Is("/C");
    // Opaque if the file doesn't say, and values outside the range are brought to its nearer end.
    remark.Opacity = std::clamp(value["/CA"].Float().value_or(1), 0.0f, 1.0f);
}

// Makes the annotations of one page.
class CPageAnnots
{
public:
    CPageAnnots(CImporter& importer, const TImportedPage& page) : m_importer(importer), m_page(page) {}

    void Import();

private:
    void Add(const CFileValue& value);
    std::unique_ptr<CPDFBaseAnnot> Read(const CFileValue& value, int32_t type);
    template <class Annot, class... Args>
    std::unique_ptr<CPDFBaseAnnot> ReadAs(const CFileValue& value, Args... args);
    // The page is null for a popup that the page itself doesn't list.
    CPDFBaseAnnot* Make(const CFileValue& value, int32_t type, CPDFPage* page);
    // Points in arrays that are objects of their own would be imported after the annotation was scaled, so they're
    // fetched now.
    void BringPoints(const CFileValue& value);
    void Connect(const CFileValue& value, CPDFBaseAnnot& annot);
    // Only an annotation of this page.
    CPDFBaseAnnot* Find(const CFileValue& value) const;

    CImporter& m_importer;
    const TImportedPage& m_page;
    std::vector<std::pair<CFileValue, CPDFBaseAnnot*>> m_related; // those that may refer to others
    // By object number, for this page only. Annotations that stand directly in the array have
    // number 0 and are never entered, so no reference finds them.
    std::unordered_map<int32_t, CPDFBaseAnnot*> m_byNumber;
    bool m_hasTrapNetwork = false;
};

void CPageAnnots::Import()
{
    // Some programs write every object as a stream.
    const auto isAnnotation = [](const CFileValue& value) {
        return value.IsDictionary() && (!value.IsStream() || value["/Rect"].IsArray());
    };
    for (const CFileValue& value : m_page.Source["/Annots"].Items()) {
        // An object that the array lists again is skipped once it's registered. Direct ones are
        // never found and each is added.
        if (isAnnotation(value) && !Find(value)) Add(value);
    }
    // Connect may make further popups, but by Make and not by Add, so the vector doesn't grow
    // while it's being gone through.
    for (const auto& [value, annot] : m_related) Connect(value, *annot);
}

void CPageAnnots::Add(const CFileValue& value)
{
    // The price is asked before anything is read, so a refused annotation costs no further work.
    if (!m_importer.MayMake(Limits::kPriceOfAnnotation, value)) return;
    const int32_t type = TypeOf(value);
    if (type == PDF_ANNOT_WIDGET) {
        if (CBaseObject* const widget = ImportWidget(m_importer, value, m_page)) m_page.Page.Annots.push_back(widget);
        return;
    }
    // A page gets one trap network at most; the exchange lets the first one pass and sets the flag
    // for those that follow.
    if (type == PDF_ANNOT_TRAP_NETWORK && std::exchange(m_hasTrapNetwork, true)) return;
    CPDFBaseAnnot* const annot = Make(value, type, &m_page.Page);
    if (annot && (annot->Kind().IsMarkup || type == PDF_ANNOT_POPUP)) m_related.emplace_back(value, annot);
}

CPDFBaseAnnot* CPageAnnots::Make(const CFileValue& value, int32_t type, CPDFPage* page)
{
    const auto make = [&] {
        CPDFBaseAnnot& annot = m_importer.In<CPDFAnnotations>().Add(Read(value, type), page);
        // Scaling comes after reading, as it changes the fields that were filled from the file in
        // its own units.
        if (m_page.ScaleX != 1 || m_page.ScaleY != 1) {
            BringPoints(value);
            annot.ScaleWithPage(m_page.ScaleX, m_page.ScaleY);
        }
        if (value.ObjectNumber() != 0) m_byNumber.emplace(value.ObjectNumber(), &annot);
        return &annot;
    };
    // When several pages list it, each further one gets a copy.
    const bool isCopy = m_importer.Find<CPDFBaseAnnot>(value) != nullptr;
    // For a copy, Once gets a new empty dictionary, as it would otherwise return the object made
    // for the earlier page. The lambda still reads the real value and registers the copy here, so
    // references on this page lead to it.
    return m_importer.Once<CPDFBaseAnnot>(isCopy ? CFileValue(TKeptDictionary()) : value, make);
}

void CPageAnnots::BringPoints(const CFileValue& value)
{
    // Two levels are enough: the list of points itself, and the strokes within it where it's an
    // array of arrays.
    for (const std::string_view key : kPointKeys) {
        const CFileValue points = value[key];
        if (points.ObjectNumber() != 0) m_importer.Carry(points);
        for (const CFileValue& stroke : points.Items()) {
            if (stroke.ObjectNumber() != 0) m_importer.Carry(stroke);
        }
    }
}

// The order is fixed. ReadAnnotation keeps the entries that ReadOwn may remove again, and
// ReadRemark supplies the intent that free text asks for. The overload is chosen by the static
// type, so a class without one of its own uses that of its nearest base, down to the empty one.
template <class Annot, class... Args>
std::unique_ptr<CPDFBaseAnnot> CPageAnnots::ReadAs(const CFileValue& value, Args... args)
{
    auto annot = std::make_unique<Annot>(args...);
    ReadAnnotation(m_importer, value, *annot);
    if constexpr (std::derived_from<Annot, CPDFMarkupAnnot>) ReadRemark(value, *annot);
    ReadOwn(m_importer, value, *annot);
    return annot;
}

std::unique_ptr<CPDFBaseAnnot> CPageAnnots::Read(const CFileValue& value, int32_t type)
{
    switch (type) {
    case PDF_ANNOT_FILE_LINK:
    case PDF_ANNOT_PAGE_LINK:
    case PDF_ANNOT_WEB_LINK: return ReadAs<CPDFLinkAnnot>(value, type);
    case PDF_ANNOT_POPUP: return ReadAs<CPDFPopUpAnnot>(value);
    case PDF_ANNOT_TEXT: return ReadAs<CPDFTextAnnot>(value);
    case PDF_ANNOT_STAMP: return ReadAs<CPDFStampAnnot>(value);
    case PDF_ANNOT_FILE_ATTACHMENT: return ReadAs<CPDFFileAttachAnnot>(value);
    case PDF_ANNOT_FREE_TEXT: return ReadAs<CPDFFreeTextAnnot>(value);
    case PDF_ANNOT_LINE: return ReadAs<CPDFLineAnnot>(value);
    case PDF_ANNOT_CIRCLE:
    case PDF_ANNOT_SQUARE: return ReadAs<CPDFCircleAnnot>(value, type);
    case PDF_ANNOT_POLYGON:
    case PDF_ANNOT_POLYLINE: return ReadAs<CPDFPolygonAnnot>(value, type);
    case PDF_ANNOT_HIGHLIGHT:
    case PDF_ANNOT_SQUIGGLY:
    case PDF_ANNOT_STRIKE_OUT:
    case PDF_ANNOT_UNDERLINE: return ReadAs<CPDFHighlightAnnot>(value, type);
    // This type has no place in kAnnotKinds, so it mustn't reach the default case, which uses the
    // type as an index.
    case PDF_ANNOT_UNKNOWN: return ReadAs<CPDFOtherAnnot>(value);
    default:
        return kAnnotKinds[type].IsMarkup ? ReadAs<CPDFMarkupAnnot>(value, type) : ReadAs<CPDFBaseAnnot>(value, type);
    }
}

CPDFBaseAnnot* CPageAnnots::Find(const CFileValue& value) const
{
    const auto found = m_byNumber.find(value.ObjectNumber());
    return found == m_byNumber.end() ? nullptr : found->second;
}

void CPageAnnots::Connect(const CFileValue& value, CPDFBaseAnnot& annot)
{
    if (auto* const popup = dynamic_cast<CPDFPopUpAnnot*>(&annot)) {
        // The parent must be a markup annotation of this page. If it isn't, the kept /Parent stays
        // as it was read. A popup that the parent has already isn't replaced.
        auto* const parent = dynamic_cast<CPDFMarkupAnnot*>(Find(value["/Parent"]));
        if (!parent) return;
        popup->RemoveEntry("/Parent");
        popup->Parent = parent;
        if (!parent->Popup) parent->Popup = popup;
        return;
    }

    // Only markup annotations and popups get into the list of related ones, and popups have
    // returned above, so the cast holds.
    auto& remark = static_cast<CPDFMarkupAnnot&>(annot);
    remark.InReplyTo = Find(value["/IRT"]);
    if (remark.InReplyTo) remark.RemoveEntry("/IRT");
    const CFileValue window = value["/Popup"];
    if (TypeOf(window) != PDF_ANNOT_POPUP) return;
    // The page needn't list it.
    auto* const popup =
        static_cast<CPDFPopUpAnnot*>(Find(window) ? Find(window) : Make(window, PDF_ANNOT_POPUP, nullptr));
    if (!popup) return;
    remark.RemoveEntry("/Popup");
    // The annotation's own /Popup wins over a popup that merely named it as parent, while a parent
    // that the popup has already stays. So the order of the two in the array doesn't matter.
    remark.Popup = popup;
    if (!popup->Parent) popup->Parent = &remark;
}

} // namespace

void ImportAnnotations(CImporter& importer, const TImportedPage& page)
{
    CPageAnnots(importer, page).Import();
    WatchAssociatedFiles(importer, page.Page);
    // The kept /AA gives way to action objects, which are read from the source of the page.
    // RemoveEntry also tells whether there was one.
    if (page.Page.RemoveEntry("/AA"))
        ImportActions(importer, page.Source, importer.In<CPDFActions>().OfPage(page.Page), true);
}

} // namespace Corvane
