#pragma once

#include "core/errors/error_log.h"
#include "core/graphics/matrix.h"
#include "font/cff/cff_dict.h"
#include "font/cff/cff_index.h"
#include "font/cff/type2_charstring.h"
#include "font/cid_system_info.h"
#include "font/named_glyph_font.h"

#include <optional>
#include <span>
#include <vector>

namespace DRV_FONT {

// What a CFF program begins with.
struct TCFFHead {
    explicit TCFFHead(DOCDRV::ByteReader& in);
    // Nothing for a font whose glyphs have names.
    std::optional<TCIDSystemInfo> CIDSystemInfo() const;

    uint8_t MinorVersion = 0;
    std::string_view Name;
    CCFFDict TopDict;
    CCFFIndex Strings;
};

// The engine for the Compact Font Format: a program of its own, or the outlines of an OpenType font.
class CCFF final : public CNamedGlyphFont
{
public:
    // What glyphs share. A font whose glyphs have names has one, its Top DICT.
    struct TFontDict {
        CCFFDict Dict;
        CCFFDict Private;
        CCFFIndex Subrs;
        DOCDRV::CMatrix Matrix; // with that of the Top DICT
        int32_t UnitsPerEm = 1000;
        double DefaultWidth = 0;
        double NominalWidth = 0;
        bool HasType1CharStrings = false;
    };

    // The units count where the program has no matrix.
    CCFF(std::span<const uint8_t> program, DOCDRV::CErrorLog& log, uint16_t unitsPerEm = 1000)
        : CCFF(DOCDRV::ByteReader(program), log, unitsPerEm)
    {}

    size_t GlyphCount() const override { return m_charStrings.Count(); }
    uint16_t GetGlyphWidth(uint16_t glyph) const override;
    void GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const override;
    uint16_t CIDToGID(uint16_t cid) const override;

    // False when damage has shifted the index, so that most glyphs end in the middle of others.
    bool CanDrawMostGlyphs() const;
    bool IsCIDKeyed() const { return m_head.TopDict.Has(TCFFKey::ROS); }
    // The CID of a glyph that is there, or else the SID of its name.
    uint16_t CharsetEntry(uint16_t glyph) const { return m_charset[glyph]; }

    // What a subset is made of.
    const TCFFHead& Head() const { return m_head; }
    std::span<const TFontDict> FontDicts() const { return m_fontDicts; }
    size_t FontDictIndex(uint16_t glyph) const;
    CType2CharString CharString(uint16_t glyph, DOCDRV::WorkBudget& budget) const;
    // A part of an accented glyph.
    uint16_t FindStandardGlyph(uint8_t code) const;
    size_t ProgramSize() const { return m_programSize; }
    void LogDamagedGlyph(const DOCDRV::CDrvException& error) const;

private:
    CCFF(DOCDRV::ByteReader in, DOCDRV::CErrorLog& log, uint16_t unitsPerEm);
    TFontDict ReadFontDict(const DOCDRV::ByteReader& in, CCFFDict dict) const;
    void ReadNameKeyed(const DOCDRV::ByteReader& in);
    void ReadCIDKeyed(DOCDRV::ByteReader in);
    void Describe();
    void Draw(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline, DOCDRV::WorkBudget& budget) const;

    DOCDRV::CErrorLog& m_log;
    size_t m_programSize;
    DOCDRV::CMatrix m_usualMatrix;
    TCFFHead m_head;
    CCFFIndex m_globalSubrs;
    CCFFIndex m_charStrings;
    std::vector<TFontDict> m_fontDicts;
    std::vector<uint16_t> m_charset;
    std::vector<uint8_t> m_fdSelect;
    std::vector<uint16_t> m_glyphOfCID;
};

} // namespace DRV_FONT
