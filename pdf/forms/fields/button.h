#pragma once

#include "pdf/forms/fields/base_field.h"

#include <cstdint>
#include <string>

namespace Corvane {

// A push button.
class CPDFButton : public CPDFBaseField
{
public:
    explicit CPDFButton(CPDFAcroForm& form) : CPDFBaseField(form, PDF_FIELD_BUTTON) {}

    // For one of its states (PDF_BUTTON_...).
    void SetFace(CPDFCore& core, int32_t state, DOCDRV::CString caption, const std::string& imagePath);

    std::u16string ShownValue() const override { return MK.Caption.UTF16(); }
    int32_t GetTextAlign() const override { return PDF_FTEXT_CENTER; }

private:
    void CreateAppearance(CPDFCore& core) override;
    CPDFTemplate& DrawFace(CPDFCore& core, const DOCDRV::CString& caption, CPDFTemplate* icon, bool isDown);
};

} // namespace Corvane
