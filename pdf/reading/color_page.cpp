/*
 * Decides whether a page shows colour by interpreting its content until the first coloured thing
 * turns up. CColorFinder receives shapes, shadings and images; plain inks are classified directly,
 * shadings are sampled by CShadingSamples and images are searched pixel by pixel. Whatever is
 * found goes through Tell, which notes it and stops the interpreter. Patterns, shadings and the
 * gray parts of images are remembered, so that content drawn repeatedly isn't examined each time.
 */
#include "pdf/reading/color_page.h"

#include "pdf/color/classify_color.h"
#include "pdf/color/colors.h"
#include "pdf/images/image.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/paint/pattern.h"
#include "pdf/reading/image_pixels.h"
#include "pdf/reading/ink_finder.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;
using ras::TBox;

namespace {

constexpr int kGrayTolerance = 3;   // between the channels of a pixel, of 255
constexpr uint8_t kFullBlack = 251; // of black ink, under which no other is seen
// These count steps, and both ends are tested: a line takes up to 257 samples, a grid 33 by 33 and
// an edge 17.
constexpr int kLineSamples = 256, kGridSamples = 32, kEdgeSamples = 16;

bool IsChromatic(const TPDFColor& color)
{
    return Classify(color) == TColorLook::Chromatic;
}

// Needs three channels at least, and four for CMYK. Channels 10, 12 and 13 differ by 3 and pass as
// gray; 10, 12 and 14 are chromatic. In CMYK, equal amounts of the first three inks count as gray,
// and with black at 251 or more the others don't matter.
bool IsChromatic(const uint8_t* pixel, ColorModel model)
{
    const auto [least, most] = std::minmax({pixel[0], pixel[1], pixel[2]});
    return most - least > kGrayTolerance && (model != ColorModel::CMYK || pixel[3] < kFullBlack);
}

// The part is one of the unit square that the image fills.
bool HasChromaticPixel(const CRasImage& pixels, ColorModel model, const TBox& part)
{
    const ras::TPixelBox whole{0, 0, static_cast<int32_t>(pixels.Width), static_cast<int32_t>(pixels.Height)};
    const CMatrix toPixels{1.0 * pixels.Width, 0, 0, 1.0 * pixels.Height, 0, 0};
    // Clipping to the image keeps the rows and columns below within its pixels, even if the part
    // reaches beyond the unit square.
    const ras::TPixelBox area = Intersection(whole, part.Transformed(toPixels).Pixels());
    for (auto y = static_cast<uint32_t>(area.Y1); y < static_cast<uint32_t>(area.Y2); ++y) {
        for (auto x = static_cast<size_t>(area.X1); x < static_cast<size_t>(area.X2); ++x) {
            const uint8_t* const pixel = pixels.Row(y) + x * pixels.PixelSize;
            if (!IsChromatic(pixel, model)) continue;
            // Only full transparency hides a pixel; an alpha of 1 still lets it count. Alpha is
            // the last byte of a pixel, and a mask is read at the same row and column, so it must
            // be as large as the image.
            const bool isHidden = (pixels.HasAlpha && pixel[pixels.PixelSize - 1] == 0) ||
                                  (pixels.MaskImage && pixels.MaskImage->Row(y)[x] == 0);
            if (!isHidden) return true;
        }
    }
    return false;
}

// Looks at samples of the colours of a shading.
class CShadingSamples
{
public:
    // Only references are kept, so the shading and its paint must outlive the samples.
    CShadingSamples(const CPDFShading& shading, const CPDFShading::TPaint& paint, ColorModel model)
        : m_shading(shading), m_colors(paint.Colors), m_mesh(paint.Mesh), m_model(model)
    {}

    bool HasColor() const
    {
        // Meshes are judged along lines between their corners, function shadings on a grid over
        // both axes of the domain, and axial and radial ones along their single parameter.
        if (IsMesh(m_shading.Type)) return MeshHasColor();
        if (m_shading.Type != TShadingType::Function)
            return AnyStep(kLineSamples, [&](float s) { return HasColor(m_colors.EvalColor1(InDomain(0, s))); });
        return AnyStep(kGridSamples, [&](float x) {
            return AnyStep(kGridSamples,
                           [&](float y) { return HasColor(m_colors.EvalColor2(InDomain(0, x), InDomain(1, y))); });
        });
    }

private:
    // From 0 to 1.
    template <class Test>
    static bool AnyStep(int count, const Test& test)
    {
        // The last step is included, so a count of 1 tests exactly 0 and 1.
        for (int i = 0; i <= count; ++i) {
            if (test(static_cast<float>(i) / static_cast<float>(count))) return true;
        }
        return false;
    }

    float InDomain(size_t axis, float share) const
    {
        // An axis without a domain runs from 0 to 1, where the share is the value itself. With a
        // domain from 2 to 6, a share of 0.25 gives 3.
        if (axis >= m_shading.Domain.size()) return share;
        const auto [low, high] = m_shading.Domain[axis];
        return std::lerp(low, high, share);
    }

    bool HasColor(uint32_t packed) const { return IsChromatic(TPDFColor(m_model, packed)); }

