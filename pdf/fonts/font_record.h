#pragma once

#include "font/font.h"

#include <corvane.h>

namespace Corvane {

// Describes a font to the host. Throws when the host has another version of the record.
void FillFontRecord(const IFont& font, TFontRecord* record);

} // namespace Corvane
