#pragma once

#include "core/errors/error_log.h"
#include "core/graphics/packed_color.h"
#include "core/graphics/rendering_intent.h"
#include "icc/color_profile.h"
#include "icc/color_transform.h"

#include <array>
#include <cstdint>

namespace DOCDRV::CLR {

// The profiles that colour management works with. Only the one of the device must be there.
struct TProfileSet {
    TProfilePtr Device;                 // gray, RGB or CMYK
    std::array<TProfilePtr, 3> Sources; // what the device colours of a document mean, by their model
    TProfilePtr Proof;                  // a printing condition to imitate instead of the document's output intent
};

// Makes the transforms that convert colours as their profiles say. It knows nothing of PDF: the colour spaces come and
// ask.
class CColorManagement
{
public:
    struct TOptions {
        bool CompensateBlackPoint = false;
        bool ProofOnLightBlack = true; // also imitates an output intent whose black is far too light
    };

    explicit CColorManagement(CErrorLog& log) : m_log(log) {}

    void SwitchOn(TProfileSet profiles, const TOptions& options);
    void SwitchOff() { SwitchOn({}, {}); }
    bool IsOn() const { return m_profiles.Device != nullptr; }
    const CColorProfile* Device() const { return m_profiles.Device.get(); }

    // The profile of the output intent of the document at work, or null.
    void SetOutputIntent(TProfilePtr profile);
    // What the page at work means by its device colours of a model, or null when it doesn't say.
    void SetDefault(ColorModel model, TProfilePtr profile);

    // Whether colours of that model can be made.
    bool HasTarget(ColorModel model) const { return Target(model) != nullptr; }
    // These are null when colours aren't managed on their way to the model. The transform of gray may take CMYK.
    TTransformPtr FromDevice(ColorModel source, ColorModel target, TRenderingIntent intent) const;
    TTransformPtr FromProfile(const CColorProfile& source, ColorModel target, TRenderingIntent intent) const;

    // Transforms made at another revision are out of date.
    uint64_t Revision() const { return m_revision; }

private:
    const CColorProfile* Proof() const;
    const CColorProfile* Source(ColorModel model) const;
    const CColorProfile* Target(ColorModel model) const;

    CErrorLog& m_log;
    TProfileSet m_profiles;
    TOptions m_options;
    std::array<TProfilePtr, 3> m_defaults; // by their model
    TProfilePtr m_outputIntent;
    bool m_hasLightBlack = false; // the output intent
    uint64_t m_revision = 0;
};

} // namespace DOCDRV::CLR
