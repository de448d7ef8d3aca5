#include "pdf/fonts/imported/simple_glyphs.h"

#include "core/text/utf.h"
#include "font/encodings/glyph_name_text.h"
#include "font/encodings/glyph_names.h"
#include "font/truetype/opentype.h"
#include "font/truetype/truetype.h"

namespace Corvane {

using namespace DRV_FONT;
using TBase = CPDFEncoding::TBase;

namespace {

// Characters that fonts have under another one's glyph.
char32_t TwinOf(char32_t character)
{
    constexpr std::pair<char32_t, char32_t> kTwins[] = {
        {0x00A0, ' '},    {0x00AD, '-'},    {0x00B5, 0x03BC}, {0x03BC, 0x00B5}, {0x00B7, 0x2219}, {0x2126, 0x03A9},
        {0x03A9, 0x2126}, {0x2206, 0x0394}, {0x0394, 0x2206}, {0x00AF, 0x02C9}, {0x2329, 0x27E8}, {0x232A, 0x27E9},
    };
    const auto twins = std::ranges::find(kTwins, character, &std::pair<char32_t, char32_t>::first);
    return twins != std::end(kTwins) ? twins->second : 0;
}

char32_t CharacterOf(const TCodeMeaning& meaning)
{
    if (meaning.Name.empty()) return meaning.Character;
    std::u16string text;
    AppendTextOfGlyphName(meaning.Name, text);
    const std::u32string characters = DOCDRV::ConvUTF16ToUTF32(text);
    return characters.size() == 1 ? characters.front() : 0;
}

uint16_t FindByCharacter(const IRasterFont& program, char32_t character)
{
    if (character == 0) return 0;
    if (const uint16_t glyph = program.FindGlyph(character)) return glyph;
    const char32_t twin = TwinOf(character);
    return twin != 0 ? program.FindGlyph(twin) : 0;
}

uint16_t FindByName(const IRasterFont& program, const TCodeMeaning& meaning)
{
    const uint16_t glyph = meaning.Name.empty() ? 0 : program.FindGlyphByName(meaning.Name);
    return glyph != 0 ? glyph : FindByCharacter(program, CharacterOf(meaning));
}

// Without a base encoding, the program's own one is the base.
uint16_t FindInPostScriptFont(const IRasterFont& program, const TCodeMeaning& meaning)
{
    if (!meaning.Name.empty()) return FindByName(program, meaning);
    const uint16_t own = program.FindGlyphByCode(meaning.Code);
    if (own != 0 && meaning.BaseEncoding == TBase::None) return own;
    // Nothing tells what the other codes of a font of symbols mean, unless the program has a cmap.
    if (meaning.IsSymbolic && !meaning.HasEncoding && !dynamic_cast<const CTrueTypeBase*>(&program)) return own;
    const uint16_t named = FindByName(program, meaning);
    return named == 0 && program.Info().IsSymbolic ? own : named;
}

// The name or the character of a code leads through the cmaps, and only then through the post table.
uint16_t FindThroughCMaps(const CTrueTypeBase& program, const TCodeMeaning& meaning)
{
    const char32_t character = CharacterOf(meaning);
    const CCMapSubtable* const macintosh = program.FindCMap(kMacRomanCMap);
    const auto macintoshCode = macintosh && character != 0 ? FindMacRomanCode(character) : std::nullopt;
    const uint16_t macintoshGlyph = macintoshCode ? macintosh->Glyph(*macintoshCode) : 0;
    if (macintoshGlyph != 0 && meaning.BaseEncoding == TBase::MacRoman) return macintoshGlyph;
    // A variant such as "a.sc" has the character of another glyph.
    if (meaning.Name.find('.') != meaning.Name.npos) return FindByName(program, meaning);
    if (const uint16_t glyph = FindByCharacter(program, character)) return glyph;
    if (macintoshGlyph != 0) return macintoshGlyph;
    if (meaning.Name.empty()) return program.FindGlyphByName(UnicodeToGlyphName(meaning.Character));
    if (const uint16_t glyph = program.FindGlyphByName(meaning.Name); glyph != 0 || character != 0) return glyph;
    // A name such as "g5167" tells nothing without a post table. Viewers then go by the text of the code.
    const CCMapSubtable* const unicode = program.FindCMap(kUnicodeCMap);
    return unicode && meaning.Text != 0 ? unicode->Glyph(meaning.Text) : 0;
}

// A subset that keeps the cmap of its font has emptied the glyphs that aren't meant. A space is empty anyway.
bool IsEmptied(const CTrueType& program, uint16_t glyph, const TCodeMeaning& meaning)
{
    const char32_t character = CharacterOf(meaning);
    if (character == ' ' || TwinOf(character) == ' ') return false;
    const auto data = program.GlyphData(glyph);
    return !data || data->empty();
}

uint16_t FindInTrueTypeFont(const CTrueType& program, const TCodeMeaning& meaning)
{
    const bool hasSymbols = program.FindCMap(kSymbolCMap) != nullptr;
    const bool hasMacRoman = program.FindCMap(kMacRomanCMap) != nullptr;
    // Some writers flag every font as symbolic. One whose cmaps are those of a font of letters means its encoding.
    const bool hasLetters = program.FindCMap(kUnicodeCMap) && !hasSymbols;
    const bool meansEncoding = meaning.HasEncoding && (!meaning.IsSymbolic || hasLetters ||
                                                       (hasMacRoman && meaning.BaseEncoding == TBase::MacRoman));
    const uint16_t own = program.FindGlyphByCode(meaning.Code);
    const bool hasOwn =
        own != 0 && (hasSymbols || hasMacRoman) && (meaning.Name.empty() || !IsEmptied(program, own, meaning));
    if (hasOwn && !meansEncoding) return own;
    const uint16_t named = FindThroughCMaps(program, meaning);
    if (named != 0 && !(hasOwn && meaning.IsSymbolic && IsEmptied(program, named, meaning))) return named;
    if (program.Table("cmap").empty()) return program.CIDToGID(meaning.Code);
    return own;
}

} // namespace

uint16_t FindOwnGlyph(const IRasterFont& program, const TCodeMeaning& meaning)
{
    if (const auto* const trueType = dynamic_cast<const CTrueType*>(&program))
        return FindInTrueTypeFont(*trueType, meaning);
    if (const uint16_t glyph = FindInPostScriptFont(program, meaning)) return glyph;
    // A CID-keyed program has no names, so the codes pass for CIDs.
    const CCFF* const cff = CFFOf(program);
    return cff && cff->IsCIDKeyed() ? cff->CIDToGID(meaning.Code) : 0;
}

uint16_t FindSubstituteGlyph(const IRasterFont& program, const TCodeMeaning& meaning)
{
    if (program.Info().IsSymbolic) return FindOwnGlyph(program, meaning);
    if (const uint16_t glyph = FindByName(program, meaning)) return glyph;
    // A name that tells nothing, such as "g65", leaves the code what it is in the base encoding.
    // So does ".notdef" for the space, which shows nothing either way and keeps its width.
    const bool isUnknown = CharacterOf(meaning) == 0 && (meaning.Name != ".notdef" || meaning.Character == ' ');
    return isUnknown ? FindByCharacter(program, meaning.Character) : 0;
}

} // namespace Corvane
