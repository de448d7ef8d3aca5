/*
 * Connects two profiles through Little CMS and converts pixels of 8 bits per component. Create
 * derives the pixel formats from the profiles, so the buffers given to Convert must follow the
 * colour spaces of the source and the target. The work of connecting is done once in Create, and
 * Convert can then be called any number of times.
 */
#include "icc/color_transform.h"

#include <algorithm>
#include <lcms2.h>

namespace DOCDRV::CLR {

namespace {

cmsUInt32Number PixelFormat(const CColorProfile& profile)
{
    // An unsupported space is mapped to Pattern, which falls to the default. The 0 there is no
    // format and makes Create give up.
    switch (profile.ColorSpace().value_or(TColorSpaceType::Pattern)) {
    case TColorSpaceType::Gray: return TYPE_GRAY_8;
    case TColorSpaceType::RGB: return TYPE_RGB_8;
    case TColorSpaceType::CMYK: return TYPE_CMYK_8;
    case TColorSpaceType::Lab: return TYPE_Lab_8;
    default: return 0;
    }
}

cmsUInt32Number LCMSIntent(TRenderingIntent intent)
{
    switch (intent) {
    case TRenderingIntent::AbsoluteColorimetric: return INTENT_ABSOLUTE_COLORIMETRIC;
    case TRenderingIntent::Perceptual: return INTENT_PERCEPTUAL;
    case TRenderingIntent::Saturation: return INTENT_SATURATION;
    default: return INTENT_RELATIVE_COLORIMETRIC;
    }
}

} // namespace

TTransformPtr CColorTransform::Create(const CColorProfile& source, const CColorProfile& target, const TOptions& options)
{
    const auto in = PixelFormat(source);
    const auto out = PixelFormat(target);
    if (in == 0 || out == 0) return nullptr;

    const auto intent = LCMSIntent(options.Intent);
    const cmsUInt32Number flags = options.CompensateBlackPoint ? cmsFLAGS_BLACKPOINTCOMPENSATION : 0;
    // Little CMS ignores the proof profile unless the soft proofing flag is set. The caller's
    // intent governs the way into the proof's colours, and the relative colorimetric one the way
    // from there to the target.
    THandle handle(options.Proof
                       ? cmsCreateProofingTransform(source.Handle(), in, target.Handle(), out, options.Proof->Handle(),
                                                    intent, INTENT_RELATIVE_COLORIMETRIC, flags | cmsFLAGS_SOFTPROOFING)
                       : cmsCreateTransform(source.Handle(), in, target.Handle(), out, intent, flags));
    return handle ? std::make_shared<const CColorTransform>(std::move(handle), T_CHANNELS(in)) : nullptr;
}

void CColorTransform::TDelete::operator()(void* handle) const
{
    cmsDeleteTransform(handle);
}

void CColorTransform::Convert(const uint8_t* in, uint8_t* out, size_t colors) const
{
    // The count is in colours, not bytes: 10 colours from CMYK to RGB read 40 bytes and write 30.
    cmsDoTransform(m_handle.get(), in, out, static_cast<cmsUInt32Number>(colors));
}

} // namespace DOCDRV::CLR
