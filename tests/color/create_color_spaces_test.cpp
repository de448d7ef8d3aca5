/*
 * Creates colour spaces through the public calls and reads them back with pdfGetColorSpaceObj.
 * Handles count up in the order of creation, which several tests use to prove that a failed call
 * left nothing behind or that an existing space was found again. The fixture begins with a gray
 * and a cyan space, so these take the first two handles. Later tests rename and recolour inks,
 * even after their page is written, and the last one converts a colour through a palette and a
 * tint program.
 */
#include "core/bytes/read_file.h"
#include "pdf/color/colors.h"
#include "tests/document_test.h"

#include <cstdint>
#include <functional>
#include <gmock/gmock.h>
#include <string>
#include <vector>

using testing::ElementsAre;

namespace {

using TInts = std::vector<int32_t>;

constexpr float kWhite[] = {0.9505f, 1, 1.089f};
// Holds 256 CMYK colours of four bytes, one colour fewer than the count refused below. The same
// zeros serve as a damaged profile.
constexpr uint8_t kPalette[1024] = {};

const std::string kProfiles = "/usr/share/color/icc/ghostscript/";

struct CreateColorSpaces : DocumentTest {
    CreateColorSpaces() { Create(); }

    TColorSpaceRecord Describe(int32_t handle)
    {
        // A bad handle is reported with its number but doesn't end the test.
        TColorSpaceRecord record;
        EXPECT_EQ(pdfGetColorSpaceObj(pdf, handle, &record), 1) << handle;
        return record;
    }

    // Member initialisers run before the constructor's body, so both spaces are made before Create
    // is called. They still count afterwards, with handles 0 and 1.
    const int32_t gray = pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_CAL_GRAY, kWhite, nullptr, nullptr, nullptr);
    const int32_t cyan = pdfCreateSeparationCS(pdf, "Cyan", PDF_COLOR_SPACE_CMYK, -1, 0xFF000000);
};

} // namespace

