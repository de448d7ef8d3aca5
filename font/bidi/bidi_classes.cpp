/*
 * Finds a UTF-16 unit's directional class through two tables, so that blocks with equal classes
 * can share one row, and its mirror image by binary search.
 */
#include "font/bidi/bidi_classes.h"

#include <algorithm>
#include <iterator>

namespace DRV_FONT {
namespace {

#include "font/bidi/bidi_classes.inc"

} // namespace

BidiClass BidiFullClass(char16_t unit)
{
    constexpr size_t kBlock = std::size(kClassInBlock[0]);
    return static_cast<BidiClass>(kClassInBlock[kBlockOfCharacter[unit / kBlock]][unit % kBlock]);
}

BidiClass BidiResolvingClass(char16_t unit)
{
    const BidiClass found = BidiFullClass(unit);
    const bool neutral = found == BidiClass::S || found == BidiClass::WS || found == BidiClass::B;
    return neutral ? BidiClass::ON : found;
}

char16_t BidiMirrored(char16_t unit)
{
    const auto character = [](const char16_t(&pair)[2]) { return pair[0]; };
    // The search needs kMirrored sorted by the first unit of each pair; without an exact hit the
    // unit comes back unchanged.
    const auto found = std::ranges::lower_bound(kMirrored, unit, {}, character);
    return found != std::end(kMirrored) && (*found)[0] == unit ? (*found)[1] : unit;
}

} // namespace DRV_FONT
