/*
 * Creates and changes Separation and DeviceN colour spaces, which the host knows by handles that
 * run from 0 to Count() - 1. Alternate and SpotSpace turn what the host passes into objects and
 * refuse the wrong kinds. The functions that change a space check their arguments first and alter
 * it last, so a refused call leaves it as it was. Each change also goes through DropAsRead, here
 * or in SetAlternate.
 */
#include "pdf/color/spot_colors.h"

#include "pdf/color/device_n_color_space.h"
#include "pdf/color/postscript_function.h"
#include "pdf/color/sampled_function.h"
#include "pdf/color/separation_color_space.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The comparison relies on the order of the PDF_COLOR_SPACE constants. A type outside of the range
// is refused before its handle is looked up.
IPDFColorSpace& Alternate(CPDFColors& colors, CPDFColors::TSpaceName name)
{
    if (name.Type < PDF_COLOR_SPACE_RGB || name.Type > PDF_COLOR_SPACE_ICC_BASED)
        throw CDrvException(Error::InvalidBaseColorSpace);
    return colors.Space(name, Error::InvalidHandle);
}

// A handle that exists but belongs to another kind of colour space gets the same error as one that
// doesn't exist.
template <class Space>
Space& SpotSpace(const CPDFColors& colors, int32_t handle)
{
    if (const auto space = dynamic_cast<Space*>(&colors.Space(handle))) return *space;
    throw CDrvException(Error::InvalidHandle);
}

// What stands for the tints of one ink.
IPDFFunction& AddTint(CPDFColors& colors, const IPDFColorSpace& alternate, uint32_t color)
{
    return colors.Add(std::make_unique<CSampledFunction>(color, alternate.Components(), alternate.IsLab()));
}

// Only for changes: it makes the attributes when there are none. Callers that merely take
// something back look at space.Attributes first, or the space would end up with empty ones.
CDeviceNOptions& Attributes(CDeviceNColorSpace& space)
{
    space.DropAsRead();
    if (!space.Attributes) space.Attributes = std::make_unique<CDeviceNOptions>();
    return *space.Attributes;
}

} // namespace

int32_t CreateSeparation(CPDFColors& colors, TNameValue colorant, CPDFColors::TSpaceName alternate, uint32_t color)
{
    if (colorant.IsEmpty()) throw CDrvException(Error::StringIsNull);
    IPDFColorSpace& space = Alternate(colors, alternate);
    // Alternate comes first because the tint function needs the component count of the space, and
    // so that a type it refuses adds no function.
    IPDFFunction& tint = AddTint(colors, space, color);
    colors.Add(std::make_unique<CSeparationColorSpace>(colors.Context(), std::move(colorant), space, tint));
    return colors.Count() - 1;
}

// The space is changed in place: its handle and the name of its ink stay, and only what stands for
// the ink is replaced.
void ChangeSeparationColor(CPDFColors& colors, int32_t separation, uint32_t color, CPDFColors::TSpaceName alternate)
{
    auto& space = SpotSpace<CSeparationColorSpace>(colors, separation);
    IPDFColorSpace& newAlternate = Alternate(colors, alternate);
    space.SetAlternate(newAlternate, AddTint(colors, newAlternate, color)); // others may share the old tints
}

int32_t CreateDeviceN(CPDFColors& colors, std::vector<TNameValue> colorants, std::string_view program,
                      CPDFColors::TSpaceName alternate)
{
    IPDFColorSpace& space = Alternate(colors, alternate);
    const size_t count = colorants.size();
    auto tint = std::make_unique<CPostScriptFunction>(program, count, space.Components(), space.IsLab());
    // This happens before anything is added, so a program that throws leaves the colours
    // unchanged.
    tint->Prepare(count, space.Components()); // refuses a faulty program
    // The inner Add is an argument of the constructor and so runs first. The space is added last,
    // which is why the count gives its handle below.
    colors.Add(std::make_unique<CDeviceNColorSpace>(colors.Context(), std::move(colorants), space,
                                                    colors.Add(std::move(tint))));
    return colors.Count() - 1;
}

