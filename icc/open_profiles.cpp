/*
 * Opens the profiles that the caller named, checks that each suits its role and fills some of the
 * gaps with built-in ones. The result is what CColorManagement::SwitchOn takes. Each role has its
 * own error code for a file that can't be opened. An exception leaves nothing behind, because the
 * set is local and its pointers close what was already open.
 */
#include "icc/open_profiles.h"

#include "core/bytes/read_file.h"
#include "core/errors/error.h"

namespace DOCDRV::CLR {

namespace {

TProfilePtr Open(const std::string& path, int32_t failure)
{
    TProfilePtr profile;
    try {
        // A file that can't be read and data that Little CMS refuses both leave the pointer null,
        // and so end in the same code.
        profile = CColorProfile::Open(ReadFile(path));
    } catch (const CDrvException&) { // the caller's code tells more
    }
    if (!profile) throw CDrvException(failure);
    return profile;
}

TProfilePtr DefaultGray()
{
    return CColorProfile::Gray({0.9642f, 1, 0.8249f}, 2.2f); // D50
}

TProfilePtr DefaultDevice(ColorModel model)
{
    switch (model) {
    case ColorModel::RGB: return CColorProfile::SRGB();
    case ColorModel::Gray: return DefaultGray();
    case ColorModel::CMYK: throw CDrvException(Error::CannotOpenDeviceProfile); // no two presses print alike
    }
    throw CDrvException(Error::EnumConstantNotDefined);
}

} // namespace

TProfileSet OpenProfiles(const TProfilePaths& paths, ColorModel device)
{
    TProfileSet profiles;
    if (paths.Proof) {
        profiles.Proof = Open(*paths.Proof, Error::CannotOpenSoftProofProfile);
        // Any space that CColorProfile knows will do for a proof, Lab included.
        if (!profiles.Proof->ColorSpace()) throw CDrvException(Error::UnsupportedProofColorSpace);
    }

    constexpr struct {
        ColorModel Model;
        int32_t Failure;
    } kSources[] = {{ColorModel::Gray, Error::CannotOpenGrayICCProfile},
                    {ColorModel::RGB, Error::CannotOpenRGBICCProfile},
                    {ColorModel::CMYK, Error::CannotOpenCMYKICCProfile}};
    for (const auto& [model, failure] : kSources) {
        const auto index = static_cast<size_t>(model);
        if (!paths.Sources[index]) continue;
        profiles.Sources[index] = Open(*paths.Sources[index], failure);
        // An RGB profile given for CMYK is refused here. So is one of an unknown space, as an
        // empty optional equals no value.
        if (profiles.Sources[index]->ColorSpace() != static_cast<TColorSpaceType>(model))
            throw CDrvException(Error::UnsupportedICCInputColorSpace);
    }
    // Only gray gets a substitute. RGB and CMYK may stay null, and CColorManagement::Source then
    // goes on to the device.
    if (auto& gray = profiles.Sources[static_cast<size_t>(ColorModel::Gray)]; !gray) gray = DefaultGray();

    // A profile from a file decides the model of the device by itself; the argument counts only
    // without one.
    if (paths.Device) {
        profiles.Device = Open(*paths.Device, Error::CannotOpenDeviceProfile);
        const auto space = profiles.Device->ColorSpace();
        // Lab is a space for describing colours and not one that a device takes, so it's refused.
        if (!space || space == TColorSpaceType::Lab) throw CDrvException(Error::InvalidDeviceProfileSpace);
    } else {
        profiles.Device = DefaultDevice(device);
        // The built-in profiles are made from fixed numbers, so a null one is put down to lack of
        // memory.
        if (!profiles.Device) throw CDrvException(Error::OutOfMemory);
    }
    return profiles;
}

} // namespace DOCDRV::CLR
