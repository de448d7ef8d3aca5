/*
 * Makes and owns the colour spaces of a document, and tells colour management which output intent
 * and default colour spaces apply. A handle is an index into m_spaces, so an entry has to keep its
 * place while handles are in use; device colour spaces are found by type instead. BeginPage
 * remembers by address what it passed on and skips what hasn't changed. Code that alters or frees
 * such an object must therefore make it forget first.
 */
#include "pdf/color/colors.h"

#include "pdf/color/cie_color_spaces.h"
#include "pdf/color/icc_color_space.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/ground/handles.h"

#include <algorithm>
#include <optional>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Null gives an empty optional, which leaves the entry out of the file. Otherwise the caller must
// provide Count numbers, as no length comes with the pointer.
template <size_t Count>
std::optional<std::array<float, Count>> ToArray(const float* numbers)
{
    if (!numbers) return std::nullopt;
    std::array<float, Count> result;
    std::copy_n(numbers, Count, result.begin());
    return result;
}

} // namespace

IPDFColorSpace& CPDFColors::Space(int32_t handle) const
{
    return *ItemAt(m_spaces, handle);
}

IPDFColorSpace& CPDFColors::Space(TSpaceName name, int32_t failure)
{
    // The handle is ignored for device colour spaces.
    if (name.Type >= PDF_COLOR_SPACE_RGB && name.Type <= PDF_COLOR_SPACE_GRAY)
        return Device(static_cast<ColorModel>(name.Type));
    IPDFColorSpace& space = Space(name.Handle);
    // Type and handle come separately from the caller and have to match; the error to throw
    // depends on what the colour space is for.
    if (space.Type() != static_cast<TColorSpaceType>(name.Type)) throw CDrvException(failure);
    return space;
}

// The type decides what gammaOrRange holds: one gamma for CalGray, three for CalRGB, four limits
// for Lab. The matrix is read for CalRGB alone.
int32_t CPDFColors::CreateCIE(int32_t type, const float* white, const float* black, const float* gammaOrRange,
                              const float* matrix)
{
    // Written as a negation so that NaN is refused as well. The middle number isn't checked
    // because 1 takes its place.
    if (!white || !(white[0] > 0) || !(white[2] > 0)) throw CDetailedException(Error::InvalidParameter, {"WhitePoint"});
    if (black && std::any_of(black, black + 3, [](float part) { return !(part >= 0); }))
        throw CDetailedException(Error::InvalidParameter, {"BlackPoint"});

    const auto add = [&](auto space) {
        space->WhitePoint = {white[0], 1, white[2]}; // as the standard demands
        space->BlackPoint = ToArray<3>(black);
        Add(std::move(space));
        return Count() - 1;
    };
    switch (type) {
    case PDF_COLOR_SPACE_CAL_GRAY: {
        auto space = std::make_unique<CCalGrayColorSpace>(m_context);
        space->Gamma = ToArray<1>(gammaOrRange);
        return add(std::move(space));
    }
    case PDF_COLOR_SPACE_CAL_RGB: {
        auto space = std::make_unique<CCalRGBColorSpace>(m_context);
        space->Gamma = ToArray<3>(gammaOrRange);
        space->Matrix = ToArray<9>(matrix);
        return add(std::move(space));
    }
    case PDF_COLOR_SPACE_LAB: {
        auto space = std::make_unique<CLabColorSpace>(m_context);
        space->Range = ToArray<4>(gammaOrRange);
        return add(std::move(space));
    }
    default: throw CDrvException(Error::EnumConstantNotDefined);
    }
}

int32_t CPDFColors::CreateIndexed(TSpaceName base, const uint8_t* colors, int32_t count)
{
    if (!colors) throw CDrvException(Error::PointerIsNull);
    if (count < 1 || count > 256) throw CDrvException(Error::InvalidValue);
    if (base.Type < PDF_COLOR_SPACE_RGB || base.Type > PDF_COLOR_SPACE_N_CHANNEL ||
        base.Type == PDF_COLOR_SPACE_PATTERN || base.Type == PDF_COLOR_SPACE_INDEXED)
        throw CDrvException(Error::EnumConstantNotDefined);

    // Checked before the table is copied, since the number of components tells how many bytes to
    // read: 16 colours of CMYK take 64.
    IPDFColorSpace& space = Space(base, Error::InvalidBaseColorSpace);
    Bytes table(colors, colors + static_cast<size_t>(count) * space.Components());
    // The colour space gets the highest index, not the count: 15 for 16 colours.
    Add(std::make_unique<CIndexedColorSpace>(m_context, space, count - 1, CComprStream(std::move(table))));
    return Count() - 1;
}

int32_t CPDFColors::CreateICCBased(std::span<const uint8_t> profile)
{
    auto stream = std::make_unique<CICCProfStream>();
    stream->SetProfile({profile.begin(), profile.end()});
    const auto& info = stream->Info();
    RequireUsable(info);

    // A profile with the same description and as many components as an earlier one gets that one's
    // handle, and nothing is added. Profiles without a description aren't compared.
    for (size_t i = 0; i < m_spaces.size() && !info.Description.IsEmpty(); ++i) {
        const auto* const space = dynamic_cast<const CICCBasedColorSpace*>(m_spaces[i].get());
        if (space && space->Components() == stream->Components &&
            space->Stream().Info().Description == info.Description)
            return static_cast<int32_t>(i);
    }

    // Taken before anything is added. Lab() below may append a colour space of its own, and
    // Count() - 1 would then be the handle of that one.
    const int32_t handle = Count();
    // Moving the pointer leaves the stream where it is, so info can still be used below.
    CICCProfStream& added = Add(std::move(stream));
    Add(std::make_unique<CICCBasedColorSpace>(m_context, added));
    if (info.ColorSpace == TColorSpaceType::Lab) {
        added.Alternate = &Lab();
        added.Range = {0, 100, -128, 127, -128, 127};
    } else {
        added.Alternate = &m_context.DeviceWith(added.Components);
    }
    return handle;
}

