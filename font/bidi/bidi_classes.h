#pragma once

#include <cstdint>

namespace DRV_FONT {

// The directional classes of Unicode 5.0, which knows no isolates. The state tables of the reordering have
// the classes up to ET for columns, in this order.
enum class BidiClass : uint8_t { ON, L, R, AN, EN, AL, NSM, CS, ES, ET, BN, S, WS, B, RLO, RLE, LRO, LRE, PDF };

// The class of a UTF-16 unit; the halves of a surrogate pair are L.
BidiClass BidiFullClass(char16_t unit);

// The same with separators and white space as neutrals, as embeddings and weak types see them.
BidiClass BidiResolvingClass(char16_t unit);

// The character's mirror image, or the character itself when it has none.
char16_t BidiMirrored(char16_t unit);

} // namespace DRV_FONT
