/*
 * Builds a CCMap by scanning its program for known phrases. FindSection walks the text between
 * sections and picks up comments, keys and keywords until a section begins; ReadSection then turns
 * its entries into ranges. The two alternate until the text ends, and Finish fills in defaults,
 * settles the code spaces and hands over the result. Order within the text counts: mapped codes
 * are checked against the code spaces known by then, those of a base included. Fault decides
 * whether a deviation throws or only marks the CMap as irregular.
 */
#include "font/cmap/cmap_parser.h"

#include "core/base/bytes.h"
#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "core/syntax/keyword_table.h"
#include "core/syntax/scanner.h"
#include "font/encodings/glyph_names.h"

#include <algorithm>
#include <utility>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

enum class TSection : uint8_t { CodeSpace, CID, Notdef, Unicode };

// Without ranges, an entry has a single code that serves as both ends.
struct TSectionKind {
    TSection Section;
    bool HasRanges;
};

constexpr auto kSections = MakeKeywordTable<TSectionKind>({
    {"begincodespacerange", {TSection::CodeSpace, true}},
    {"begincidchar", {TSection::CID, false}},
    {"begincidrange", {TSection::CID, true}},
    {"beginnotdefchar", {TSection::Notdef, false}},
    {"beginnotdefrange", {TSection::Notdef, true}},
    {"beginbfchar", {TSection::Unicode, false}},
    {"beginbfrange", {TSection::Unicode, true}},
});

// Four bytes fill the uint32_t that a code is kept in. This is also the size of m_implicit, so
// ReadCode must refuse longer ones.
constexpr size_t kLongestCode = 4;
// In UTF-16 units, so a destination has at most 64 bytes.
constexpr size_t kMostUnits = 32;
constexpr size_t kMostCodeSpaces = 256; // each code of a text is held against all of them

// A string or a word of a comment.
std::string ReadText(Scanner& in)
{
    in.SkipSpaces();
    Bytes text;
    return std::string(in.ReadString(text) ? TextOf(text) : in.ReadToken());
}

} // namespace

// A CMap is a PostScript program, but always of the same few phrases. So it isn't run: a key is taken with the value
// that follows it, wherever it stands.
class CCMapParser
{
public:
    // The options are kept by reference and must outlive the parser. A base given there is in
    // place before reading starts, so a usecmap in the text doesn't replace it.
    CCMapParser(std::span<const uint8_t> program, const TCMapOptions& options) : m_in(program), m_options(options)
    {
        m_cmap.m_base = options.Base;
    }

    // False at the end, or else it stands before the entries of a section.
    bool FindSection(TSectionKind& kind, bool loadsBase);
    void ReadSection(TSectionKind kind);
    CCMap Finish(std::span<const uint8_t> program);
    const TCMapInfo& Info() const { return m_cmap.m_info; }

private:
    using TCodeSpace = CCMap::TCodeSpace;

    void ReadComment();
    void ReadKey(std::string_view key);
    void ReadKeyword(std::string_view word, bool loadsBase);
    bool ReadEntry(TSectionKind kind);
    std::optional<TCMapCode> ReadCode();
    bool ReadDestinations(uint32_t low, uint32_t high);
    bool ReadDestination(uint32_t low, uint32_t high);
    void NoteCodes(const TCodeSpace& codes);
    void SettleCodeSpaces();
    void CompleteInfo();
    void Fault();

    Scanner m_in;
    const TCMapOptions& m_options;
    CCMap m_cmap;
    // The last name that stood where a key may stand, without its slash; usecmap takes it as its
    // operand.
    std::string_view m_lastName;
    int64_t m_depth = 0; // of what has begun and not ended
    bool m_hasEnded = false;
    bool m_hasWMode = false;
    bool m_mapsToCIDs = false;
    bool m_mapsToUnicode = false;

