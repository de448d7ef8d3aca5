// A CMap, as the host's file and as that in a PDF file, which builds on the first: parsed, and asked for codes.

#include "font/cmap/cmap_parser.h"
#include "fuzz/syntax_mutator.h"
#include "fuzz/target.h"

using namespace DRV_FONT;
using namespace Fuzz;

namespace {

void Use(const CCMap& cmap, TInput text)
{
    std::u16string characters;
    while (!text.empty()) {
        const TCMapCode code = cmap.DecodeCode(text);
        // A length of 0 would keep the loop running for ever, and one beyond the text would make
        // the subspan invalid.
        Require(code.Length > 0 && code.Length <= text.size(), "a code takes some bytes of the text");
        text = text.subspan(code.Length);
        cmap.LengthOfCode(code.Value);
        cmap.MapCode(code.Value);
        cmap.MapCodeToCharacter(code.Value);
        cmap.MapCodeToUnicode(code.Value, characters);
    }
    cmap.DecodeCodeUnits(characters);
    cmap.MapCodeToUnicode(cmap.FindSpaceCode().value_or(0), characters);
}

} // namespace

void Fuzz::Run(TInput input)
{
    // The end of the input, at most 64 bytes, serves as the text to decode as well.
    const TInput text = input.last(std::min<size_t>(input.size(), 64));
    MayRefuse([&] { ReadCMapHeader(input); });

    // Whatever base a CMap names, it gets the identity, so no other file is needed.
    TCMapOptions options{.LoadBase = [](std::string_view) { return CCMap::Identity(); }};
    MayRefuse([&] {
        // If this parse throws, the base isn't assigned, and the tolerant parse below runs without
        // it. Each step has a MayRefuse of its own, so a refusal doesn't end the run.
        options.Base = ParseCMap(input, options);
        Use(*options.Base, text);
    });
    options.IsTolerant = true;
    MayRefuse([&] { Use(*ParseCMap(input, options), text); });
}

size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t capacity, unsigned seed)
{
    return MutateSyntax({data, capacity}, size, seed);
}
