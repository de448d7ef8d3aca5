/*
 * Checks converted colours against what Little CMS computes from the same profile files. The
 * fixture opens a document and wraps the library's calls; ExpectSame sends one fixed set of random
 * colours through both pdfConvColor and a TReference and counts the differences. The tests go from
 * ICC profiles and calibrated spaces to device colours, whose meaning depends on what was set for
 * host, document and page, and on to separations, light blacks and failed set-ups. Colour
 * management has to be switched on with Init before profiles take part in a conversion.
 */
#include "core/bytes/read_file.h"
#include "pdf/color/colors.h"
#include "pdf/color/icc_color_space.h"
#include "tests/document_test.h"

#include <algorithm>
#include <array>
#include <lcms2.h>
#include <random>
#include <string>
#include <vector>

using namespace Corvane;
using DOCDRV::ColorModel;

namespace {

// The slash at the end is needed, as file names are simply appended. The profiles must be
// installed there.
const std::string kProfiles = "/usr/share/color/icc/ghostscript/";

// What Little CMS itself makes of colours.
struct TReference {
    // Builds an 8-bit transform from the source profile to sRGB. With a proof profile, colours
    // pass through that press on their way, so the result shows what its inks could print.
    TReference(const std::string& source, cmsUInt32Number intent = INTENT_RELATIVE_COLORIMETRIC,
               const std::string& proof = {})
    {
        const cmsHPROFILE in = cmsOpenProfileFromFile((kProfiles + source).c_str(), "r");
        const cmsHPROFILE out = cmsCreate_sRGBProfile();
        Components = cmsChannelsOf(cmsGetColorSpace(in));
        // The input layout follows the profile: CMYK gives four channels of one byte, gray a
        // single one.
        const auto format =
            COLORSPACE_SH(_cmsLCMScolorSpace(cmsGetColorSpace(in))) | CHANNELS_SH(Components) | BYTES_SH(1);
        if (proof.empty()) {
            Transform = cmsCreateTransform(in, format, out, TYPE_RGB_8, intent, 0);
        } else {
            const cmsHPROFILE press = cmsOpenProfileFromFile((kProfiles + proof).c_str(), "r");
            // The intent passed in takes the source to the press, and the fixed one takes the
            // press to the screen. Without cmsFLAGS_SOFTPROOFING, Little CMS ignores the press and
            // makes an ordinary transform.
            Transform = cmsCreateProofingTransform(in, format, out, TYPE_RGB_8, press, intent,
                                                   INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_SOFTPROOFING);
            cmsCloseProfile(press);
        }
        // A transform keeps what it needs of its profiles, so they can be closed before it is
        // used.
        cmsCloseProfile(in);
        cmsCloseProfile(out);
    }
    ~TReference() { cmsDeleteTransform(Transform); }

    // Converts one pixel. The transform reads the first Components bytes of the four, and the
    // result is packed like that of pdfConvColor, with red in the lowest byte.
    uint32_t Convert(const std::array<uint8_t, 4>& color) const
    {
        std::array<uint8_t, 3> rgb;
        cmsDoTransform(Transform, color.data(), rgb.data(), 1);
        return DOCDRV::PackRGB(rgb[0], rgb[1], rgb[2]);
    }

    cmsUInt32Number Components;
    cmsHTRANSFORM Transform;
};

std::vector<std::array<uint8_t, 4>> RandomColors()
{
    // A default-constructed generator has a fixed seed, so each run tests the same 200 colours and
    // a failure can be repeated.
    std::mt19937 random;
    std::vector<std::array<uint8_t, 4>> colors(200);
    for (auto& color : colors) std::ranges::generate(color, [&] { return static_cast<uint8_t>(random()); });
    return colors;
}

struct ColorManagement : DocumentTest {
    ColorManagement() { Create(); }