    // A function may lead through any colour between two corners.
    bool EdgeHasColor(const TMeshColor& from, const TMeshColor& to) const
    {
        // Without functions, a single step tests just the two corners.
        return AnyStep(m_shading.Functions.empty() ? 1 : kEdgeSamples, [&](float share) {
            TMeshColor color;
            for (size_t i = 0; i < color.size(); ++i) color[i] = Saturate<uint16_t>(std::lerp(from[i], to[i], share));
            return HasColor(m_colors.EvalVertexColor(color));
        });
    }

    bool MeshHasColor() const
    {
        // The lines start at the first corner: a triangle is sampled from a to b and from a to c,
        // a patch from its first corner to each of the other three.
        const auto hasColor = [&](std::span<const TMeshColor> corners) {
            return std::ranges::any_of(corners.subspan(1),
                                       [&](const TMeshColor& corner) { return EdgeHasColor(corners[0], corner); });
        };
        for (const auto [a, b, c] : m_mesh.Triangles) {
            const auto& vertices = m_mesh.Vertices;
            if (hasColor(std::array{vertices[a].Color, vertices[b].Color, vertices[c].Color})) return true;
        }
        return std::ranges::any_of(m_mesh.Patches, hasColor, &TShadingPatch::Colors);
    }

    const CPDFShading& m_shading;
    const CShadingColors& m_colors;
    const TShadingMesh& m_mesh;
    const ColorModel m_model;
};

// Stops the interpreter at the first colour. Shadings are judged in the device colours that are closest to their own,
// as images are.
class CColorFinder final : public CInkFinder
{
public:
    using CInkFinder::CInkFinder;

    bool HasFound() const { return m_hasFound; }

private:
    // An ink with a pattern has to be let through in any case, since its colours come to light
    // only when SeeShape looks into the pattern.
    bool CaresFor(const CInk& ink) override { return ink.Pattern() || IsChromatic(ink.Color()); }

    void SeeShape(const TBox& box, const CInk& ink, const TContentState& state) override
    {
        CPDFPattern* const pattern = ink.Pattern();
        // An uncoloured pattern takes its colour from the ink, which can differ at each use. It's
        // therefore judged before m_seen is asked, which would skip it the second time.
        if (!pattern || pattern->Type == TPatternType::Uncolored) return Tell(IsChromatic(ink.ShapeColor()));
        if (!m_seen.insert(pattern).second) return;
        if (pattern->Type == TPatternType::Colored) return SearchCell(*pattern);

        CPDFShading* const shading = pattern->Shading;
        if (!shading || !shading->ColorSpace) return;
        // The background belongs to the shading as a pattern, so it's judged here and not in
        // SeeShading, which also serves shadings painted directly.
        if (!shading->Background.empty()) {
            TPDFColor background(*shading->ColorSpace);
            background.SetComponents(shading->Background);
            Tell(IsChromatic(background));
        }
        SeeShading(box, *shading, state);
    }

    void SeeShading(const TBox&, CPDFShading& shading, const TContentState& state) override
    {
        // The whole shading is judged, whatever part of it the box shows, so once is enough.
        if (!shading.ColorSpace || !m_seen.insert(&shading).second) return;
        const ColorModel model = shading.ColorSpace->DeviceModel();
        if (model == ColorModel::Gray) return;
        if (const auto* const paint = shading.CheckShading(m_core.ErrorLog, model, state.Intent))
            Tell(CShadingSamples(shading, *paint, model).HasColor());
    }

    void SeeImage(const TBox& box, const CPDFImage& image, bool isInline, const TContentState& state) override
    {
        const ColorModel model = ModelOf(image);
        CMatrix fromPage = state.CTM;
        // A gray image can't show colour, and a matrix that can't be inverted squeezes the image
        // to nothing. Otherwise the inverse takes the box from the page to the unit square.
        if (model == ColorModel::Gray || !fromPage.Invert()) return;
        const TBox part = box.Transformed(fromPage);
        const TBox known = isInline ? TBox{} : m_grayParts[&image];
        if (known.Contains(part) || !MayRead(Interpreter(), image)) return;

        RequireData(image);
        const auto pixels = ReadPixels(m_core, image, state.Intent);
        // The whole image is searched first. If it's gray or can't be read, the entire square is
        // remembered and later uses need no pixels. If it has colour somewhere, only the shown
        // part decides: an image with a coloured corner leaves the page gray while just its gray
        // middle is visible, and that middle is what gets remembered.
        const bool isGray = !pixels || !HasChromaticPixel(*pixels, model, {0, 0, 1, 1});
        Tell(!isGray && HasChromaticPixel(*pixels, model, part));
        if (!isInline) m_grayParts[&image] = isGray ? TBox{0, 0, 1, 1}.Grown(TBox::kNone) : part;
    }

    void Tell(bool isColor)
    {
        // A gray result must not undo an earlier find, so the flag is only ever set.
        if (!isColor) return;
        m_hasFound = true;
        Interpreter().Stop();
    }

    bool m_hasFound = false;
    std::unordered_set<const CBaseObject*> m_seen;          // patterns and shadings
    std::unordered_map<const CPDFImage*, TBox> m_grayParts; // of the unit square
};

} // namespace

bool IsColorPage(CPDFCore& core, CPDFPage& page)
{
    CColorFinder finder(core);
    finder.Search(page);
    return finder.HasFound();
}

} // namespace Corvane
