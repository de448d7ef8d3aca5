#pragma once

#include "font/font_style.h"
#include "pdf/ground/core.h"

#include <array>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

struct IFont;

namespace DRV_FONT {
class IRasterFont;
struct TStdFontRecord;
} // namespace DRV_FONT

namespace Corvane {

// Fonts of the host for values with letters that the fonts of their fields lack.
class CPDFLetterFonts : public CPDFArea
{
public:
    explicit CPDFLetterFonts(CPDFCore& core) : CPDFArea(core) {}

    // The one that has the most of the letters that another font lacks, and all that are present there. Among such ones
    // that which looks most like the other font. It's embedded with what it shows. Null when none has more.
    IFont* Find(const IFont& like, const std::set<char32_t>& present, const std::set<char32_t>& missing);

    void Free() noexcept override;

private:
    static constexpr std::string_view kMeasuredLetters = "aegimnorstwAEHMOW"; // they tell families apart

    struct TWidths : std::array<int32_t, kMeasuredLetters.size()> {
        explicit TWidths(const DRV_FONT::IRasterFont& program);
    };
    // What is known of a font file. It stays known for the next document.
    struct TCandidate {
        std::string Path;
        uint32_t Face;
        DOCDRV::TFontStyle Style;
        TWidths Widths;
        std::vector<bool> Letters; // by their characters
        IFont* Font = nullptr;     // of this document

        bool Has(char32_t letter) const { return letter < Letters.size() && Letters[letter]; }
    };

    void ReadHostFonts();
    IFont* Load(TCandidate& candidate);

    std::map<const DRV_FONT::TStdFontRecord*, TWidths> m_standardWidths;
    size_t m_hostFontCount = 0;
    std::vector<TCandidate> m_candidates;
};

} // namespace Corvane
