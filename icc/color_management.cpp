/*
 * Chooses the profiles between which colours are converted and has CColorTransform connect them.
 * FromDevice first asks Source what a device colour means and goes on to FromProfile, which asks
 * Target for the other end and adds the profile to imitate. SwitchOn has to come before the output
 * intent and the defaults of the page, because it clears both. Every one of these setters raises
 * the revision, by which the holder of a transform can tell that it's stale.
 */
#include "icc/color_management.h"

#include <utility>

namespace DOCDRV::CLR {

namespace {

constexpr double kLightBlack = 35; // of 100

// The cast needs both enumerations to number gray, RGB and CMYK alike. A missing profile and one
// without a usable colour space match no model.
bool IsOf(const CColorProfile* profile, ColorModel model)
{
    return profile && profile->ColorSpace() == static_cast<TColorSpaceType>(model);
}

} // namespace

void CColorManagement::SwitchOn(TProfileSet profiles, const TOptions& options)
{
    m_profiles = std::move(profiles);
    m_options = options;
    m_defaults = {};
    m_outputIntent = nullptr;
    ++m_revision;
}

void CColorManagement::SetOutputIntent(TProfilePtr profile)
{
    m_outputIntent = std::move(profile);
    // With a proof profile the output intent isn't imitated, so its black doesn't matter. Without
    // one, a black of 40 is above 35: it's logged, and FromProfile leaves out the proof unless
    // ProofOnLightBlack is set.
    m_hasLightBlack = !m_profiles.Proof && m_outputIntent && m_outputIntent->BlackLightness() > kLightBlack;
    if (m_hasLightBlack) m_log.Add("main/drv_color_management", "Black point in output intent is very high!");
    ++m_revision;
}

void CColorManagement::SetDefault(ColorModel model, TProfilePtr profile)
{
    // A profile of another model is dropped, as if the page had said nothing.
    m_defaults[static_cast<size_t>(model)] = IsOf(profile.get(), model) ? std::move(profile) : nullptr;
    ++m_revision;
}

const CColorProfile* CColorManagement::Proof() const
{
    return (m_profiles.Proof ? m_profiles.Proof : m_outputIntent).get();
}

// Colours that were made for a printing condition mean what it makes of them, and gray is printed with black ink.
const CColorProfile* CColorManagement::Source(ColorModel model) const
{
    if (const auto& page = m_defaults[static_cast<size_t>(model)]) return page.get();
    const CColorProfile* const proof = Proof();
    if (IsOf(proof, model) || (model == ColorModel::Gray && IsOf(proof, ColorModel::CMYK))) return proof;
    if (const auto& source = m_profiles.Sources[static_cast<size_t>(model)]) return source.get();
    // The last resort is the device itself. For an RGB device and CMYK colours even that fails,
    // and FromDevice gives null.
    return IsOf(Device(), model) ? Device() : nullptr;
}

const CColorProfile* CColorManagement::Target(ColorModel model) const
{
    // Device() is null when management is off, so this also ends that case.
    if (!IsOn() || IsOf(Device(), model)) return Device();
    if (const auto& profile = m_defaults[static_cast<size_t>(model)]) return profile.get();
    // The output intent must be of the model, but a proof profile of the same model then takes its
    // place.
    return IsOf(m_outputIntent.get(), model) && IsOf(Proof(), model) ? Proof() : nullptr;
}

TTransformPtr CColorManagement::FromDevice(ColorModel source, ColorModel target, TRenderingIntent intent) const
{
    const CColorProfile* const profile = Source(source);
    return profile ? FromProfile(*profile, target, intent) : nullptr;
}

TTransformPtr CColorManagement::FromProfile(const CColorProfile& source, ColorModel target,
                                            TRenderingIntent intent) const
{
    const CColorProfile* const profile = Target(target);
    if (!profile) return nullptr;
    const bool isProofed = !m_hasLightBlack || m_options.ProofOnLightBlack;
    return CColorTransform::Create(source, *profile,
                                   {intent, isProofed ? Proof() : nullptr, m_options.CompensateBlackPoint});
}

} // namespace DOCDRV::CLR
