/*
 * Translates blend modes and rendering intents to their PDF names and back. Both tables follow the
 * numbers of their enums, so a position is the value itself for an intent and one less than the
 * value for a blend mode. Reordering a table without its enum would give wrong names.
 */
#pragma once

#include "core/graphics/blend_mode.h"
#include "core/graphics/rendering_intent.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <optional>
#include <string_view>

// What PDF files call blend modes and rendering intents.
namespace Corvane {

// By their numbers; those of blend modes begin with 1.
inline constexpr std::string_view kBlendModeNames[] = {
    "/Normal", "/Color",   "/ColorBurn",  "/ColorDodge", "/Darken",  "/Difference", "/Exclusion", "/HardLight",
    "/Hue",    "/Lighten", "/Luminosity", "/Multiply",   "/Overlay", "/Saturation", "/Screen",    "/SoftLight"};
inline constexpr std::string_view kIntentNames[] = {"/AbsoluteColorimetric", "/Perceptual", "/RelativeColorimetric",
                                                    "/Saturation"};

// The mode must be from 1 to 16, as nothing checks it here: 12 gives entry 11, "/Multiply".
constexpr std::string_view NameOf(DOCDRV::TBlendMode mode)
{
    return kBlendModeNames[static_cast<size_t>(mode) - 1];
}

constexpr std::string_view NameOf(DOCDRV::TRenderingIntent intent)
{
    return kIntentNames[static_cast<size_t>(intent)];
}

constexpr std::optional<DOCDRV::TBlendMode> BlendModeNamed(std::string_view name)
{
    // The slash is part of the name: "/Screen" is entry 14 and gives mode 15, while "Screen" gives
    // nullopt.
    const auto found = std::ranges::find(kBlendModeNames, name);
    if (found == std::end(kBlendModeNames)) return std::nullopt;
    return static_cast<DOCDRV::TBlendMode>(found - kBlendModeNames + 1);
}

constexpr std::optional<DOCDRV::TRenderingIntent> IntentNamed(std::string_view name)
{
    const auto found = std::ranges::find(kIntentNames, name);
    if (found == std::end(kIntentNames)) return std::nullopt;
    return static_cast<DOCDRV::TRenderingIntent>(found - kIntentNames);
}

} // namespace Corvane
