/*
 * Finds the glyphs and subroutines in the decrypted private part of a Type 1 program and can write
 * that part anew with other charstrings. Read collects them in one pass, and Text later replaces
 * just the entries that change, so all else stays byte for byte. Glyph names and entries are views
 * into m_text, and encrypted charstrings are made readable at the same offsets in m_decrypted.
 * Neither buffer may change its size or place after the constructor.
 */
#include "font/type1/type1_private.h"

#include "core/errors/error.h"
#include "core/syntax/scanner.h"
#include "font/raster_font.h"
#include "font/type1/type1_parts.h"

#include <algorithm>
#include <string>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr size_t kRandomBytes = 4;
// Text takes glyph numbers as uint16_t; with this limit the highest is 65534.
constexpr size_t kMostGlyphs = UINT16_MAX;
constexpr int32_t kMostLenIV = 255;

} // namespace

// The argument has been moved from by the time m_decrypted is made, so that copies m_text, which
// is declared before it. Glyph 0 is reserved for .notdef from the start.
CType1Private::CType1Private(Bytes text) : m_text(std::move(text)), m_decrypted(m_text), m_glyphs(1)
{
    m_glyphs.front().Name = ".notdef";
    Read();
    if (m_glyphs.size() == 1 && m_glyphs.front().Entry.empty()) throw CDrvException(Error::ErrorReadingFont);
}

// Binary data follows a word that the font defines for reading it: "dup 5 23 RD ..." is a subroutine, "/A 186 RD ..." a
// glyph. Fonts differ in all that stands between these, so that is passed over.
void CType1Private::Read()
{
    Scanner in(m_text);
    in.Skip(kRandomBytes);
    std::string_view key;    // the last but one token
    std::string_view number; // the last one
    std::string_view lastName;
    std::string_view ownReadWord = "RD";
    for (in.SkipSpacesAndComments(); !in.AtEnd(); in.SkipSpacesAndComments()) {
        if (in.Peek() == '(') {
            in.SkipValue();
            continue;
        }
        const std::string_view token = in.ReadToken();
        if (token.starts_with('/')) lastName = token.substr(1);
        // In "/RD {string currentfile exch readstring pop} def" the last name before "readstring"
        // is the word being defined.
        if (token == "readstring") ownReadWord = lastName;
        // The value must come before the data it applies to, as Decrypt uses it at once. Negative
        // values are kept, since they mean no encryption.
        if (number == "/lenIV") m_lenIV = std::min(ParsePostScriptInteger(token).value_or(m_lenIV), kMostLenIV);
        if (number == "/Subrs")
            m_subroutineCount = std::max(ParsePostScriptInteger(token).value_or(0), m_subroutineCount);

        const bool readsData = token == "RD" || token == "-|" || token == ownReadWord;
        // Data makes it the name of a glyph.
        if (key == "/CharStrings" && !readsData && ParsePostScriptInteger(number)) m_toldGlyphCount = number;
        if (const auto length = readsData ? ParsePostScriptInteger(number) : std::nullopt) {
            // Exactly one separator stands before the data. Skipping more could swallow bytes of
            // it that look like white space.
            in.Skip(1);
            // A negative length becomes huge in the cast and so counts as cut off too.
            m_isCutOff = static_cast<size_t>(*length) > in.Left();
            if (m_isCutOff) return;
            const auto data = in.Take(static_cast<size_t>(*length));
            if (key.starts_with('/'))
                AddGlyph({key.substr(1), Decrypt(data), {BytesOf(number).data(), data.data() + data.size()}, token});
            else if (const auto subroutine = ParsePostScriptInteger(key))
                m_subroutines.emplace(*subroutine, Decrypt(data));
        }
        // The two tokens move on by one: at the "RD" of "dup 5 23 RD", key is "5" and number is
        // "23".
        key = number;
        number = token;
    }
}