    // Ranges gather here in the order of the text until Finish builds the lookup tables from them.
    std::vector<TMappedRange> m_mappings;
    std::vector<TMappedRange> m_notdefs;
    std::vector<TCodeSpace> m_declared;
    std::vector<bool> m_isMapped; // of each of these
    // For each length, what takes in the codes that are mapped but weren't declared.
    std::array<std::optional<TCodeSpace>, kLongestCode> m_implicit;
    // A buffer shared by ReadCode and ReadDestination; each clears it, so its bytes last only
    // until the next string is read.
    Bytes m_string;
};

void CCMapParser::Fault()
{
    // After endcmap even a strict parser goes on, as the mapping itself is over. Callers must be
    // ready for a return and carry on with some fallback.
    if (!m_options.IsTolerant && !m_hasEnded) throw CDrvException(Error::ErrorLoadingCMapFile);
    m_cmap.m_isIrregular = true;
}

bool CCMapParser::FindSection(TSectionKind& kind, bool loadsBase)
{
    // Comments aren't skipped along with the spaces here, since some of them carry information for
    // ReadComment.
    for (m_in.SkipSpaces(); !m_in.AtEnd(); m_in.SkipSpaces()) {
        if (m_in.Peek() == '%') {
            ReadComment();
        } else if (m_in.Peek() == '/') {
            ReadKey(m_in.ReadToken());
        } else if (m_in.Peek() == '(') {
            // Skipping the whole string keeps words inside it from being taken for keywords.
            m_in.SkipValue();
        } else {
            const std::string_view word = m_in.ReadToken();
            if (const auto section = kSections.Find(word)) {
                kind = *section;
                return true;
            }
            // Words without a meaning here pass through without effect, such as the count before a
            // section or the word that ends it.
            ReadKeyword(word, loadsBase);
        }
    }
    return false;
}

void CCMapParser::ReadComment()
{
    const std::string_view rest = TextOf(m_in.Rest());
    // A scanner limited to this line keeps an unfinished value from running on into the program.
    Scanner line(m_in.Take(rest.find_first_of("\r\n")));
    while (line.Accept('%')) {
    }
    const std::string_view key = line.ReadToken();
    line.SkipSpaces();
    TCMapInfo& info = m_cmap.m_info;
    if (key == "Title:")
        info.Title = ReadText(line);
    else if (key == "Version:")
        info.DSCVersion = static_cast<float>(line.ParseReal().value_or(1));
    else if (key == "BeginResource:" && line.AcceptKeyword("CMap"))
        info.ResourceName = ReadText(line);
    else if (key == "DocumentNeededResources:" && line.AcceptKeyword("CMap"))
        info.NeededResource = ReadText(line);
}

void CCMapParser::ReadKey(std::string_view key)
{
    // Each name is noted, known or not, because it may turn out to be the operand of usecmap. The
    // value of an unknown key is left to FindSection, so keys inside a nested dictionary are found
    // as well.
    m_lastName = key.substr(1);
    m_in.SkipSpacesAndComments();
    const auto number = [&] {
        const auto value = m_in.ParseReal();
        // When Fault returns, a missing number counts as 0.
        if (!value) Fault();
        return value.value_or(0);
    };
    const auto text = [&] {
        // When Fault returns, a word without parentheses is taken as the text.
        if (m_in.Peek() != '(') Fault();
        return ReadText(m_in);
    };
    TCMapInfo& info = m_cmap.m_info;
    if (key == "/CMapName" && m_in.Peek() == '/')
        info.Name = m_in.ReadToken().substr(1);
    else if (key == "/Registry")
        info.Collection.Registry = text();
    else if (key == "/Ordering")
        info.Collection.Ordering = text();
    else if (key == "/Supplement")
        info.Collection.Supplement = Saturate<int32_t>(number());
    else if (key == "/WMode")
        info.WMode = number() != 0;
    else if (key == "/CIDCount")
        info.CIDCount = Saturate<int32_t>(number());
    else if (key == "/CMapType")
        info.Type = Saturate<int32_t>(number());
    else if (key == "/CMapVersion")
        info.Version = static_cast<float>(number());
    // Remembers that the mode was given, so that an explicit 0 isn't overridden by the default in
    // CompleteInfo.
    m_hasWMode |= key == "/WMode";
}

