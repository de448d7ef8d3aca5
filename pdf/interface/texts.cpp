/*
 * Measures strings and converts them between code pages, UTF-16 and UTF-32. A converted string is
 * handed to CPDFReturnedTexts, whose Keep supplies the pointer the caller gets, so the caller must
 * not free it. pdfFreeUniBuf releases what is kept, and pointers from earlier calls should not be
 * used after it.
 */
#include "core/text/utf.h"
#include "font/bidi/bidi.h"
#include "font/encodings/text_code_pages.h"
#include "pdf/ground/returned_texts.h"
#include "pdf/interface/guard.h"

#include <string_view>

using namespace Corvane;

namespace {

// Counts units, not characters: a character beyond U+FFFF counts as 2 in UTF-16 and as 1 in
// UTF-32. Null counts as 0.
template <class Unit>
uint32_t Length(const Unit* text)
{
    return text ? static_cast<uint32_t>(std::char_traits<Unit>::length(text)) : 0;
}

} // namespace

int32_t pdfStrLenA(const char* text)
{
    return static_cast<int32_t>(Length(text));
}

int32_t pdfStrLenW(const char16_t* text)
{
    return static_cast<int32_t>(Length(text));
}

const char16_t* pdfConvToUnicode(IPDF* pdf, const char* text, int32_t codePage)
{
    return Value(pdf, "ConvToUnicode", [&](const CPDFReturnedTexts& texts) -> const char16_t* {
        // Null, empty and unconvertible text all give a null pointer.
        if (Length(text) == 0) return nullptr;
        std::optional<std::u16string> result = DOCDRV::CodePageToUTF16(codePage, text);
        if (!result) return nullptr;
        // The value BidiReorder returns becomes the new length, so the result can differ in length
        // from the converted text.
        if (codePage == PDF_CP_862) result->resize(DRV_FONT::BidiReorder(*result, 1)); // Hebrew
        return texts.Keep(std::move(*result));
    });
}

const char32_t* pdfUTF16ToUTF32(IPDF* pdf, const char16_t* text)
{
    uint32_t length = Length(text);
    // The converted length lands in the local variable and is dropped; the caller of this form
    // gets the pointer alone.
    return pdfUTF16ToUTF32Ex(pdf, text, &length);
}

const char32_t* pdfUTF16ToUTF32Ex(IPDF* pdf, const char16_t* text, uint32_t* length)
{
    // Takes the input length and sets the caller's variable to 0 in one step, so every failure
    // leaves 0 there. A null length gives a count of 0, and the lambda then returns before it
    // would write through the pointer.
    const uint32_t count = length ? std::exchange(*length, 0) : 0;
    return Value(pdf, "UTF16ToUTF32", [&](const CPDFReturnedTexts& texts) -> const char32_t* {
        if (!text || count == 0) return nullptr;
        // The length goes in as UTF-16 units and comes out as UTF-32 units: a letter and a
        // surrogate pair are 3 in and 2 out.
        std::u32string result = DOCDRV::ConvUTF16ToUTF32({text, count});
        *length = static_cast<uint32_t>(result.size());
        return texts.Keep(std::move(result));
    });
}

const char16_t* pdfUTF32ToUTF16(IPDF* pdf, const char32_t* text)
{
    uint32_t length = Length(text);
    return pdfUTF32ToUTF16Ex(pdf, text, &length);
}

const char16_t* pdfUTF32ToUTF16Ex(IPDF* pdf, const char32_t* text, uint32_t* length)
{
    const uint32_t count = length ? std::exchange(*length, 0) : 0;
    return Value(pdf, "UTF32ToUTF16", [&](const CPDFReturnedTexts& texts) -> const char16_t* {
        if (!text || count == 0) return nullptr;
        // The reverse count: a letter and one character beyond U+FFFF are 2 in and 3 out.
        std::u16string result = DOCDRV::ConvUTF32ToUTF16({text, count});
        *length = static_cast<uint32_t>(result.size());
        // The size had to be read first, as the move gives the string away.
        return texts.Keep(std::move(result));
    });
}

int32_t pdfFreeUniBuf(IPDF* pdf)
{
    return Succeeded(pdf, "FreeUniBuf", [](CPDFReturnedTexts& texts) { texts.Free(); });
}
