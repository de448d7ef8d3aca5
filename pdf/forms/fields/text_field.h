#pragma once

#include "core/objects/stream_obj.h"
#include "pdf/forms/fields/barcode.h"
#include "pdf/forms/fields/base_field.h"

#include <cstdint>
#include <memory>

namespace Corvane {

// A field that the user types into, or one that viewers show as a barcode.
class CPDFTextField : public TFieldWithParts<CPDFTextField>
{
public:
    // Those of the holder count.
    DOCDRV::CString Value, DefaultValue;
    int32_t MaxLen = 0; // for no limit

    std::unique_ptr<CPDFPMD> Barcode;

    explicit CPDFTextField(CPDFAcroForm& form) : TFieldWithParts(form, PDF_FIELD_TEXT) {}

    void SetValue(DOCDRV::CString value);
    // Cuts both to the length that the field takes.
    void SetValues(DOCDRV::CString value, DOCDRV::CString defaultValue);
    void SetMaxLen(int32_t length);

    std::u16string ShownValue() const override;
    void MovePropertiesTo(CPDFBaseField& holder) override;
    void Complete() override;
    void ForEachChild(const Visitor& visit) const override;

private:
    bool ShowsDefault() const;
    void CreateAppearance(CPDFCore& core) override;
    void WriteEntries(CEntryWriter& entries) const override;

    std::unique_ptr<DOCDRV::CStreamObj> m_longValue;
    bool m_hasNewValue = false; // from the host, which counts on the limit
};

} // namespace Corvane
