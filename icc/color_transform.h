#pragma once

#include "core/graphics/rendering_intent.h"
#include "icc/color_profile.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

namespace DOCDRV::CLR {

class CColorTransform;
using TTransformPtr = std::shared_ptr<const CColorTransform>;

// Converts colours from one profile to another, a byte for each component. Those of Lab are L * 2.55, a + 128 and
// b + 128. The profiles may be gone by then.
class CColorTransform
{
public:
    struct TOptions {
        TRenderingIntent Intent = TRenderingIntent::RelativeColorimetric;
        const CColorProfile* Proof = nullptr; // of the device to imitate
        bool CompensateBlackPoint = false;
    };

    // Null when Little CMS can't connect the profiles.
    static TTransformPtr Create(const CColorProfile& source, const CColorProfile& target, const TOptions& options);

    struct TDelete {
        void operator()(void* handle) const;
    };
    using THandle = std::unique_ptr<void, TDelete>; // a cmsHTRANSFORM

    CColorTransform(THandle handle, size_t inputs) : m_handle(std::move(handle)), m_inputs(inputs) {}

    // How many components a colour of the source has.
    size_t Inputs() const { return m_inputs; }
    void Convert(const uint8_t* in, uint8_t* out, size_t colors) const;

private:
    THandle m_handle;
    size_t m_inputs;
};

} // namespace DOCDRV::CLR