    CPDFColors& Area() { return static_cast<CPDFCore&>(*pdf).In<CPDFColors>(); }
    int32_t Init(const TColorProfiles& profiles = {}, int32_t device = PDF_COLOR_SPACE_RGB, int32_t flags = 0)
    {
        return pdfInitColorManagement(pdf, &profiles, device, flags);
    }
    int32_t CreateICCBased(const std::string& file)
    {
        return pdfCreateICCBasedColorSpaceA(pdf, (kProfiles + file).c_str());
    }
    IColorSpace* Object(int32_t handle)
    {
        TColorSpaceRecord record;
        return pdfGetColorSpaceObj(pdf, handle, &record) ? record.Object : nullptr;
    }
    // Compares the conversion of many colours to RGB.
    void ExpectSame(IColorSpace* space, const TReference& reference, bool isLab = false)
    {
        // Differences are counted, to report one failure instead of up to 200. The comparison is
        // exact: one step in one channel counts.
        int differing = 0;
        for (const auto& color : RandomColors()) {
            std::vector<double> components(color.begin(), color.begin() + reference.Components);
            // Little CMS encodes 8-bit Lab with L from 0 to 255 and a and b shifted by 128, while
            // pdfConvColor takes real Lab values. The bytes 255, 128, 0 thus become 100, 0, -128.
            // Other spaces take 0 to 1, so 51 becomes 0.2.
            if (isLab)
                components = {components[0] / 2.55, components[1] - 128, components[2] - 128};
            else
                for (double& component : components) component /= 255;
            const auto converted =
                pdfConvColor(components.data(), static_cast<int32_t>(components.size()), 0, space, PDF_COLOR_SPACE_RGB);
            differing += converted != reference.Convert(color);
        }
        EXPECT_EQ(differing, 0);
    }
};

} // namespace

TEST_F(ColorManagement, ConvertsColoursOfProfilesAsLittleCMSDoes)
{
    ASSERT_EQ(Init(), 1);
    for (const char* const file : {"default_cmyk.icc", "ps_cmyk.icc", "a98.icc", "ps_rgb.icc", "rommrgb.icc",
                                   "default_gray.icc", "ps_gray.icc", "lab.icc"}) {
        SCOPED_TRACE(file);
        const int32_t handle = CreateICCBased(file);
        ASSERT_GE(handle, 0) << testing::PrintToString(errors);
        ExpectSame(Object(handle), TReference(file), file == std::string("lab.icc"));
    }
    // Without colour management the alternate colour spaces take their place.
    const int32_t cmyk = CreateICCBased("default_cmyk.icc");
    const double color[] = {0.2, 0.4, 0.6, 0.1};
    const auto convert = [&](IColorSpace* space) { return pdfConvColor(color, 4, 0, space, PDF_COLOR_SPACE_RGB); };
    // The results must differ first, or the equality at the end would prove nothing. The handle
    // made under colour management stays valid after it is switched off.
    EXPECT_NE(convert(Object(cmyk)), convert(nullptr));
    EXPECT_EQ(pdfInitColorManagement(pdf, nullptr, 0, 0), 1);
    EXPECT_EQ(convert(Object(cmyk)), convert(nullptr));
}

TEST_F(ColorManagement, ReadsCalibratedColoursByTheirGammaAndMatrix)
{
    ASSERT_EQ(Init(), 1);
    // What sRGB is made of, but for the gamma.
    const float white[] = {0.9505f, 1, 1.089f}, gamma[] = {2.2f, 2.2f, 2.2f}, linear[] = {1, 1, 1};
    // Each triple is the XYZ of one primary. The X values 0.4124 + 0.3576 + 0.1805 add up to the
    // 0.9505 of the white point, so full red, green and blue give white.
    const float matrix[] = {0.4124f, 0.2126f, 0.0193f, 0.3576f, 0.7152f, 0.1192f, 0.1805f, 0.0722f, 0.9505f};
    const auto convert = [&](int32_t type, const float* exponents, const std::vector<double>& color) {
        IColorSpace* const space = Object(pdfCreateCIEColorSpace(pdf, type, white, nullptr, exponents, matrix));
        const uint32_t rgb =
            pdfConvColor(color.data(), static_cast<int32_t>(color.size()), 0, space, PDF_COLOR_SPACE_RGB);
        return std::array{static_cast<uint8_t>(rgb), static_cast<uint8_t>(rgb >> 8), static_cast<uint8_t>(rgb >> 16)};
    };
    // The 2.2 curve only comes close to that of sRGB: 0.4 becomes 0.1332 in linear light instead
    // of 0.1329. Exact equality can't be expected.
    const auto near = [](int value) { return testing::AllOf(testing::Ge(value - 3), testing::Le(value + 3)); };
    const auto areNear = [&](int red, int green, int blue) {
        return testing::ElementsAre(near(red), near(green), near(blue));
    };
    EXPECT_THAT(convert(PDF_COLOR_SPACE_CAL_RGB, gamma, {0.8, 0.4, 0.2}), areNear(204, 102, 51));
    // Linear values skip the curve, so these are already the light of 204, 102 and 51 in sRGB:
    // ((0.4 + 0.055) / 1.055) ^ 2.4 = 0.1329.
    EXPECT_THAT(convert(PDF_COLOR_SPACE_CAL_RGB, linear, {0.6038, 0.1329, 0.0331}), areNear(204, 102, 51));
    EXPECT_THAT(convert(PDF_COLOR_SPACE_CAL_GRAY, gamma, {0.4}), areNear(102, 102, 102));
    EXPECT_THAT(convert(PDF_COLOR_SPACE_CAL_GRAY, linear, {0.1329}), areNear(102, 102, 102));
}

