/*
 * Makes annotations and puts them on the open page. The Add functions take widths, opacity and
 * colours from the call, the graphics state or the settings, map the place to the page, and hand
 * the object on. NewRemark and InitAnnot fill in what the kinds share, and PlaceAnnot adds the
 * object, tags it and gives back its handle. PlaceWithPopup builds on that and adds a window that
 * is linked with its parent in both directions.
 */
#include "pdf/annotations/new_annotations.h"

#include "pdf/actions/action.h"
#include "pdf/annotations/kinds/circle.h"
#include "pdf/annotations/kinds/free_text.h"
#include "pdf/annotations/kinds/icons.h"
#include "pdf/annotations/kinds/line.h"
#include "pdf/annotations/kinds/link.h"
#include "pdf/annotations/kinds/text_markup.h"
#include "pdf/annotations/painting.h"
#include "pdf/content/drawing.h"
#include "pdf/files/files.h"
#include "pdf/fonts/fonts.h"
#include "pdf/navigation/destination.h"
#include "pdf/pages/page.h"
#include "pdf/structure/structure.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr TSize kPopupSize{180, 120};
constexpr double kPopupBesideShape = 20, kPopupBesidePoint = 10;
constexpr double kWidestLine = 12;
constexpr int32_t kAlignmentBits = 7;

const TGraphicsState& StateOfPage(CPDFCore& core)
{
    core.In<CPDFDrawing>().OpenPage();
    return core.In<CPDFDrawing>().State();
}

TPackedColor StrokeColor(CPDFCore& core)
{
    const TPDFColor& color = StateOfPage(core).Stroke.Color;
    return {color.GetPacked(), color.DeviceModel()};
}

TFloatRect Map(CPDFCore& core, const TAnnotPlace& place)
{
    return core.In<CPDFAnnotations>().MapAnnotRect(place);
}

TAnnotPlace At(double x, double y, TSize size)
{
    return {x, y, size.Width, size.Height};
}

// The annotation isn't on a page yet: the caller still sets the rectangle and colours and then
// places it. Extra arguments go to the constructor, such as the type for classes that serve
// several kinds.
template <class Annot, class... Args>
std::unique_ptr<Annot> NewRemark(CPDFCore& core, TRemark remark, double borderWidth, Args... args)
{
    auto annot = std::make_unique<Annot>(args...);
    InitAnnot(core, *annot, borderWidth);
    annot->IsNew = true;
    annot->Opacity = StateOfPage(core).Opacity;
    annot->Author = std::move(remark.Author);
    annot->Subject = std::move(remark.Subject);
    annot->Contents = std::move(remark.Contents);
    return annot;
}

void SetColors(CPDFBaseAnnot& annot, const TShapeStyle& style)
{
    annot.InteriorColor = AnnotColor(style.FillColor, style.ColorSpace);
    annot.Color = AnnotColor(style.StrokeColor, style.ColorSpace);
}

int32_t PlaceWithPopup(CPDFCore& core, std::unique_ptr<CPDFMarkupAnnot> annot, const TAnnotPlace& place,
                       bool isOpen = false)
{
    CPDFMarkupAnnot& parent = *annot;
    auto popup = std::make_unique<CPDFPopUpAnnot>();
    popup->Rect = Map(core, place);
    popup->IsOpen = isOpen;
    popup->Parent = &parent;
    // The parent comes first, because the pop-up is added to parent.Page, which has to be set by
    // then. The reference outlasts the move, since only the pointer changes hands.
    PlaceAnnot(core, std::move(annot));
    parent.Popup = static_cast<CPDFPopUpAnnot*>(&core.In<CPDFAnnotations>().Add(std::move(popup), parent.Page));
    return parent.Handle;
}

} // namespace

void RequireDeviceColor(const TPDFColor& color)
{
    // Relies on the order of TColorSpaceType, in which the accepted spaces come up to Gray.
    if (color.Type() > TColorSpaceType::Gray) throw CDrvException(Error::InvalidBaseColorSpace);
}

void InitAnnot(CPDFCore& core, CPDFBaseAnnot& annot, double borderWidth)
{
    // A negative width counts as none: -2 becomes 0.
    annot.Border.Width = std::max(0.0f, static_cast<float>(borderWidth));
    annot.Border.SetDash(StateOfPage(core).Dash.Lengths);
    annot.Flags = core.Settings.Document.AnnotFlags;
    annot.Rotation = core.In<CPDFDrawing>().PageOrientation();
    annot.SetChanged();
}

