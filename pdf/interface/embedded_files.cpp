/*
 * Attaches files to a document, reads them back, ties them to other objects and arranges them as a
 * portfolio. CPDFFiles holds the attached files, and CPDFPortfolio adds the columns and the values
 * that a file has in them. Attaching comes first, since the item calls refer to a file by its
 * handle. Columns and items are joined by their key, which both sides pass through ColumnKey so
 * that equal keys get equal bytes.
 */
#include "core/syntax/pdf_date.h"
#include "pdf/annotations/annotations.h"
#include "pdf/annotations/kinds/icons.h"
#include "pdf/files/files.h"
#include "pdf/files/portfolio.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/objects.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t AttachFile(IPDF* pdf, const Char* path, const Char* description, int32_t compress)
{
    return Value(pdf, "AttachFile",
                 [&](CPDFFiles& files) { return files.AttachFile(Path(path), Text(pdf, description), compress != 0); });
}

template <class Char>
int32_t AttachFileEx(IPDF* pdf, const void* buffer, uint32_t size, const Char* name, const Char* description,
                     int32_t compress)
{
    return Value(pdf, "AttachFileEx", [&](CPDFFiles& files) {
        // A null buffer counts as empty whatever size says, so the span never covers memory that
        // isn't there.
        const std::span data(static_cast<const uint8_t*>(buffer), buffer ? size : 0);
        return files.AttachData(data, Text(pdf, name), Text(pdf, description), compress != 0);
    });
}

// In Windows-1252 as long as that has its letters, else in UTF-8.
DOCDRV::TNameValue ColumnKey(IPDF* pdf, const char* key)
{
    const DOCDRV::CString text = Text(pdf, key);
    // Text that stays narrow keeps its Windows-1252 bytes, and only text that needed UTF-16 is
    // encoded by FromText. Fields and items must both use this rule, or an item wouldn't find its
    // column.
    return text.IsUTF16() ? DOCDRV::TNameValue::FromText(text) : DOCDRV::TNameValue(text.Ansi());
}

template <class Char>
int32_t CreateCollectionField(IPDF* pdf, int32_t type, int32_t column, const Char* name, const char* key,
                              int32_t visible, int32_t editable)
{
    return Value(pdf, "CreateCollectionField", [&](CPDFPortfolio& portfolio) {
        // A negative column means that no order is given. 0 is a real position and is kept.
        const auto order = column >= 0 ? std::optional(column) : std::nullopt;
        return portfolio.SetField({ColumnKey(pdf, key), Text(pdf, name), type, order, visible != 0, editable != 0});
    });
}

// The key is narrow even in the wide call, so only the value and the prefix follow the character
// type.
template <class Char>
int32_t CreateColItemString(IPDF* pdf, int32_t file, const char* key, const Char* value, const Char* prefix)
{
    return Succeeded(pdf, "CreateColItemString", [&](CPDFPortfolio& portfolio) {
        portfolio.SetItem(file, {ColumnKey(pdf, key), Text(pdf, value), Text(pdf, prefix)});
    });
}

} // namespace

int32_t pdfAttachFileA(IPDF* pdf, const char* path, const char* description, int32_t compress)
{
    return AttachFile(pdf, path, description, compress);
}

int32_t pdfAttachFileW(IPDF* pdf, const char16_t* path, const char16_t* description, int32_t compress)
{
    return AttachFile(pdf, path, description, compress);
}

int32_t pdfAttachFileExA(IPDF* pdf, const void* buffer, uint32_t bufferSize, const char* name, const char* description,
                         int32_t compress)
{
    return AttachFileEx(pdf, buffer, bufferSize, name, description, compress);
}

int32_t pdfAttachFileExW(IPDF* pdf, const void* buffer, uint32_t bufferSize, const char16_t* name,
                         const char16_t* description, int32_t compress)
{
    return AttachFileEx(pdf, buffer, bufferSize, name, description, compress);
}

int32_t pdfGetEmbeddedFileCount(IPDF* pdf)
{
    return Value(pdf, "GetEmbeddedFileCount", [&](const CPDFFiles& files) { return files.Count(); });
}

int32_t pdfGetEmbeddedFile(IPDF* pdf, int32_t file, TEmbFileInfo* info, int32_t decompress)
{
    return Succeeded(pdf, "GetEmbeddedFile", [&](CPDFCore& core) {
        // Clears the record before the handle is examined, so a failed call leaves an empty record
        // and no old pointers. A null record throws here.
        Required(info) = {};
        // One handle type covers two sources. With the kAnnotFileHandle bit set, the rest of the
        // number is the handle of a file attachment annotation; without it, it refers to the
        // document's attached files.
        if (file & kAnnotFileHandle) {
            const CPDFFileSpec* const spec =
                core.In<CPDFAnnotations>().Get<CPDFFileAttachAnnot>(file & ~kAnnotFileHandle).File;
            // The annotation may exist without a file, which is reported like a bad handle.
            if (!spec) throw CDrvException(Error::InvalidHandle);
            return spec->FillRecord(*info, decompress != 0);
        }
        const auto& files = core.In<CPDFFiles>();
        files.Attached(file).FillRecord(*info, decompress != 0);
        // Set after FillRecord so that the caller gets the name under which CPDFFiles lists the
        // file. Files of annotations have no such listing and keep what FillRecord gave them.
        info->Name = files.NameOf(file).Data();
        info->NameUnicode = files.NameOf(file).IsUTF16();
    });
}

