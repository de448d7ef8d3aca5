#pragma once

#include "core/text/text_string.h"

#include <array>
#include <corvane.h>
#include <cstdint>
#include <optional>
#include <vector>

namespace Corvane {

// What fills its room exactly fits into it, whatever the rounding.
inline constexpr double kFitTolerance = 0.001;

// The widths of a border, margin or padding.
struct TCellBox {
    double Left = 0, Right = 0, Top = 0, Bottom = 0;

    double Width() const { return Left + Right; }
    double Height() const { return Top + Bottom; }
};

// By its upper left corner, in coordinates that run upwards.
struct TCellRect {
    double X = 0, Y = 0, Width = 0, Height = 0;

    double Bottom() const { return Y - Height; }
    TCellRect Inside(const TCellBox& box) const
    {
        return {X + box.Left, Y - box.Top, Width - box.Width(), Height - box.Height()};
    }
};

// Tables outlive documents, so they name colour spaces and fonts instead of pointing to them.
struct TCellColor {
    int32_t SpaceType = PDF_COLOR_SPACE_RGB;
    int32_t SpaceHandle = -1;
    std::vector<float> Components;
};

struct TCellFont {
    DOCDRV::CString Name;
    int32_t Style = 0;
    bool Embed = false;
    int32_t CodePage = PDF_CP_1252;
};

inline constexpr int32_t kCellColors = PDF_CELL_COLOR_TEXT + 1;
inline constexpr int32_t kCellBoxes = PDF_CELL_BOX_PADDING + 1;

// What the host has set for a table, column, row or cell.
struct TCellProperties {
    std::array<std::optional<TCellColor>, kCellColors> Colors; // by PDF_CELL_COLOR_...
    std::array<std::optional<TCellBox>, kCellBoxes> Boxes;     // by PDF_CELL_BOX_...
    std::optional<TCellFont> Font;
    std::optional<float> FontSize;
    std::optional<int32_t> FontSelMode;
    std::optional<int32_t> Orientation; // 0, 90, 180 or 270
};

// What holds in one place of a table: the properties of table, column, row and cell, each over those before it.
struct TCellState {
    std::array<const TCellColor*, kCellColors> Colors{};
    std::array<const TCellBox*, kCellBoxes> Boxes{};
    const TCellFont* Font = nullptr;
    float FontSize = 10;
    int32_t FontSelMode = PDF_FONT_SELECT_FAMILY_NAME;
    int32_t Orientation = 0;
    uint32_t Flags = 0;
    double RowHeight = 0; // as far as it's known while sizes are measured

    void Apply(const TCellProperties& properties);

    TCellBox Box(int32_t kind) const { return Boxes[kind] ? *Boxes[kind] : TCellBox(); }
    // Margin, border and padding together.
    TCellBox AllBoxes() const;
    bool IsSideways() const { return Orientation % 180 != 0; }
};

} // namespace Corvane
