#pragma once

#include <string>
#include <string_view>

namespace Corvane {

class CPDFTemplate;

// What an appearance that came with a file says, beside the value of its field.
struct TShownText {
    enum class TKind {
        Value,     // with its lines and blanks anywhere
        Formatted, // the same number, as scripts write it: "1.234,50 €" for "1234.5"
        Other,     // or nothing that can be read, as its fonts don't tell the characters
    };

    TKind Kind = TKind::Other;
    std::u16string Text;
};

// A value as it's drawn: with plain blanks and hyphens, which all fonts have, and nothing invisible but what joins
// letters or tells directions.
std::u16string TextOnPage(std::u16string_view value);

TShownText ReadShownText(const CPDFTemplate& appearance, std::u16string_view value);

} // namespace Corvane