TEST_F(ColorManagement, KeepsLabColoursWithinTheirRange)
{
    ASSERT_EQ(Init(), 1);
    const float white[] = {0.9642f, 1, 0.8249f}, range[] = {-20, 20, -20, 20};
    // For Lab, the range of a and b is passed where calibrated spaces have their gamma.
    IColorSpace* const lab = Object(pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_LAB, white, nullptr, range, nullptr));
    const auto convert = [&](double a) {
        const double color[] = {50, a, 0};
        return pdfConvColor(color, 3, 0, lab, PDF_COLOR_SPACE_RGB);
    };
    // An a of 80 is cut off at the limit of 20. The second check makes sure that a counts at all
    // within the range.
    EXPECT_EQ(convert(80), convert(20));
    EXPECT_NE(convert(10), convert(20));
}

TEST_F(ColorManagement, ReadsDeviceColoursByTheProfilesOfThePageTheDocumentAndTheHost)
{
    const std::string host = kProfiles + "a98.icc", press = "default_cmyk.icc";
    ASSERT_EQ(Init({.RGBProfileA = host.c_str()}), 1);
    IPDFColorSpace& rgb = Area().Device(ColorModel::RGB);
    ExpectSame(&rgb, TReference("a98.icc"));

    // The press that the document was made for shows on the screen.
    const auto& intent = static_cast<CICCBasedColorSpace&>(Area().Space(CreateICCBased(press))).Stream();
    // With an intent, RGB still starts from the host's profile but is shown as the press would
    // print it. CMYK is read by the press's own profile, although Init named none for it.
    Area().BeginPage(&intent, {});
    ExpectSame(&rgb, TReference("a98.icc", INTENT_RELATIVE_COLORIMETRIC, press));
    ExpectSame(&Area().Device(ColorModel::CMYK), TReference(press, INTENT_RELATIVE_COLORIMETRIC, press));

    // Defaults are indexed by colour model, and just the slot for RGB is filled. It takes
    // precedence over the host's profile, and the null intent ends the proof.
    CPDFColors::TPageDefaults defaults{};
    defaults[static_cast<size_t>(ColorModel::RGB)] = &Area().Space(CreateICCBased("rommrgb.icc"));
    Area().BeginPage(nullptr, defaults);
    ExpectSame(&rgb, TReference("rommrgb.icc"));

    // The next document starts again.
    pdfFreePDF(pdf);
    Create();
    // The reference taken at the start is used again, so device colour spaces must outlive the
    // document. Intent and page defaults are gone by now, but the host's profile stays without a
    // new call of Init.
    ExpectSame(&rgb, TReference("a98.icc"));
}

TEST_F(ColorManagement, KnowsTheInksOfThePress)
{
    const std::string press = kProfiles + "default_cmyk.icc";
    const double tint = 0.4, inks[] = {0, 0.4, 0, 0};
    // The alternate colour is green although the ink is named Magenta, so the result tells which
    // of the two was used. A tint of 0.4 mixes it with white: 255 - 0.4 * 255 = 153, or 0x99, in
    // red and blue.
    IColorSpace* const magenta = Object(pdfCreateSeparationCS(pdf, "Magenta", PDF_COLOR_SPACE_RGB, -1, 0x00FF00));
    const auto convert = [&] { return pdfConvColor(&tint, 1, 0, magenta, PDF_COLOR_SPACE_RGB); };
    EXPECT_EQ(convert(), 0x99FF99u);
    ASSERT_EQ(Init(), 1);
    EXPECT_EQ(convert(), 0x99FF99u);
    ASSERT_EQ(Init({.CMYKProfileA = press.c_str()}), 1);
    // Once there is a CMYK profile, the name Magenta selects that process ink and the alternate no
    // longer counts.
    EXPECT_EQ(convert(), pdfConvColor(inks, 4, 0, &Area().Device(ColorModel::CMYK), PDF_COLOR_SPACE_RGB));
    EXPECT_NE(convert(), 0x99FF99u);
}

