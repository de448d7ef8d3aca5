#include "pdf/import/classify.h"

#include "core/parser/pdf_file.h"
#include "font/font.h"
#include "pdf/actions/action.h"
#include "pdf/files/file_spec.h"
#include "pdf/import/actions.h"
#include "pdf/import/attachments.h"
#include "pdf/import/choice.h"
#include "pdf/import/paints.h"
#include "pdf/import/parts.h"
#include "pdf/import/resources.h"
#include "pdf/paint/pattern.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::string_view kOwnedTypes[] = {"/Catalog", "/Pages",    "/Page",           "/Annot",     "/Thread",
                                            "/Bead",    "/Outlines", "/StructTreeRoot", "/StructElem"};

bool IsAnnotation(const CFileValue& value)
{
    return value["/Subtype"].IsName() && value["/Rect"].IsArray();
}

bool IsField(const CFileValue& value)
{
    return value["/FT"].IsName() || (value["/T"].IsString() && (value["/Kids"] || value["/Parent"]));
}

bool IsBead(const CFileValue& value)
{
    return value["/R"].IsArray() && value["/N"].ObjectNumber() != 0 && value["/V"].ObjectNumber() != 0;
}

bool IsBookmark(const CFileValue& value)
{
    return value["/Parent"].ObjectNumber() != 0 && value["/Title"];
}

bool IsStructureElement(const CFileValue& value)
{
    return value["/S"].IsName() && value["/P"].ObjectNumber() != 0 && value["/P"]["/K"];
}

} // namespace

// Most of them needn't have a /Type.
bool HasOwner(CPDFFile& file, const CFileValue& value)
{
    if (!value.IsDictionary() || value.IsStream()) return false;
    return std::ranges::find(kOwnedTypes, value["/Type"].Name()) != std::end(kOwnedTypes) ||
           file.Pages().IndexOf(value) || IsAnnotation(value) || IsField(value) || IsBead(value) || IsBookmark(value) ||
           IsStructureElement(value);
}

CBaseObject* ImportByOwnClass(CImporter& importer, const CFileValue& value)
{
    if (!value.IsDictionary()) return nullptr;
    const CFileValue type = value["/Type"];
    if (type.Is("/Font")) return ImportFont(importer, value);
    if (type.Is("/OCG") || type.Is("/OCMD")) return ImportOptionalContent(importer, value);
    if (type.Is("/ExtGState")) return ImportExtGState(importer, value);
    if (type.Is("/Filespec")) return ImportFileSpec(importer, value);
    if ((!type || type.Is("/Action")) && ReadChoice(value["/S"], kActionTypes)) return ImportAction(importer, value);
    if (value["/PatternType"]) return ImportPattern(importer, value);
    if (value["/ShadingType"]) return ImportShading(importer, value);
    return ImportXObject(importer, value);
}

} // namespace Corvane
