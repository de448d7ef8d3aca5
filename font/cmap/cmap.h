#pragma once

#include "core/base/bytes.h"
#include "core/text/text_view.h"
#include "font/cid_system_info.h"
#include "font/cmap/code_ranges.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace DRV_FONT {

// What a CMap says about itself.
struct TCMapInfo {
    std::string Name;
    TCIDSystemInfo Collection;
    std::string UseCMapName; // of the one that it builds on
    int32_t WMode = 0;       // 1 for vertical writing
    int32_t CIDCount = 0;
    int32_t Type = 1;
    float Version = 1;

    // From its comments.
    std::string NeededResource;
    std::string ResourceName;
    std::string Title;
    float DSCVersion = 1;
};

struct TCMapCode {
    uint32_t Value = 0;
    uint8_t Length = 0; // in the bytes or units of the text
};

// Tells the codes of a text apart, and maps them to CIDs or to Unicode. It's made by ParseCMap and never changes.
class CCMap
{
public:
    // What bytes pass for that make no code. It maps to nothing.
    static constexpr uint32_t kNoCode = UINT32_MAX;

    // Identity-H or Identity-V: each code of two bytes maps to itself.
    static std::shared_ptr<const CCMap> Identity(bool isVertical = false);

    const TCMapInfo& Info() const { return m_info; }
    bool IsVertical() const { return m_info.WMode == 1; }
    bool IsIdentityOrdering() const { return m_info.Collection.IsIdentityOrdering(); }
    // It deviates from the format; it maps codes that it didn't declare.
    bool HasIrregularities() const { return m_isIrregular; }
    bool HasImplicitRanges() const { return m_hasImplicitRanges; }
    bool HasCodes() const { return !m_codeSpaces.empty(); }
    size_t GetMaxCodeLength() const { return m_maxLength; }

    // For embedding it: the CMap that it builds on or null, and its text if that was to be kept.
    const std::shared_ptr<const CCMap>& Base() const { return m_base; }
    std::span<const uint8_t> Program() const { return m_program; }

    // The first code of a text, of length 0 only if that is empty.
    TCMapCode DecodeCode(std::span<const uint8_t> text) const;
    // The same for text that holds its codes in units of two bytes.
    TCMapCode DecodeCodeUnits(std::u16string_view text) const;
    // How many bytes such a code takes in a content stream.
    uint8_t LengthOfCode(uint32_t code) const;

    // The CID of a code, or the first unit of its text.
    uint16_t MapCode(uint32_t code) const;
    // Appends the text of a code; false when it has none.
    bool MapCodeToUnicode(uint32_t code, std::u16string& text) const;
    // The first character of that text, 0 when there is none.
    char32_t MapCodeToCharacter(uint32_t code) const;
    // A code that maps to this value alone.
    std::optional<uint32_t> FindCode(uint16_t value) const;
    std::optional<uint32_t> FindSpaceCode() const { return FindCode(u' '); }

private:
    friend class CCMapParser;

    struct TCodeSpace {
        uint32_t Low;
        uint32_t High;
        uint8_t Length;

        bool Contains(TCMapCode code) const { return code.Length == Length && code.Value >= Low && code.Value <= High; }
        bool ContainsEachByte(TCMapCode code) const;
    };

    TCMapInfo m_info;
    std::shared_ptr<const CCMap> m_base;
    DOCDRV::Bytes m_program;

    std::vector<TCodeSpace> m_codeSpaces; // with those of the base
    uint8_t m_minLength = 1;
    uint8_t m_maxLength = 1;
    CCodeRanges m_mappings;
    std::vector<std::u16string> m_prefixes{1}; // the units of a text before its last one, which mostly are none
    CCodeRanges m_notdefs;                     // all codes of a range have its value

    bool m_isIrregular = false;
    bool m_hasImplicitRanges = false;
};

} // namespace DRV_FONT