TEST_F(CreateColorSpaces, FailsWithoutATrace)
{
    // Just two of the 33 names are set. The count of 33 is refused before the null names matter,
    // as the expected message shows.
    const char* const inks[33] = {"Cyan", "Gold"};
    const char* const cyanInk = inks[0];
    const char* const goldInk = inks[1];
    const char* const silverInk = "Silver";
    // In each array the last number alone is wrong: a white point can't have a Z of 0, nor a black
    // point a negative value.
    const float badWhite[] = {0.9505f, 1, 0}, badBlack[] = {0, 0, -0.1f};
    const char program[] = "{ 0 0 }";
    // This third space gets handle 2. Several of the failing calls try to change it.
    const int32_t deviceN = pdfCreateDeviceNColorSpace(pdf, inks, 2, program, PDF_COLOR_SPACE_CMYK, -1);
    constexpr int32_t kCMYK = PDF_COLOR_SPACE_CMYK, kLab = PDF_COLOR_SPACE_LAB, kCalGray = PDF_COLOR_SPACE_CAL_GRAY;
    // The same error twice in a row would be reported once.
    const struct {
        const char* Message;
        // Calls that create a space return a negative number on failure, but those that change one
        // return 0. The latter have 1 subtracted, so failure becomes -1 and success 0, and one
        // check for less than zero fits them all.
        std::function<int32_t()> Call;
    } cases[] = {
        {"CreateCIEColorSpace: The parameter WhitePoint contains invalid values!",
         [&] { return pdfCreateCIEColorSpace(pdf, kLab, badWhite, nullptr, nullptr, nullptr); }},
        {"CreateIndexedColorSpace: Invalid value!",
         [&] { return pdfCreateIndexedColorSpace(pdf, kCMYK, -1, kPalette, 257); }},
        {"CreateCIEColorSpace: The parameter BlackPoint contains invalid values!",
         [&] { return pdfCreateCIEColorSpace(pdf, kLab, kWhite, badBlack, nullptr, nullptr); }},
        {"CreateIndexedColorSpace: Enum constant is not defined!",
         [&] { return pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_INDEXED, 0, kPalette, 1); }},
        {"CreateIndexedColorSpace: Invalid base or alternate color space!",
         [&] { return pdfCreateIndexedColorSpace(pdf, kLab, gray, kPalette, 1); }},
        {"CreateICCBasedColorSpace: Cannot open file!", [&] { return pdfCreateICCBasedColorSpaceW(pdf, u"/nothing"); }},
        {"CreateICCBasedColorSpace: Error reading file!", [&] { return pdfCreateICCBasedColorSpaceA(pdf, "/"); }},
        {"CreateICCBasedColorSpaceEx: Invalid or damaged ICC profile!",
         [&] { return pdfCreateICCBasedColorSpaceEx(pdf, kPalette, sizeof kPalette); }},
        {"CreateSeparationCS: String value cannot be NULL!",
         [&] { return pdfCreateSeparationCS(pdf, "", kCMYK, -1, 0); }},
        {"CreateSeparationCS: Invalid base or alternate color space!",
         [&] { return pdfCreateSeparationCS(pdf, "Gold", PDF_COLOR_SPACE_SEPARATION, cyan, 0); }},
        {"CreateSeparationCS: Invalid handle!", [&] { return pdfCreateSeparationCS(pdf, "Gold", kLab, gray, 0); }},
        {"CreateDeviceNColorSpace: A DeviceN color space cannot contain more than 32 colorants!",
         [&] { return pdfCreateDeviceNColorSpace(pdf, inks, 33, program, kCMYK, -1); }},
        {"ChangeSeparationColor: Invalid handle!",
         [&] { return pdfChangeSeparationColor(pdf, deviceN, 0, kCMYK, -1) - 1; }},
        {"CreateDeviceNColorSpace: Error reading postscript calculator function!",
         [&] { return pdfCreateDeviceNColorSpace(pdf, inks, 2, "{ nonsense }", kCMYK, -1); }},
        {"CreateDeviceNColorSpace: String value cannot be NULL!",
         [&] { return pdfCreateDeviceNColorSpace(pdf, inks, 2, nullptr, kCMYK, -1); }},
        {"AddDeviceNProcessColorants: Number of components does not match the number of components of the color space!",
         [&] { return pdfAddDeviceNProcessColorants(pdf, deviceN, inks, 2, kCMYK, -1) - 1; }},
        {"AddDeviceNProcessColorants: Invalid base or alternate color space!",
         [&] { return pdfAddDeviceNProcessColorants(pdf, deviceN, inks, 1, kCalGray, gray) - 1; }},
        {"AddDeviceNSeparations: The colorant Silver is not defined in the color space!",
         [&] { return pdfAddDeviceNSeparations(pdf, deviceN, &silverInk, &cyan, 1) - 1; }},
        {"AddDeviceNSeparations: Colorant missmatch: \"Gold\" refers to \"Cyan\" in the Separation color space!",
         [&] { return pdfAddDeviceNSeparations(pdf, deviceN, &goldInk, &cyan, 1) - 1; }},
        {"AddDeviceNSeparations: Invalid handle!",
         [&] { return pdfAddDeviceNSeparations(pdf, deviceN, &cyanInk, &gray, 1) - 1; }},
    };
    for (const auto& [message, call] : cases) {
        errors.clear();
        EXPECT_LT(call(), 0) << message;
        EXPECT_THAT(errors, ElementsAre(message));
    }
    // Gray, cyan and deviceN are still the only spaces, and the next one takes handle 3, so the
    // failures left neither objects nor gaps.
    EXPECT_EQ(pdfGetColorSpaceCount(pdf), 3);
    EXPECT_EQ(pdfCreateSeparationCS(pdf, "Gold", kCMYK, -1, 0), 3);
}

