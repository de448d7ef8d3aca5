#pragma once

#include "pdf/color/color_space.h"
#include "pdf/color/icc_profile_stream.h"

namespace Corvane {

class CLabColorSpace;

// Colours that a profile describes. When colours aren't managed, or the profile is of no use, the alternate colour
// space takes its place.
class CICCBasedColorSpace : public IPDFColorSpace
{
public:
    CICCBasedColorSpace(CColorContext& context, CICCProfStream& stream);
    ~CICCBasedColorSpace() override;

    CICCProfStream& Stream() const { return m_stream; }

    size_t Components() const override { return m_stream.Components; }
    IPDFColorSpace* Base() const override { return m_stream.Alternate; }
    bool IsLab() const override;
    bool IsEqual(const IPDFColorSpace& other) const override;
    DOCDRV::CLR::TProfilePtr Profile() const override { return m_stream.Open(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) override;

private:
    TConverterPtr ManagedConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) const;
    IPDFColorSpace& Substitute();

    CICCProfStream& m_stream;
    std::unique_ptr<CLabColorSpace> m_lab; // in place of an alternate
    bool m_isReported = false;             // the damage of the profile
};

} // namespace Corvane
