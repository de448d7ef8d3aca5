/*
 * Reads the text of an imported composite font and finds its glyphs. CodeMap turns a code into a
 * CID, and the CID leads to the widths, to the text and to the glyph in the embedded program.
 * Without such a program, the code is first turned into a character, which substitutes are then
 * searched for. The maps behind these steps are loaded on first use and kept, failures included,
 * so that an error is logged once and not for each character. New text can't be written with this
 * font, so Encode throws.
 */
#include "pdf/fonts/imported/type0_font.h"

#include "core/bytes/byte_reader.h"
#include "core/text/utf.h"
#include "font/cmap/cmap_parser.h"
#include "font/encodings/glyph_name_text.h"
#include "font/encodings/glyph_names.h"
#include "font/truetype/truetype_base.h"
#include "font/vertical_glyph.h"
#include "pdf/fonts/imported/substitute_fonts.h"
#include "pdf/ground/core.h"

#include <ranges>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

bool IsVerticalCMap(std::string_view name)
{
    return name == "V" || name.ends_with("-V");
}

// The codes of such a CMap are the characters themselves.
bool IsUTF16CMap(std::string_view name)
{
    // "UniJIS-UTF16-H" is one of them, but "UniJIS-UTF8-H" isn't, as its codes are bytes of
    // another form.
    return name.starts_with("Uni") && (name.find("-UCS2-") != name.npos || name.find("-UTF16-") != name.npos);
}

// The CIDs of these mean nothing without the CMap that leads to characters, which hosts can have.
bool IsEastAsian(const TCIDSystemInfo& collection)
{
    constexpr std::string_view kOrderings[] = {"Japan1", "Japan2", "GB1", "CNS1", "Korea1", "KR", "Manga1"};
    return std::ranges::find(kOrderings, collection.Ordering) != std::end(kOrderings); // whatever the registry says
}

bool IsPrivateUse(uint32_t character)
{
    return character >= 0xE000 && character <= 0xF8FF;
}

// The cmap of a program from the other side: the first character of each glyph, or 0.
std::vector<char32_t> CharacterOfGlyphs(const IRasterFont* program)
{
    // Other programs give an empty list, which sends AppendProgramText to the names of the glyphs.
    const auto* const sfnt = dynamic_cast<const CTrueTypeBase*>(program);
    if (!sfnt) return {};
    std::vector<char32_t> characters(sfnt->GlyphCount());
    for (const TCMapEncoding encoding : {kUnicodeCMap, kFullUnicodeCMap}) {
        const CCMapSubtable* const cmap = sfnt->FindCMap(encoding);
        if (!cmap) continue;
        cmap->ForEachCode([&](uint32_t character, uint16_t glyph) {
            // The first character from the space upwards stays, so the full cmap only fills what
            // the other one left open. A control character gives way to a later one: a glyph
            // reached from 0x0D and then from 0x20 gets 0x20.
            if (glyph < characters.size() && characters[glyph] < ' ') characters[glyph] = character;
        });
    }
    return characters;
}

} // namespace

CPDFType0::CPDFType0(CPDFCore& core, TFontDictInfo dict, TCMapSource encoding, TCIDFont descendant)
    : CPDFImportedFont(core, std::move(dict)), m_encoding(std::move(encoding)), m_descendant(std::move(descendant))
{
    m_info.EncodingMode = TEncodingMode::Unicode;
    // Has to be set before CodeMap is first called, since its fallback takes the direction from
    // here.
    m_info.IsVertical = IsVertical();
}

CPDFType0::~CPDFType0() = default;

// The dictionary of an embedded CMap should repeat the writing mode, but may leave it to the head of its text.
bool CPDFType0::IsVertical() const
{
    if (m_encoding.Embedded.empty()) return IsVerticalCMap(m_encoding.Name);
    TCMapOptions options;
    options.Defaults = m_encoding.Embedded.front().Info;
    options.IsTolerant = true;
    try {
        // Parses just the head of the font's own CMap. The values of its dictionary count where
        // the head has none, and also when parsing fails.
        return ParseCMap(m_encoding.Embedded.front().Stream.Decoded(kCMapHeaderSize), options)->IsVertical();
    } catch (const CDrvException&) {
        return options.Defaults.WMode == 1;
    }
}

const CCMap& CPDFType0::CodeMap() const
{
    if (m_codeMap) return *m_codeMap;
    try {
        m_codeMap = LoadCodeMap();
    } catch (const CDrvException& error) {
        m_core.ErrorLog.Add("pdf_type0", LogText(error.Code()));
    }
    // Keeping the identity map here also means that a failed load isn't tried again.
    if (!m_codeMap) m_codeMap = CCMap::Identity(m_info.IsVertical);
    return *m_codeMap;
}

