#pragma once

#include "pdf/import/importer.h"
#include "pdf/pages/resource_list.h"

#include <corvane.h>
#include <optional>

// What draws and what it draws with. The functions answer null for a value that their class can't take.
namespace Corvane {

class CPDFGroup;
class CPDFImage;
class CPDFTemplate;

// A dictionary of resources. They may have resources of their own without end, so within Once it's called Later.
CResourceList ImportResources(CImporter& importer, const CFileValue& dictionary);

// An image or a form.
DOCDRV::CBaseResource* ImportXObject(CImporter& importer, const CFileValue& value);
CPDFImage* ImportImage(CImporter& importer, const CFileValue& value);
// Any stream is taken for a form, as appearances needn't say that they are one. Its resources come later.
CPDFTemplate* ImportForm(CImporter& importer, const CFileValue& value);
CPDFGroup* ImportGroup(CImporter& importer, const CFileValue& value);

// What forms and the tiles of patterns have in common: box, matrix, content and, later, resources.
void ImportDrawing(CImporter& importer, const CFileValue& stream, CPDFTemplate& drawing);

// With its corners in order.
std::optional<TRect> ReadExactRect(const CFileValue& array);
std::optional<TFloatRect> ReadRect(const CFileValue& array);

} // namespace Corvane
