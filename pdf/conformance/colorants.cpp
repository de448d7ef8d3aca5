/*
 * Gives the DeviceN colour spaces of a document the descriptions that their spot inks lack, each
 * one a Separation colour space. DescribeSpotColors collects the Separation spaces by name, and
 * Describe then reuses one with the same name and a similar colour, or adds one made from the
 * tints of the DeviceN space. New ones join the collection, so that later spaces can share them.
 * Its keys are views of the names in the spaces, which mustn't change meanwhile.
 */
#include "pdf/conformance/colorants.h"

#include "core/base/saturate.h"
#include "pdf/color/colors.h"
#include "pdf/color/device_n_color_space.h"
#include "pdf/color/sampled_function.h"
#include "pdf/color/separation_color_space.h"
#include "pdf/color/tint_samples.h"
#include "pdf/conformance/file_objects.h"
#include "pdf/conformance/findings.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>
#include <memory>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

// An ink needs none when it has one of the names below, when it's a component of the process
// space, or when the attributes describe it already.
bool NeedsDescription(const CDeviceNColorSpace& space, const TNameValue& colorant)
{
    constexpr std::string_view kProcessColorants[] = {"Cyan", "Magenta", "Yellow", "Black", "None"};
    if (std::ranges::any_of(kProcessColorants, [&](std::string_view name) { return colorant.Is(name); })) return false;
    if (!space.Attributes) return true;
    const auto& process = space.Attributes->Process;
    if (process && std::ranges::find(process->Components, colorant) != process->Components.end()) return false;
    return std::ranges::none_of(space.Attributes->Colorants,
                                [&](const auto& described) { return described.Colorant == colorant; });
}

// What stands for one ink while there is none of the others.
std::unique_ptr<CSampledFunction> TintOf(const CDeviceNColorSpace& space, size_t ink)
{
    constexpr int32_t kSteps = 256;
    const size_t components = space.Base()->Components();
    IPDFFunction& tints = space.TintTransform();
    // Evaluate below depends on this, and on buffers with the same counts.
    tints.Prepare(space.Components(), components);

    auto tint = std::make_unique<CSampledFunction>();
    tint->Domain = {{0, 1}};
    // The samples below are scaled to this Range, so the two have to agree.
    tint->Range = TintRange(components, space.Base()->IsLab());
    tint->Size = {kSteps};
    tint->BitsPerSample = 8;
    Bytes samples;
    // All inks start at 0, and only the one in question is changed, so the others stay out of the
    // result.
    std::vector<float> inks(space.Components());
    std::vector<float> color(components);
    for (int32_t step = 0; step < kSteps; ++step) {
        inks[ink] = static_cast<float>(step) / (kSteps - 1);
        tints.Evaluate(inks, color);
        for (size_t i = 0; i < components; ++i) {
            const TInterval range = tint->Range[i];
            // Stretches the Range to a byte: 0 in a range from -128 to 127 becomes 128. Limiting
            // comes first, so that neither a value outside nor not-a-number gets through.
            samples.push_back(SaturateRound<uint8_t>(255 * (range.Limit(color[i]) - range.Min) / range.Length()));
        }
    }
    tint->Samples = CComprStream(std::move(samples));
    return tint;
}

// By their names. A file may describe an ink only once, but files that were joined can have other inks of that name.
using TDescriptions = std::multimap<std::string_view, CSeparationColorSpace*>;

// Compares the ink, without the others, at half and at full tint. Both colours must agree in RGB,
// where each component may differ by 48 but not by 49.
bool LooksAlike(CDeviceNColorSpace& space, size_t ink, CSeparationColorSpace& alone)
{
    constexpr int32_t kTolerance = 48; // the same ink in Lab and in CMYK differs by up to 41
    const auto isNear = [](int32_t a, int32_t b) { return std::abs(a - b) <= kTolerance; };
    try {
        const auto mixed = space.Converter(ColorModel::RGB, TRenderingIntent::RelativeColorimetric);
        const auto single = alone.Converter(ColorModel::RGB, TRenderingIntent::RelativeColorimetric);
        std::vector<float> inks(space.Components());
        return std::ranges::all_of(std::array{0.5f, 1.0f}, [&](float tint) {
            inks[ink] = tint;
            return std::ranges::equal(mixed->Convert(inks), single->Convert({&tint, 1}), isNear);
        });
    } catch (const CDrvException&) {
        return false; // a damaged one is like none
    }
}

// Some viewers take the colour of the ink from there, instead of from the space.
CSeparationColorSpace* FindDescription(const TDescriptions& known, CDeviceNColorSpace& space, size_t ink)
{
    // Several spaces can have the name, so each is compared. Equal keys keep the order in which
    // they were added, so spaces that the file had come before new ones.
    const auto [begin, end] = known.equal_range(space.Colorants[ink].Text());
    const auto found =
        std::find_if(begin, end, [&](const auto& entry) { return LooksAlike(space, ink, *entry.second); });
    return found == end ? nullptr : found->second;
}

void Describe(CPDFColors& colors, CDeviceNColorSpace& space, TDescriptions& known)
{
    for (size_t ink = 0; ink < space.Colorants.size(); ++ink) {
        const TNameValue& colorant = space.Colorants[ink];
        if (!NeedsDescription(space, colorant)) continue;
        CSeparationColorSpace* described = FindDescription(known, space, ink);
        if (!described) {
            // The function is added first, because the new space refers to it.
            IPDFFunction& tint = colors.Add(TintOf(space, ink));
            described =
                &colors.Add(std::make_unique<CSeparationColorSpace>(colors.Context(), colorant, *space.Base(), tint));
            described->SetUsed();
            // A later DeviceN space with this ink can now find it, instead of getting another one.
            known.emplace(described->Colorant.Text(), described);
        }
        // Reached only when a description is lacking, so a space that has them all isn't touched.
        space.DropAsRead();
        if (!space.Attributes) space.Attributes = std::make_unique<CDeviceNOptions>();
        // From now on NeedsDescription answers false for this name, so a colorant that is listed
        // twice gets one entry.
        space.Attributes->Colorants.push_back({colorant, described});
    }
}

} // namespace

void DescribeSpotColors(CFindings& findings)
{
    TDescriptions known;
    for (CSeparationColorSpace* const space : ObjectsOfFile<CSeparationColorSpace>(findings.Core))
        known.emplace(space->Colorant.Text(), space);
    // All Separation spaces must be known before the first DeviceN space is handled, or inks would
    // be described anew although the file has them.
    for (CDeviceNColorSpace* const space : ObjectsOfFile<CDeviceNColorSpace>(findings.Core)) {
        // Caught for each space by itself: the error becomes a finding, and the next space still
        // gets its turn. Entries made before the error stay.
        try {
            Describe(findings.Core.In<CPDFColors>(), *space, known);
        } catch (const CDrvException& error) {
            findings.Add(error.Code());
        }
    }
}

} // namespace Corvane
