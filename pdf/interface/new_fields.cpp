/*
 * Adds form fields to a document on behalf of a host that calls plain C functions. Each function
 * packs its loose arguments into a name, a parent and, except for groups, a rectangle, then calls
 * the creation function for that kind of field. The conversions and checks sit inside the callable
 * handed to Value rather than ahead of it, so their exceptions arise within that call.
 */
#include "pdf/forms/new_fields.h"

#include "pdf/forms/fields/barcode.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

namespace {

// Serves both caption widths. Char is deduced from the caption alone, as the field name is narrow
// in either case.
template <class Char>
int32_t CreateButton(IPDF* pdf, const char* name, const Char* caption, int32_t parent, const TAnnotPlace& place)
{
    return Value(pdf, "CreateButton", [&](CPDFCore& core) {
        // The qualifier names the function in Corvane, because this template has the same name and
        // would otherwise be found first.
        return Corvane::CreateButton(core, {Text(pdf, name), parent, place}, Text(pdf, caption));
    });
}

CPDFPMD BarcodeOf(IPDF* pdf, const TBarcodeRecord& record)
{
    // An empty symbology is refused before any part of the result is built.
    if (View(record.Symbology).empty()) throw CDrvException(Error::StringIsNull);
    // Numbers is initialised from the whole record, so its numeric members aren't picked out one
    // by one here.
    return {.Caption = FirstText(pdf, record.CaptionA, record.CaptionW),
            .Symbology = DOCDRV::TNameValue(record.Symbology),
            .Numbers = record};
}

} // namespace

int32_t pdfCreateTextField(IPDF* pdf, const char* name, int32_t parent, int32_t multiLine, int32_t maxLen, double x,
                           double y, double width, double height)
{
    return Value(pdf, "CreateTextField", [&](CPDFCore& core) {
        // Any nonzero multiLine counts as true, -1 as well as 1, while maxLen goes on unchanged.
        return CreateTextField(core, {Text(pdf, name), parent, {x, y, width, height}}, multiLine != 0, maxLen);
    });
}

int32_t pdfCreateComboBox(IPDF* pdf, const char* name, int32_t sort, int32_t parent, double x, double y, double width,
                          double height)
{
    // Shares CreateChoiceField with the list box, and only the field type passed differs. In both,
    // sort comes before parent; as both are int32_t, swapping them would still compile.
    return Value(pdf, "CreateComboBox", [&](CPDFCore& core) {
        return CreateChoiceField(core, {Text(pdf, name), parent, {x, y, width, height}}, PDF_FIELD_COMBO_BOX,
                                 sort != 0);
    });
}

int32_t pdfCreateListBox(IPDF* pdf, const char* name, int32_t sort, int32_t parent, double x, double y, double width,
                         double height)
{
    return Value(pdf, "CreateListBox", [&](CPDFCore& core) {
        return CreateChoiceField(core, {Text(pdf, name), parent, {x, y, width, height}}, PDF_FIELD_LIST_BOX, sort != 0);
    });
}

int32_t pdfCreateButtonA(IPDF* pdf, const char* name, const char* caption, int32_t parent, double x, double y,
                         double width, double height)
{
    return CreateButton(pdf, name, caption, parent, {x, y, width, height});
}

int32_t pdfCreateButtonW(IPDF* pdf, const char* name, const char16_t* caption, int32_t parent, double x, double y,
                         double width, double height)
{
    return CreateButton(pdf, name, caption, parent, {x, y, width, height});
}

int32_t pdfCreateCheckBox(IPDF* pdf, const char* name, const char* expValue, int32_t checked, int32_t parent, double x,
                          double y, double width, double height)
{
    return Value(pdf, "CreateCheckBox", [&](CPDFCore& core) {
        return CreateCheckBox(core, {Text(pdf, name), parent, {x, y, width, height}}, Text(pdf, expValue),
                              checked != 0);
    });
}

int32_t pdfCreateRadioButton(IPDF* pdf, const char* name, const char* expValue, int32_t checked, int32_t parent,
                             double x, double y, double width, double height)
{
    return Value(pdf, "CreateRadioButton", [&](CPDFCore& core) {
        return CreateRadioButton(core, {Text(pdf, name), parent, {x, y, width, height}}, Text(pdf, expValue),
                                 checked != 0);
    });
}

int32_t pdfCreateGroupField(IPDF* pdf, const char* name, int32_t parent)
{
    return Value(pdf, "CreateGroupField", [&](CPDFCore& core) {
        // A group gets no rectangle, only a name and a parent.
        return CreateGroupField(core, {Text(pdf, name), parent});
    });
}

int32_t pdfCreateSigField(IPDF* pdf, const char* name, int32_t parent, double x, double y, double width, double height)
{
    return Value(pdf, "CreateSigField", [&](CPDFCore& core) {
        return CreateSigField(core, {Text(pdf, name), parent, {x, y, width, height}});
    });
}

int32_t pdfCreateBarcodeField(IPDF* pdf, const char* name, int32_t parent, double x, double y, double width,
                              double height, const TBarcodeRecord* barcode)
{
    return Value(pdf, "CreateBarcodeField", [&](CPDFCore& core) {
        // Comes before the barcode is looked at, so a failure here takes precedence over a null
        // record or an empty symbology.
        core.In<CPDFFields>().RequireEditable();
        return CreateBarcodeField(core, {Text(pdf, name), parent, {x, y, width, height}},
                                  BarcodeOf(pdf, Required(barcode)));
    });
}
