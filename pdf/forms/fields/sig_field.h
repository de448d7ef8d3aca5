#pragma once

#include "pdf/forms/fields/base_field.h"
#include "pdf/forms/fields/signature.h"

#include <memory>
#include <optional>

namespace Corvane {

// A place for a signature. The lock and the seed values of an imported one are kept entries.
class CPDFSigField : public TFieldWithParts<CPDFSigField>
{
public:
    // Of the holder.
    std::unique_ptr<CPDFSigFieldCert> ImportedSignature;
    std::unique_ptr<CPDFNewSignature> NewSignature;

    explicit CPDFSigField(CPDFAcroForm& form) : TFieldWithParts(form, PDF_FIELD_SIGNATURE) {}

    // Null when it has none.
    CPDFSigFieldCert* GetSignatureDict() const;
    void Sign(std::unique_ptr<CPDFNewSignature> signature);

    // What the host draws in place of the text of the signature.
    void SetTextLayer(CPDFTemplate& layer);
    CPDFTemplate* TextLayer() const { return m_textLayer ? m_textLayer : Holder().m_textLayer; } // or null
    // Where viewers show whether the signature is valid. An area that isn't inside the field switches that off.
    void SetIconArea(const TFloatRect& area);

    void MovePropertiesTo(CPDFBaseField& holder) override;
    void ForEachChild(const Visitor& visit) const override;

private:
    void CreateAppearance(CPDFCore& core) override;
    TFloatRect IconArea() const;
    void WriteEntries(CEntryWriter& entries) const override;

    CPDFTemplate* m_textLayer = nullptr;
    std::optional<TFloatRect> m_iconArea;
    bool m_hasIcon = true;
};

} // namespace Corvane
