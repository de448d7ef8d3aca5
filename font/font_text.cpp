#include "font/font_text.h"

#include "core/base/restore.h"
#include "core/base/saturate.h"
#include "core/errors/error.h"
#include "core/syntax/literal.h"
#include "core/text/encodings.h"
#include "core/text/utf.h"
#include "font/bidi/bidi.h"
#include "font/encodings/font_code_pages.h"
#include "font/encodings/text_code_pages.h"
#include "font/encodings/wide_code_pages.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <corvane.h>
#include <limits>
#include <utility>

namespace DRV_FONT {

using DOCDRV::TextView;

namespace {

constexpr char16_t kNoBreakSpace = 0xA0;
constexpr char16_t kSoftHyphen = 0xAD;
constexpr uint8_t kBulletCode = 0x95;
constexpr double kAnyWidth = std::numeric_limits<double>::infinity();
constexpr size_t kLongestString = 32767; // that readers of content streams must take

// What a single-byte font shows for one of its codes.
uint8_t ShownCode(IFont& font, uint8_t code)
{
    if (font.LackingCodes()[code]) font.MissingGlyphs.Add(code);
    if (font.Info().IsSymbolic) return code;
    switch (font.Codes()[code]) {
    case 0: font.MissingGlyphs.Add(code); return '?';
    case ' ': return ' ';
    case kSoftHyphen: return '-';
    default: return code;
    }
}

// The first 256 characters are taken for codes, whatever code page the host has chosen. It doesn't choose that of an
// imported font or of a font for form fields.
bool TakesCharactersForCodes(const IFont& font)
{
    return !font.AsRead() && font.CodePage != kCodePagePDFDoc;
}

// The code of a character in a single-byte font, 0 when it has none.
uint8_t FindCode(const IFont& font, char32_t character)
{
    if (font.Info().IsSymbolic) {
        const bool isSymbol = character < 256 || (character >= 0xF000 && character < 0xF900);
        return isSymbol ? static_cast<uint8_t>(character) : DOCDRV::FindWinAnsiCode(character);
    }
    const TCodeTable& codes = font.Codes();
    const bool takesCodes = TakesCharactersForCodes(font);
    if (character < 256 && (takesCodes || character < ' ' || codes[character] == character))
        return static_cast<uint8_t>(character);
    // Windows-1252 shows a bullet for codes that have no character yet.
    if (codes[kBulletCode] == character) return kBulletCode;
    const auto found = std::find(codes.begin() + (takesCodes ? 128 : 1), codes.end(), character);
    if (found != codes.end()) return static_cast<uint8_t>(found - codes.begin());
    if (character == kNoBreakSpace) return FindCode(font, ' ');
    return character == kSoftHyphen ? FindCode(font, '-') : 0;
}

// Take the next character from the front of a text and turn it into what the font's encoding mode wants. Nothing comes
// for half a surrogate pair.
std::optional<char32_t> Take(IFont& font, std::string_view& text)
{
    const auto byte = static_cast<uint8_t>(text.front());
    text.remove_prefix(1);
    switch (font.Info().EncodingMode) {
    case TEncodingMode::SingleByte: return ShownCode(font, byte);
    case TEncodingMode::ByCharacter:
    case TEncodingMode::Unicode: return font.Codes()[byte];
    case TEncodingMode::DoubleByte: {
        if (!IsLeadByte(font.CodePage, byte) || text.empty()) return byte;
        const auto second = static_cast<uint8_t>(text.front());
        text.remove_prefix(1);
        return static_cast<char32_t>(byte << 8 | second);
    }
    default: return byte;
    }
}

std::optional<char32_t> Take(IFont& font, std::u16string_view& text)
{
    const TEncodingMode mode = font.Info().EncodingMode;
    if (mode != TEncodingMode::Unicode && !font.Info().HasSingleByteCodes()) {
        const char16_t unit = text.front();
        text.remove_prefix(1);
        return unit;
    }
    const auto character = DOCDRV::TakeUTF16(text);
    if (!character || mode != TEncodingMode::SingleByte) return character;
    if (const uint8_t code = FindCode(font, *character)) return ShownCode(font, code);
    font.MissingGlyphs.Add(*character);
    return '?';
}

// Line feeds and the like, which stand before the font's first character, are left out.
char32_t FirstShown(const IFont& font)
{
    if (font.Info().EncodingMode == TEncodingMode::GlyphIndex) return 0;
    return std::min<char32_t>(font.Info().FirstChar, ' ');
}

// Takes the next character of new text.
template <class Text>
std::optional<TFontChar> Next(IFont& font, Text& text, TTextUse use)
{
    if (font.Info().EncodingMode == TEncodingMode::CMap && !text.empty()) {
        TextView rest = text;
        const TFontChar character = font.EncodeNext(rest, use);
        text.remove_prefix(text.size() - rest.size());
        return character;
    }
    const char32_t first = FirstShown(font);
    while (!text.empty()) {
        if (static_cast<char32_t>(text.front()) < first)
            text.remove_prefix(1);
        else if (const auto character = Take(font, text))
            return font.Encode(*character, use);
    }
    return std::nullopt;
}

struct TLength {
    double Glyphs = 0; // in 1/1000 em
    size_t Characters = 0;
    size_t Spaces = 0;