std::shared_ptr<const CCMap> CPDFType0::LoadCodeMap() const
{
    TCMapOptions options;
    options.LoadBase = [this](std::string_view name) { return FindCodeMap(name); };
    options.IsTolerant = true;
    if (!m_encoding.Name.empty()) options.Base = FindCodeMap(m_encoding.Name);
    // The first embedded CMap is the font's own and each later one is the base of the one before
    // it, so the chain is built from its end. If A uses B and B uses a predefined one, that one is
    // loaded first, then B is parsed on top of it, then A.
    for (const TCMapSource::TEmbedded& embedded : m_encoding.Embedded | std::views::reverse) {
        options.Defaults = embedded.Info;
        options.Base = ParseCMap(embedded.Stream.Decoded(), options);
    }
    // A map without codes counts as a failure, for which CodeMap puts the identity in place.
    return options.Base && options.Base->HasCodes() ? options.Base : nullptr;
}

std::shared_ptr<const CCMap> CPDFType0::FindCodeMap(std::string_view name) const
{
    if (name.starts_with("Identity")) return CCMap::Identity(IsVerticalCMap(name));
    auto cmap = FindPredefinedCMap(name);
    // The result is still null then, and the caller goes on without that base.
    if (!cmap) m_core.ErrorLog.Add("pdf_type0", LogText(Error::CMapFileNotFound));
    return cmap;
}

// A predefined CMap knows better than the font which collection its CIDs are of.
const TCIDSystemInfo& CPDFType0::Collection() const
{
    const bool isPredefined = m_encoding.Embedded.empty() && !CodeMap().IsIdentityOrdering();
    return isPredefined ? CodeMap().Info().Collection : m_descendant.Collection;
}

TRawCode CPDFType0::ReadCode(std::span<const uint8_t> text) const
{
    if (text.empty()) return {};
    const TCMapCode code = CodeMap().DecodeCode(text);
    // The widths and the vertical metrics are listed by CID and not by code.
    const uint16_t cid = CodeMap().MapCode(code.Value);
    const float width = m_descendant.WidthOf(cid);
    if (!m_info.IsVertical) return {code.Value, code.Length, width};
    const auto [advance, originX, originY] = m_descendant.VerticalMetricsOf(cid);
    return {code.Value, code.Length, width, advance, originX, originY};
}

void CPDFType0::AppendCharacters(uint32_t code, std::u16string& text) const
{
    // What the file says goes first, then the collection, then the program. AppendProgramText and
    // ReportMissingCollection must come after AppendCollectionText, which fills m_unicodeOfCIDs
    // that is read below.
    if (AppendToUnicode(code, text) || AppendCollectionText(code, text)) return;
    const uint16_t cid = CodeMap().MapCode(code);
    if (!m_dict.HasIdentityToUnicode && AppendProgramText(cid, text)) return;
    // With neither a ToUnicode map nor one for the collection, CID 0x41 comes out as "A". If there
    // is one that just lacks this code, the replacement character says so.
    ReportMissingCollection();
    // Where nothing at all is told, the CIDs are often the characters.
    text.push_back(m_dict.ToUnicode || *m_unicodeOfCIDs ? kReplacementCharacter : cid);
}

bool CPDFType0::AppendCollectionText(uint32_t code, std::u16string& text) const
{
    if (!m_unicodeOfCIDs) {
        const TCIDSystemInfo& collection = Collection();
        // A null pointer is stored as well and means that there is no such map, unlike an empty
        // m_unicodeOfCIDs, which means that nobody has looked yet.
        m_unicodeOfCIDs = collection.IsIdentityOrdering() ? nullptr : FindPredefinedCMap(collection.GetUCS2CMapName());
    }
    // With an embedded CMap, the name is only that of its base, so the codes needn't be
    // characters.
    const bool isCharacter = m_encoding.Embedded.empty() && IsUTF16CMap(m_encoding.Name) && code != CCMap::kNoCode;
    // The collection knows what a character for private use stands for, such as those of Hong Kong.
    if (!isCharacter || IsPrivateUse(code)) {
        const uint16_t cid = CodeMap().MapCode(code);
        // CID 0 is the missing glyph and has no text. A private character that finds nothing here
        // is still added as it is below.
        if (*m_unicodeOfCIDs && cid != 0 && (*m_unicodeOfCIDs)->MapCodeToUnicode(cid, text)) return true;
    }
    if (!isCharacter) return false;
    // A code of four bytes is a surrogate pair: 0xD840DC0B gives 0xD840 and then 0xDC0B.
    if (code > UINT16_MAX) text.push_back(static_cast<char16_t>(code >> 16));
    text.push_back(static_cast<char16_t>(code));
    return true;
}

void CPDFType0::ReportMissingCollection() const
{
    // Reads m_unicodeOfCIDs without a check, so AppendCollectionText must have run before.
    const bool isMissing = !*m_unicodeOfCIDs && !m_dict.HasIdentityToUnicode && IsEastAsian(Collection());
    if (isMissing && !std::exchange(m_hasLoggedMissingCollection, true))
        m_core.ErrorLog.Add("pdf_type0", LogText(Error::CannotLoadCIDToUnicodeCMap));
}

