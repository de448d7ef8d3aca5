#include "pdf/pages/templates.h"

#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/ground/handles.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/pages.h"
#include "pdf/trees/name_trees.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TScale {
    double X, Y;
};

// What is shorter than a unit is no length but a factor, and so is -1.
double Factor(double wanted, double length)
{
    const double whole = std::trunc(wanted);
    return whole == 0 || whole == -1 ? wanted : wanted / length;
}

TScale ScaleFor(const TPlace& place, double width, double height)
{
    const double x = place.Width != 0 ? Factor(place.Width, width) : 0;
    const double y = place.Height != 0 ? Factor(place.Height, height) : 0;
    if (x == 0 && y == 0) return {1, 1};
    return {x != 0 ? x : std::abs(y), y != 0 ? y : std::abs(x)};
}

// Leads from an upright template to its place. Where y grows downwards, the template would stand on its head.
CMatrix PlaceMatrix(const TPlace& place, TScale scale, double height, int32_t pageCoords)
{
    if (pageCoords == PDF_COORDS_TOP_DOWN) return {scale.X, 0, 0, -scale.Y, place.X, place.Y + height * scale.Y};
    return {scale.X, 0, 0, scale.Y, place.X, place.Y};
}

bool IsFinite(const CMatrix& m)
{
    return std::isfinite(m.a) && std::isfinite(m.d) && std::isfinite(m.e) && std::isfinite(m.f);
}

// Colours blend in a colour space that describes light or inks.
IPDFColorSpace& BlendingSpace(CPDFColors& colors, const TGroupProperties& group)
{
    const int32_t type = group.ColorSpaceType;
    const bool isKnown =
        (type >= PDF_COLOR_SPACE_RGB && type <= PDF_COLOR_SPACE_CAL_RGB) || type == PDF_COLOR_SPACE_ICC_BASED;
    if (!isKnown) throw CDrvException(Error::InvalidBaseColorSpace);
    IPDFColorSpace& space = colors.Space({type, group.ColorSpace}, Error::InvalidBaseColorSpace);
    if (space.IsLab()) throw CDrvException(Error::InvalidBaseColorSpace);
    space.SetUsed();
    return space;
}

} // namespace

// What is shown of a template, and how it gets upright, with its lower left corner at the origin unless its box stands
// elsewhere.
struct CPDFTemplates::TPart {
    double Width, Height;
    CMatrix Turn;
    const TFloatRect* Clip = nullptr;
};

CPDFTemplate& CPDFTemplates::Template(int32_t handle) const
{
    return *ItemAt(m_templates, handle);
}

std::vector<CPDFTemplate*> CPDFTemplates::UsedTemplates() const
{
    std::vector<CPDFTemplate*> templates;
    std::unordered_set<const CBaseResource*> seen; // a file may have several names for one
    for (const auto& [resource, name] : m_core.In<CPDFDrawing>().Object().Resources.Entries(TResourceKind::Template)) {
        if (resource->Kind() == TResourceKind::Template && resource->IsUsed() && seen.insert(resource).second)
            templates.push_back(static_cast<CPDFTemplate*>(resource));
    }
    return templates;
}

CPDFTemplate& CPDFTemplates::UsedTemplate(int32_t index) const
{
    const auto templates = UsedTemplates();
    return *ItemAt(templates, index, Error::InvalidTemplateIndex);
}

CPDFTemplate& CPDFTemplates::Create(const TFloatRect& box)
{
    m_templates.push_back(std::make_unique<CPDFTemplate>(static_cast<int32_t>(m_templates.size())));
    m_templates.back()->BBox = box;
    return *m_templates.back();
}

CPDFTemplate& CPDFTemplates::Begin(const TFloatRect& box)
{
    CPDFTemplate& templ = Create(box);
    m_core.In<CPDFDrawing>().Open(templ);
    return templ;
}

