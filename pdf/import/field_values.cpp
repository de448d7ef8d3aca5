#include "pdf/import/field_values.h"

#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/forms/fields/text_field.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

std::unique_ptr<CPDFPMD> ReadBarcode(const CFileValue& source)
{
    auto barcode = std::make_unique<CPDFPMD>();
    barcode->Caption = source["/Caption"].Text();
    barcode->Symbology = TNameValue(source["/Symbology"].Name());
    TBarcodeRecord& numbers = barcode->Numbers;
    const auto read = [&](std::string_view key, float& number) { number = source[key].Float().value_or(number); };
    read("/ECC", numbers.ECC);
    read("/Height", numbers.Height);
    read("/nCodeWordCol", numbers.nCodeWordCol);
    read("/nCodeWordRow", numbers.nCodeWordRow);
    read("/Version", numbers.Version);
    read("/Width", numbers.Width);
    read("/XSymHeight", numbers.XSymHeight);
    read("/XSymWidth", numbers.XSymWidth);
    numbers.Resolution = source["/Resolution"].Int().value_or(numbers.Resolution);
    return barcode;
}

std::unique_ptr<CPDFSigFieldCert> ReadSignature(const CFileValue& source)
{
    const CFileValue certificates = source["/Cert"];
    return std::make_unique<CPDFSigFieldCert>(
        CPDFSigFieldCert{.ContactInfo = source["/ContactInfo"].Text(),
                         .Location = source["/Location"].Text(),
                         .Reason = source["/Reason"].Text(),
                         .Signer = source["/Name"].Text(),
                         .Filter = TNameValue(source["/Filter"].Name()),
                         .SubFilter = TNameValue(source["/SubFilter"].Name()),
                         .AuthType = TNameValue(source["/Prop_AuthType"].Name()),
                         .Time = source["/M"].Text().Ansi(),
                         .ByteRange = source["/ByteRange"].Ints(),
                         .Changes = source["/Changes"].Ints(),
                         .Certificate = (certificates.IsArray() ? certificates[0] : certificates).String(),
                         .Contents = source["/Contents"].String(),
                         .AuthTime = source["/Prop_AuthTime"].Int().value_or(0),
                         .Revision = source["/R"].Int().value_or(0),
                         .Version = source["/V"].Int().value_or(0)});
}

void Read(const CFileValue& source, CPDFTextField& text)
{
    text.Value = ReadFieldText(Inherited(source, "/V"));
    text.DefaultValue = ReadFieldText(Inherited(source, "/DV"));
    text.MaxLen = std::max(Inherited(source, "/MaxLen").Int().value_or(0), 0);
    if (source["/PMD"].IsDictionary()) text.Barcode = ReadBarcode(source["/PMD"]);
}

void Read(const CFileValue& source, CPDFChoiceField& choice)
{
    for (const CFileValue& option : Inherited(source, "/Opt").Items()) {
        const bool isPair = option.Size() >= 2;
        const CString exported = isPair ? ReadFieldText(option[0]) : CString();
        const CFileValue text = isPair ? option[1] : option.IsArray() ? option[0] : option;
        choice.Options.push_back({exported, ReadFieldText(text), isPair && exported.IsEmpty()});
    }
    const CFileValue value = Inherited(source, "/V");
    choice.Values = ReadFieldTexts(value);
    if (value.IsString() && choice.Values.empty() && choice.FindByKey({})) choice.Values.emplace_back();
    choice.DefaultValues = ReadFieldTexts(Inherited(source, "/DV"));
    choice.TopIndex = source["/TI"].Int().value_or(0);
}

// The name and the export value of the box that a field shows as checked. The states of the boxes go before the value.
std::pair<TNameValue, CString> ReadChecked(const CFileValue& field)
{
    const auto kids = field["/Kids"].Items();
    const auto boxes = kids.empty() ? std::vector{field} : kids;
    const CFileValue exportValues = Inherited(field, "/Opt");
    const TNameValue value(ReadFieldText(Inherited(field, "/V")).Ansi());
    for (size_t i = 0; i < boxes.size(); ++i) {
        const CFileValue state = boxes[i]["/AS"];
        const TNameValue shown = state.IsName() ? TNameValue(state.Name()) : value;
        const bool canShow = state.IsName() || kids.empty() || boxes[i]["/AP"]["/N"][value.Text()];
        if (canShow && !shown.IsEmpty() && !shown.Is("Off")) return {shown, exportValues[i].Text()};
    }
    return {};
}

} // namespace

