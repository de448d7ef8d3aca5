#include "pdf/forms/fields.h"
#include "pdf/forms/fields/button.h"
#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/choice_field.h"
#include "pdf/forms/fields/text_field.h"
#include "pdf/forms/formats.h"
#include "pdf/forms/new_fields.h"
#include "pdf/forms/records.h"
#include "pdf/ground/returned_texts.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;
using DOCDRV::CString;

namespace {

template <class Char>
int32_t SetTextFieldValue(IPDF* pdf, int32_t field, const Char* value, const Char* defValue, int32_t align)
{
    return Succeeded(pdf, "SetTextFieldValue", [&](CPDFFields& fields) {
        auto& text = fields.Edit<CPDFTextField>(field, Error::NotATextField);
        text.SetValues(Text(pdf, value), Text(pdf, defValue));
        text.SetTextAlign(align);
    });
}

template <class Char>
int32_t SetTextFieldValueEx(IPDF* pdf, int32_t field, const Char* value)
{
    return Succeeded(pdf, "SetTextFieldValueEx", [&](CPDFFields& fields) {
        fields.Edit<CPDFTextField>(field, Error::NotATextField).SetValue(Text(pdf, value));
    });
}

template <class Char>
int32_t AddValToChoiceField(IPDF* pdf, int32_t field, const char* expValue, const Char* value, int32_t selected)
{
    return Succeeded(pdf, "AddValToChoiceField", [&](CPDFFields& fields) {
        TChoiceOption option{Text(pdf, expValue), RequiredText(pdf, value)};
        fields.Get<CPDFChoiceField>(field).Holder().AddOption(std::move(option), selected != 0);
    });
}

const char* ValueOf(const CPDFCheckBox& box)
{
    const CPDFCheckBox* const button = box.FirstOn();
    if (!button) return "Off";
    const char* const name = button->HostName();
    return name ? name : "";
}

CPDFButton& ButtonToShowImage(CPDFCore& core, int32_t handle, bool hasImage, int32_t error)
{
    core.In<CPDFFields>().Get(handle);
    if (!hasImage) throw CDrvException(error);
    RequireDeviceFill(core);
    return core.In<CPDFFields>().Get<CPDFButton>(handle);
}

template <class Char>
int32_t AddButtonImage(IPDF* pdf, int32_t button, int32_t state, const Char* caption, const Char* path)
{
    return Succeeded(pdf, "AddButtonImage", [&](CPDFCore& core) {
        ButtonToShowImage(core, button, !View(path).empty(), Error::CannotOpenFile)
            .SetFace(core, state, Text(pdf, caption), Path(path));
    });
}

} // namespace

int32_t pdfAddValToChoiceFieldA(IPDF* pdf, int32_t field, const char* expValue, const char* value, int32_t selected)
{
    return AddValToChoiceField(pdf, field, expValue, value, selected);
}

int32_t pdfAddValToChoiceFieldW(IPDF* pdf, int32_t field, const char* expValue, const char16_t* value, int32_t selected)
{
    return AddValToChoiceField(pdf, field, expValue, value, selected);
}

int32_t pdfSetMaxFieldLen(IPDF* pdf, int32_t field, int32_t maxLen)
{
    return Succeeded(pdf, "SetMaxFieldLen", [&](CPDFFields& fields) {
        fields.Get<CPDFTextField>(field, Error::NotATextField).SetMaxLen(maxLen);
    });
}

int32_t pdfGetMaxFieldLen(IPDF* pdf, int32_t field)
{
    return Value(pdf, "GetMaxFieldLen", [&](const CPDFFields& fields) {
        const auto* const text = dynamic_cast<const CPDFTextField*>(&fields.Get(field));
        return text ? text->Holder().MaxLen : 0;
    });
}

int32_t pdfSetTextFieldValueA(IPDF* pdf, int32_t field, const char* value, const char* defValue, int32_t align)
{
    return SetTextFieldValue(pdf, field, value, defValue, align);
}

