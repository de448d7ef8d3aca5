#pragma once

#include "core/base/bytes.h"
#include "core/graphics/matrix.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace DRV_FONT {

// The operators of DICTs. Those behind the escape byte count from 256.
enum class TCFFKey : uint16_t {
    Version = 0,
    Notice = 1,
    FullName = 2,
    FamilyName = 3,
    Weight = 4,
    FontBBox = 5,
    BlueValues = 6,
    OtherBlues = 7,
    FamilyBlues = 8,
    FamilyOtherBlues = 9,
    StdHW = 10,
    StdVW = 11,
    UniqueID = 13,
    Charset = 15,
    Encoding = 16,
    CharStrings = 17,
    Private = 18,
    Subrs = 19,
    DefaultWidthX = 20,
    NominalWidthX = 21,
    Copyright = 256,
    IsFixedPitch = 256 + 1,
    ItalicAngle = 256 + 2,
    UnderlinePosition = 256 + 3,
    UnderlineThickness = 256 + 4,
    PaintType = 256 + 5,
    CharstringType = 256 + 6,
    FontMatrix = 256 + 7,
    StrokeWidth = 256 + 8,
    BlueScale = 256 + 9,
    BlueShift = 256 + 10,
    BlueFuzz = 256 + 11,
    StemSnapH = 256 + 12,
    StemSnapV = 256 + 13,
    ForceBold = 256 + 14,
    LanguageGroup = 256 + 17,
    ExpansionFactor = 256 + 18,
    InitialRandomSeed = 256 + 19,
    PostScript = 256 + 21,
    ROS = 256 + 30,
    CIDFontVersion = 256 + 31,
    CIDFontRevision = 256 + 32,
    CIDFontType = 256 + 33,
    CIDCount = 256 + 34,
    UIDBase = 256 + 35,
    FDArray = 256 + 36,
    FDSelect = 256 + 37,
    FontName = 256 + 38,
};

// A Top, Font or Private DICT of a CFF program. The operands stay where they are, so a subset gets them unchanged.
class CCFFDict
{
public:
    CCFFDict() = default;
    explicit CCFFDict(std::span<const uint8_t> data);

    bool Has(TCFFKey key) const { return m_operands.contains(key); }
    // Throws unless the key has that many operands.
    std::vector<double> Numbers(TCFFKey key, size_t count) const;
    double Number(TCFFKey key, double missing = 0) const { return Has(key) ? Numbers(key, 1).front() : missing; }

    // Appends the key with its operands, if it's there.
    void CopyTo(DOCDRV::Bytes& out, TCFFKey key) const;

private:
    std::map<TCFFKey, std::span<const uint8_t>> m_operands;
};

void AppendDictEntry(DOCDRV::Bytes& out, TCFFKey key, std::initializer_list<size_t> operands);
void AppendDictMatrix(DOCDRV::Bytes& out, TCFFKey key, const DOCDRV::CMatrix& matrix);

} // namespace DRV_FONT
