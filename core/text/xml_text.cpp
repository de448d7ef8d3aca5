#include "core/text/xml_text.h"

#include "core/text/utf.h"

namespace DOCDRV {

std::u16string XMLCharacters(const CString& text)
{
    const std::u16string units = text.UTF16();
    std::u16string_view rest = units;
    std::u16string out;
    while (const auto character = TakeUTF16(rest)) {
        if (*character != 0xFFFE && *character != 0xFFFF) AppendUTF16(out, *character < 0x20 ? U' ' : *character);
    }
    return out;
}

std::string ToXMLUTF8(const CString& text)
{
    std::string out;
    for (const char c : ConvUTF16ToUTF8(XMLCharacters(text))) {
        switch (c) {
        case '"': out += "&quot;"; break;
        case '&': out += "&amp;"; break;
        case '\'': out += "&apos;"; break;
        case '<': out += "&lt;"; break;
        case '>': out += "&gt;"; break;
        default: out += c;
        }
    }
    return out;
}

} // namespace DOCDRV