int32_t pdfDeleteEmbeddedFile(IPDF* pdf, int32_t file)
{
    // Goes through CPDFPortfolio although CPDFFiles did the attaching, as do the other calls that
    // concern a file's place in the collection.
    return Succeeded(pdf, "DeleteEmbeddedFile", [&](CPDFPortfolio& portfolio) { portfolio.DeleteFile(file); });
}

int32_t pdfAssociateEmbFile(IPDF* pdf, int32_t ownerType, int32_t owner, int32_t relation, int32_t file)
{
    return Succeeded(pdf, "AssociateEmbFile", [&](CPDFCore& core) {
        auto& files = core.In<CPDFFiles>();
        // The file is looked up for changing, unlike in pdfGetEmbeddedFile, because the
        // association is made on its file specification. This comes before the owner is resolved,
        // so a bad file handle is reported first.
        CPDFFileSpec& spec = files.AttachedToChange(file);
        files.Associate(spec, relation, OwnerOfFiles(core, ownerType, owner));
    });
}

int32_t pdfCreateCollection(IPDF* pdf, int32_t view)
{
    return Succeeded(pdf, "CreateCollection", [&](CPDFPortfolio& portfolio) { portfolio.Create(view); });
}

int32_t pdfCreateCollectionFieldA(IPDF* pdf, int32_t type, int32_t column, const char* name, const char* key,
                                  int32_t visible, int32_t editable)
{
    return CreateCollectionField(pdf, type, column, name, key, visible, editable);
}

int32_t pdfCreateCollectionFieldW(IPDF* pdf, int32_t type, int32_t column, const char16_t* name, const char* key,
                                  int32_t visible, int32_t editable)
{
    return CreateCollectionField(pdf, type, column, name, key, visible, editable);
}

int32_t pdfCreateColItemStringA(IPDF* pdf, int32_t file, const char* key, const char* value, const char* prefix)
{
    return CreateColItemString(pdf, file, key, value, prefix);
}

int32_t pdfCreateColItemStringW(IPDF* pdf, int32_t file, const char* key, const char16_t* value, const char16_t* prefix)
{
    return CreateColItemString(pdf, file, key, value, prefix);
}

int32_t pdfCreateColItemNumber(IPDF* pdf, int32_t file, const char* key, double value, const char* prefix)
{
    return Succeeded(pdf, "CreateColItemNumber", [&](CPDFPortfolio& portfolio) {
        // The value goes in as a number, not as text, while the prefix is text as for the other
        // items.
        portfolio.SetItem(file, {ColumnKey(pdf, key), value, Text(pdf, prefix)});
    });
}

int32_t pdfCreateColItemDate(IPDF* pdf, int32_t file, const char* key, int64_t date, const char* prefix)
{
    return Succeeded(pdf, "CreateColItemDate", [&](CPDFCore& core) {
        // Called for its check of the handle alone; the result is dropped. It comes first so that
        // a wrong file is reported before a missing key or date.
        core.In<CPDFFiles>().Attached(file);
        const DOCDRV::TNameValue name = ColumnKey(pdf, key);
        if (name.IsEmpty()) throw CDrvException(Error::StringIsNull);
        // 0 stands for no date and is refused rather than written as a real one.
        if (date == 0) throw CDrvException(Error::InvalidValue);
        // The date is stored as text in PDF's date format, so SetItem gets the same type here as
        // from pdfCreateColItemStringA.
        core.In<CPDFPortfolio>().SetItem(file,
                                         {name, DOCDRV::CString(DOCDRV::FormatPDFDateTZ(date)), Text(pdf, prefix)});
    });
}

int32_t pdfSetColDefFile(IPDF* pdf, int32_t file)
{
    return Succeeded(pdf, "SetColDefFile", [&](CPDFPortfolio& portfolio) { portfolio.SetInitialFile(file); });
}

int32_t pdfSetColSortField(IPDF* pdf, int32_t field, int32_t ascending)
{
    // Any value of ascending other than 0 sorts upwards.
    return Succeeded(pdf, "SetColSortField",
                     [&](CPDFPortfolio& portfolio) { portfolio.SetSortField(field, ascending != 0); });
}

int32_t pdfCheckCollection(IPDF* pdf)
{
    return Succeeded(pdf, "CheckCollection", [&](CPDFPortfolio& portfolio) { portfolio.Check(); });
}
