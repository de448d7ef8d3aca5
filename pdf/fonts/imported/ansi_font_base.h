#pragma once

#include "pdf/fonts/encoding.h"
#include "pdf/fonts/imported/imported_font.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Corvane {

// What the dictionary of a simple font tells about its codes.
struct TSimpleFontCodes {
    CPDFEncoding::TBase BaseEncoding = CPDFEncoding::TBase::None;
    std::map<uint8_t, std::string> Differences; // the names without their "/"
    uint8_t FirstChar = 0;
    std::vector<float> Widths; // from that code on, and not beyond 255; empty where they are missing

    bool HasEncoding() const { return BaseEncoding != CPDFEncoding::TBase::None || !Differences.empty(); }
};

// An imported font with codes of one byte.
class CPDFAnsiFontBase : public CPDFImportedFont
{
public:
    void AppendCharacters(uint32_t code, std::u16string& text) const override;

protected:
    std::optional<uint32_t> FindSpace() const override;

    // The scale leads from its widths to 1/1000 em.
    CPDFAnsiFontBase(CPDFCore& core, TFontDictInfo dict, TSimpleFontCodes codes, double widthScale = 1);

    float WidthOf(uint32_t code) const override { return m_widths[static_cast<uint8_t>(code)]; }
    // The name that /Differences gives a code, empty when it doesn't.
    std::string_view DifferenceOf(uint8_t code) const;
    // The name of its glyph, where that tells more than the base encoding.
    virtual std::string_view GlyphNameOf(uint8_t code) const { return DifferenceOf(code); }

    TSimpleFontCodes m_simple;

private:
    void BuildCodeToUnicode();
    void BuildWidths(double scale);
};

} // namespace Corvane