TEST_F(CreateColorSpaces, TellsWhatTheyConsistOf)
{
    const float gamma[] = {1, 2, 3}, matrix[] = {1, 2, 3, 4, 5, 6, 7, 8, 9}, range[] = {-50, 50, -60, 60};
    const int32_t rgb = pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_CAL_RGB, kWhite, kWhite, gamma, matrix);
    TColorSpaceRecord record = Describe(rgb);
    EXPECT_EQ(record.Gamma[2], 3);
    EXPECT_EQ(record.Matrix[8], 9);
    EXPECT_EQ(record.BlackPoint[2], kWhite[2]);
    // A calibrated space has no base: BaseType repeats its own type and BaseSpace is null.
    EXPECT_EQ(record.BaseType, PDF_COLOR_SPACE_CAL_RGB);
    EXPECT_EQ(record.BaseSpace, nullptr);
    // Lab takes its range in the place of the gamma. The fourth number is the upper limit of b.
    record = Describe(pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_LAB, kWhite, nullptr, range, nullptr));
    EXPECT_EQ(record.Range[3], 60);
    EXPECT_EQ(record.BlackPoint, nullptr);

    const uint8_t colors[] = {1, 2, 3, 4, 5, 6};
    record = Describe(pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_CAL_RGB, rgb, colors, 2));
    EXPECT_EQ(record.Type, PDF_COLOR_SPACE_INDEXED);
    // The base is the very object behind the handle rgb, not a copy of it.
    EXPECT_EQ(record.BaseSpace, Describe(rgb).Object);
    EXPECT_EQ(std::vector(record.Buffer, record.Buffer + record.BufSize), std::vector<uint8_t>({1, 2, 3, 4, 5, 6}));
    // A colour is one index, each entry has three components in the base space, and six bytes make
    // two entries.
    EXPECT_THAT((TInts{record.NumComponents, record.NumBaseComponents, record.NumColors}), ElementsAre(1, 3, 2));

    const DOCDRV::Bytes file = DOCDRV::ReadFile(kProfiles + "default_cmyk.icc");
    record = Describe(pdfCreateICCBasedColorSpaceEx(pdf, file.data(), static_cast<uint32_t>(file.size())));
    // The profile is kept byte for byte. BaseType comes from the profile, since the call names no
    // colour space.
    EXPECT_EQ(std::vector(record.Buffer, record.Buffer + record.BufSize), file);
    EXPECT_THAT((TInts{record.BaseType, record.NumComponents}), ElementsAre(PDF_COLOR_SPACE_CMYK, 4));

    const char* const inks[] = {"Cyan", "Gold"};
    const int32_t deviceN = pdfCreateDeviceNColorSpace(pdf, inks, 2, "{ 0 0 }", PDF_COLOR_SPACE_CMYK, -1);
    // There are no attributes until process colorants or separations are added.
    EXPECT_EQ(Describe(deviceN).Attributes, nullptr);
    EXPECT_EQ(pdfAddDeviceNProcessColorants(pdf, deviceN, inks, 1, PDF_COLOR_SPACE_GRAY, -1), 1);
    EXPECT_EQ(pdfAddDeviceNSeparations(pdf, deviceN, inks, &cyan, 1), 1);
    record = Describe(deviceN);
    EXPECT_STREQ(record.Colorants[1], "Gold");
    EXPECT_EQ(record.ColorantCount, 2);
    EXPECT_NE(record.TintTransform, nullptr);
    TDeviceNAttributes attributes;
    ASSERT_EQ(pdfGetDeviceNAttributes(record.Attributes, &attributes), 1);
    EXPECT_STREQ(attributes.ProcessColorants[0], "Cyan");
    EXPECT_EQ(attributes.Colorants[0], Describe(cyan).Object);
    EXPECT_THAT((TInts{attributes.ProcessColorantCount, attributes.ColorantCount}), ElementsAre(1, 1));
    // Null with a count of 0 removes the entries again. The record isn't fetched anew, so the
    // attributes have to stay at their address while both counts drop to 0.
    EXPECT_EQ(pdfAddDeviceNProcessColorants(pdf, deviceN, nullptr, 0, 0, 0), 1);
    EXPECT_EQ(pdfAddDeviceNSeparations(pdf, deviceN, nullptr, nullptr, 0), 1);
    ASSERT_EQ(pdfGetDeviceNAttributes(record.Attributes, &attributes), 1);
    EXPECT_THAT((TInts{attributes.ProcessColorantCount, attributes.ColorantCount}), ElementsAre(0, 0));
}

TEST_F(CreateColorSpaces, TellsWhetherTwoAreEqual)
{
    auto& colors = static_cast<Corvane::CPDFCore&>(*pdf).In<Corvane::CPDFColors>();
    const float white[] = {0.9f, 1, 0.8f}, gamma[] = {2, 2, 2};
    const uint8_t palette[] = {1, 2, 3, 4, 5, 6};
    // The numbers are the gamma of a calibrated space but the range of a Lab space.
    const auto calibrated = [&](int32_t type, const float* numbers) {
        return pdfCreateCIEColorSpace(pdf, type, white, nullptr, numbers, nullptr);
    };
    const auto indexed = [&](int32_t count) {
        return pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_RGB, -1, palette, count);
    };
    const auto spot = [&](const char* name, uint32_t color) {
        return pdfCreateSeparationCS(pdf, name, PDF_COLOR_SPACE_RGB, -1, color);
    };
    // Gold with colour 1 equals Gold with colour 2, so the name decides for separations and the
    // colour doesn't count. Palettes made from the same bytes differ as soon as their numbers of
    // colours do.
    const std::tuple<int32_t, int32_t, bool> cases[] = {
        {calibrated(PDF_COLOR_SPACE_CAL_RGB, gamma), calibrated(PDF_COLOR_SPACE_CAL_RGB, gamma), true},
        {calibrated(PDF_COLOR_SPACE_CAL_RGB, gamma), calibrated(PDF_COLOR_SPACE_CAL_RGB, nullptr), false},
        {calibrated(PDF_COLOR_SPACE_CAL_GRAY, gamma), calibrated(PDF_COLOR_SPACE_LAB, nullptr), false},
        {indexed(2), indexed(2), true},
        {indexed(2), indexed(1), false},
        {spot("Gold", 1), spot("Gold", 2), true},
        {spot("Gold", 1), spot("Silver", 1), false},
    };
    for (const auto& [a, b, areEqual] : cases) EXPECT_EQ(colors.Space(a).IsEqual(colors.Space(b)), areEqual) << a;
}

