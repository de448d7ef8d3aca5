/*
 * Writes colour spaces into a document and has other programs read them back: qpdf for the
 * objects, poppler for the look. The fixture starts a page; Paint puts the squares in a row and
 * records, under the same index, the resource name and the RGB value the library itself
 * calculates. Close hands over the collected content and finishes the file, so checks that read it
 * have to come afterwards.
 */
#include "pdf/color/color.h"
#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "tests/document_test.h"
#include "tests/matches.h"

#include <array>
#include <gmock/gmock.h>
#include <string>
#include <vector>

using namespace Corvane;
using DOCDRV::ColorModel;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Written files must show 1 where this has 7.
constexpr float kWhite[] = {0.9505f, 7, 1.089f}; // Y is always 1
constexpr float kD50[] = {0.9642f, 1, 0.8249f};

struct ColorSpaces : DocumentTest {
    ColorSpaces()
    {
        Create();
        // Paint and Close need an open page.
        pdfAppend(pdf);
    }

    IPDFColorSpace& Space(int32_t handle) { return static_cast<CPDFCore&>(*pdf).In<CPDFColors>().Space(handle); }
    TPDFColor Color(int32_t handle, std::vector<float> components)
    {
        TPDFColor color(Space(handle));
        color.SetComponents(components);
        return color;
    }

    // Fills the next square of the page, from the left, with a colour.
    void Paint(const TPDFColor& color)
    {
        // The page must list the colour space among its resources, or a viewer could not resolve
        // the name before cs.
        auto& page = static_cast<CPDFCore&>(*pdf).In<CPDFDrawing>().Object();
        names.push_back(page.Resources.Use(*color.Space()));
        content.Printf("%s cs ", names.back());
        WriteFillColorOp(color, content);
        // Squares are 10 points wide, so the third starts at x = 20. The position comes from the
        // size of painted, which may therefore grow only after this line.
        content.Printf("%u 0 10 10 re f\n", 10 * painted.size());
        painted.push_back(color.ConvertToDevice(ColorModel::RGB));
    }
    // Writes the document into the file, which must be sound.
    void Close()
    {
        pdfSetContent(pdf, content.Data().data(), static_cast<uint32_t>(content.Tell()));
        pdfEndPage(pdf);
        DocumentTest::Close();
    }

    // An object as qpdf reads it, by the key that refers to it in a text.
    std::string Object(const std::string& text, const std::string& key, const std::string& options = {}) const
    {
        // The key is part of a regular expression and must stand directly before the reference. In
        // "/Indexed 5 0 R 1 6 0 R", the key "/Indexed" finds object 5 and " 1" finds object 6.
        const std::string number = FindGroup(text, key + " (\\d+) 0 R");
        // A missing reference gives a text that fails the checks and names the key in their
        // output.
        if (number.empty()) return "no " + key;
        return OutputOf("qpdf " + options + " --show-object=" + number + " " + file.Path());
    }
    std::string Data(const std::string& text, const std::string& key) const
    {
        return Object(text, key, "--filtered-stream-data");
    }
    // The colour space of a square.
    std::string Written(size_t square) const { return Object(file.Bytes(), names[square]); }

    // Compares the squares with what poppler makes of them.
    void ExpectSameColors(int tolerance) const
    {
        // At 72 dpi a pixel is a point. Row 837 from the top has to cross squares that reach from
        // 0 to 10 points above the bottom edge, which holds for pages 838 to 847 points high.
        const std::string picture = OutputOf("pdftoppm -q -r 72 -aaVector no -x 0 -y 837 -H 1 -W " +
                                             std::to_string(10 * painted.size()) + " " + file.Path());
        // The picture's header ends with the highest value, 255, on a line of its own. Then come
        // 10 pixels of 3 bytes for each square, and the size check stops the test before missing
        // bytes are read.
        const size_t pixels = picture.find("\n255\n") + 5;
        ASSERT_EQ(picture.size(), pixels + 30 * painted.size());
        for (size_t i = 0; i < 3 * painted.size(); ++i) {
            // Takes a pixel from the middle of the square. For i = 4, that is square 1, green: 30
            // + 15 + 1 = 46 bytes into the pixels, compared with bits 8 to 15 of painted[1].
            const int channel = static_cast<uint8_t>(picture[pixels + 30 * (i / 3) + 15 + i % 3]);
            EXPECT_NEAR(channel, static_cast<uint8_t>(painted[i / 3] >> 8 * (i % 3)), tolerance)
                << "square " << i / 3 << ", channel " << i % 3;
        }
    }

    DOCDRV::CStream content;
    std::vector<std::string> names; // of the squares' colour spaces
    std::vector<uint32_t> painted;  // what the squares should look like
};

} // namespace