    void Add(const TFontChar& character)
    {
        Glyphs += character.Width;
        ++Characters;
        Spaces += character.IsSpace;
    }
    double Advance(const IFont& font, const TTextSpacing& spacing) const
    {
        const double spaces =
            static_cast<double>(Characters) * spacing.Character + static_cast<double>(Spaces) * spacing.Word;
        return (Glyphs * font.Scale() + spaces) * spacing.Scaling * 0.01;
    }
};

// What most text consists of: codes of one byte that the font shows as they are. The loops over them call nothing and
// seldom branch, as they decide how fast text is set.
class CPlainCodes
{
public:
    CPlainCodes(const IFont& font, TextView text)
        : m_font(font),
          m_first(FirstShown(font)),
          m_isSymbolic(font.Info().IsSymbolic),
          m_takesCodes(!text.IsUTF16() || TakesCharactersForCodes(font))
    {}

    bool Contains(char32_t code) const
    {
        if (code < m_first || code > 0xFF || m_font.LackingCodes()[code]) return false;
        const char16_t character = m_font.Codes()[code];
        if (character == code && code != kSoftHyphen && code != 0) return true;
        if (m_isSymbolic) return true;
        return m_takesCodes && character != 0 && character != kSoftHyphen && character != ' ' && code != ' ';
    }

private:
    const IFont& m_font;
    const char32_t m_first;
    const bool m_isSymbolic;
    const bool m_takesCodes;
};

// Answers nothing when other codes come.
template <class Text>
std::optional<TFittingText> FitPlainText(const IFont& font, Text text, double width, const TTextSpacing& spacing,
                                         size_t least)
{
    if (font.Info().EncodingMode != TEncodingMode::SingleByte) return std::nullopt;
    const CPlainCodes plain(font, text);
    const float* const widths = font.Widths().data();
    const double unit = font.Scale() * spacing.Scaling / 100;
    const double limit = width / unit;
    const double spaceBehind[] = {spacing.Character / font.Scale(), (spacing.Character + spacing.Word) / font.Scale()};
    double advance = 0; // in 1/1000 em
    size_t count = 0;
    for (; count < text.size(); ++count) {
        const char32_t code = text[count];
        if (!plain.Contains(code)) return std::nullopt;
        const double next = advance + (widths[code] + spaceBehind[code == ' ']);
        if (next > limit && count >= least) break;
        advance = next;
    }
    return TFittingText{count, advance * unit};
}

// Writes a line at once, or nothing when it's long or other codes come.
template <class Text>
std::optional<TLength> WritePlainText(IFont& font, DOCDRV::CStream& out, Text text)
{
    constexpr size_t kLongestLine = 512;
    if (font.Info().EncodingMode != TEncodingMode::SingleByte || text.size() > kLongestLine) return std::nullopt;
    const CPlainCodes plain(font, text);
    const float* const widths = font.Widths().data();
    std::array<uint8_t, 2 * kLongestLine> bytes;
    size_t count = 0;
    TLength length;
    for (const char32_t code : text) {
        if (!plain.Contains(code)) return std::nullopt;
        length.Add({.Width = widths[code], .IsSpace = code == ' '});
        font.UsedCodes[code] = true;
        auto byte = static_cast<uint8_t>(code);
        if (const uint8_t escape = DOCDRV::LiteralEscape(byte)) [[unlikely]] {
            bytes[count++] = '\\';
            byte = escape;
        }
        bytes[count++] = byte;
    }
    out.Write(std::span(bytes).first(count));
    return length;
}

template <class Text>
double Measure(IFont& font, Text text, const TTextSpacing& spacing)
{
    if (const auto plain = FitPlainText(font, text, kAnyWidth, spacing, 0))
        return text.empty() ? 0 : plain->Advance - spacing.Character * spacing.Scaling / 100;
    TLength length;
    while (const auto character = Next(font, text, TTextUse::Measuring)) length.Add(*character);
    if (length.Characters > 0) --length.Characters;
    return length.Advance(font, spacing);
}

template <class Text>
TFittingText Fit(IFont& font, Text text, double width, const TTextSpacing& spacing, size_t least)
{
    if (const auto plain = FitPlainText(font, text, width, spacing, least)) return *plain;
    const size_t size = text.size();
    TLength length;
    TFittingText fitting;
    while (const auto character = Next(font, text, TTextUse::Measuring)) {
        length.Add(*character);
        const double advance = length.Advance(font, spacing);
        if (advance > width) {
            if (length.Characters > least) return fitting;
            width = advance; // also for the marks on it
        }
        fitting = {size - text.size(), advance};
    }
    fitting.Length = size;
    return fitting;
}

void WriteByte(DOCDRV::CStream& out, uint8_t byte)
{
    const uint8_t escape = DOCDRV::LiteralEscape(byte);
    if (escape) out.Put('\\');
    out.Put(escape ? escape : byte);
}

void WriteCode(DOCDRV::CStream& out, const TFontChar& character)
{
    for (int byte = character.Length - 1; byte >= 0; --byte)
        WriteByte(out, static_cast<uint8_t>(character.Code >> 8 * byte));
}

// How far the next character moves to the left, in whole thousandths of an em. A gap of less than ten isn't worth its
// number, and one that narrows the text is made of several.
int32_t KernedGap(int32_t distance, double advance, double scale, double& carry)
{
    constexpr double kLeast = 10, kMost = 50;
    const double wanted = (advance - distance + carry) / scale;
    double gap = std::abs(wanted) > kLeast ? std::round(wanted) : 0;
    if (distance != 0) gap = std::min(gap, kMost);
    carry = (wanted - gap) * scale;
    return DOCDRV::Saturate<int32_t>(gap);
}

// The gap function gets each character and returns by how much the next one moves to the left, in 1/1000 em.
template <class Text, class Gap>
TLength Write(IFont& font, DOCDRV::CStream& out, Text text, const Gap& gapAfter)
{
    TLength length;
    size_t bytesInString = 0;
    while (const auto character = Next(font, text, TTextUse::Writing)) {
        bytesInString += character->Length;
        if (bytesInString > kLongestString) {
            out.Write(")(");
            bytesInString = character->Length;
        }
        length.Add(*character);
        WriteCode(out, *character);
        if (const double gap = gapAfter(*character)) out.Printf(")%.1f(", gap);
    }
    return length;
}

void RequireEncodingMode(const IFont& font, TextView text)
{
    using namespace DOCDRV;
    if (font.Info().EncodingMode == TEncodingMode::CJK)
        throw CDrvException(text.IsUTF16() ? Error::CodePageNotSupported : Error::CJKDisabled);
}

} // namespace

double GetTextWidth(IFont& font, TextView text, const TTextSpacing& spacing)
{
    if (font.Info().EncodingMode == TEncodingMode::CJK) return 0;
    return text.Visit([&](auto units) { return Measure(font, units, spacing); });
}

TFittingText FitText(IFont& font, TextView text, double width, const TTextSpacing& spacing, size_t least)
{
    if (font.Info().EncodingMode == TEncodingMode::CJK) return {text.size(), 0};
    return text.Visit([&](auto units) { return Fit(font, units, width, spacing, least); });
}

double WriteText(IFont& font, DOCDRV::CStream& out, TextView text, const TTextSpacing& spacing)
{
    RequireEncodingMode(font, text);
    // Viewers apply the word spacing to this code of one byte alone.
    const bool hasSpaces = font.Info().HasSingleByteCodes();
    const double wordGap = (font.Info().IsVertical ? spacing.Word : -spacing.Word) / font.Scale();
    const auto gapAfter = [&](const TFontChar& character) {
        return character.IsSpace && !(hasSpaces && character.Code == ' ') ? wordGap : 0;
    };
    return text.Visit([&](auto units) {
        const auto plain = WritePlainText(font, out, units);
        return (plain ? *plain : Write(font, out, units, gapAfter)).Advance(font, spacing);
    });
}

void WriteUnicodeText(IFont& font, DOCDRV::CStream& out, std::u16string_view text, std::span<const int32_t> kerning,
                      double scaling, double& carry)
{
    const TEncodingMode mode = font.Info().EncodingMode;
    if (mode == TEncodingMode::CJK || mode == TEncodingMode::DoubleByte || mode == TEncodingMode::CMap)
        throw DOCDRV::CDrvException(DOCDRV::Error::CodePageNotSupported);
    const size_t size = text.size();
    while (const auto character = Next(font, text, TTextUse::Writing)) {
        WriteCode(out, *character);
        const size_t index = size - text.size() - 1;
        if (text.empty() || index >= kerning.size()) continue;
        const double advance = scaling * 0.01 * character->Width * font.Scale();
        if (const int32_t gap = KernedGap(kerning[index], advance, font.Scale(), carry)) out.Printf(")%d(", gap);
    }
}

TTextReach GetTextReach(IFont& font, std::u16string_view text)
{
    constexpr double kUnitsPerEm = 1000 * 64; // of outlines
    TTextReach reach;
    if (font.Info().EncodingMode == TEncodingMode::CJK) return reach;
    while (const auto character = Next(font, text, TTextUse::Writing)) {
        TGlyphOutline outline;
        font.AppendOutline(character->Code, {}, outline);
        for (const TOutlinePoint& point : outline) {
            reach.Above = std::max(reach.Above, point.y / kUnitsPerEm);
            reach.Below = std::max(reach.Below, -point.y / kUnitsPerEm);
        }
    }
    return reach;
}

size_t CountMissingGlyphs(IFont& font, TextView text)
{
    if (font.Info().EncodingMode == TEncodingMode::CJK) return text.size();
    const DOCDRV::Restore restore(font.MissingGlyphs, {});
    GetTextWidth(font, text);
    return font.MissingGlyphs.TakeNewMissingGlyphs();
}

std::optional<uint8_t> BidiLevel(const IFont& font, int32_t bidiMode)
{
    const bool isHebrew = font.CodePage == PDF_CP_1255 || font.CodePage == PDF_CP_8859_8;
    if (!isHebrew && (font.CodePage != PDF_CP_UNICODE || bidiMode == PDF_BIDI_OFF)) return std::nullopt;
    return bidiMode == PDF_BIDI_RIGHT_TO_LEFT;
}

std::u16string ToCharacters(const IFont& font, TextView text)
{
    std::u16string units(text.size(), u'\0');
    for (size_t i = 0; i < text.size(); ++i)
        units[i] = text.IsUTF16() || text[i] < ' ' ? text[i] : font.Codes()[text[i]];
    return units;
}

TVisualText ToVisualOrder(const IFont& font, TextView text, uint8_t level)
{
    return ToVisualOrder(font, text, level, BidiLevels(ToCharacters(font, text), level));
}

TVisualText ToVisualOrder(const IFont& font, TextView line, uint8_t level, std::vector<uint8_t> levels)
{
    std::u16string units = ToCharacters(font, line);
    std::vector<uint32_t> origins(line.size());
    units.resize(BidiReorderLines(units, std::move(levels), level, origins));
    origins.resize(units.size());
    using DOCDRV::CString;
    return {line.IsUTF16() ? CString(units) : CString(DOCDRV::UTF16ToCodePage(units, font.Codes())), origins};
}

double GetAdvance(const IFont& font, const TRawCode& code, const TTextSpacing& spacing)
{
    const double spaces = spacing.Character + (code.IsSpace() ? spacing.Word : 0);
    return (code.Width * font.Scale() + spaces) * spacing.Scaling * 0.01;
}

double GetAdvance(const IFont& font, std::span<const uint8_t> text, const TTextSpacing& spacing)
{
    double advance = 0;
    for (TRawCode code; (code = font.ReadCode(text)).Length != 0; text = text.subspan(code.Length))
        advance += GetAdvance(font, code, spacing);
    return advance;
}

std::u16string TranslateString(const IFont& font, std::span<const uint8_t> text)
{
    std::u16string out;
    for (TRawCode code; (code = font.ReadCode(text)).Length != 0; text = text.subspan(code.Length))
        font.AppendCharacters(code.Code, out);
    return out;
}

} // namespace DRV_FONT