void SetProcessColorants(CPDFColors& colors, int32_t deviceN, std::vector<TNameValue> components,
                         CPDFColors::TSpaceName processSpace)
{
    auto& space = SpotSpace<CDeviceNColorSpace>(colors, deviceN);
    if (components.empty()) {
        // Without attributes there is nothing to take back, and calling Attributes() would create
        // them.
        if (space.Attributes) Attributes(space).Process.reset();
        return;
    }
    // RGB to GRAY must be neighbours, and their numbers must match those of ColorModel for the
    // cast below. Any other type is found by its handle alone.
    const bool isDevice = processSpace.Type >= PDF_COLOR_SPACE_RGB && processSpace.Type <= PDF_COLOR_SPACE_GRAY;
    IPDFColorSpace& process =
        isDevice ? colors.Device(static_cast<ColorModel>(processSpace.Type)) : colors.Space(processSpace.Handle);
    // The handle may lead to any kind of colour space, so the object found is checked and not the
    // type that was passed.
    if (!process.IsDevice() && process.Type() != TColorSpaceType::ICCBased)
        throw CDrvException(Error::InvalidBaseColorSpace);
    // One name for each component: a process space of CMYK takes exactly four.
    if (process.Components() != components.size()) throw CDrvException(Error::WrongComponentCount);
    process.SetUsed();
    Attributes(space).Process = {&process, std::move(components)};
}

void SetSeparations(CPDFColors& colors, int32_t deviceN, const std::vector<TNameValue>& colorants,
                    std::span<const int32_t> separations)
{
    auto& space = SpotSpace<CDeviceNColorSpace>(colors, deviceN);
    // Collected aside, so that an error at a later colorant leaves the former list in place.
    std::vector<CDeviceNOptions::TEntry<IPDFColorSpace*>> entries;
    for (size_t i = 0; i < colorants.size(); ++i) {
        const TNameValue& colorant = colorants[i];
        if (std::ranges::find(space.Colorants, colorant) == space.Colorants.end())
            throw CDetailedException(Error::ColorantNotDefined, {colorant.Text().substr(1)});
        // The index is that of the colorants, so the caller must pass at least as many separations
        // as names.
        auto& separation = SpotSpace<CSeparationColorSpace>(colors, separations[i]);
        // The entry is found by its name, so the separation has to be for the very same ink.
        if (separation.Colorant != colorant)
            throw CDetailedException(Error::ColorantMismatch,
                                     {colorant.Text().substr(1), separation.Colorant.Text().substr(1)});
        entries.push_back({colorant, &separation});
    }
    for (const auto& entry : entries) entry.Content->SetUsed();
    // Replaces the whole list. With no names, existing attributes get an empty list, and a space
    // without attributes isn't given any.
    if (space.Attributes || !entries.empty()) Attributes(space).Colorants = std::move(entries);
}

int32_t RenameSpotColor(CPDFColors& colors, const TNameValue& colorant, const TNameValue& newName)
{
    // "None" is the colorant that leaves no marks, so an empty name takes the ink out of the
    // print.
    const TNameValue name = newName.IsEmpty() ? TNameValue("None") : newName;
    int32_t count = 0;
    const auto rename = [&](IPDFColorSpace& space, TNameValue& place) {
        space.DropAsRead();
        place = name;
        ++count;
    };
    for (int32_t i = 0; i < colors.Count(); ++i) {
        IPDFColorSpace& space = colors.Space(i);
        // A Separation takes any name. DeviceN spaces are passed over when the new name is "All"
        // and keep the old one, so they don't add to the count.
        if (const auto separation = dynamic_cast<CSeparationColorSpace*>(&space)) {
            if (separation->Colorant == colorant) rename(space, separation->Colorant);
        } else if (const auto deviceN = dynamic_cast<CDeviceNColorSpace*>(&space); deviceN && !name.Is("All")) {
            const auto place = std::ranges::find(deviceN->Colorants, colorant);
            if (place == deviceN->Colorants.end()) continue;
            rename(space, *place);
            if (!deviceN->Attributes) continue;
            // The descriptions are looked up by name and have to follow the colorant. This doesn't
            // count again: a DeviceN space adds one to the result, however many entries change.
            for (auto& entry : deviceN->Attributes->Colorants)
                if (entry.Colorant == colorant) entry.Colorant = name;
        }
    }
    // Told once after the loop, and not at all when no space had the ink.
    if (count > 0) colors.Context().Changed();
    return count;
}

} // namespace Corvane
