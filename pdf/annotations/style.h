#pragma once

#include "core/graphics/packed_color.h"

#include <corvane.h>
#include <cstdint>
#include <string_view>
#include <vector>

struct IFont;

// How annotations and form fields look, as far as their dictionaries tell.
namespace Corvane {

class CEntryWriter;
struct TTextState;

inline constexpr DOCDRV::TPackedColor kNoAnnotColor{PDF_NO_COLOR};

// A colour of the host, for which every other colour space is gray.
DOCDRV::TPackedColor AnnotColor(uint32_t color, int32_t colorSpace);
// As the records report it. No colour stays what it is.
uint32_t ToRGB(DOCDRV::TPackedColor color);

// By the numbers of PDF_HIGHLIGHT_... and PDF_BORDER_...
inline constexpr std::string_view kHighlightModes[] = {"/N", "/I", "/O", "/P", "/T"};
inline constexpr std::string_view kBorderStyles[] = {"/S", "/B", "/I", "/U", "/D"};

void WriteHighlightMode(CEntryWriter& entries, int32_t mode);

struct TAnnotBorder {
    int32_t Style = PDF_BORDER_SOLID;
    float Width = 1;
    std::vector<float> Dash;
    bool IsUntold = false;   // by its file, which browsers take for none at all, and unchanged since
    bool IsFromFile = false; // which told one: without a colour it's black

    // Dashes make the style dashed. A border without a width has none.
    void SetDash(const std::vector<float>& lengths);
    // The dashes that show, also when only the style asks for them.
    std::vector<float> ShownDash() const;
    // Only some kinds of annotations know styles. Nothing is written where the border came from a file unchanged.
    void Write(CEntryWriter& entries, bool withStyle) const;

    friend bool operator==(const TAnnotBorder&, const TAnnotBorder&) = default;
};

// The text that a viewer sets in a field or a text box.
struct TDefaultAppearance {
    IFont* Font = nullptr;
    float FontSize = 0; // 0 fits the text into the box
    DOCDRV::TPackedColor TextColor{0, DOCDRV::ColorModel::Gray};
    float CharacterSpacing = 0;
    float Scaling = 100;
    float WordSpacing = 0;

    // With the spacing of a graphics state.
    void SetFont(IFont* font, double size, const TTextState& spacing);
    // Nothing without a font.
    void Write(CEntryWriter& entries) const;

    friend bool operator==(const TDefaultAppearance&, const TDefaultAppearance&) = default;
};

} // namespace Corvane
