#include "font/type1/type1_private.h"

#include "core/errors/error.h"
#include "core/syntax/scanner.h"
#include "font/type1/type1_parts.h"

#include <algorithm>
#include <string>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr size_t kRandomBytes = 4;
constexpr size_t kMostGlyphs = UINT16_MAX;
constexpr int32_t kMostLenIV = 255;

} // namespace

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
        if (token == "readstring") ownReadWord = lastName;
        if (number == "/lenIV") m_lenIV = std::min(ParsePostScriptInteger(token).value_or(m_lenIV), kMostLenIV);
        if (number == "/Subrs")
            m_subroutineCount = std::max(ParsePostScriptInteger(token).value_or(0), m_subroutineCount);

        const bool readsData = token == "RD" || token == "-|" || token == ownReadWord;
        if (const auto length = readsData ? ParsePostScriptInteger(number) : std::nullopt) {
            in.Skip(1);
            m_isCutOff = static_cast<size_t>(*length) > in.Left();
            if (m_isCutOff) return;
            const auto data = in.Take(static_cast<size_t>(*length));
            if (key.starts_with('/'))
                AddGlyph({key.substr(1), Decrypt(data), {BytesOf(number).data(), data.data() + data.size()}, token});
            else if (const auto subroutine = ParsePostScriptInteger(key))
                m_subroutines.emplace(*subroutine, Decrypt(data));
        }
        key = number;
        number = token;
    }
}

std::span<const uint8_t> CType1Private::Decrypt(std::span<const uint8_t> data)
{
    if (m_lenIV < 0) return data;
    const auto copy = std::span(m_decrypted).subspan(static_cast<size_t>(data.data() - m_text.data()), data.size());
    DecryptType1(copy, kCharStringKey);
    return copy.subspan(std::min(static_cast<size_t>(m_lenIV), copy.size()));
}

void CType1Private::AddGlyph(const TGlyph& glyph)
{
    TGlyph& notdef = m_glyphs.front();
    if (glyph.Name == notdef.Name && notdef.Entry.empty())
        notdef = glyph;
    else if (m_glyphs.size() < kMostGlyphs)
        m_glyphs.push_back(glyph);
}

std::span<const uint8_t> CType1Private::Subroutine(int32_t number) const
{
    if (const auto found = m_subroutines.find(number); found != m_subroutines.end()) return found->second;
    if (number < 0 || number >= m_subroutineCount) throw CDrvException(Error::ErrorReadingFont);
    return {};
}

Bytes CType1Private::Text(const std::map<uint16_t, Bytes>& charStrings) const
{
    std::map<const uint8_t*, uint16_t> inOrderOfText;
    for (const auto& [glyph, charString] : charStrings) {
        if (!m_glyphs[glyph].Entry.empty()) inOrderOfText[m_glyphs[glyph].Entry.data()] = glyph;
    }
    Bytes text;
    const uint8_t* copied = m_text.data();
    for (const auto& [entry, glyph] : inOrderOfText) {
        Bytes data = charStrings.at(glyph);
        if (m_lenIV >= 0) {
            data.insert(data.begin(), static_cast<size_t>(m_lenIV), 0);
            EncryptType1(data, kCharStringKey);
        }
        const std::string words = std::to_string(data.size()) + " " + std::string(m_glyphs[glyph].ReadWord) + " ";
        text.insert(text.end(), copied, entry);
        text.insert(text.end(), words.begin(), words.end());
        text.insert(text.end(), data.begin(), data.end());
        copied = entry + m_glyphs[glyph].Entry.size();
    }
    text.insert(text.end(), copied, m_text.data() + m_text.size());
    return text;
}

} // namespace DRV_FONT