TEST_F(ColorSpaces, AreWrittenAsOtherProgramsReadThem)
{
    const float black[] = {0, 0.1f, 0}, gammas[] = {1, 2, 2.2f}, range[] = {-128, 127, -128, 127};
    const float matrix[] = {0.41f, 0.21f, 0.02f, 0.36f, 0.72f, 0.12f, 0.18f, 0.07f, 0.95f};
    const uint8_t palette[] = {1, 2, 3, 4, 5, 6};
    // 0xE4 is ä in Latin-1. The name in the file has its UTF-8 bytes, C3 A4.
    const char* const inks[] = {"Sp\xE4t", "Cyan"};
    const int32_t gray = pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_CAL_GRAY, kWhite, nullptr, gammas, nullptr);
    const int32_t rgb = pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_CAL_RGB, kWhite, black, gammas, matrix);
    const int32_t lab = pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_LAB, kWhite, nullptr, range, matrix);
    const int32_t indexed = pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_CAL_RGB, rgb, palette, 2);
    // The handle doesn't matter for a device space: 0 belongs to gray here, yet /DeviceCMYK is
    // written.
    const int32_t spot = pdfCreateSeparationCS(pdf, "Spot One", PDF_COLOR_SPACE_CMYK, 0, 0xFF000000);
    const int32_t cyan = pdfCreateSeparationCS(pdf, "Cyan", PDF_COLOR_SPACE_LAB, lab, 0);
    const int32_t deviceN = pdfCreateDeviceNColorSpace(pdf, inks, 2, "{ 0 0 }", PDF_COLOR_SPACE_CMYK, -1);
    EXPECT_EQ(pdfAddDeviceNProcessColorants(pdf, deviceN, inks + 1, 1, PDF_COLOR_SPACE_GRAY, -1), 1);
    EXPECT_EQ(pdfAddDeviceNSeparations(pdf, deviceN, inks + 1, &cyan, 1), 1);
    // One for each of the seven creating calls; process colorants and separations of a DeviceN
    // space add none.
    EXPECT_EQ(pdfGetColorSpaceCount(pdf), 7);
    // This order gives the numbers passed to Written below. The spaces rgb and cyan have no square
    // and are reached through indexed and deviceN.
    for (const int32_t space : {gray, lab, indexed, spot, deviceN}) Paint(TPDFColor(Space(space)));
    Close();

    EXPECT_THAT(Written(0), HasSubstr("/CalGray << /Gamma 1 /WhitePoint [ .9505 1 1.089 ] >>"));
    EXPECT_THAT(Written(1), HasSubstr("/Lab << /Range [ -128 127 -128 127 ] /WhitePoint [ .9505 1 1.089 ] >>"));
    EXPECT_THAT(Object(Written(2), "/Indexed"),
                HasSubstr("/CalRGB << /BlackPoint [ 0 .1 0 ] /Gamma [ 1 2 2.2 ] /Matrix [ .41 .21 .02 .36 .72 .12 .18 "
                          ".07 .95 ] /WhitePoint"));
    EXPECT_EQ(Data(Written(2), " 1"), "\1\2\3\4\5\6");
    EXPECT_THAT(Written(3), HasSubstr("[ /Separation /Spot#20One /DeviceCMYK"));
    EXPECT_THAT(Written(4), HasSubstr("[ /DeviceN [ /Sp#c3#a4t /Cyan ] /DeviceCMYK"));
    // A DeviceN array ends with two references, the tint transform and the attributes. The key "0
    // R" matches the end of the first and so finds the second.
    const std::string attributes = Object(Written(4), "0 R");
    EXPECT_THAT(attributes, HasSubstr("/Process << /ColorSpace /DeviceGray /Components [ /Cyan ] >>"));
    EXPECT_THAT(Object(attributes, "/Cyan"), HasSubstr("[ /Separation /Cyan"));
}

TEST_F(ColorSpaces, LookTheSameInOtherPrograms)
{
    const TColorProfiles builtIn{};
    ASSERT_EQ(pdfInitColorManagement(pdf, &builtIn, PDF_COLOR_SPACE_RGB, 0), 1);
    const uint8_t colors[] = {255, 0, 0, 0, 255, 0, 0, 0, 255};
    const uint8_t labColors[] = {128, 128, 128, 180, 200, 60};
    const char* const inks[] = {"One", "Two"};
    const int32_t lab = pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_LAB, kD50, nullptr, nullptr, nullptr);
    const int32_t indexed = pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_RGB, 0, colors, 3);
    const int32_t labIndexed = pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_LAB, lab, labColors, 2);
    const int32_t spot = pdfCreateSeparationCS(pdf, "Spot One", PDF_COLOR_SPACE_CMYK, 0, 0xFF000000);
    const int32_t labSpot = pdfCreateSeparationCS(pdf, "Spot Two", PDF_COLOR_SPACE_LAB, lab, 0x00C83C46);
    const int32_t deviceN = pdfCreateDeviceNColorSpace(pdf, inks, 2, "{ 0 0 }", PDF_COLOR_SPACE_CMYK, -1);
    const int32_t iccLab = pdfCreateICCBasedColorSpaceA(pdf, "/usr/share/color/icc/ghostscript/lab.icc");
    const int32_t iccSpot = pdfCreateSeparationCS(pdf, "Spot Three", PDF_COLOR_SPACE_ICC_BASED, iccLab, 0x00C83C46);
    // Index 2 is the third colour, blue, which packs to 0xFF0000.
    Paint(Color(indexed, {2}));
    Paint(Color(spot, {0.5f}));
    // The program leaves the tints in place and pushes two zeros, which gives CMYK 0.3, 0.8, 0, 0.
    Paint(Color(deviceN, {0.3f, 0.8f}));
    Paint(Color(lab, {60, 40, -50}));
    Paint(Color(labIndexed, {0}));
    Paint(Color(labIndexed, {1}));
    Paint(Color(labSpot, {1}));
    Paint(Color(labSpot, {0.4f}));
    Paint(Color(iccLab, {60, 40, -50}));
    Paint(Color(iccSpot, {1}));
    Close();
    // Components of an ICCBased space go from 0 to 1 unless /Range says otherwise, so a viewer
    // would cut off Lab values without it.
    EXPECT_THAT(Object(Written(8), "/ICCBased"), HasSubstr("/N 3 /Range [ 0 100 -128 127 -128 127 ]"));
    EXPECT_THAT(painted.front(), 0xFF0000);
    // Both programs calculate and round for themselves, hence the tolerance of 3 in 255.
    ExpectSameColors(3);
}