bool CPDFType0::AppendProgramText(uint16_t cid, std::u16string& text) const
{
    const IRasterFont* const program = Program();
    if (!m_characterOfGlyphs) m_characterOfGlyphs = CharacterOfGlyphs(program);
    const uint16_t glyph = program ? GlyphOfCID(*program, cid) : 0;
    if (glyph == 0) return false;
    // A glyph that no cmap leads to may still tell its text by its name.
    if (glyph >= m_characterOfGlyphs->size() || (*m_characterOfGlyphs)[glyph] == 0)
        return AppendTextOfGlyphName(program->GlyphName(glyph), text);
    AppendUTF16(text, (*m_characterOfGlyphs)[glyph]);
    return true;
}

// A bare CFF program has its own way from CIDs to glyphs.
uint16_t CPDFType0::GlyphOfCID(const IRasterFont& program, uint16_t cid) const
{
    if (!dynamic_cast<const CTrueTypeBase*>(&program)) return program.CIDToGID(cid);
    if (!m_cidToGID) {
        // Filled before decoding, so that a missing or broken map leaves it empty. The program's
        // own way from CIDs then serves, and decoding isn't tried again.
        m_cidToGID.emplace();
        try {
            if (m_descendant.CIDToGIDMap) m_cidToGID = m_descendant.CIDToGIDMap->Decoded();
        } catch (const CDrvException& error) {
            m_core.ErrorLog.Add("pdf_type0", LogText(error.Code()));
        }
    }
    if (m_cidToGID->empty()) return program.CIDToGID(cid);
    ByteReader in(*m_cidToGID);
    // Each CID has two bytes in the map: those of CID 5 are at 10 and 11.
    in.Seek(2 * uint64_t{cid});
    return in.U16();
}

uint16_t CPDFType0::GlyphOfCharacter(const IRasterFont& program, char32_t character) const
{
    const auto findGlyph = [&](char32_t wanted) { return program.FindGlyph(wanted); };
    return m_info.IsVertical ? FindVerticalGlyph(program, character, findGlyph) : findGlyph(character);
}

TProgramGlyph CPDFType0::FindGlyph(uint32_t code) const
{
    const IRasterFont* const program = Program();
    // An embedded program has the last word: a glyph that it lacks comes back as 0 and isn't
    // sought in a substitute.
    return program ? TProgramGlyph{program, GlyphOfCID(*program, CodeMap().MapCode(code))} : FindSubstitute(code);
}

char32_t CPDFType0::ToldCharacter(uint32_t code) const
{
    std::u16string text;
    // The other way round than in AppendCharacters: here the character has to lead to the right
    // shape, so the collection goes before ToUnicode.
    if (!AppendCollectionText(code, text) && !AppendToUnicode(code, text)) {
        ReportMissingCollection();
        return m_dict.HasIdentityToUnicode ? CodeMap().MapCode(code) : 0;
    }
    std::u16string_view rest = text;
    // Only the first character counts: a ligature whose text is "fi" is looked up as "f". Text
    // that can't be read gives 0, as if nothing were told.
    return TakeUTF16(rest).value_or(0);
}

TProgramGlyph CPDFType0::FindSubstitute(uint32_t code) const
{
    if (!m_substitutes) m_substitutes = std::make_unique<CSubstituteFonts>(m_core, m_dict, Collection().Ordering);
    char32_t character = ToldCharacter(code);
    if (character == 0 && !m_info.IsEmbedded && Collection().IsIdentityOrdering()) {
        // The CIDs are the glyphs of the font that the file names. Most fonts have their first ones in the order of the
        // Macintosh, which is a fair guess when the host lacks it.
        const uint16_t cid = CodeMap().MapCode(code);
        if (const IRasterFont* const namesake = m_substitutes->Namesake())
            return {namesake, GlyphOfCID(*namesake, cid)};
        // In the order of the Macintosh, CID 36 is "A" and CID 3 is the space.
        character = GlyphNameToUnicode(MacGlyphName(cid));
    }
    // Without a character there's nothing to ask the substitutes for.
    if (character == 0) return {};
    const auto glyph =
        m_substitutes->Find([&](const IRasterFont& program) { return GlyphOfCharacter(program, character); });
    // The flag is only set when a glyph wasn't found, so the first failure is logged and later
    // ones aren't.
    if (!glyph.Program && !std::exchange(m_hasLoggedMissingFont, true))
        m_core.ErrorLog.Add("pdf_font", "No alternate font for non-embedded CID font available!");
    return glyph;
}

TFontChar CPDFType0::Encode(char32_t, TTextUse)
{
    throw CDrvException(Error::FontNotFound);
}

} // namespace Corvane
