#pragma once

#include <cstddef>

// Where the fields of the fixed tables stand, by their names in the OpenType specification, and how long a table must
// be to be of use.
namespace DRV_FONT {

namespace Head {
inline constexpr size_t kCheckSumAdjustment = 8;
inline constexpr size_t kMagicNumber = 12;
inline constexpr size_t kUnitsPerEm = 18;
inline constexpr size_t kBoundingBox = 36;
inline constexpr size_t kMacStyle = 44;
inline constexpr size_t kIndexToLocFormat = 50;
inline constexpr size_t kLeastSize = 52;
} // namespace Head

// And vhea, which has the same form.
namespace Hhea {
inline constexpr size_t kAscender = 4;
inline constexpr size_t kDescender = 6;
inline constexpr size_t kNumberOfMetrics = 34;
inline constexpr size_t kLeastSize = 36;
} // namespace Hhea

namespace Maxp {
inline constexpr size_t kNumGlyphs = 4;
inline constexpr size_t kMaxPoints = 6; // the first of the limits
inline constexpr size_t kMaxSizeOfInstructions = 26;
inline constexpr size_t kLeastSize = 6;
inline constexpr size_t kSizeWithLimits = 32;
} // namespace Maxp

namespace OS2 {
inline constexpr size_t kWeightClass = 4;
inline constexpr size_t kType = 8;
inline constexpr size_t kStrikeoutSize = 26;
inline constexpr size_t kStrikeoutPosition = 28;
inline constexpr size_t kPanose = 32;
inline constexpr size_t kUnicodeRanges = 42;
inline constexpr size_t kVendor = 58;
inline constexpr size_t kSelection = 62;
inline constexpr size_t kFirstCharIndex = 64;
inline constexpr size_t kLastCharIndex = 66;
inline constexpr size_t kTypoAscender = 68;
inline constexpr size_t kTypoDescender = 70;
inline constexpr size_t kWinAscent = 74;
inline constexpr size_t kLeastSize = 78;
} // namespace OS2

namespace Post {
inline constexpr size_t kItalicAngle = 4;
inline constexpr size_t kUnderlinePosition = 8;
inline constexpr size_t kUnderlineThickness = 10;
inline constexpr size_t kIsFixedPitch = 12;
inline constexpr size_t kLeastSize = 16;
inline constexpr size_t kNumGlyphs = 32; // in version 2, behind what all versions have
} // namespace Post

} // namespace DRV_FONT