int32_t PlaceAnnot(CPDFCore& core, std::unique_ptr<CPDFBaseAnnot> annot)
{
    CPDFBaseAnnot& placed = core.In<CPDFAnnotations>().Add(std::move(annot), &core.In<CPDFDrawing>().OpenPage());
    core.In<CPDFStructure>().TagAnnotation(placed,
                                           dynamic_cast<CPDFLinkAnnot*>(&placed) ? PDF_TAG_LINK : PDF_TAG_ANNOT);
    return placed.Handle;
}

int32_t AddNote(CPDFCore& core, const TAnnotPlace& place, TRemark remark, int32_t icon, bool isOpen)
{
    if (icon == PDF_TEXT_ICON_USER) throw CDrvException(Error::EnumConstantNotDefined);
    auto note = NewRemark<CPDFTextAnnot>(core, std::move(remark), StateOfPage(core).LineWidth);
    // The note itself has a fixed size and takes only the position of the place. The whole place
    // goes to its window.
    note->Rect = Map(core, At(place.X, place.Y, CPDFTextAnnot::kSize));
    note->Icon = icon;
    note->Color = {core.Settings.Document.IconColor};
    return PlaceWithPopup(core, std::move(note), place, isOpen);
}

int32_t AddStamp(CPDFCore& core, const TAnnotPlace& place, TRemark remark, int32_t icon)
{
    auto stamp = NewRemark<CPDFStampAnnot>(core, std::move(remark), StateOfPage(core).LineWidth);
    stamp->Rect = Map(core, place);
    stamp->Icon = icon;
    stamp->Color = StrokeColor(core);
    return PlaceWithPopup(core, std::move(stamp), At(place.X, place.Y, kPopupSize));
}

int32_t AddFreeText(CPDFCore& core, const TAnnotPlace& place, TRemark remark, int32_t alignment)
{
    if (remark.Contents.IsEmpty()) throw CDrvException(Error::StringIsNull);
    // Written as a negation so that NaN is refused too. A side of exactly 1 is also too small.
    if (!(place.Width > 1 && place.Height > 1)) throw CDrvException(Error::FieldTooSmall);
    const TGraphicsState& state = StateOfPage(core);
    RequireDeviceColor(state.Fill.Color);
    auto box = NewRemark<CPDFFreeTextAnnot>(core, std::move(remark), state.LineWidth);
    box->Rect = Map(core, place);
    // Replaces the orientation that InitAnnot set with the rotation of the page.
    box->Rotation = core.In<CPDFDrawing>().OpenPage().Rotation;
    box->Color = core.Settings.FieldBackColor;
    // A stroke colour beyond Gray is converted to RGB, whereas such a fill colour was refused
    // above.
    box->Text.TextColor = state.Stroke.Color.Type() > TColorSpaceType::Gray
                              ? TPackedColor{state.Stroke.Color.ConvertToDevice(ColorModel::RGB)}
                              : StrokeColor(core);
    IFont* const font = state.Font.Font;
    const bool isOwn = font && !font->Info().IsImported;
    // Helvetica stands in when no font is set or the set one is imported. An imported one still
    // gives its size; without a font the size is 0.
    box->Text.SetFont(isOwn ? font : &core.In<CPDFFonts>().SetFormFont("Helvetica"), font ? state.Font.Size : 0, state);
    // Only the lowest three bits count: 9 gives 1.
    box->Alignment = alignment & kAlignmentBits;
    return PlaceAnnot(core, std::move(box));
}

int32_t AddFileAttachment(CPDFCore& core, double x, double y, TRemark remark, int32_t icon, const std::string& path,
                          bool compress)
{
    const CString name = FileNameOf(TextOfPath(path));
    // A remark without text gets the name of the file. This has to come before NewRemark, which
    // takes the remark over.
    if (remark.Contents.IsEmpty()) remark.Contents = name;
    auto annot = NewRemark<CPDFFileAttachAnnot>(core, std::move(remark), 0);
    annot->Rect = Map(core, At(x, y, CPDFFileAttachAnnot::SizeOf(icon)));
    annot->Icon = icon;
    annot->Color = {core.Settings.Document.IconColor};
    // The file is read before the annotation is placed, so an exception here leaves no annotation
    // on the page.
    annot->File = &core.In<CPDFFiles>().Embed(name, CPDFEmbFile::Read(path, compress));
    return PlaceAnnot(core, std::move(annot));
}

