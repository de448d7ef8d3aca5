#pragma once

#include "core/syntax/name_value.h"
#include "pdf/color/color_space.h"
#include "pdf/color/device_n_attributes.h"
#include "pdf/color/function.h"

#include <memory>
#include <vector>

namespace Corvane {

// Several inks at once. Where they're missing, colours of the alternate colour space stand for their tints.
class CDeviceNColorSpace : public IPDFColorSpace
{
public:
    std::vector<DOCDRV::TNameValue> Colorants;
    std::unique_ptr<CDeviceNOptions> Attributes; // or null

    // Throws when there are no colorants or too many, or when the alternate isn't a device, CIE-based or ICC-based
    // colour space.
    CDeviceNColorSpace(CColorContext& context, std::vector<DOCDRV::TNameValue> colorants, IPDFColorSpace& alternate,
                       IPDFFunction& tintTransform, std::unique_ptr<CDeviceNOptions> attributes = nullptr);

    size_t Components() const override { return Colorants.size(); }
    IPDFColorSpace* Base() const override { return &m_alternate; }
    IPDFFunction& TintTransform() const { return m_tintTransform; }
    bool IsEqual(const IPDFColorSpace& other) const override
    {
        const auto* const same = dynamic_cast<const CDeviceNColorSpace*>(&other);
        return same && Colorants == same->Colorants;
    }

    bool IsGrowing() const override { return true; } // the host may change its inks for pages that are written
    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) override;

private:
    IPDFColorSpace& m_alternate;
    IPDFFunction& m_tintTransform;
};

} // namespace Corvane
