#pragma once

#include "pdf/fonts/imported/ansi_font_base.h"
#include "pdf/fonts/imported/type0_font.h"
#include "pdf/import/importer.h"

// What the dictionaries of fonts tell, as the classes of imported fonts take it. No stream is read.
namespace Corvane {

// The type is a PDF_FONT_KIND_...
TFontDictInfo ReadFontDictInfo(CImporter& importer, int32_t type, const CFileValue& font, const CFileValue& descriptor);

TSimpleFontCodes ReadSimpleFontCodes(CImporter& importer, const CFileValue& font);

TCMapSource ReadCMapSource(CImporter& importer, const CFileValue& encoding);
TCIDFont ReadCIDFont(CImporter& importer, const CFileValue& descendant);

// A name without its "/", or a string in its place.
std::string ReadFontName(const CFileValue& value);

} // namespace Corvane