CFileValue Inherited(CFileValue field, std::string_view key)
{
    for (size_t depth = 0; depth < kMaxFieldDepth && field.IsDictionary(); ++depth, field = field["/Parent"]) {
        if (CFileValue value = field[key]) return value;
    }
    return {};
}

int32_t ReadFieldType(const CFileValue& field)
{
    const CFileValue type = Inherited(field, "/FT");
    const auto flags = static_cast<uint32_t>(Inherited(field, "/Ff").Int().value_or(0));
    if (type.Is("/Tx")) return PDF_FIELD_TEXT;
    if (type.Is("/Sig")) return PDF_FIELD_SIGNATURE;
    if (type.Is("/Ch")) return flags & kComboFlag ? PDF_FIELD_COMBO_BOX : PDF_FIELD_LIST_BOX;
    if (!type.Is("/Btn")) return PDF_FIELD_GROUP;
    if (flags & kPushButtonFlag) return PDF_FIELD_BUTTON;
    return flags & kRadioFlag ? PDF_FIELD_RADIO_GROUP : PDF_FIELD_CHECK_BOX;
}

CString ReadFieldText(const CFileValue& value)
{
    return value.IsName() ? CString(value.Name().substr(1)) : value.Text();
}

CPDFChoiceField::TStringList ReadFieldTexts(const CFileValue& value)
{
    CPDFChoiceField::TStringList texts;
    for (const CFileValue& item : value.OneOrMany()) {
        if (CString text = ReadFieldText(item); !text.IsEmpty()) texts.push_back(std::move(text));
    }
    return texts;
}

void ReadFieldValue(const CFileValue& source, CPDFBaseField& field)
{
    if (auto* const text = dynamic_cast<CPDFTextField*>(&field)) Read(source, *text);
    if (auto* const choice = dynamic_cast<CPDFChoiceField*>(&field)) Read(source, *choice);
    if (auto* const place = dynamic_cast<CPDFSigField*>(&field)) {
        if (const CFileValue value = Inherited(source, "/V"); value.IsDictionary())
            place->ImportedSignature = ReadSignature(value);
    }
}

bool HasSameValue(const CFileValue& source, const CPDFBaseField& field)
{
    if (const auto* const text = dynamic_cast<const CPDFTextField*>(&field)) {
        CPDFTextField read(field.Form);
        Read(source, read);
        return read.Value == text->Value && read.DefaultValue == text->DefaultValue;
    }
    if (const auto* const choice = dynamic_cast<const CPDFChoiceField*>(&field)) {
        CPDFChoiceField read(field.Form, field.FieldType());
        Read(source, read);
        return read.Values == choice->Values && read.DefaultValues == choice->DefaultValues &&
               read.Options == choice->Options;
    }
    const auto* const box = dynamic_cast<const CPDFCheckBox*>(&field);
    if (!box) return true;
    const auto [name, exportValue] = ReadChecked(source);
    const CPDFCheckBox* const checked = box->FirstOn();
    return checked ? name == checked->OnStateName && exportValue == checked->ExportValue : name.IsEmpty();
}

// What a viewer shows is the state of the widget, whatever the value of its field says.
void ReadButtonState(const CFileValue& source, CPDFCheckBox& button, size_t place)
{
    using enum CPDFCheckBox::TState;
    const TNameValue value(ReadFieldText(Inherited(source, "/V")).Ansi());
    const auto isOn = [](const TNameValue& name) { return !name.IsEmpty() && !name.Is("Off"); };
    button.OnStateName = isOn(button.State) ? button.State : button.Appearances.OnState();
    if (button.OnStateName.IsEmpty()) button.OnStateName = isOn(value) && !button.IsPart() ? value : TNameValue("Yes");

    const TNameValue& shown = button.State.IsEmpty() ? value : button.State;
    if (button.IsPart() || !value.IsEmpty()) button.Checked = Off;
    if (shown == button.OnStateName) button.Checked = On;
    if (const CFileValue initial = Inherited(source, "/DV"))
        button.Default = initial.Is(button.OnStateName.Text()) ? On : Off;
    button.ExportValue = Inherited(source, "/Opt")[place].Text();
}

} // namespace Corvane