void CCMapParser::ReadKeyword(std::string_view word, bool loadsBase)
{
    // These two throw even for a tolerant parser.
    if (word == "beginrearrangedfont") throw CDrvException(Error::RearrangedFontNotAllowed);
    if (word == "beginusematrix") throw CDrvException(Error::UseMatrixNotAllowed);
    // Finish expects the depth to be back at 0; anything else marks the CMap as irregular.
    if (word == "begin" || word == "begincmap") ++m_depth;
    if (word == "end" || word == "endcmap") --m_depth;
    m_hasEnded |= word == "endcmap";
    if (word != "usecmap") return;

    // A second one could load whole files over and over.
    if (m_lastName.empty() || !m_cmap.m_info.UseCMapName.empty()) return Fault();
    // The name is noted before the early return, so a header read without loading the base still
    // tells it.
    m_cmap.m_info.UseCMapName = m_lastName;
    if (!loadsBase || m_options.Base) return;
    // The identity CMaps are built in place and need no loader.
    if (m_lastName == "Identity-H" || m_lastName == "Identity-V")
        m_cmap.m_base = CCMap::Identity(m_lastName.ends_with('V'));
    else if (m_options.LoadBase)
        m_cmap.m_base = m_options.LoadBase(m_lastName);
    // A tolerant parser goes on without the base, but codes that only the base maps will then have
    // no mapping.
    if (!m_cmap.m_base && !m_options.IsTolerant) throw CDrvException(Error::RequiredBaseCmapFileNotFound);
    m_cmap.m_isIrregular |= !m_cmap.m_base;
}

void CCMapParser::ReadSection(TSectionKind kind)
{
    m_mapsToCIDs |= kind.Section == TSection::CID;
    m_mapsToUnicode |= kind.Section == TSection::Unicode;
    // Entries begin with a bracket, so an e can only belong to the word that ends the section.
    // It's left for FindSection to pass over.
    for (m_in.SkipSpacesAndComments(); !m_in.AtEnd() && m_in.Peek() != 'e'; m_in.SkipSpacesAndComments()) {
        const size_t start = m_in.Position();
        if (ReadEntry(kind)) continue;
        Fault();
        // A failed entry may have consumed nothing; dropping a token then makes sure that the loop
        // moves on.
        if (m_in.Position() == start) m_in.ReadToken();
    }
}

std::optional<TCMapCode> CCMapParser::ReadCode()
{
    const size_t start = m_in.Position();
    m_string.clear();
    if (m_in.Peek() != '<' || !m_in.ReadString(m_string)) return std::nullopt;
    // A plain string has two digits for each byte and two brackets: <8140> is 6 characters for 2
    // bytes. Spaces inside or a missing digit break that, and only a tolerant parser accepts them.
    const bool isPlain = m_in.Position() - start == 2 * m_string.size() + 2;
    if (!isPlain && !m_options.IsTolerant) return std::nullopt;
    m_in.SkipSpacesAndComments();
    if (m_string.empty() || m_string.size() > kLongestCode) return std::nullopt;
    TCMapCode code{0, static_cast<uint8_t>(m_string.size())};
    // The first byte is the highest, so <8140> becomes 0x8140.
    for (const uint8_t byte : m_string) code.Value = code.Value << 8 | byte;
    return code;
}