CPDFTemplate& CPDFTemplates::BeginBox(const TRect& box)
{
    CPDFTemplate& templ = Begin(ToFloats(box));
    const bool isTopDown = m_core.In<CPDFDrawing>().State().PageCoords == PDF_COORDS_TOP_DOWN;
    // Both coordinates count from 0 inside the box.
    if (isTopDown && !m_core.Settings.UseVisibleCoords) {
        const TFloatRect outer{0, 0, templ.BBox.Right, templ.BBox.Bottom + templ.BBox.Top};
        templ.OuterCoords = {outer, box.Left, box.Bottom};
    }
    return templ;
}

CPDFGroup& CPDFTemplates::GroupWith(const TGroupProperties& properties)
{
    IPDFColorSpace& colorSpace = BlendingSpace(m_core.In<CPDFColors>(), properties);
    auto& group = m_groups[properties];
    group.ColorSpace = &colorSpace;
    group.Isolated = properties.IsIsolated;
    group.Knockout = properties.IsKnockout;
    return group;
}

CPDFTemplate& CPDFTemplates::BeginGroup(const TRect& box, const TGroupProperties& properties)
{
    CPDFGroup& group = GroupWith(properties);
    const auto& pages = m_core.In<CPDFPages>();
    const TFloatRect outer = pages.CoordsBox();
    CPDFTemplate& templ = Begin(TransformRectBBox(ToFloats(box), pages.Coordinates()));
    templ.Group = &group;
    // A soft mask has no place of its own, so what is drawn in it must lie where it would on the page.
    if (m_core.In<CPDFDrawing>().State().PageCoords == PDF_COORDS_TOP_DOWN)
        templ.OuterCoords = {outer, std::min(box.Left, box.Right), std::min(box.Bottom, box.Top)};
    m_core.In<CPDFDrawing>().BeginContent();
    return templ;
}

void CPDFTemplates::RequireNotOpen(const CPDFTemplate& templ) const
{
    if (m_core.In<CPDFDrawing>().IsOpen(templ)) throw CDrvException(Error::OpenPageDetected);
    if (templ.IsNumbered()) throw CDrvException(Error::NotSupported);
}

void CPDFTemplates::Edit(CPDFTemplate& templ)
{
    RequireNotOpen(templ);
    templ.DropAsRead();
    m_core.In<CPDFDrawing>().Open(templ);
}

void CPDFTemplates::Clear(CPDFTemplate& templ)
{
    RequireNotOpen(templ);
    templ.Clear();
}

CPDFTemplate& CPDFTemplates::Current() const
{
    const auto& drawing = m_core.In<CPDFDrawing>();
    const bool isTemplate = drawing.IsOpen() && drawing.Object().Kind() == TResourceKind::Template &&
                            !dynamic_cast<const CPDFPage*>(&drawing.Object());
    if (!isTemplate) throw CDrvException(Error::NoOpenTemplateDetected);
    return drawing.Object();
}

void CPDFTemplates::End()
{
    Current();
    m_core.In<CPDFDrawing>().End();
}

CPDFTemplates::TPart CPDFTemplates::WholeOf(const CPDFTemplate& templ, int32_t pageCoords)
{
    const TFloatRect& box = templ.BBox;
    TPart part{box.Right - box.Left, box.Top - box.Bottom, {}};
    if (const auto& outer = templ.OuterCoords) {
        part.Turn.e = outer->X - box.Left;
        part.Turn.f = (pageCoords == PDF_COORDS_TOP_DOWN ? -outer->Y : outer->Y) - box.Bottom;
    }
    return part;
}

void CPDFTemplates::Place(int32_t handle, const TPlace& place)
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    CPDFTemplate& templ = Template(handle);
    PlacePart(stack, templ, WholeOf(templ, stack.State.PageCoords), place);
}

std::pair<double, double> ShownSize(const CPDFTemplate& templ)
{
    const auto [left, bottom, right, top] = templ.VisibleBox();
    const double width = (right - left) * templ.UserUnit, height = (top - bottom) * templ.UserUnit;
    return templ.Rotation % 180 == 0 ? std::pair(width, height) : std::pair(height, width);
}

