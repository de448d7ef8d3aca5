// A TrueType or OpenType font, as the host's file and as the program in a PDF file: read, drawn and made a subset of.

#include "font/cff/cff_subset.h"
#include "font/host/font_programs.h"
#include "font/truetype/opentype.h"
#include "font/truetype/truetype_subset.h"
#include "fuzz/fonts.h"
#include "fuzz/target.h"

#include <corvane.h>

using namespace DRV_FONT;
using namespace Fuzz;

namespace {

// The variant is the length of the input, so a mutation that changes the length also changes the
// path. A length of 7 takes the symbol code page (7 % 3 = 1) and the symbol codes (7 % 4 = 3).
void Use(const CTrueTypeBase& font, size_t variant)
{
    const std::vector<TSubsetGlyph> glyphs = UseGlyphs(font);
    // The call to back() needs at least one glyph, so UseGlyphs must not return an empty list.
    font.GetVMetrics(glyphs.back().Glyph);
    font.VerticalForm(font.FindGlyph(U'、'));
    constexpr int32_t kCodePages[] = {PDF_CP_1252, PDF_CP_SYMBOL, PDF_CP_UNICODE};
    MayRefuse([&] { font.EncodingFor(kCodePages[variant % std::size(kCodePages)], true).CharactersOfGlyphs(); });

    using enum TSubsetCodes;
    constexpr TSubsetCodes kCodes[] = {GlyphIndex, WinAnsi, MacRoman, Symbol};
    if (const CCFF* const outlines = CFFOf(font))
        WriteCFFSubset(*outlines, glyphs, "Subset", TCFFSubsetForm::ByIndex);
    else
        WriteFontSubset(dynamic_cast<const CTrueType&>(font), glyphs, kCodes[variant % std::size(kCodes)]);
}

} // namespace

void Fuzz::Run(TInput input)
{
    TLog errors;
    MayRefuse([&] { Use(*LoadEmbeddedFont(input, errors.Log), input.size()); });
    // The same bytes again, this time as a shared copy that the font can hold on to, and without
    // writing a subset.
    MayRefuse([&] {
        UseGlyphs(*LoadFontProgram(std::make_shared<DOCDRV::Bytes>(input.begin(), input.end()), 0, errors.Log));
    });
}