bool CCMapParser::ReadEntry(TSectionKind kind)
{
    const auto low = ReadCode();
    // If the low code is missing, high is empty as well, so one check below covers both.
    const auto high = low && kind.HasRanges ? ReadCode() : low;
    if (!high) return false;
    const TCodeSpace codes{low->Value, high->Value, low->Length};
    if (kind.Section == TSection::CodeSpace) {
        if (low->Length != high->Length || m_declared.size() == kMostCodeSpaces) return false;
        m_declared.push_back(codes);
        m_isMapped.push_back(false);
        return true;
    }
    // A reversed range is dropped without Fault, so it doesn't throw in a strict parser either.
    // Its destination must be skipped, or it would be read as the next entry.
    if (codes.Low > codes.High) {
        m_cmap.m_isIrregular = true;
        return m_in.SkipValue();
    }
    // This comes before the destination is read, so codes count as used even if their entry then
    // fails.
    NoteCodes(codes);
    if (kind.Section == TSection::Unicode) return ReadDestinations(codes.Low, codes.High);
    const auto cid = m_in.ParseUInt();
    if (!cid || *cid > UINT16_MAX) return false;
    (kind.Section == TSection::CID ? m_mappings : m_notdefs).push_back({codes.Low, codes.High, *cid});
    return true;
}

// One text for all codes, whose last unit counts up, or an array with one for each.
bool CCMapParser::ReadDestinations(uint32_t low, uint32_t high)
{
    if (!m_in.Accept('[')) return ReadDestination(low, high);
    // The counter has 64 bits because high may be the largest uint32_t, which a narrower one could
    // never exceed. Surplus elements are skipped: for codes 1 to 3, a fourth is read over. If
    // there are too few, the remaining codes stay unmapped.
    for (uint64_t code = low;; ++code) {
        m_in.SkipSpacesAndComments();
        if (m_in.Accept(']')) return true;
        const auto single = static_cast<uint32_t>(code);
        if (code > high ? !m_in.SkipValue() : !ReadDestination(single, single)) return false;
    }
}

bool CCMapParser::ReadDestination(uint32_t low, uint32_t high)
{
    if (m_in.Peek() == '/') {
        const char16_t character = GlyphNameToUnicode(m_in.ReadToken().substr(1));
        // A name without a known character makes no mapping, but the entry still counts as read.
        if (character != 0) m_mappings.push_back({low, high, character});
        return true;
    }
    m_string.clear();
    if (!m_in.ReadString(m_string)) return false;
    if (m_string.empty() || m_string.size() > 2 * kMostUnits) return false;
    if (m_string.size() % 2 != 0) {
        Fault();
        // A leading zero completes the first unit, so <41> is read as 0041.
        m_string.insert(m_string.begin(), 0);
    }
    std::u16string text;
    for (ByteReader in(m_string); !in.AtEnd();) text.push_back(in.U16());
    // The last unit becomes the value that counts up, and the units before it are shared by the
    // range. If codes 1 to 3 lead to "fi", code 2 gives "fj".
    TMappedRange& range = m_mappings.emplace_back(TMappedRange{low, high, text.back()});
    text.pop_back();
    if (text.empty()) return true;
    // The index is taken before the text is added. It's never 0, since the list starts out with
    // one empty entry, and 0 stands for no prefix.
    range.Shared = static_cast<uint32_t>(m_cmap.m_prefixes.size());
    m_cmap.m_prefixes.push_back(std::move(text));
    return true;
}

void CCMapParser::NoteCodes(const TCodeSpace& codes)
{
    // Both ends must lie in the same space; a range that spans two of them counts as undeclared.
    const auto takesThem = [&](const TCodeSpace& space) {
        return space.Contains({codes.Low, codes.Length}) && codes.High <= space.High;
    };
    if (const auto declared = std::ranges::find_if(m_declared, takesThem); declared != m_declared.end()) {
        m_isMapped[static_cast<size_t>(declared - m_declared.begin())] = true;
        return;
    }
    // Spaces of the base need no mark, as SettleCodeSpaces keeps all of them.
    if (m_cmap.m_base && std::ranges::any_of(m_cmap.m_base->m_codeSpaces, takesThem)) return;
    auto& implicit = m_implicit[codes.Length - 1U];
    if (!implicit) implicit = codes;
    // One space for each length grows to cover all such codes. After 20 to 2F and 80 to 8F it
    // reaches from 20 to 8F, with the gap between them included.
    implicit->Low = std::min(implicit->Low, codes.Low);
    implicit->High = std::max(implicit->High, codes.High);
    m_cmap.m_hasImplicitRanges = true;
}

