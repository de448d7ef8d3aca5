#pragma once

#include "core/parser/page_list.h"
#include "pdf/import/importer.h"

#include <corvane.h>
#include <cstddef>
#include <optional>

// Pages of the file are known by their index, from 0 on.
namespace Corvane {

class CPDFTemplate;

struct TPageScale {
    double X = 1, Y = 1;
};

// One of the boxes (PDF_BOX_...) as an imported page gets it: in order, and within the media box.
std::optional<TFloatRect> ReadPageBox(const DOCDRV::TFilePage& page, int32_t kind);
int32_t ReadPageRotation(const DOCDRV::TFilePage& page);

// A page without its annotations. It's made once.
CPDFTemplate& ImportPageAsTemplate(CImporter& importer, size_t index);

// Gives a page of the document, which is open or while none is, all that a page of the file has. Answers the template
// that it placed, or null when the content became the page's own, as it does on an empty page if it may and isn't
// scaled.
CPDFTemplate* ImportPageOnto(CImporter& importer, size_t index, CPDFPage& page, TPageScale scale, bool mayOwnContent);
bool WasImportedOntoPage(CImporter& importer, size_t index);
// The page of the document that it went onto first, unless that is gone.
CPDFPage* ImportedPage(CImporter& importer, size_t index);

// A page that only scripts show.
CPDFPage* ImportHiddenPage(CImporter& importer, const CFileValue& value);

} // namespace Corvane