int32_t pdfSetTextFieldValueW(IPDF* pdf, int32_t field, const char16_t* value, const char16_t* defValue, int32_t align)
{
    return SetTextFieldValue(pdf, field, value, defValue, align);
}

int32_t pdfSetTextFieldValueExA(IPDF* pdf, int32_t field, const char* value)
{
    return SetTextFieldValueEx(pdf, field, value);
}

int32_t pdfSetTextFieldValueExW(IPDF* pdf, int32_t field, const char16_t* value)
{
    return SetTextFieldValueEx(pdf, field, value);
}

int32_t pdfGetTextFieldValue(IPDF* pdf, int32_t field, const void** value, int32_t* valUnicode, const void** defValue,
                             int32_t* defValUnicode)
{
    return Succeeded(pdf, "GetTextFieldValue", [&](const CPDFFields& fields) {
        fields.Get(field);
        if (!value || !valUnicode || !defValue || !defValUnicode) throw CDrvException(Error::PointerIsNull);
        const CPDFTextField& text = fields.Get<CPDFTextField>(field, Error::NotATextField).Holder();
        *value = text.Value.Data();
        *valUnicode = text.Value.IsUTF16();
        *defValue = text.DefaultValue.Data();
        *defValUnicode = text.DefaultValue.IsUTF16();
    });
}

int32_t pdfSetCheckBoxState(IPDF* pdf, int32_t field, int32_t checked)
{
    return Succeeded(pdf, "SetCheckBoxState",
                     [&](CPDFFields& fields) { fields.Edit<CPDFCheckBox>(field).SetState(checked != 0); });
}

int32_t pdfSetCheckBoxDefState(IPDF* pdf, int32_t field, int32_t checked)
{
    return Succeeded(pdf, "SetCheckBoxDefState",
                     [&](CPDFFields& fields) { fields.Edit<CPDFCheckBox>(field).SetDefaultState(checked != 0); });
}

int32_t pdfGetCheckBoxDefState(IPDF* pdf, int32_t field)
{
    return Value(pdf, "GetCheckBoxDefState", [&](const CPDFFields& fields) {
        if (fields.Get(field).FieldType() != PDF_FIELD_CHECK_BOX)
            throw CDrvException(Error::PropertyNotDefinedForField);
        return fields.Get<CPDFCheckBox>(field).GetDefaultState() == CPDFCheckBox::TState::On;
    });
}

int32_t pdfGetCheckBoxCharEx(IPDF* pdf, int32_t field)
{
    return Value(pdf, "GetCheckBoxCharEx", [&](const CPDFFields& fields) {
        return int32_t{fields.Get<CPDFCheckBox>(field, Error::PropertyNotDefinedForField).GetCheckBoxChar()};
    });
}

int32_t pdfGetFieldExpValCount(IPDF* pdf, int32_t field)
{
    return Value(pdf, "GetFieldExpValCount",
                 [&](const CPDFFields& fields) { return ExportValueCount(fields.Get(field)); });
}

int32_t pdfGetFieldExpValue(IPDF* pdf, int32_t field, const void** value)
{
    return Value(pdf, "GetFieldExpValue", [&](const CPDFCore& core) {
        const CPDFBaseField& found = core.In<CPDFFields>().Get(field);
        Required(value);
        if (const auto* const box = dynamic_cast<const CPDFCheckBox*>(&found)) {
            *value = ValueOf(*box);
            return static_cast<int32_t>(View(ValueOf(*box)).size());
        }
        std::u16string text;
        if (const auto* const choice = dynamic_cast<const CPDFChoiceField*>(&found.Holder())) {
            for (const CString& key : choice->Values) text += key.UTF16();
        }
        *value = core.In<CPDFReturnedTexts>().Keep(text);
        return static_cast<int32_t>(text.size());
    });
}

