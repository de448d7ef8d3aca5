#pragma once

#include "pdf/annotations/style.h"

#include <optional>
#include <string_view>

namespace Corvane {

class CPDFTemplate;

// How paint shows what lies below it, such as marked text.
struct TPaintMixing {
    float Opacity = 1;
    bool Multiplies = false;

    friend bool operator==(const TPaintMixing&, const TPaintMixing&) = default;
};

// What the appearance of an annotation shows, as far as it matters to the one that takes its place.
struct TOldDrawing {
    // How the most opaque paint of each sort mixes. Nothing where there is none.
    std::optional<TPaintMixing> Areas, Lines, Text;
    // Of the first text. No colour is one that the library doesn't know.
    const IFont* TextFont = nullptr;
    double TextSize = 0;
    DOCDRV::TPackedColor TextColor = kNoAnnotColor;
    bool HasPictures = false;     // or more than is read
    bool HasStyledText = false;   // in several fonts or colours
    bool HasOtherLetters = false; // than the text that it's for
    bool HasTurnedText = false;   // or stretched

    // For what is drawn now, of which the old one may have had nothing.
    TPaintMixing AreaMixing() const { return Areas ? *Areas : Text ? *Text : Lines.value_or(TPaintMixing()); }
    TPaintMixing LineMixing() const { return Lines ? *Lines : Text ? *Text : Areas.value_or(TPaintMixing()); }
    TPaintMixing TextMixing() const { return Text ? *Text : LineMixing(); }
};

TOldDrawing ReadOldDrawing(const CPDFTemplate& appearance, std::u16string_view text);

} // namespace Corvane
