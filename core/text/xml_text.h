#pragma once

#include "core/text/text_string.h"

#include <string>

namespace DOCDRV {

// The characters of a text as XML can hold them: control characters, line breaks too, become spaces, and what is no
// character is left out.
std::u16string XMLCharacters(const CString& text);

// The same as UTF-8 with the characters of the markup escaped, for the inside of an element or attribute.
std::string ToXMLUTF8(const CString& text);

} // namespace DOCDRV
