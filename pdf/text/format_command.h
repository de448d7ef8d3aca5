#pragma once

#include "core/text/text_view.h"

#include <cstddef>
#include <cstdint>
#include <optional>

namespace Corvane {

// A command inside formatted text, such as "\ul#" or "\FS[12]".
struct TFormatCommand {
    enum TKind : uint8_t {
        Underline,
        StrikeOut,
        UnderlineStrikeOut,
        PageBreak,
        ListItem,
        EndList,
        TabLength,
        Leading,
        CharacterSpacing,
        TextRise,
        TextScaling,
        Font,
        FontSize,
        FillColor,
        Bookmark,
        Alignment,
    };
    TKind Kind;
    size_t Length;     // with its backslash
    double Number = 0; // the argument; of a list item the indent; of a font its handle, or -1
    DOCDRV::TextView Argument = std::string_view(); // as it stands in the brackets
    int32_t Bullet = 159;                           // a character of the list font, or 1000 + n for the number n
    double BulletDistance = 10;                     // of the text from the bullet
};

// The command that the text begins with, if it's a valid one.
std::optional<TFormatCommand> ParseFormatCommand(DOCDRV::TextView text);

} // namespace Corvane
