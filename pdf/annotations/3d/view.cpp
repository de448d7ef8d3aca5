#include "pdf/annotations/3d/view.h"

#include "core/errors/error.h"
#include "pdf/annotations/annotation.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <iterator>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kWidestView = 180; // in degrees

// By the numbers of PDF_3D_RENDER_..., PDF_3D_LIGHT_... and PDF_3D_SCALE_...
constexpr std::string_view kRenderModes[] = {"/BoundingBox",
                                             "/HiddenWireframe",
                                             "/Illustration",
                                             "/ShadedIllustration",
                                             "/ShadedVertices",
                                             "/ShadedWireframe",
                                             "/Solid",
                                             "/SolidOutline",
                                             "/SolidWireframe",
                                             "/Transparent",
                                             "/TransparentBoundingBox",
                                             "/TransparentBoundingBoxOutline",
                                             "/TransparentWireframe",
                                             "/Vertices",
                                             "/Wireframe"};
constexpr std::string_view kLightings[] = {"/Artwork",  "/Blue",  "/CAD",  "/Cube",    "/Day", "/Hard",
                                           "/Headlamp", "/Night", "/None", "/Primary", "/Red", "/White"};
constexpr std::string_view kScaleTypes[] = {"", "/W", "/H", "/Min", "/Max"};
// By the numbers of PDF_3D_VIEW_...
constexpr std::string_view kNamedViews[] = {"/D", "/F", "/L", "/N", "/P"};

// The number behind the last name stands for no dictionary at all, and any other one for the usual name.
void WriteSubtype(CEntryWriter& entries, std::string_view key, std::span<const std::string_view> names, int32_t choice,
                  int32_t usual)
{
    if (choice == std::ssize(names)) return;
    entries.Dictionary(
        key, [&] { entries.Choice("/Subtype", names, choice >= 0 && choice < std::ssize(names) ? choice : usual); });
}

void WriteProjection(CEntryWriter& entries, const T3DProjection& projection)
{
    entries.Name("/Subtype", projection.Type == PDF_3D_ORTHOGRAPHIC ? "/O" : "/P");
    if (projection.Type == PDF_3D_PERSPECTIVE)
        entries.Real("/FOV", projection.Value);
    else if (projection.Value != 0)
        entries.Real("/OS", projection.Value);
    if (projection.ScaleType == PDF_3D_SCALE_VALUE) entries.Real("/PS", projection.Scale);
    entries.Choice("/PS", kScaleTypes, projection.ScaleType);
}

} // namespace

void CPDF3DView::SetProjection(const T3DProjection& projection)
{
    if (!(projection.Value >= 0) || (projection.Type == PDF_3D_PERSPECTIVE && projection.Value > kWidestView))
        throw CDrvException(Error::FieldOfViewFOVMustBetween0And180For);
    m_projection = projection;
}

void CPDF3DView::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    entries.Name("/Type", "/3DView");
    entries.Text("/XN", Name);
    if (BackColor) entries.Dictionary("/BG", [&] { entries.Color("/C", {*BackColor & 0xFFFFFF}); });
    WriteSubtype(entries, "/LS", kLightings, Lighting, PDF_3D_LIGHT_NONE);
    if (CenterOfOrbit > 0) entries.Real("/CO", CenterOfOrbit);
    entries.Name("/MS", Camera.empty() ? "/U3D" : "/M");
    entries.Numbers("/C2W", Camera);
    if (Camera.empty()) entries.Text("/U3DPath", Name);
    if (m_projection) entries.Dictionary("/P", [&] { WriteProjection(entries, *m_projection); });
    WriteSubtype(entries, "/RM", kRenderModes, RenderMode, PDF_3D_RENDER_SOLID);
    writer.EndDictionary(*this);
}

bool CPDFGoTo3DViewAction::CanRun() const
{
    return IsUsed() && (IsNumbered() || (m_annot.IsUsed() && m_annot.Page));
}

void CPDFGoTo3DViewAction::ForEachOwnChild(const Visitor& visit) const
{
    if (m_view) visit(*m_view);
}

void CPDFGoTo3DViewAction::WriteEntries(CEntryWriter& entries) const
{
    const bool isKnown = m_namedView >= 0 && m_namedView < std::ssize(kNamedViews);
    entries.Reference("/TA", &m_annot);
    if (m_view)
        entries.Reference("/V", m_view);
    else
        entries.Name("/V", kNamedViews[isKnown ? m_namedView : PDF_3D_VIEW_DEFAULT]);
}

} // namespace Corvane