// A CMap that maps other codes than it declares is believed in what it maps.
void CCMapParser::SettleCodeSpaces()
{
    auto& spaces = m_cmap.m_codeSpaces;
    // The base's spaces come first, so they also win where the first fit decides.
    if (m_cmap.m_base) spaces = m_cmap.m_base->m_codeSpaces;
    for (size_t i = 0; i < m_declared.size(); ++i) {
        // Once undeclared codes were mapped, a declared space that nothing used is dropped. If
        // 0000 to FFFF is declared but only <20> is mapped, text is read by single bytes.
        if (m_isMapped[i] || !m_cmap.m_hasImplicitRanges) spaces.push_back(m_declared[i]);
    }
    for (const auto& implicit : m_implicit) {
        if (implicit) spaces.push_back(*implicit);
    }
    m_cmap.m_isIrregular |= spaces.empty();
    // Without any space there is no shortest or longest to find, and both lengths stay 1.
    if (spaces.empty()) return;
    const auto [shortest, longest] = std::ranges::minmax(spaces, {}, &TCodeSpace::Length);
    m_cmap.m_minLength = shortest.Length;
    m_cmap.m_maxLength = longest.Length;
}

void CCMapParser::CompleteInfo()
{
    TCMapInfo& info = m_cmap.m_info;
    const TCMapInfo& defaults = m_options.Defaults;
    if (info.Name.empty()) info.Name = defaults.Name;
    if (!m_hasWMode) info.WMode = defaults.WMode;
    TCIDSystemInfo& collection = info.Collection;
    if (collection.Registry.empty()) collection.Registry = defaults.Collection.Registry;
    if (collection.Ordering.empty()) collection.Ordering = defaults.Collection.Ordering;
    // An unknown supplement is negative; it ends up as that of the defaults, or 0 if they don't
    // know it either.
    if (collection.Supplement < 0) collection.Supplement = std::max(defaults.Collection.Supplement, 0);
    // A registry alone names no collection, so the CIDs are treated as the font's own.
    if (!collection.Registry.empty() && collection.Ordering.empty()) {
        collection.Ordering = "Identity";
        m_cmap.m_isIrregular = true;
    }
}

CCMap CCMapParser::Finish(std::span<const uint8_t> program)
{
    CompleteInfo();
    SettleCodeSpaces();
    // Mapping to CIDs and to Unicode in one CMap is irregular, because both kinds share one table.
    m_cmap.m_isIrregular |= m_depth != 0 || (m_mapsToCIDs && m_mapsToUnicode);
    m_cmap.m_mappings = CCodeRanges(std::move(m_mappings));
    m_cmap.m_notdefs = CCodeRanges(std::move(m_notdefs));
    if (m_options.KeepProgram) m_cmap.m_program.assign(program.begin(), program.end());
    // The CMap is moved out, so the parser can't be used after this.
    return std::move(m_cmap);
}

std::shared_ptr<const CCMap> ParseCMap(std::span<const uint8_t> program, const TCMapOptions& options)
{
    CCMapParser parser(program, options);
    // Each round leaves the scanner behind one section, so sections may come in any number and
    // order.
    for (TSectionKind kind{}; parser.FindSection(kind, true);) parser.ReadSection(kind);
    return std::make_shared<const CCMap>(parser.Finish(program));
}

TCMapInfo ReadCMapHeader(std::span<const uint8_t> program)
{
    const TCMapOptions options;
    CCMapParser parser(program, options);
    TSectionKind kind{};
    // Whether a section was found doesn't matter, as the header is what stands before the first
    // one. The base isn't loaded.
    parser.FindSection(kind, false);
    const TCMapInfo& info = parser.Info();
    const TCIDSystemInfo& collection = info.Collection;
    // CompleteInfo hasn't run, so no defaults can hide what the header lacks.
    if (info.Name.empty() || collection.Registry.empty() || collection.Ordering.empty() || collection.Supplement < 0)
        throw CDrvException(Error::ErrorLoadingCMapFile);
    return info;
}

} // namespace DRV_FONT