void CPDFColors::ReplaceProfile(int32_t handle, Bytes profile)
{
    const auto* const space = dynamic_cast<const CICCBasedColorSpace*>(&Space(handle));
    if (!space) throw CDrvException(Error::InvalidHandle);
    CICCProfStream& stream = space->Stream();
    if (stream.IsNumbered()) throw CDrvException(Error::NotSupported);

    // The new profile is tried on a stream of its own, so the one in use stays as it was when the
    // profile is refused. It's copied here because it is needed again below.
    CICCProfStream candidate;
    candidate.SetProfile(profile);
    RequireUsable(candidate.Info());
    // Colours already set for this handle must keep their number of components and their kind of
    // numbers.
    if (candidate.Components != stream.Components ||
        (candidate.Info().ColorSpace == TColorSpaceType::Lab) != space->IsLab())
        throw CDrvException(Error::ThisProfileDoesNotSupportRequiedColor);

    stream.SetProfile(std::move(profile));
    stream.Metadata = nullptr;
    // The stream keeps its address, so without this the next BeginPage would take it for unchanged
    // and leave the old profile in colour management.
    BeginPage(nullptr, {}); // it may be the output intent or a default
    // Drops the converters that colour spaces made with the old profile.
    m_context.Changed();
}

void CPDFColors::RequireUsable(const CLR::TICCProfileInfo& profile) const
{
    const int32_t version = m_core.Settings.Document.PDFVersion;
    // The range relies on the order of the version constants; PDF_VERSION_A1A is tested apart from
    // it.
    const bool isOldStandard =
        (version >= PDF_VERSION_X1A_2001 && version <= PDF_VERSION_A1B) || version == PDF_VERSION_A1A;
    if (profile.MajorVersion > 2 && isOldStandard)
        throw CDrvException(InClass(ErrorClass::File, Error::UnsupportedICCProfileVersion));
}

CLabColorSpace& CPDFColors::Lab()
{
    // Made at the first need and shared by all Lab profiles. m_spaces owns it and it takes up a
    // handle, so Free has to clear this pointer too.
    if (!m_lab) {
        m_lab = &Add(CLabColorSpace::OfProfiles(m_context));
        m_lab->SetUsed();
    }
    return *m_lab;
}

void CPDFColors::InitColorManagement(const CLR::TProfilePaths& profiles, ColorModel device, int32_t flags)
{
    const auto lock = m_core.Lock.Hold();
    // This takes the same lock again, so one thread must be able to hold it twice. Ending first
    // also forgets the output intent and defaults, so the next BeginPage passes them on anew.
    EndColorManagement();
    m_context.Management.SwitchOn(CLR::OpenProfiles(profiles, device),
                                  {.CompensateBlackPoint = (flags & PDF_COLOR_BLACK_POINT_COMPENSATION) != 0,
                                   .ProofOnLightBlack = (flags & PDF_COLOR_NO_PROOF_ON_LIGHT_BLACK) == 0});
}

void CPDFColors::EndColorManagement()
{
    const auto lock = m_core.Lock.Hold();
    m_context.Management.SwitchOff();
    m_outputIntent = nullptr;
    m_pageDefaults = {};
}

void CPDFColors::BeginPage(const CICCProfStream* outputIntent, const TPageDefaults& defaults)
{
    auto& management = m_context.Management;
    // Nothing is remembered while management is off, so the first page after switching on passes
    // everything on.
    if (!management.IsOn()) return;
    if (std::exchange(m_outputIntent, outputIntent) != outputIntent) {
        // A profile that can't be opened leaves the output intent empty. As its address is
        // remembered, the error is logged once and not for each page that follows.
        CLR::TProfilePtr profile = outputIntent ? outputIntent->Open() : nullptr;
        if (outputIntent && !profile)
            m_core.ErrorLog.Add("main/drv_color_management", "Invalid or damaged ICC profile!");
        management.SetOutputIntent(std::move(profile));
    }
    for (size_t i = 0; i < defaults.size(); ++i) {
        // The position in the array is the device model. A null entry takes the default away.
        if (std::exchange(m_pageDefaults[i], defaults[i]) != defaults[i])
            management.SetDefault(static_cast<ColorModel>(i), defaults[i] ? defaults[i]->Profile() : nullptr);
    }
}

void CPDFColors::Free() noexcept
{
    BeginPage(nullptr, {}); // the next document may have others in the same place
    m_lab = nullptr;
    // Colour spaces go before the profiles because those based on ICC refer to their streams.
    m_spaces.clear();
    m_profiles.clear();
    m_functions.clear();
    // These belong to the context and outlive the document's own, so they are reset instead of
    // destroyed.
    for (const auto model : {ColorModel::RGB, ColorModel::CMYK, ColorModel::Gray}) Device(model).Reset();
}

} // namespace Corvane
