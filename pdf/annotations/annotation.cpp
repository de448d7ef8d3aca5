#include "pdf/annotations/annotation.h"

#include "core/objects/as_read.h"
#include "core/objects/kept_lists.h"
#include "core/objects/unknown_obj.h"
#include "pdf/content/drawing.h"
#include "pdf/layers/layers.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/templates.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kUnlimited = std::numeric_limits<double>::infinity();

// Leads from one rectangle to another. A side without a length isn't scaled.
CMatrix RectToRect(const TFloatRect& source, const TFloatRect& target, TSize largestScale = {kUnlimited, kUnlimited})
{
    const auto factor = [](double from, double to, double largest) {
        return from > 0 ? std::min(to / from, largest) : 1;
    };
    const TFloatRect from = TransformRectBBox(source, {});
    const TFloatRect to = TransformRectBBox(target, {});
    const double x = factor(from.Right - from.Left, to.Right - to.Left, largestScale.Width);
    const double y = factor(from.Top - from.Bottom, to.Top - to.Bottom, largestScale.Height);
    return {x, 0, 0, y, to.Left - x * from.Left, to.Bottom - y * from.Bottom};
}

// For a list of coordinates or a list of such lists, which may be objects of their own, and a matrix that doesn't turn.
void TransformKeptCoords(TKeptValue& value, const CMatrix& matrix, int depth = 2)
{
    if (const auto* const unknown = dynamic_cast<const CUnknownObj*>(ObjectOf(value)))
        value = TKeptValue(unknown->Value);
    auto* const list = std::get_if<TKeptArray>(&value);
    for (size_t i = 0; list && i < list->Items.size(); ++i) {
        TKeptValue& item = list->Items[i];
        if (const auto* const integer = std::get_if<int32_t>(&item)) item = static_cast<double>(*integer);
        if (auto* const number = std::get_if<double>(&item))
            *number = i % 2 == 0 ? matrix.a * *number + matrix.e : matrix.d * *number + matrix.f;
        else if (depth > 1)
            TransformKeptCoords(item, matrix, depth - 1);
    }
}

} // namespace

void TransformCoords(std::span<float> coords, const CMatrix& matrix)
{
    for (size_t i = 0; i + 1 < coords.size(); i += 2) {
        double x = coords[i], y = coords[i + 1];
        matrix.transform(x, y);
        coords[i] = static_cast<float>(x);
        coords[i + 1] = static_cast<float>(y);
    }
}

std::optional<TPackedColor> CPDFBaseAnnot::BackColor() const
{
    if (Kind().ColorUse == TColorUse::Border) return std::nullopt;
    return Kind().ColorUse == TColorUse::Background ? Color : InteriorColor;
}

std::optional<TPackedColor> CPDFBaseAnnot::BorderColor() const
{
    if (Kind().ColorUse == TColorUse::Background) return std::nullopt;
    return Color;
}

void CPDFBaseAnnot::SetBackColor(TPackedColor color)
{
    if (!BackColor()) throw CDrvException(Error::NotSupported);
    if (Kind().ColorUse == TColorUse::Background)
        ChangeColor(Color, "/C", color);
    else
        ChangeColor(InteriorColor, "/IC", color);
}

void CPDFBaseAnnot::SetBorderColor(TPackedColor color)
{
    if (!BorderColor()) throw CDrvException(Error::NotSupported);
    ChangeColor(Color, "/C", color);
}

void CPDFBaseAnnot::ChangeColor(TPackedColor& member, std::string_view key, TPackedColor color)
{
    if (member == color) return;
    m_hasLostColor |= color == kNoAnnotColor;
    Change(member, color, key);
    SetChanged();
}

void CPDFBaseAnnot::SetBorder(TAnnotBorder border)
{
    const bool mayBeUnseen = Border.IsUntold && Border.Width > 0; // as in text boxes of other programs
    if (Border == border && !mayBeUnseen) return;
    border.IsUntold = false;
    RemoveEntry("/BS");
    Change(Border, std::move(border), "/Border");
    SetChanged();
}

void CPDFBaseAnnot::SetContents(CString contents)
{
    Change(Contents, std::move(contents), "/Contents");
}

