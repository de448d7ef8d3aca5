/*
 * Makes Little CMS profiles from file data or from the white point, gamma and primaries of a
 * calibrated colour space, and answers questions about them. Each factory ends in Adopt, which
 * turns a failed handle into a null pointer and gives any other an owner that closes it. Callers
 * therefore test only the pointer, and a profile that exists has a valid handle.
 */
#include "icc/color_profile.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <lcms2.h>
#include <limits>

namespace DOCDRV::CLR {

namespace {

// Frees the tone curve on every way out of a factory. The profile keeps its own copy of the curve,
// so this one may go as soon as the profile is made.
struct TCurve {
    explicit TCurve(float gamma) : Handle(cmsBuildGamma(nullptr, gamma)) {}
    ~TCurve()
    {
        if (Handle) cmsFreeToneCurve(Handle);
    }
    // A copy would free the same curve twice.
    TCurve(const TCurve&) = delete;
    TCurve& operator=(const TCurve&) = delete;

    cmsToneCurve* Handle;
};

// Not for black, which has no chromaticity.
std::optional<cmsCIExyY> ToxyY(const CColorProfile::TColor& color)
{
    const cmsCIEXYZ xyz{color[0], color[1], color[2]};
    const double sum = xyz.X + xyz.Y + xyz.Z;
    // Little CMS wants chromaticities, which are shares of the sum. D50 with 0.9642, 1 and 0.8249
    // has the sum 2.7891, hence x = 0.3457 and y = 0.3585. A sum of 0 has no shares.
    if (!std::isfinite(sum) || sum == 0) return std::nullopt;
    return cmsCIExyY{xyz.X / sum, xyz.Y / sum, xyz.Y};
}

TProfilePtr Adopt(cmsHPROFILE handle)
{
    return handle ? std::make_shared<const CColorProfile>(CColorProfile::THandle(handle)) : nullptr;
}

} // namespace

TProfilePtr CColorProfile::Open(std::span<const uint8_t> data)
{
    // Little CMS counts in 32 bits, and the cast below would cut a larger size down to a wrong
    // one.
    if (data.size() > std::numeric_limits<cmsUInt32Number>::max()) return nullptr;
    return Adopt(cmsOpenProfileFromMem(data.data(), static_cast<cmsUInt32Number>(data.size()))); // which copies it
}

TProfilePtr CColorProfile::SRGB()
{
    return Adopt(cmsCreate_sRGBProfile());
}

TProfilePtr CColorProfile::Gray(const TColor& white, float gamma)
{
    const TCurve curve(gamma);
    const auto point = ToxyY(white);
    return point && curve.Handle ? Adopt(cmsCreateGrayProfile(&*point, curve.Handle)) : nullptr;
}

TProfilePtr CColorProfile::RGB(const TColor& white, const std::array<float, 3>& gamma,
                               const std::array<TColor, 3>& primaries)
{
    const TCurve curves[] = {TCurve(gamma[0]), TCurve(gamma[1]), TCurve(gamma[2])};
    cmsToneCurve* const handles[] = {curves[0].Handle, curves[1].Handle, curves[2].Handle};
    const auto point = ToxyY(white), red = ToxyY(primaries[0]), green = ToxyY(primaries[1]), blue = ToxyY(primaries[2]);
    // One missing curve or chromaticity is enough to give up, since the optionals are dereferenced
    // next. The curves that were made are freed by their owners.
    if (!point || !red || !green || !blue || std::ranges::find(handles, nullptr) != std::end(handles)) return nullptr;
    const cmsCIExyYTRIPLE points{*red, *green, *blue};
    return Adopt(cmsCreateRGBProfile(&*point, &points, handles));
}

TProfilePtr CColorProfile::Lab(const TColor& white)
{
    const auto point = ToxyY(white);
    return point ? Adopt(cmsCreateLab4Profile(&*point)) : nullptr;
}

void CColorProfile::TClose::operator()(void* handle) const
{
    cmsCloseProfile(handle);
}

std::optional<TColorSpaceType> CColorProfile::ColorSpace() const
{
    switch (cmsGetColorSpace(Handle())) {
    case cmsSigGrayData: return TColorSpaceType::Gray;
    case cmsSigRgbData: return TColorSpaceType::RGB;
    case cmsSigCmykData: return TColorSpaceType::CMYK;
    case cmsSigLabData: return TColorSpaceType::Lab;
    default: return std::nullopt;
    }
}

double CColorProfile::BlackLightness() const
{
    cmsCIEXYZ black{};
    cmsDetectBlackPoint(&black, Handle(), INTENT_RELATIVE_COLORIMETRIC, 0);
    cmsCIELab lab;
    // The lightness is relative to D50, the white of the connection space. A black with Y = 0.085
    // comes out at about 35, one with Y = 0 at 0.
    cmsXYZ2Lab(cmsD50_XYZ(), &lab, &black);
    return lab.L;
}

Bytes CColorProfile::Save() const
{
    cmsUInt32Number size = 0;
    // The first call has no buffer and only asks for the size; the second one fills the buffer.
    // When either fails, the result is empty.
    if (!cmsSaveProfileToMem(Handle(), nullptr, &size)) return {};
    Bytes data(size);
    if (!cmsSaveProfileToMem(Handle(), data.data(), &size)) return {};
    return data;
}

} // namespace DOCDRV::CLR
