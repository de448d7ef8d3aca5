// A program in the Compact Font Format: read, drawn and made a subset of.

#include "font/cff/cff.h"

#include "font/cff/cff_subset.h"
#include "fuzz/fonts.h"
#include "fuzz/target.h"

using namespace DRV_FONT;
using namespace Fuzz;

void Fuzz::Run(TInput input)
{
    TLog errors;
    MayRefuse([&] {
        using enum TCFFSubsetForm;
        const CCFF font(input, errors.Log);
        font.Head().CIDSystemInfo();
        const std::vector<TSubsetGlyph> glyphs = UseGlyphs(font);
        const TCFFSubsetForm form = input.size() % 2 ? ByIndex : font.IsCIDKeyed() ? ByCode : Simple;
        UseGlyphs(CCFF(WriteCFFSubset(font, glyphs, "Subset", form).Program, errors.Log));
    });
}
