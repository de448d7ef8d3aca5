/*
 * Declares the gray, RGB and Lab colour spaces that are tied to a white point instead of a device.
 * Whoever makes one fills in its public numbers; the inherited Converter then calls MakeConverter
 * when it has nothing yet for a target and an intent. The base class offers two ways of
 * converting, with a transform and without: gray takes both as they are, RGB replaces the second
 * and Lab replaces both.
 */
#pragma once

#include "icc/color_transform.h"
#include "pdf/color/color_space.h"
#include "pdf/ground/interval.h"

#include <array>
#include <optional>

namespace Corvane {

// Base of the colour spaces that say how their colours look in numbers of their own. What isn't set isn't written
// either. Whoever makes one sets its numbers before anybody converts a colour.
class CBaseCIEColorSpace : public IPDFColorSpace
{
public:
    using TXYZ = std::array<float, 3>;

    // Nothing notes a change of these numbers. Converters made earlier stay in use until the
    // context has another revision, so a later change needs CColorContext::Changed().
    TXYZ WhitePoint{1, 1, 1};
    std::optional<TXYZ> BlackPoint;

    bool IsEqual(const IPDFColorSpace& other) const override;
    void Write(CPDFWriter& writer) override;

protected:
    using IPDFColorSpace::IPDFColorSpace;

    TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) override;
    // Neither this nor PlainConverter is told the rendering intent, so what depends on it must be
    // in the transform already.
    virtual TConverterPtr ManagedConverter(DOCDRV::CLR::TTransformPtr transform, DOCDRV::ColorModel target) const;
    virtual TConverterPtr PlainConverter(DOCDRV::ColorModel target) const;
    virtual void WriteEntries(DOCDRV::CStream& out) const = 0;
};

class CCalGrayColorSpace : public CBaseCIEColorSpace
{
public:
    std::optional<std::array<float, 1>> Gamma;

    explicit CCalGrayColorSpace(CColorContext& context) : CBaseCIEColorSpace(context, DOCDRV::TColorSpaceType::CalGray)
    {}
    size_t Components() const override { return 1; }
    bool IsEqual(const IPDFColorSpace& other) const override;
    DOCDRV::CLR::TProfilePtr Profile() const override;

protected:
    void WriteEntries(DOCDRV::CStream& out) const override;
};

class CCalRGBColorSpace : public CBaseCIEColorSpace
{
public:
    std::optional<std::array<float, 3>> Gamma;
    std::optional<std::array<float, 9>> Matrix; // the XYZ values of red, green and blue

    explicit CCalRGBColorSpace(CColorContext& context) : CBaseCIEColorSpace(context, DOCDRV::TColorSpaceType::CalRGB) {}
    size_t Components() const override { return 3; }
    bool IsEqual(const IPDFColorSpace& other) const override;
    DOCDRV::CLR::TProfilePtr Profile() const override;

protected:
    TConverterPtr PlainConverter(DOCDRV::ColorModel target) const override;
    void WriteEntries(DOCDRV::CStream& out) const override;

private:
    std::array<TXYZ, 3> Primaries() const;
};

class CLabColorSpace : public CBaseCIEColorSpace
{
public:
    // Lowest and highest a, then lowest and highest b.
    std::optional<std::array<float, 4>> Range; // of a and b

    explicit CLabColorSpace(CColorContext& context) : CBaseCIEColorSpace(context, DOCDRV::TColorSpaceType::Lab) {}
    // The colours of Lab profiles.
    static std::unique_ptr<CLabColorSpace> OfProfiles(CColorContext& context);
    size_t Components() const override { return 3; }
    // Makes TPDFColor::SetBytes take L as it is and a and b as signed bytes, instead of dividing
    // by 255.
    bool IsLab() const override { return true; }
    bool IsEqual(const IPDFColorSpace& other) const override;
    std::array<TInterval, 2> Ranges() const;
    DOCDRV::CLR::TProfilePtr Profile() const override;

protected:
    TConverterPtr ManagedConverter(DOCDRV::CLR::TTransformPtr transform, DOCDRV::ColorModel target) const override;
    TConverterPtr PlainConverter(DOCDRV::ColorModel target) const override;
    void WriteEntries(DOCDRV::CStream& out) const override;
};

} // namespace Corvane
