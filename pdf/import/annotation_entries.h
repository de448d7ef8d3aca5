#pragma once

#include "pdf/annotations/style.h"
#include "pdf/import/importer.h"

#include <string>

namespace Corvane {

class CPDFBaseAnnot;

// Fills what annotations of all kinds have. It keeps every entry but for /Type, a known /Subtype, /P, /Rect, /F,
// /Contents, /A, /AA and the keys given, so that it's written as it was read until the host changes something.
void ReadAnnotation(CImporter& importer, const CFileValue& value, CPDFBaseAnnot& annot,
                    CImporter::TKeys classKeys = {});

// An array of components. An empty one is no colour.
DOCDRV::TPackedColor ReadAnnotColor(const CFileValue& array);

struct TReadAppearance {
    std::string FontName; // in the resources of the form, with its "/"
    TDefaultAppearance Text;
};
// The value of /DA.
TReadAppearance ReadDefaultAppearance(const CFileValue& string);

} // namespace Corvane
