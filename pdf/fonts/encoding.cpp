/*
 * Writes the encoding dictionary of a simple font and builds the list of differences that it
 * carries. PDFDocDifferences walks the table of PDFDocEncoding in code order and hands the
 * deviating glyphs to AppendDifference, which joins successive codes to runs. Write then puts out
 * a run as its first code and the names after it.
 */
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
    // In the order of TBase. None has no entry, so it's tested before the lookup.
    constexpr const char* kBaseNames[] = {"/WinAnsiEncoding", "/MacRomanEncoding", "/MacExpertEncoding"};
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Write("/Type/Encoding");
    if (Base != TBase::None) out.Printf("/BaseEncoding%s", kBaseNames[static_cast<size_t>(Base)]);
    out.Write("/Differences[");
    for (const TRun& run : Differences) {
        // Without the space the number would become a part of the name before it.
        if (&run != &Differences.front()) out.Put(' ');
        out.Printf("%u", run.FirstCode);
        for (const TNameValue& name : run.Names) out.Printf("%n", name.Text());
    }
    out.Put(']');
    writer.EndDictionary(*this);
}

void AppendDifference(std::vector<CPDFEncoding::TRun>& runs, uint16_t code, std::string_view name)
{
    // A run of two names from 65 on takes code 67 as its next; code 70 opens a new run.
    if (runs.empty() || runs.back().FirstCode + runs.back().Names.size() != code) runs.push_back({code, {}});
    runs.back().Names.emplace_back(name);
}

std::vector<CPDFEncoding::TRun> PDFDocDifferences()
{
    const DRV_FONT::TStdFontRecord& font = DRV_FONT::kStdFonts[0]; // all Latin ones have the same glyphs
    std::vector<CPDFEncoding::TRun> runs;
    for (size_t code = 0; code < kPDFDocToUnicode.size(); ++code) {
        const auto glyph = font.FindGlyph(kPDFDocToUnicode[code]);
        // Codes without a glyph are left out too, which ends the current run.
        if (!glyph || font.GlyphName(*glyph) == DRV_FONT::StdEncodingGlyphName(static_cast<uint8_t>(code))) continue;
        AppendDifference(runs, static_cast<uint16_t>(code), font.GlyphName(*glyph));
    }
    return runs;
}

} // namespace Corvane
