#pragma once

#include "pdf/forms/fields/base_field.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Corvane {

// A check box, a radio button, or the holder of several of them. Only widgets have a state: the value of the field is
// the name of the one that is on.
class CPDFCheckBox : public TFieldWithParts<CPDFCheckBox>
{
public:
    // With the numbers that the records have.
    enum class TState : int32_t { NotSet, On, Off };

    DOCDRV::TNameValue OnStateName;
    DOCDRV::CString ExportValue; // of a part whose name only numbers it
    TState Checked = TState::NotSet;
    TState Default = TState::NotSet;

    CPDFCheckBox(CPDFAcroForm& form, int32_t fieldType) : TFieldWithParts(form, fieldType) {}

    bool IsOn() const { return Checked == TState::On; }
    bool IsRadioButton() const { return Holder().FieldType() == PDF_FIELD_RADIO_GROUP; }
    // The widget that is on: itself, or one of its parts. Null when there's none.
    const CPDFCheckBox* FirstOn(TState CPDFCheckBox::*state = &CPDFCheckBox::Checked) const;
    // The name of its state when it's on, as 8-bit text for the host. Null when that is empty.
    const char* HostName() const;
    // The name of that widget, or "Off". Null while no state is set.
    const char* ValueName(TState CPDFCheckBox::*state = &CPDFCheckBox::Checked) const;
    TState GetDefaultState() const { return Default != TState::NotSet ? Default : Holder().Default; }
    // The widget that the host means by the index of a value: a kid, or without kids the box itself.
    CPDFCheckBox& Button(int32_t index);
    const CPDFCheckBox& Button(int32_t index) const { return const_cast<CPDFCheckBox*>(this)->Button(index); }

    // The other parts of the field follow.
    void SetState(bool isOn);
    void SetDefaultState(bool isOn);
    // For the kid that was added last.
    void SetFirstState(bool isOn);
    // Turns on the widget of that name or export value, and with any other all of them off.
    void SetValue(const DOCDRV::CString& value);
    // Whether the host has chosen which of the parts is on.
    bool IsSwitched() const { return Holder().m_chosen.has_value(); }
    // For a part that comes to a field which has its value already.
    void FollowOtherParts();
    void SetExportValue(const DOCDRV::CString& value);

    // The character of ZapfDingbats that it shows, and one of PDF_CHECK_...
    uint8_t GetCheckBoxChar() const;
    void SetCheckBoxChar(int32_t symbol);

    int32_t GetTextAlign() const override { return PDF_FTEXT_CENTER; }
    CPDFTemplate* GetAppearanceTemplate() const override { return Appearances.FindNormal(StateName(IsOn())); }
    void MovePropertiesTo(CPDFBaseField& holder) override;
    void PartsChanged() override;
    void Complete() override;

private:
    mutable std::string m_hostName;
    std::optional<DOCDRV::CString> m_chosen; // by the host: the name of a part, which may still come, or nothing

    // Its parts, or the box itself.
    std::vector<CPDFCheckBox*> Buttons() const;
    // Only one part can be on, even among those of one name.
    bool IsExclusive() const;
    void SetOnStateName(DOCDRV::TNameValue name);
    void Switch(TState CPDFCheckBox::*state, bool isOn);
    DOCDRV::TNameValue StateName(bool isOn) const { return isOn ? OnStateName : DOCDRV::TNameValue("Off"); }
    bool HasNamesakesOnAPage() const;

    void CreateAppearance(CPDFCore& core) override;
    void WriteEntries(CEntryWriter& entries) const override;
    void WriteValues(CEntryWriter& entries) const;
};

} // namespace Corvane