int32_t pdfGetFieldExpValueEx(IPDF* pdf, int32_t field, int32_t valIndex, const void** value, const void** expValue,
                              int32_t* selected)
{
    return Succeeded(pdf, "GetFieldExpValueEx", [&](const CPDFFields& fields) {
        const CPDFBaseField& found = fields.Get(field);
        if (!value || !expValue || !selected) throw CDrvException(Error::PointerIsNull);
        if (const auto* const box = dynamic_cast<const CPDFCheckBox*>(&found)) {
            const CPDFCheckBox& button = box->Button(valIndex);
            *value = ValueOf(button);
            *expValue = button.HostName();
            *selected = button.IsOn();
            return;
        }
        const CPDFChoiceField& choice = fields.Get<CPDFChoiceField>(field, Error::PropertyNotDefinedForField).Holder();
        const TChoiceOption& option = choice.Option(valIndex);
        *value = option.Text.Data();
        *expValue = option.ExportValue.Data();
        *selected = choice.IsSelected(option);
    });
}

int32_t pdfSetFieldExpValue(IPDF* pdf, int32_t field, int32_t valIndex, const char* value, const char* expValue,
                            int32_t selected)
{
    return Succeeded(pdf, "SetFieldExpValue", [&](CPDFFields& fields) {
        const CString text = Text(pdf, value);
        if (auto* const choice = dynamic_cast<CPDFChoiceField*>(&fields.Edit(field)))
            return choice->Holder().SetOption(valIndex, {Text(pdf, expValue), text}, selected != 0);
        CPDFCheckBox& button = fields.Edit<CPDFCheckBox>(field).Button(valIndex);
        if (text.IsEmpty()) throw CDrvException(Error::EmptyExportValue);
        button.SetExportValue(text);
        button.SetState(selected != 0);
    });
}

int32_t pdfSetFieldExpValueEx(IPDF* pdf, int32_t field, int32_t valIndex, int32_t selected, int32_t defSelected)
{
    return Succeeded(pdf, "SetFieldExpValueEx", [&](CPDFFields& fields) {
        if (auto* const choice = dynamic_cast<CPDFChoiceField*>(&fields.Edit(field)))
            return choice->Holder().SelectValue(valIndex, selected != 0, defSelected != 0);
        CPDFCheckBox& button = fields.Edit<CPDFCheckBox>(field).Button(valIndex);
        button.SetState(selected != 0);
        button.SetDefaultState(defSelected != 0);
    });
}

int32_t pdfSetNumberFormat(IPDF* pdf, int32_t field, int32_t separator, int32_t decPlaces, int32_t negStyle,
                           const char* currency, int32_t prepend)
{
    return Succeeded(pdf, "SetNumberFormat", [&](CPDFCore& core) {
        SetNumberFormat(core, core.In<CPDFFields>().Get<CPDFTextField>(field, Error::NotATextField),
                        {separator, decPlaces, negStyle, Text(pdf, currency), prepend != 0});
    });
}

int32_t pdfSetDateTimeFormat(IPDF* pdf, int32_t field, int32_t format)
{
    return Succeeded(pdf, "SetDateTimeFormat", [&](CPDFCore& core) {
        SetDateTimeFormat(core, core.In<CPDFFields>().Get<CPDFTextField>(field), format);
    });
}

int32_t pdfAddButtonImageEx(IPDF* pdf, int32_t button, int32_t, const char*, void* bitmap)
{
    return Succeeded(pdf, "AddButtonImage", [&](CPDFCore& core) {
        ButtonToShowImage(core, button, bitmap != nullptr, Error::InvalidHandle);
        throw CDrvException(Error::ThisFunctionSupportedOnWindowsOnly);
    });
}

int32_t pdfAddButtonImage(IPDF* pdf, int32_t button, int32_t state, const char* caption, const char* imagePath)
{
    return AddButtonImage(pdf, button, state, caption, imagePath);
}

int32_t pdfAddButtonImageA(IPDF* pdf, int32_t button, int32_t state, const char* caption, const char* imagePath)
{
    return AddButtonImage(pdf, button, state, caption, imagePath);
}

int32_t pdfAddButtonImageW(IPDF* pdf, int32_t button, int32_t state, const char16_t* caption, const char16_t* imagePath)
{
    return AddButtonImage(pdf, button, state, caption, imagePath);
}
