/*
 * Carries the C calls for choosing, loading and measuring fonts over to the font code of a
 * document. Calls that take a document run their work through Succeeded() or Value(), which catch
 * what it throws and report it on that document; where a call has an 8-bit and a 16-bit form, both
 * usually meet in one template or helper. Calls that take a font directly have no document to
 * report to, so they go through Unreported() and answer with a plain code or 0. The measures read
 * whichever font is active at the moment of the call.
 */
#include "pdf/fonts/fonts.h"

#include "font/font_text.h"
#include "pdf/fonts/font_record.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <cstring>
#include <string>

using namespace Corvane;
using DRV_FONT::TTextSpacing;

namespace {

// The C call lists embed before codePage, while CPDFFonts takes codePage first; both convert
// silently, so a swap would still compile. Text() runs inside the work, so a failing conversion is
// reported instead of escaping into C, and pdf can't be null there because Value() has already
// returned.
template <class Char>
int32_t SetFont(IPDF* pdf, const Char* name, int32_t style, double size, int32_t embed, int32_t codePage)
{
    return Value(pdf, "SetFont",
                 [&](CPDFFonts& fonts) { return fonts.SetFont(Text(pdf, name), style, size, codePage, embed != 0); });
}

template <class Char>
int32_t SetFontEx(IPDF* pdf, const Char* name, int32_t style, double size, int32_t embed, int32_t codePage)
{
    return Value(pdf, "SetFontEx",
                 [&](CPDFFonts& fonts) { return fonts.SetFontEx(Text(pdf, name), style, size, codePage, embed != 0); });
}

template <class Char>
int32_t SetCIDFont(IPDF* pdf, int32_t cmap, const Char* name, int32_t style, double size, int32_t embed)
{
    return Value(pdf, "LoadCIDFont",
                 [&](CPDFFonts& fonts) { return fonts.SetCIDFont(cmap, Text(pdf, name), style, size, embed != 0); });
}

// The callers have already packed codePage and embed into use, in that order, although the C call
// lists embed first.
template <class Char>
int32_t LoadFontEx(IPDF* pdf, const Char* path, int32_t index, int32_t style, double size, const TFontUse& use)
{
    return Value(pdf, "LoadFontEx", [&](CPDFFonts& fonts) {
        return fonts.LoadFontEx(Path(path), static_cast<uint32_t>(index), style, size, use);
    });
}

// A measure of the active font at its size.
double Measure(IPDF* pdf, const char* method, int16_t DRV_FONT::TFontInfo::*measure)
{
    // The member pointer picks the field, so one body serves several measures. The field is a
    // 16-bit integer that Scale() brings to the size in use: 750 at a scale of 0.012 gives 9.
    return Value(pdf, method, [&](CPDFFonts& fonts) {
        const IFont& font = fonts.ActiveFont();
        return font.Info().*measure * font.Scale();
    });
}

// A null text counts as empty whatever length says: null with a length of 10 gives an empty span,
// so a reader of the span never follows a null pointer.
std::span<const uint8_t> Raw(const void* text, uint32_t length)
{
    return {static_cast<const uint8_t*>(text), text ? length : 0};
}

} // namespace

int32_t pdfSetFontA(IPDF* pdf, const char* name, int32_t style, double size, int32_t embed, int32_t codePage)
{
    return SetFont(pdf, name, style, size, embed, codePage);
}

int32_t pdfSetFontW(IPDF* pdf, const char16_t* name, int32_t style, double size, int32_t embed, int32_t codePage)
{
    return SetFont(pdf, name, style, size, embed, codePage);
}

int32_t pdfSetFontExA(IPDF* pdf, const char* name, int32_t style, double size, int32_t embed, int32_t codePage)
{
    return SetFontEx(pdf, name, style, size, embed, codePage);
}

int32_t pdfSetFontExW(IPDF* pdf, const char16_t* name, int32_t style, double size, int32_t embed, int32_t codePage)
{
    return SetFontEx(pdf, name, style, size, embed, codePage);
}

int32_t pdfSetCIDFontA(IPDF* pdf, int32_t cmap, const char* name, int32_t style, double size, int32_t embed)
{
    return SetCIDFont(pdf, cmap, name, style, size, embed);
}

int32_t pdfSetCIDFontW(IPDF* pdf, int32_t cmap, const char16_t* name, int32_t style, double size, int32_t embed)
{
    return SetCIDFont(pdf, cmap, name, style, size, embed);
}