void CPDFTemplates::PlaceEx(int32_t handle, const TPlace& place)
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    CPDFTemplate& templ = Template(handle);
    const auto [left, bottom, right, top] = templ.VisibleBox();
    const auto [width, height] = ShownSize(templ);
    TPart part{width, height, CMatrix::Rotation(-templ.Rotation), templ.Box(PDF_BOX_CROP)};
    // Back to the origin, with the corner that is now the lower left one.
    double x1 = left, y1 = bottom, x2 = right, y2 = top;
    part.Turn.transform(x1, y1);
    part.Turn.transform(x2, y2);
    part.Turn.e = -std::min(x1, x2);
    part.Turn.f = -std::min(y1, y2);
    part.Turn.Multiply({templ.UserUnit, 0, 0, templ.UserUnit, 0, 0});
    PlacePart(stack, templ, part, place);
}

void CPDFTemplates::PlacePart(CPDFStack& stack, CPDFTemplate& templ, const TPart& part, TPlace place)
{
    if (std::trunc(place.Width) == 0) place.Width = 0;
    if (std::trunc(place.Height) == 0) place.Height = 0;
    const TScale scale = ScaleFor(place, part.Width, part.Height);
    // What is mirrored stays in its place.
    place.X -= std::min(part.Width * scale.X, 0.0);
    place.Y -= std::min(part.Height * scale.Y, 0.0);

    CMatrix matrix = part.Turn;
    matrix.Multiply(PlaceMatrix(place, scale, part.Height, stack.State.PageCoords));
    if (!IsFinite(matrix)) throw CDrvException(Error::InvalidValue);
    stack.PlaceXObject(matrix, templ, part.Clip);
}

void CPDFTemplates::PlaceByMatrix(int32_t handle)
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    CPDFTemplate& templ = Template(handle);
    if (!stack.PlaceXObjectByMatrix(templ)) throw CDrvException(Error::InvalidValue);
}

void CPDFTemplates::AddAutoTemplate(int32_t handle, const TPlace& place)
{
    CPDFTemplate& templ = Template(handle);
    if (std::ranges::find(m_autoTemplates, &templ, &TAutoTemplate::Template) == m_autoTemplates.end())
        m_autoTemplates.push_back({&templ, place});
}

void CPDFTemplates::PlaceAutoTemplates()
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    for (const auto& [templ, place] : m_autoTemplates) {
        const TPart part = WholeOf(*templ, stack.State.PageCoords);
        const TScale scale = ScaleFor(place, part.Width, part.Height);
        const CMatrix matrix =
            CMatrix::Product(part.Turn, PlaceMatrix(place, scale, part.Height, stack.State.PageCoords));
        if (IsFinite(matrix)) stack.PlaceXObject(matrix, *templ); // else there's nothing to see
    }
}

CPDFPage& CPDFTemplates::AddHiddenPage()
{
    return *m_hiddenPages.emplace_back(std::make_unique<CPDFPage>(0));
}

void CPDFTemplates::BeginPageTemplate(const CString& name, bool useAutoTemplates)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    drawing.RequireClosed();
    if (name.IsEmpty()) throw CDrvException(Error::StringIsNull);
    CPDFNameTree& names = m_core.In<CPDFNameTrees>().Get("/Templates");
    if (const auto place = names.Find(name)) {
        const auto page = dynamic_cast<CPDFPage*>(names.At(*place).Object);
        if (!page) throw CDrvException(Error::UnknownError);
        drawing.Open(*page);
        return;
    }
    CPDFPage& page = AddHiddenPage();
    m_core.In<CPDFPages>().SetUp(page);
    names.Add(name, page);
    drawing.Open(page);
    if (useAutoTemplates) PlaceAutoTemplates();
}

bool CPDFTemplates::UsesTransparency() const
{
    const auto isGroup = [](const auto& object) { return object->Group != nullptr; };
    return std::ranges::any_of(m_templates, isGroup) || std::ranges::any_of(m_hiddenPages, isGroup);
}

void CPDFTemplates::PrepareFile()
{
    for (const auto& page : m_hiddenPages) {
        for (const auto& area : m_core.Areas()) area->PreparePage(*page);
        page->Content.Merge(m_core.Settings.CompressionLevel);
    }
}

void CPDFTemplates::Free() noexcept
{
    m_hiddenPages.clear();
    m_autoTemplates.clear();
    m_templates.clear();
    m_groups.clear();
}

} // namespace Corvane
