#pragma once

#include "core/syntax/name_value.h"
#include "pdf/color/color_space.h"
#include "pdf/color/function.h"

namespace Corvane {

// A single ink. Where it's missing, colours of the alternate colour space stand for its tints.
class CSeparationColorSpace : public IPDFColorSpace
{
public:
    DOCDRV::TNameValue Colorant;

    // Throws when the alternate isn't a device, CIE-based or ICC-based colour space.
    CSeparationColorSpace(CColorContext& context, DOCDRV::TNameValue colorant, IPDFColorSpace& alternate,
                          IPDFFunction& tintTransform);

    size_t Components() const override { return 1; }
    IPDFColorSpace* Base() const override { return m_alternate; }
    IPDFFunction& TintTransform() const { return *m_tintTransform; }
    bool IsEqual(const IPDFColorSpace& other) const override
    {
        const auto* const same = dynamic_cast<const CSeparationColorSpace*>(&other);
        return same && Colorant == same->Colorant;
    }

    void SetAlternate(IPDFColorSpace& alternate, IPDFFunction& tintTransform);

    bool IsGrowing() const override { return true; } // the host may change its inks for pages that are written
    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) override;

private:
    TConverterPtr ProcessConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) const;

    IPDFColorSpace* m_alternate = nullptr;
    IPDFFunction* m_tintTransform = nullptr;
};

} // namespace Corvane