int32_t pdfLoadFont(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t style, double size, int32_t embed,
                    int32_t codePage)
{
    constexpr int kLengthBits = 28; // the face of a collection stands above them
    // The work takes the whole core because it needs two areas. RequireOpen() stands before the
    // buffer test, so its failure is the one reported when the buffer is bad as well.
    return Value(pdf, "LoadFont", [&](CPDFCore& core) {
        core.In<CPDFOutput>().RequireOpen();
        if (!buffer || bufferSize == 0) throw CDrvException(Error::BufferTooShort);
        // The low 28 bits are the length and the top 4 the face, so a buffer can have at most
        // 268435455 bytes and a face runs from 0 to 15. For example, 0x20001000 means face 2 in a
        // file of 4096 bytes.
        const auto file = Raw(buffer, bufferSize & ((1u << kLengthBits) - 1));
        return core.In<CPDFFonts>().LoadFont(file, bufferSize >> kLengthBits, style, size, {codePage, embed != 0});
    });
}

int32_t pdfLoadFontExA(IPDF* pdf, const char* path, int32_t index, int32_t style, double size, int32_t embed,
                       int32_t codePage)
{
    return LoadFontEx(pdf, path, index, style, size, {codePage, embed != 0});
}

int32_t pdfLoadFontExW(IPDF* pdf, const char16_t* path, int32_t index, int32_t style, double size, int32_t embed,
                       int32_t codePage)
{
    return LoadFontEx(pdf, path, index, style, size, {codePage, embed != 0});
}

int32_t pdfLoadCMap(IPDF* pdf, const char* name, int32_t embed)
{
    return Value(pdf, "LoadCMap", [&](CPDFFonts& fonts) { return fonts.LoadCMap(View(name), embed != 0); });
}

int32_t pdfChangeFont(IPDF* pdf, int32_t font)
{
    return Succeeded(pdf, "ChangeFont", [&](CPDFFonts& fonts) { fonts.ChangeFont(font); });
}

int32_t pdfChangeFontSize(IPDF* pdf, double size)
{
    return Succeeded(pdf, "ChangeFontSize", [&](CPDFFonts& fonts) { fonts.ChangeFontSize(size); });
}

int32_t pdfChangeFontStyle(IPDF* pdf, int32_t style)
{
    return Succeeded(pdf, "ChangeFontStyle", [&](CPDFFonts& fonts) { fonts.ChangeFontStyle(style); });
}

int32_t pdfChangeFontStyleEx(IPDF* pdf, int32_t style)
{
    return Succeeded(pdf, "ChangeFontStyleEx", [&](CPDFFonts& fonts) { fonts.ChangeFontStyleEx(style); });
}

int32_t pdfGetActiveFont(IPDF* pdf)
{
    // Taking the area as const is what lets this work run while the document is being written;
    // Border::Run() checks for it.
    return Value(pdf, "GetActiveFont", [](const CPDFFonts& fonts) { return fonts.ActiveHandle(); });
}

int32_t pdfGetFontCount(IPDF* pdf)
{
    return Value(pdf, "GetFontCount", [](const CPDFFonts& fonts) { return fonts.Count(); });
}

double pdfGetAscent(IPDF* pdf)
{
    return Measure(pdf, "GetAscent", &DRV_FONT::TFontInfo::Ascent);
}

double pdfGetCapHeight(IPDF* pdf)
{
    return Measure(pdf, "GetCapHeight", &DRV_FONT::TFontInfo::CapHeight);
}

// Hands the whole font to Descent() instead of using Measure(), so a change to Measure() doesn't
// reach this value.
double pdfGetDescent(IPDF* pdf)
{
    return Value(pdf, "GetDescent", [](const CPDFFonts& fonts) { return Descent(fonts.ActiveFont()); });
}

int32_t pdfGetIsFixedPitch(IPDF* pdf)
{
    return Value(pdf, "GetIsFixedPitch", [](const CPDFFonts& fonts) { return fonts.ActiveFont().Info().IsFixedPitch; });
}

const uint32_t* pdfGetMissingGlyphs(IPDF* pdf, uint32_t* count)
{
    // Cleared before anything can fail, so a null instance or a failed call also leaves 0 behind.
    if (count) *count = 0;
    return Value(pdf, "GetMissingGlyphs", [&](const CPDFFonts& fonts) -> const uint32_t* {
        // Thrown inside the work and not tested up front, so that the missing pointer is reported
        // on the document.
        if (!count) throw CDrvException(Error::PointerIsNull);
        const auto missing = fonts.ActiveFont().MissingGlyphs.Reported();
        *count = static_cast<uint32_t>(missing.size());
        // Null stands for both no missing glyphs and a failure; the count is 0 in both cases, and
        // only the reported error tells them apart.
        return missing.empty() ? nullptr : missing.data();
    });
}