TEST_F(CreateColorSpaces, FindsAProfileAgainByItsDescription)
{
    const auto create = [&](const char* name) { return pdfCreateICCBasedColorSpaceA(pdf, (kProfiles + name).c_str()); };
    const int32_t lab = create("lab.icc"); // comes with a Lab colour space as its alternate
    // The alternate took lab + 1, so the next profile gets lab + 2. Asking for the same profile
    // again returns its first handle and uses up no new one.
    EXPECT_EQ(create("a98.icc"), lab + 2);
    EXPECT_EQ(create("ps_rgb.icc"), lab + 3);
    EXPECT_EQ(create("a98.icc"), lab + 2);
    EXPECT_EQ(create("lab.icc"), lab);
    EXPECT_EQ(Describe(lab).BaseSpace, Describe(lab + 1).Object);

    // PDF/A-1 and PDF/X-3 know no profiles of version 4. The document stays.
    for (const int32_t version : {PDF_VERSION_A1A, PDF_VERSION_A1B, PDF_VERSION_X3_2003}) {
        // The version isn't set back, so the last profile below is also created under PDF/X-3 and
        // has to be acceptable there.
        pdfSetPDFVersion(pdf, version);
        EXPECT_LT(create("ps_cmyk.icc"), 0) << version;
    }
    // All three refusals carry the same message, and a message repeated directly is logged once.
    EXPECT_THAT(errors, ElementsAre("CreateICCBasedColorSpace: Unsupported ICC Profile version!"));
    // The handle follows directly on lab + 3, so the refused profile never took one.
    EXPECT_EQ(create("default_cmyk.icc"), lab + 4);
}

TEST_F(CreateColorSpaces, RenamesAnInkWhereverItIsUsed)
{
    const char* const inks[] = {"Gold", "Cyan"};
    const int32_t deviceN = pdfCreateDeviceNColorSpace(pdf, inks, 2, "{ 0 0 }", PDF_COLOR_SPACE_CMYK, -1);
    // The result is the number of colour spaces changed, here the separation and the DeviceN
    // space. Neither the slash before the old name nor the UTF-8 byte order mark before the new
    // one is part of a name.
    EXPECT_EQ(pdfRenameSpotColor(pdf, "/Cyan", "\xEF\xBB\xBFSky Blue"), 2);
    EXPECT_STREQ(Describe(deviceN).Colorants[1], "Sky Blue");
    // All is a valid name for a Separation but not within DeviceN. Just cyan is renamed, and the
    // DeviceN space keeps Sky Blue.
    EXPECT_EQ(pdfRenameSpotColor(pdf, "Sky Blue", "All"), 1);
    EXPECT_STREQ(Describe(cyan).Colorants[0], "All");
    // An empty name turns the ink into None. The separation is called All by now, so the DeviceN
    // space is the one match left.
    EXPECT_EQ(pdfRenameSpotColor(pdf, "Sky Blue", ""), 1);
    EXPECT_STREQ(Describe(deviceN).Colorants[1], "None");
}

TEST_F(CreateColorSpaces, ChangesAnInkOfPagesThatAreWritten)
{
    pdfAppend(pdf);
    pdfSetExtFillColorSpace(pdf, cyan);
    pdfRectangle(pdf, 0, 0, 9, 9, PDF_PAINT_FILL);
    pdfEndPage(pdf);
    // The page is written before its ink changes. Its content refers to the colour space by a
    // resource name, so both changes can still reach the file as long as the definition itself is
    // written later.
    EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
    EXPECT_EQ(pdfRenameSpotColor(pdf, "Cyan", "Rose"), 1);
    EXPECT_EQ(pdfChangeSeparationColor(pdf, cyan, 0x0000FF, PDF_COLOR_SPACE_RGB, -1), 1);
    Close();
    EXPECT_THAT(file.Bytes(), testing::HasSubstr("/Separation/Rose/DeviceRGB"));
}

TEST_F(CreateColorSpaces, GivesViewersAWholeProgramAndPalettesItsColours)
{
    const char* inks[] = {"A", "B"};
    // The program has no braces and ends in a comment. A viewer needs the braces, and a closing
    // one added on the same line would be swallowed by the comment.
    const int32_t duotone = pdfCreateDeviceNColorSpace(pdf, inks, 2, "add 0 0 0 % cyan", PDF_COLOR_SPACE_CMYK, -1);
    // One palette entry of two bytes, one for each ink. The program adds the tints, 128/255 +
    // 127/255 = 1, and pushes three zeros, so index 0 is full cyan, 0xFF000000.
    const uint8_t colors[] = {128, 127};
    const int32_t palette = pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_DEVICE_N, duotone, colors, 1);
    const double index = 0;
    EXPECT_EQ(pdfConvColor(&index, 1, 0, Describe(palette).Object, PDF_COLOR_SPACE_CMYK), 0xFF000000);
}