int32_t AddTextMarkup(CPDFCore& core, int32_t type, const TAnnotPlace& place, TRemark remark, uint32_t color)
{
    const ColorModel model = StateOfPage(core).Fill.Color.DeviceModel();
    if (type != PDF_ANNOT_HIGHLIGHT && type != PDF_ANNOT_SQUIGGLY && type != PDF_ANNOT_STRIKE_OUT &&
        type != PDF_ANNOT_UNDERLINE)
        throw CDrvException(Error::EnumConstantNotDefined);
    auto markup = NewRemark<CPDFHighlightAnnot>(core, std::move(remark), 0, type);
    markup->Rect = Map(core, place);
    // Needs the rectangle and the rotation, which have been set by now, the latter in InitAnnot.
    markup->MarkRect();
    markup->Color = {color, model};
    return PlaceWithPopup(core, std::move(markup), At(place.X, place.Y, kPopupSize));
}

int32_t AddCircleOrSquare(CPDFCore& core, int32_t type, const TAnnotPlace& place, TRemark remark,
                          const TShapeStyle& style)
{
    auto shape = NewRemark<CPDFCircleAnnot>(core, std::move(remark), style.LineWidth, type);
    shape->Rect = Map(core, place);
    SetColors(*shape, style);
    // The upper edges of shape and window are in line.
    const bool isTopDown = StateOfPage(core).PageCoords == PDF_COORDS_TOP_DOWN;
    // From the bottom up, a shape at 500 that is 200 high ends at 700, so the window starts at 700
    // - 120 = 580. From the top down, Y is the upper edge already.
    const double y = isTopDown ? place.Y : place.Y + place.Height - kPopupSize.Height;
    return PlaceWithPopup(core, std::move(shape), At(place.X + place.Width + kPopupBesideShape, y, kPopupSize));
}

int32_t AddLines(CPDFCore& core, int32_t type, std::span<const double> coords, TRemark remark, const TShapeStyle& style)
{
    if (coords.size() < 4) throw CDrvException(Error::InvalidValue);
    // Wider lines are cut to the limit: 20 becomes 12.
    const double width = std::min(style.LineWidth, kWidestLine);
    std::unique_ptr<CPDFPolygonAnnot> lines = type == PDF_ANNOT_LINE
                                                  ? NewRemark<CPDFLineAnnot>(core, std::move(remark), width)
                                                  : NewRemark<CPDFPolygonAnnot>(core, std::move(remark), width, type);
    lines->Vertices.assign(coords.begin(), coords.end());
    // The points don't pass through Map, so the matrix is applied here. The window below takes the
    // original coordinates, since PlaceWithPopup maps them itself.
    TransformCoords(lines->Vertices, core.In<CPDFDrawing>().Stack().Matrix());
    lines->EncloseLines();
    lines->SetLineEnds(style.Start, style.End);
    SetColors(*lines, style);
    return PlaceWithPopup(core, std::move(lines), At(coords[0] + kPopupBesidePoint, coords[1], kPopupSize));
}

int32_t AddLink(CPDFCore& core, int32_t type, const TAnnotPlace& place, const std::function<CBaseObject&()>& target)
{
    const TGraphicsState& state = StateOfPage(core);
    auto link = std::make_unique<CPDFLinkAnnot>(type);
    InitAnnot(core, *link, state.LineWidth);
    link->Rect = Map(core, place);
    link->Border.Style = core.Settings.BorderStyle;
    link->HighlightMode = core.Settings.Document.LinkHighlightMode;
    // Only a page link without a border may go without a colour, and it does so when the stroke
    // colour lies beyond Gray.
    const bool needsColor = type != PDF_ANNOT_PAGE_LINK || state.LineWidth > 0;
    if (needsColor || state.Stroke.Color.Type() <= TColorSpaceType::Gray) link->Color = StrokeColor(core);

    // The target is made before the link is placed. When that throws, or gives neither a
    // destination nor an action, no link gets onto the page.
    CBaseObject& object = target();
    link->Destination = dynamic_cast<IDestination*>(&object);
    link->Actions.Activation = dynamic_cast<IAction*>(&object);
    if (!link->Destination && !link->Actions.Activation) throw CDrvException(Error::InvalidHandle);
    return PlaceAnnot(core, std::move(link));
}

} // namespace Corvane