std::span<const uint8_t> CType1Private::Decrypt(std::span<const uint8_t> data)
{
    if (m_lenIV < 0) return data;
    // The data must lie in m_text, as its offset there picks the bytes to decrypt in place.
    const auto copy = std::span(m_decrypted).subspan(static_cast<size_t>(data.data() - m_text.data()), data.size());
    DecryptType1(copy, kCharStringKey);
    return copy.subspan(std::min(static_cast<size_t>(m_lenIV), copy.size()));
}

void CType1Private::AddGlyph(const TGlyph& glyph)
{
    TGlyph& notdef = m_glyphs.front();
    // The first .notdef of the font fills the reserved place; a further one is added like any
    // other glyph.
    if (glyph.Name == notdef.Name && notdef.Entry.empty())
        notdef = glyph;
    else if (m_glyphs.size() < kMostGlyphs)
        m_glyphs.push_back(glyph);
}

std::span<const uint8_t> CType1Private::Subroutine(int32_t number) const
{
    if (const auto found = m_subroutines.find(number); found != m_subroutines.end()) return found->second;
    // After "/Subrs 10 array" a missing 7 gives an empty subroutine, while 10 throws.
    if (number < 0 || number >= m_subroutineCount) throw CDrvException(Error::ErrorReadingFont);
    return {};
}

std::string CType1Private::WriteEntry(Bytes charString, std::string_view readWord) const
{
    if (m_lenIV >= 0) {
        // Zeros serve as the random bytes, and the length counts them: with a lenIV of 4, a
        // charstring of 5 bytes is written as "9 RD" and its data.
        charString.insert(charString.begin(), static_cast<size_t>(m_lenIV), 0);
        EncryptType1(charString, kCharStringKey);
    }
    return std::to_string(charString.size()) + " " + std::string(readWord) + " " + std::string(TextOf(charString));
}

// The words that put a glyph into the dictionary.
std::string_view CType1Private::WordsBehind(const TGlyph& glyph) const
{
    const auto begin = static_cast<size_t>(glyph.Entry.data() + glyph.Entry.size() - m_text.data());
    Scanner in(m_text);
    in.Seek(begin);
    size_t end = begin;
    // Stops before "end", which closes the dictionary, or before a delimiter such as the slash of
    // a name. Only words accepted so far move the end.
    for (in.SkipSpaces(); IsRegular(in.Peek()) && in.ReadToken() != "end"; in.SkipSpaces()) end = in.Position();
    return TextOf(m_text).substr(begin, end - begin);
}

Bytes CType1Private::Text(const std::map<uint16_t, Bytes>& charStrings) const
{
    struct TChange {
        std::string_view Old;
        std::string New;
    };
    std::vector<TChange> changes;
    for (const auto& [number, charString] : charStrings) {
        if (number == kBlankGlyph) {
            const TGlyph& last = m_glyphs.back();
            // Readers take other words than the font's own for the end of the glyphs.
            const std::string_view words = WordsBehind(last);
            // The empty view behind the words replaces nothing and only marks where the new glyph
            // goes in.
            changes.push_back(
                {words.substr(words.size()), "\n/space " + WriteEntry(charString, last.ReadWord) + std::string(words)});
            // The dictionary must have room for the added glyph, so a count of 186 becomes 187.
            if (const auto count = ParsePostScriptInteger(m_toldGlyphCount))
                changes.push_back({m_toldGlyphCount, std::to_string(int64_t{*count} + 1)});
        } else if (const TGlyph& glyph = m_glyphs[number]; !glyph.Entry.empty()) {
            changes.push_back({TextOf(glyph.Entry), WriteEntry(charString, glyph.ReadWord)});
        }
    }
    // The copying below only moves forward, so changes must be in the order of the text. Glyph
    // numbers don't ensure that, as .notdef may stand anywhere in the font.
    std::ranges::sort(changes, {}, [](const TChange& change) { return change.Old.data(); });

    std::string text;
    const char* copied = TextOf(m_text).data();
    for (const TChange& change : changes) {
        text.append(copied, change.Old.data()).append(change.New);
        copied = change.Old.data() + change.Old.size();
    }
    text.append(copied, TextOf(m_text).data() + m_text.size());
    return {text.begin(), text.end()};
}

} // namespace DRV_FONT
