#include "pdf/fonts/encoding.h"

#include "core/text/encodings.h"
#include "font/encodings/font_code_pages.h"
#include "font/encodings/glyph_names.h"
#include "font/standard/standard_fonts.h"
#include "pdf/writer/writer.h"

#include <corvane.h>

namespace Corvane {

using namespace DOCDRV;

int32_t CPDFEncoding::GetCodePage() const
{
    switch (Base) {
    case TBase::WinAnsi: return PDF_CP_1252;
    case TBase::MacRoman: return PDF_CP_MAC_ROMAN;
    default: return DRV_FONT::kCodePageStandard;
    }
}

void CPDFEncoding::Write(CPDFWriter& writer)
{
    constexpr const char* kBaseNames[] = {"/WinAnsiEncoding", "/MacRomanEncoding", "/MacExpertEncoding"};
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Write("/Type/Encoding");
    if (Base != TBase::None) out.Printf("/BaseEncoding%s", kBaseNames[static_cast<size_t>(Base)]);
    out.Write("/Differences[");
    for (const TRun& run : Differences) {
        if (&run != &Differences.front()) out.Put(' ');
        out.Printf("%u", run.FirstCode);
        for (const TNameValue& name : run.Names) out.Printf("%n", name.Text());
    }
    out.Put(']');
    writer.EndDictionary(*this);
}

std::vector<CPDFEncoding::TRun> PDFDocDifferences()
{
    const DRV_FONT::TStdFontRecord& font = DRV_FONT::kStdFonts[0]; // all Latin ones have the same glyphs
    std::vector<CPDFEncoding::TRun> runs;
    size_t next = 0;
    for (size_t code = 0; code < kPDFDocToUnicode.size(); ++code) {
        const auto glyph = font.FindGlyph(kPDFDocToUnicode[code]);
        if (!glyph || font.GlyphName(*glyph) == DRV_FONT::StdEncodingGlyphName(static_cast<uint8_t>(code))) continue;
        if (runs.empty() || code != next) runs.push_back({static_cast<uint16_t>(code), {}});
        runs.back().Names.emplace_back(font.GlyphName(*glyph));
        next = code + 1;
    }
    return runs;
}

} // namespace Corvane