void CPDFBaseAnnot::AddAction(int32_t event, IAction& action)
{
    if (Kind().Subtype != "/Link" && m_type != PDF_ANNOT_SCREEN) throw CDrvException(Error::InvalidObjectHandle);
    if (event != PDF_EVENT_MOUSE_UP) throw CDrvException(Error::EventNotDefined);
    Actions.AddActivation(action);
    RemoveEntry("/A");
    RemoveEntry("/Dest");
}

void CPDFBaseAnnot::MoveTo(const TFloatRect& rect)
{
    constexpr double kSameLength = 0.01;
    const TSize before = GetRotatedSize(0);
    TransformPoints(RectToRect(Rect, rect));
    Change(Rect, rect, "/Rect");
    const TSize after = GetRotatedSize(0);
    const bool isResized = std::hypot(after.Width - before.Width, after.Height - before.Height) > kSameLength;
    // What the host has drawn can only be stretched.
    const CPDFTemplate* const appearance = GetAppearanceTemplate();
    if (!appearance || m_isChanged) return;
    if (appearance == m_built || (isResized && appearance->AsRead() && IsDrawnAnewInSize())) SetChanged();
}

const CPDFTemplate* CPDFBaseAnnot::FindOldAppearance() const
{
    const CPDFTemplate* const appearance = GetAppearanceTemplate();
    return appearance == m_built ? nullptr : appearance;
}

void CPDFBaseAnnot::ScaleWithPage(double x, double y)
{
    const bool isChanged = std::exchange(m_isChanged, true); // the appearance is scaled, too
    MoveTo(TransformRectBBox(Rect, {x, 0, 0, y, 0, 0}));
    ScaleLengths(static_cast<float>(std::min(x, y)));
    m_isChanged = isChanged;
    m_scale = {m_scale.Width * x, m_scale.Height * y};
}

void CPDFBaseAnnot::ScaleLengths(float factor)
{
    if (!(Border.Width > 0) || (Border.IsUntold && (Kind().Subtype == "/Link" || m_type == PDF_ANNOT_FREE_TEXT)))
        return;
    TAnnotBorder border = Border;
    border.Width *= factor;
    for (float& length : border.Dash) length *= factor;
    SetBorder(std::move(border));
}

void CPDFBaseAnnot::TransformPoints(const CMatrix& matrix)
{
    if (!QuadPoints->empty()) TransformCoords(QuadPoints.Edit(), matrix);
    for (const std::string_view key : kPointKeys) {
        if (TKeptValue* const coords = EditKeptValue(*this, key)) TransformKeptCoords(*coords, matrix);
    }
}

TSize CPDFBaseAnnot::GetRotatedSize(int32_t rotation) const
{
    const double width = std::abs(Rect.Right - Rect.Left);
    const double height = std::abs(Rect.Top - Rect.Bottom);
    return rotation % 180 == 0 ? TSize{width, height} : TSize{height, width};
}

void CPDFBaseAnnot::UpdateAppearance(CPDFCore& core)
{
    if (m_isChanged && !IsWritten()) CreateAppearance(core);
}

void CPDFBaseAnnot::SetAppearance(CPDFTemplate& templ)
{
    RemoveEntry("/AP");
    Appearances.Set(templ, TAppearanceKind::Normal, State);
    m_isChanged = false;
    m_scale = {1, 1};
}

void CPDFBaseAnnot::DeleteAppearance()
{
    RemoveEntry("/AP");
    Appearances = {};
    m_isChanged = true;
}

void CPDFBaseAnnot::BuildAppearance(CPDFCore& core, const TFloatRect& box, int32_t rotation,
                                    const std::function<void(CPDFStack&)>& draw)
{
    auto& templates = core.In<CPDFTemplates>();
    if (m_built && !m_built->IsNumbered())
        templates.Clear(*m_built);
    else
        m_built = &templates.Create(box);
    m_built->BBox = box;
    m_built->SetRotation(rotation);
    core.In<CPDFDrawing>().DrawPlain(*m_built, draw);
    SetAppearance(*m_built);
}

void CPDFBaseAnnot::BuildAppearance(CPDFCore& core, const std::function<void(CPDFStack&, TSize)>& draw)
{
    const TSize size = GetRotatedSize(Rotation);
    const TFloatRect box{0, 0, static_cast<float>(size.Width), static_cast<float>(size.Height)};
    BuildAppearance(core, box, Rotation, [&](CPDFStack& stack) { draw(stack, size); });
}

