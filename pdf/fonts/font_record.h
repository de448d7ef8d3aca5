#pragma once

#include "font/font.h"

#include <corvane.h>

namespace Corvane {

class CPDFFontFile;

// The program that an imported font came with, or null.
CPDFFontFile* FontFileOf(const IFont& font);
// The name in its descriptor, or else its own.
const char* FontNameOf(const IFont& font);

// Describes a font to the host. Throws when the host has another version of the record.
void FillFontRecord(IFont& font, TFontRecord* record);

} // namespace Corvane
