#pragma once

#include "font/font.h"
#include "font/standard/standard_fonts.h"
#include "pdf/fonts/encoding.h"

#include <array>
#include <cstdint>

namespace Corvane {

// One of the 14 standard fonts. Every viewer has them, and the library knows their measures and outlines, so that no
// font file is needed.
class CPDFStdFont : public IFont
{
public:
    static bool HasCodePage(int32_t codePage);
    // Throws for any other code page.
    CPDFStdFont(const DRV_FONT::TStdFontRecord& font, int32_t codePage);
    // For form fields, with a name of its own and the encoding of their values.
    CPDFStdFont(const DRV_FONT::TStdFontRecord& font, CPDFEncoding& pdfDocEncoding);

    void AppendOutline(uint32_t code, const DRV_FONT::TGlyphMatrix& matrix,
                       DRV_FONT::TGlyphOutline& outline) const override;

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    void LoadCodePage(int32_t codePage);
    void MapCodes();

    const DRV_FONT::TStdFontRecord& m_font;
    std::array<uint16_t, 256> m_glyphs{};
    int32_t m_baseCodePage = 0;
    CPDFEncoding* m_encoding = nullptr;
    bool m_isFormFont = false;
};

} // namespace Corvane