int32_t pdfSetListFont(IPDF* pdf, int32_t font)
{
    return Succeeded(pdf, "SetListFont", [&](CPDFFonts& fonts) { fonts.SetListFont(font); });
}

int32_t pdfGetFontEx(IPDF* pdf, int32_t font, TFontRecord* record)
{
    return Succeeded(pdf, "GetFontEx", [&](const CPDFFonts& fonts) { FillFontRecord(fonts.Font(font), record); });
}

int32_t pdfEnumDocFonts(IPDF* pdf, void* userData, TDocFontProc callback)
{
    return Value(pdf, "EnumDocFonts", [&](const CPDFFonts& fonts) { return fonts.EnumDocFonts(userData, callback); });
}

// Functions of a font

int32_t fntGetFont(IFont* font, TFontRecord* record)
{
    if (!font) return 0;
    const int32_t result = Unreported([&] {
        FillFontRecord(*font, record);
        return 1;
    });
    // A failure leaves an error code in result, which the comparison turns into 0, so the caller
    // sees just 1 or 0.
    return result == 1;
}

// Answers 0 when the work is done and for a null font too; a failure gives its error code. Either
// output may be null and is then skipped.
int32_t fntBuildFamilyNameAndStyle(IFont* font, char* familyName, int32_t* style)
{
    constexpr size_t kRoom = 128;
    if (!font) return 0;
    return Unreported([&] {
        if (familyName) {
            // The caller's buffer must have room for 128 bytes. A longer name is cut to 127, which
            // leaves one for the terminating zero that the copy below includes.
            const std::string name = font->Info().FamilyNames.First().Ansi().substr(0, kRoom - 1);
            std::memcpy(familyName, name.c_str(), name.size() + 1);
        }
        if (style) *style = static_cast<int32_t>(font->Info().Style.Word());
        return 0;
    });
}

double fntGetSpaceWidth(IFont* font, double fontSize)
{
    if (!font) return 0;
    // The width counts in thousandths of the font size: 250 at size 12 gives 250 * 12 / 1000 = 3.
    return Unreported([&] { return font->GetSpaceWidth() * fontSize / 1000; });
}

double fntGetTextWidth(IFont* font, const void* rawText, uint32_t length, double charSpacing, double wordSpacing,
                       double textScaling)
{
    if (!font) return 0;
    return Unreported([&] {
        return DRV_FONT::GetAdvance(*font, Raw(rawText, length), {charSpacing, wordSpacing, textScaling});
    });
}

// Translates just the first code of the text and returns the number of bytes it took, so a caller
// can step through a string by adding the result to its pointer. Each output may be null.
int32_t fntTranslateRawCode(IFont* font, const void* rawText, uint32_t length, double* width, char16_t* unicode,
                            int32_t* unicodeLength, int32_t* known, double charSpacing, double wordSpacing,
                            double textScaling)
{
    constexpr size_t kRoom = 32;
    if (!font) return 0;
    return Unreported([&]() -> int32_t {
        const DRV_FONT::TRawCode code = font->ReadCode(Raw(rawText, length));
        std::u16string text;
        // With a length of 0 no code was read, so the text stays empty and the width below becomes
        // 0.
        if (code.Length != 0) font->AppendCharacters(code.Code, text);
        // The caller's buffer must hold 32 characters. No terminating zero is written, so
        // unicodeLength is the only sign of where the text ends.
        text.resize(std::min(text.size(), kRoom));
        if (unicode) std::ranges::copy(text, unicode);
        if (unicodeLength) *unicodeLength = static_cast<int32_t>(text.size());
        if (known) *known = !text.empty();
        const TTextSpacing spacing{charSpacing, wordSpacing, textScaling};
        if (width) *width = code.Length != 0 ? DRV_FONT::GetAdvance(*font, code, spacing) : 0;
        return code.Length;
    });
}

int32_t fntTranslateString2(IFont* font, const void* rawText, uint32_t length, char16_t* output, uint32_t outputSize)
{
    // A null output is accepted with a size of 0, which lets a caller ask for the length first.
    if (!font || (!output && outputSize != 0)) return 0;
    const int32_t result = Unreported([&] {
        const std::u16string text = DRV_FONT::TranslateString(*font, Raw(rawText, length));
        std::copy_n(text.data(), std::min<size_t>(text.size(), outputSize), output);
        // This is the full length, even when less was copied: 10 characters into room for 4 copies
        // 4 and returns 10. No terminating zero is added.
        return static_cast<int32_t>(text.size());
    });
    // Error codes are negative, so a failure comes out as 0 characters.
    return std::max(result, 0);
}