// ISO 32000-1, 12.5.5
CMatrix CPDFBaseAnnot::FitBoxToRect(const CPDFTemplate& appearance, bool stretch) const
{
    return RectToRect(TransformRectBBox(appearance.BBox, appearance.Matrix ? *appearance.Matrix : CMatrix()), Rect,
                      stretch ? TSize{kUnlimited, kUnlimited} : m_scale);
}

bool CPDFBaseAnnot::IsHiddenForView() const
{
    return (Flags & (PDF_ANNOT_FLAG_HIDDEN | PDF_ANNOT_FLAG_NO_VIEW)) != 0 || !IsVisible(OptionalContent);
}

bool CPDFBaseAnnot::IsPrinted() const
{
    return (Flags & (PDF_ANNOT_FLAG_PRINT | PDF_ANNOT_FLAG_HIDDEN)) == PDF_ANNOT_FLAG_PRINT;
}

void CPDFBaseAnnot::DrawAppearance(CPDFCore& core, CPDFStack& target, bool stretch)
{
    if (Appearances.IsEmpty()) SetChanged();
    UpdateAppearance(core);
    CPDFTemplate* const appearance = GetAppearanceTemplate();
    // What is in the file already has given up its content.
    if (!appearance || (!appearance->IsWritten() && appearance->Content.IsEmpty())) return;
    // An imported appearance needn't say that it's a form, as what content draws must.
    const TAsRead* const asRead = appearance->AsRead();
    const auto* const dictionary = asRead ? std::get_if<TKeptDictionary>(&asRead->Value) : nullptr;
    if (dictionary && !DOCDRV::FindEntry(dictionary->Entries, "/Subtype")) appearance->DropAsRead();
    // Viewers heed the layer of the annotation alone, but that of whatever content draws.
    if (appearance->RemoveEntry("/OC")) appearance->DropAsRead();
    auto* const layer = dynamic_cast<CPDFOptionalContent*>(OptionalContent);
    if (layer) CPDFLayers::Begin(target, *layer);
    target.PlaceXObject(FitBoxToRect(*appearance, stretch), *appearance);
    if (layer) target.EndSection();
    m_built = nullptr; // it belongs to the content now, and must not be drawn anew
}

// Without a colour there's nothing to say, but that it has no width: viewers would draw it in black.
bool CPDFBaseAnnot::IsBorderHidden() const
{
    if (Border.IsFromFile && !m_hasLostColor) return false;
    // Browsers frame a link only where the file tells a border, and programs that make links don't mean to have one.
    if (Kind().Subtype == "/Link" && Border == TAnnotBorder()) return true;
    return BorderColor().value_or(kNoAnnotColor) == kNoAnnotColor && (Border.Width > 0 || !BorderColor());
}

// The page, and other annotations that this one only names, get into the file in their own ways.
void CPDFBaseAnnot::ForEachChild(const Visitor& visit) const
{
    Appearances.ForEachChild(visit);
    if (OptionalContent) visit(*OptionalContent);
    Actions.ForEachChild(visit);
    VisitKeptObjects(visit);
}

void CPDFBaseAnnot::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    WriteEntries(entries);
    writer.EndDictionary(*this);
}

void CPDFBaseAnnot::WriteEntries(CEntryWriter& entries) const
{
    entries.Name("/Type", "/Annot");
    entries.Name("/Subtype", Kind().Subtype);
    if (IsSameRect(ToFloats(RectAsRead), Rect))
        entries.Rect("/Rect", RectAsRead);
    else
        entries.Rect("/Rect", Rect);
    Appearances.Write(entries);
    entries.Name("/AS", State.Text());
    if (!IsBorderHidden()) Border.Write(entries, Kind().HasBorderStyle);
    entries.Color("/C", Color);
    entries.Text("/Contents", *Contents);
    if (Flags != 0) entries.Integer("/F", Flags);
    entries.Text("/M", CString(*ModDate));
    entries.Text("/NM", *Name);
    entries.Reference("/OC", OptionalContent);
    entries.Reference("/P", Page);
    entries.Color("/IC", InteriorColor);
    entries.Numbers("/QuadPoints", *QuadPoints);
    Actions.Write(entries);
}

} // namespace Corvane
