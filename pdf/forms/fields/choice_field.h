#pragma once

#include "pdf/forms/fields/base_field.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace Corvane {

struct TChoiceOption {
    DOCDRV::CString ExportValue, Text;
    bool ExportsNothing = false; // as the line of an imported field that asks for a choice

    bool HasExportValue() const { return ExportsNothing || !ExportValue.IsEmpty(); }
    // What the value of the field is when the option is selected.
    const DOCDRV::CString& Key() const { return HasExportValue() ? ExportValue : Text; }

    friend bool operator==(const TChoiceOption&, const TChoiceOption&) = default;
};

// A combo box or a list box. Its members and what changes them belong to the holder.
class CPDFChoiceField : public TFieldWithParts<CPDFChoiceField>
{
public:
    using TStringList = std::vector<DOCDRV::CString>;

    std::vector<TChoiceOption> Options;
    TStringList Values, DefaultValues;
    int32_t TopIndex = 0; // of the option that a list box begins with

    CPDFChoiceField(CPDFAcroForm& form, int32_t fieldType) : TFieldWithParts(form, fieldType) {}

    const TChoiceOption& Option(int32_t index) const;
    const TChoiceOption* FindByKey(const DOCDRV::CString& key) const;
    bool IsSelected(const TChoiceOption& option) const;

    // Changes the one that has the text already.
    void AddOption(TChoiceOption option, bool isSelected);
    // An empty text removes it. Beyond its options a combo box takes a value that the user could have typed.
    void SetOption(int32_t index, TChoiceOption option, bool isSelected);
    void SelectValue(int32_t index, bool isSelected, bool isDefault);
    void SetValues(TStringList values);

    std::u16string ShownValue() const override;
    bool HasLetters(CPDFCore& core, std::u16string_view text) const override;
    void MovePropertiesTo(CPDFBaseField& holder) override;

private:
    TChoiceOption* FindByText(const DOCDRV::CString& text);
    void Select(TStringList& values, const DOCDRV::CString& key, bool isSelected) const;
    void Replace(TChoiceOption& old, TChoiceOption option, bool isSelected);
    void SetFreeValue(const DOCDRV::CString& text);
    void OptionsChanged();
    void SortOptions();

    void CreateAppearance(CPDFCore& core) override;
    void WriteEntries(CEntryWriter& entries) const override;

    std::unordered_map<std::u16string, size_t>
        m_places; // by the texts of the first options; FindByText adds the others
    size_t m_placedCount = 0;
};

} // namespace Corvane