TEST_F(ColorManagement, CanLeaveOutAPressWhoseBlackIsFarTooLight)
{
    // 0x8000 of 0xFFFF is about 0.5, so the profile's black still has half the light of its white.
    const cmsUInt16Number washedOut[] = {0x8000, 0xFFFF};
    cmsToneCurve* const curve = cmsBuildTabulatedToneCurve16(nullptr, 2, washedOut);
    const DOCDRV::CLR::CColorProfile profile(
        DOCDRV::CLR::CColorProfile::THandle(cmsCreateGrayProfile(cmsD50_xyY(), curve)));
    cmsFreeToneCurve(curve);
    const DOCDRV::Bytes data = profile.Save();
    const int32_t handle = pdfCreateICCBasedColorSpaceEx(pdf, data.data(), static_cast<uint32_t>(data.size()));
    ASSERT_GE(handle, 0) << testing::PrintToString(errors);
    const auto& press = static_cast<CICCBasedColorSpace&>(Area().Space(handle)).Stream();

    const double black[] = {0, 0, 0};
    for (const int32_t flags : {0, int32_t{PDF_COLOR_NO_PROOF_ON_LIGHT_BLACK}}) {
        // Two pages with the same press must leave one entry, with or without the flag. The log is
        // emptied first, or the second pass would also count the entry of the first.
        pdfClearErrorLog(pdf);
        ASSERT_EQ(Init({}, PDF_COLOR_SPACE_RGB, flags), 1);
        Area().BeginPage(&press, {});
        Area().BeginPage(&press, {});
        EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 1);
        const uint32_t shown = pdfConvColor(black, 3, 0, &Area().Device(ColorModel::RGB), PDF_COLOR_SPACE_RGB);
        // Without the flag, the proof shows black as light as the press has it. With the flag the
        // proof is left out and black is 0.
        EXPECT_EQ(shown == 0, flags != 0) << shown;
    }
}

TEST_F(ColorManagement, IsOffAfterAProfileThatCantBeUsed)
{
    const std::string rgb = kProfiles + "srgb.icc", cmyk = kProfiles + "ps_cmyk.icc", lab = kProfiles + "lab.icc";
    // Leaving out the device profile works for RGB, as in the tests above, but CMYK needs one. A
    // profile of the wrong kind is refused too, such as sRGB for gray.
    const struct {
        TColorProfiles Profiles;
        int32_t Device;
        const char* Message;
    } cases[] = {
        {{.ProofProfileA = "/nowhere"}, 0, "InitColorManagement: Cannot open soft proof profile!"},
        {{.GrayProfileA = rgb.c_str()}, 0, "InitColorManagement: Unsupported ICC input color space!"},
        {{.RGBProfileA = file.Path()}, 0, "InitColorManagement: Cannot open RGB ICC Profile!"},
        {{.CMYKProfileA = ""}, 0, "InitColorManagement: Cannot open CMYK ICC Profile!"},
        {{.DeviceProfileW = u"/nowhere"}, 0, "InitColorManagement: Cannot open Device Profile!"},
        {{.DeviceProfileA = lab.c_str()},
         0,
         "InitColorManagement: The base color space of the device profile must be Gray, RGB, or CMYK!"},
        {{}, PDF_COLOR_SPACE_CMYK, "InitColorManagement: Cannot open Device Profile!"},
        {{}, 5, "InitColorManagement: Enum constant is not defined!"},
    };
    for (const auto& [profiles, device, message] : cases) {
        // Each case starts with colour management on, to show that a failed call turns it off
        // instead of keeping the former state. The device value 5 passes here because a device
        // profile is given; in the last case, without one, it is an error.
        ASSERT_EQ(Init({.DeviceProfileA = cmyk.c_str()}, 5), 1);
        errors.clear();
        EXPECT_EQ(Init(profiles, device), 0) << message;
        EXPECT_EQ(errors, std::vector<std::string>{message});
        EXPECT_FALSE(Area().Context().Management.IsOn());
    }
}
