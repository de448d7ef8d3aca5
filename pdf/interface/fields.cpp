#include "pdf/forms/fields.h"

#include "pdf/annotations/annotations.h"
#include "pdf/content/drawing.h"
#include "pdf/forms/fields/barcode.h"
#include "pdf/forms/fields/signature.h"
#include "pdf/forms/flatten.h"
#include "pdf/forms/records.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/page.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t FindField(IPDF* pdf, const Char* name)
{
    return Value(pdf, "FindField", [&](const CPDFFields& fields) {
        const CPDFBaseField* const field = fields.Find(Text(pdf, name).UTF16());
        return field ? field->Handle : -1;
    });
}

// Null when the index counts all annotations and leads to another kind, which is no error.
const CPDFBaseField* WidgetOfOpenPage(const CPDFCore& core, int32_t index)
{
    constexpr uint32_t kCountsAll = 0x40000000, kIndex = 0x0FFFFFFF;
    const auto& annots = core.In<CPDFAnnotations>();
    const auto bits = static_cast<uint32_t>(index);
    if (bits & kCountsAll)
        return dynamic_cast<const CPDFBaseField*>(&annots.OfOpenPage(static_cast<int32_t>(bits & kIndex)));
    const auto widgets = CPDFFields::OfPage(core.In<CPDFDrawing>().OpenPage());
    if (bits >= widgets.size()) throw CDrvException(Error::InvalidHandle);
    return widgets[bits];
}

template <class Record>
int32_t GetPageField(IPDF* pdf, const char* method, int32_t index, Record* record,
                     void (*fill)(const CPDFBaseField&, Record&))
{
    const int32_t isFound = Value(pdf, method, [&](const CPDFCore& core) {
        core.In<CPDFDrawing>().OpenPage();
        Required(record);
        const CPDFBaseField* const widget = WidgetOfOpenPage(core, index);
        if (widget) fill(*widget, *record);
        return widget != nullptr;
    });
    return isFound > 0;
}

template <class Object, class Record>
int32_t GetRecord(const Object* object, Record* record)
{
    if (!object || !record || record->StructSize != sizeof(Record)) return 0;
    *record = object->Record();
    return 1;
}

} // namespace

int32_t pdfGetFieldCount(IPDF* pdf)
{
    return Value(pdf, "GetFieldCount", [](const CPDFFields& fields) { return fields.Count(); });
}

int32_t pdfFindFieldA(IPDF* pdf, const char* name)
{
    return FindField(pdf, name);
}

int32_t pdfFindFieldW(IPDF* pdf, const char16_t* name)
{
    return FindField(pdf, name);
}

int32_t pdfCheckFieldNames(IPDF* pdf)
{
    return Value(pdf, "CheckFieldNames", [](const CPDFFields& fields) { return fields.CheckNames(); });
}

int32_t pdfDeleteField(IPDF* pdf, int32_t field)
{
    return Succeeded(pdf, "DeleteField", [&](CPDFFields& fields) { fields.Delete({&fields.Get(field)}); });
}

int32_t pdfDeleteFieldEx(IPDF* pdf, const char* name)
{
    return Succeeded(pdf, "DeleteFieldEx", [&](CPDFFields& fields) {
        CPDFBaseField* const field = fields.Find(Text(pdf, name).UTF16());
        if (!field) throw CDrvException(Error::InvalidHandle);
        fields.Delete({field});
    });
}

int32_t pdfDeleteAcroForm(IPDF* pdf)
{
    return Succeeded(pdf, "DeleteAcroForm", [](CPDFFields& fields) { fields.DeleteForm(); });
}

int32_t pdfDeleteXFAForm(IPDF* pdf)
{
    return Succeeded(pdf, "DeleteXFAForm", [](CPDFFields& fields) { fields.DeleteXFA(); });
}

int32_t pdfSortFieldsByIndex(IPDF* pdf)
{
    return Succeeded(pdf, "SortFieldsByIndex", [](CPDFFields& fields) { fields.SortByIndex(); });
}

int32_t pdfFlattenForm(IPDF* pdf)
{
    return Succeeded(pdf, "FlattenForm", [](CPDFCore& core) { FlattenForm(core); });
}

int32_t pdfGetField(IPDF* pdf, int32_t field, TFieldRecord* record)
{
    return Succeeded(pdf, "GetField", [&](const CPDFFields& fields) {
        const CPDFBaseField& found = fields.Get(field);
        FillFieldRecord(found, Required(record));
    });
}

int32_t pdfGetFieldEx(IPDF* pdf, int32_t field, TFieldExRecord* record)
{
    return Succeeded(pdf, "GetFieldEx", [&](const CPDFFields& fields) {
        const CPDFBaseField& found = fields.Get(field);
        FillFieldRecordEx(found, Required(record));
    });
}

int32_t pdfGetFieldEx2(IField* field, TFieldExRecord* record)
{
    const int32_t result = Unreported([&] {
        FillFieldRecordEx(static_cast<CPDFBaseField&>(Required(field)), Required(record));
        return 1;
    });
    return result > 0;
}

int32_t pdfGetPageFieldCount(IPDF* pdf)
{
    return Value(pdf, "GetPageFieldCount", [](const CPDFDrawing& drawing) {
        return static_cast<int32_t>(CPDFFields::OfPage(drawing.OpenPage()).size());
    });
}

int32_t pdfGetPageField(IPDF* pdf, int32_t index, TFieldRecord* record)
{
    return GetPageField(pdf, "GetPageField", index, record, FillFieldRecord);
}

int32_t pdfGetPageFieldEx(IPDF* pdf, int32_t index, TFieldExRecord* record)
{
    return GetPageField(pdf, "GetPageFieldEx", index, record, FillFieldRecordEx);
}

int32_t pdfGetFieldChoiceValue(IPDF* pdf, int32_t field, int32_t valIndex, TChoiceValueRecord* record)
{
    return Succeeded(pdf, "GetFieldChoiceValue", [&](const CPDFFields& fields) {
        const CPDFBaseField& found = fields.Get(field);
        const uint32_t size = Required(record).StructSize;
        if (size < sizeof *record) throw CDrvException(Error::StructSizeNotSet);
        *record = ChoiceValueRecord(found, valIndex);
        record->StructSize = size;
    });
}

int32_t pdfGetBarcodeDict(IBarcode* barcode, TBarcodeRecord* record)
{
    return GetRecord(static_cast<const CPDFPMD*>(barcode), record);
}

int32_t pdfGetSigDict(ISignature* signature, TSigDictRecord* record)
{
    return GetRecord(static_cast<const CPDFSigFieldCert*>(signature), record);
}
