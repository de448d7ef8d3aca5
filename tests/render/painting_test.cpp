/*
 * Renders small PDF pages written by hand and checks the pictures against MuPDF and Poppler,
 * against colors calculated in advance, or by their amount of ink. A test page has content,
 * resources and a list of objects that are numbered from 5 on, which is why resources refer to 5 0
 * R first. It is rendered at one pixel to the point unless a scale is given, and the log tells
 * whether the renderer complained. Later tests feed it broken or nearly endless content and check
 * what is still painted and what the log says about work left out.
 */
#include "tests/render/test_page.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::HasSubstr;
using TColor = TRendering::TColor;

namespace {

// A circle of radius 40 around (50, 50): four curves whose control points lie 22 from their ends,
// since 40 * .552 = 22. It has no painting operator, so the user adds f, s or W n.
const std::string kCircle = "90 50 m 90 72 72 90 50 90 c 28 90 10 72 10 50 c 10 28 28 10 50 10 c 72 10 90 28 90 50 c ";
const std::string kAll = " 0 0 100 100 re f ";
const std::string kGroup = "/Group<</S/Transparency>>";
const std::string kFont = "/Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>";
// Brings its own color space, so a shading that uses it must not name another. At .25 it gives
// 191, 0, 64.
const std::string kRamp = "/ColorSpace/DeviceRGB/Function<</FunctionType 2/N 1/Domain[0 1]/C0[1 0 0]/C1[0 0 1]>>";
// Zero bits paint: 0F marks the left half of the upper row and F0 the right half of the lower one.
const std::string kStencil = " BI/W 8/H 2/IM true/F/AHx ID 0FF0> EI ";

// Long content uses the budget up sooner, and this takes no time to read.
const std::string kLongAndEmpty = " 0 0 0 0 0 0 cm BI/W 999/H 999/BPC 8/CS/G ID " + std::string(999 * 999, 'x') + " EI";

std::string Cell(const std::string& entries, const std::string& content)
{
    return StreamOf(content, "/PatternType 1/TilingType 1" + entries + "/Resources<<>>");
}

// Makes a graphics state M whose mask group is object 5, so the form that draws the mask has to
// come first in the page's list of objects.
std::string Mask(const std::string& entries)
{
    return "/ExtGState<</M<</SMask<<" + entries + "/G 5 0 R>>>>>>";
}

struct TCase {
    const char* Name;
    TTestPage Page;
};

} // namespace

TEST(Rendering, AgreesWithAnotherProgram)
{
    // H halves the fill opacity. O sets it back to 1 inside a group that is itself shown at half
    // opacity, so that the two don't multiply.
    const std::string states =
        "/ExtGState<</H<</ca .5>>/O<</ca 1>>/X<</BM/Multiply>>/D<</BM/Difference>>/U<</BM/Hue>>>>";
    const std::string forms = "/XObject<</A 5 0 R/B 6 0 R>>";
    const std::string pattern = "/Pattern<</P 5 0 R>>";
    // Object 5 draws a and object 6 draws b. With a font matrix of .1 a width of 10 is one em, so
    // at 30 Tf an a advances by 30 points and a b by 36.
    const std::string bitmapFont =
        "/Font<</T<</Type/Font/Subtype/Type3/FontBBox[0 0 8 8]/FontMatrix[.1 0 0 .1 0 0]/FirstChar 97/LastChar 98"
        "/Widths[10 12]/Encoding<</Differences[97/a/b]>>/CharProcs<</a 5 0 R/b 6 0 R>>>>>>";
    // The space that clips comes after a square, so that there is ink whatever the clip leaves.
    // The paths under changing matrices rely on points being transformed as they are added: 100
    // 100 stays as it is, while 900 900 under the .1 matrix becomes 90 90. Where a path is painted
    // before it clips, W f still fills under the old clip, and the new one holds from the next
    // rectangle on.
    const TCase kCases[] = {
        {"clip after an empty group",
         {kCircle + "W n /A Do" + kAll, forms, {FormObject("/Group<</S/Transparency/I true>>", "")}}},
        {"an arch is no rectangle", {"10 10 m 10 90 90 90 90 10 c h W n" + kAll}},
        {"rules of two clips",
         {kCircle + "30 30 40 40 re W* n 0 0 60 60 re 20 20 70 70 re W n q 0 0 m 1 0 l 0 1 l W n Q" + kAll}},
        {"text as a clip", {kCircle + "W n BT/F 70 Tf 7 Tr -30 Tc 10 25 Td(HOH)Tj ET" + kAll, kFont}},
        {"no text as a clip", {"BT/F 70 Tf 7 Tr()Tj ET" + kAll, kFont}},
        {"a space as a clip", {"0 0 50 50 re f BT/F 70 Tf 7 Tr( )Tj ET" + kAll, kFont}},
        {"text that paints and clips", {"BT/F 70 Tf 4 Tr 5 25 Td(HO)Tj ET 1 0 0 rg 0 0 100 50 re f", kFont}},
        {"spaced text",
         {"BT/F 30 Tf 50 Tz 2 Tc 9 Tw 30 TL 5 70 Td[(H H)-900(I)]TJ 3 Tr(HH)Tj 0 Tr 5 Ts(I)Tj(H)' 1 3(I I)\" ET",
          kFont}},
        {"stroked text", {"3 w 1 0 0 RG BT/F 50 Tf 1 Tr 5 55 Td(H)Tj 2 Tr(O)Tj 0 G 0 -45 Td(HO)Tj ET", kFont}},
        {"huge text", {"BT/F 900 Tf -100 -300 Td(O)Tj ET", kFont}},
        {"Type 3",
         {"1 0 0 rg BT/T 30 Tf 5 10 Td(aba)Tj 0 1 -1 0 60 40 Tm(ab)Tj ET",
          bitmapFont,
          {StreamOf("10 0 0 0 8 8 d1 8 0 0 8 0 0 cm" + kStencil), StreamOf("12 0 d0 0 0 1 rg 0 0 8 5 re f")}}},
        {"dots, turned", {".7 .7 -.7 .7 50 0 cm 6 w 1 J[0 12]3 d 10 10 50 50 re S"}},
        {"dashes, stretched", {"4 0 0 1 0 0 cm 4 w[9 7]0 d 4 10 17 80 re S"}},
        {"paths under the matrix that paints them",
         {"100 100 m 900 100 l q .1 0 0 .1 0 0 cm 900 900 l h 1 0 0 rg f 90 10 m 10 10 l 10 90 l Q"
          " .1 0 0 .1 0 0 cm W n 0 1 0 rg 0 0 1000 1000 re f"}},
        {"a path without a beginning", {"10 10 30 30 re f 90 20 l 90 30 90 80 20 90 c S 50 50 30 30 re f"}},
        {"a path with saved states between its parts",
         {"50 10 m q Q 90 90 l q 2 0 0 2 9 9 cm Q 10 90 l q Q h W q Q n" + kAll}},
        {"painted before it clips",
         {"/Pattern cs/P scn 20 20 60 60 re W f 0 g 0 0 40 40 re f",
          pattern,
          {"<</PatternType 2/Shading<</ShadingType 2/Coords[40 0 60 0]/Background[0 1 0]" + kRamp + ">>>>"}}},
        {"blend modes in nested groups",
         {"1 1 0 rg" + kAll + "/A Do",
          states + forms,
          {FormObject(kGroup, "0 1 1 rg 0 0 50 100 re f /H gs /B Do"),
           FormObject(kGroup, "/D gs 1 0 1 rg 20 20 60 30 re f /U gs 20 60 60 30 re f")}}},
        {"isolated group",
         {"1 1 0 rg" + kAll + "/A Do",
          states + forms,
          {FormObject("/Group<</S/Transparency/I true>>", "/X gs 0 1 1 rg 20 20 60 60 re f")}}},
        {"knockout group",
         {"/A Do",
          states + forms,
          {FormObject("/Group<</S/Transparency/I true/K true>>", "/H gs /B Do 1 0 0 1 30 30 cm 0 0 1 rg /B Do"),
           FormObject(kGroup, "/O gs 5 5 60 60 re f")}}},
        {"fill and stroke in a knockout group",
         {"1 0 0 rg" + kAll + "/A Do",
          states + forms,
          {FormObject("/Group<</S/Transparency/I true/K true>>",
                      "0 0 80 80 re f /H gs 0 0 1 rg 0 1 0 RG 10 w 30 30 40 40 re B")}}},
        {"luminosity mask",
         {"/M gs" + kAll,
          Mask("/S/Luminosity/BC[1 1 1]"),
          {StreamOf("0 1 0 rg 0 0 50 50 re f 1 0 0 rg 50 50 50 50 re f",
                    "/Subtype/Form/BBox[20 20 80 80]/Group<</S/Transparency/CS/DeviceRGB>>")}}},
        {"blend mode in a luminosity mask",
         {"/M gs" + kAll,
          Mask("/S/Luminosity"),
          {FormObject(kGroup + "/Resources<<" + states + ">>", "/X gs .8 g 0 0 60 60 re f")}}},
        {"alpha mask with a group",
         {"/M gs" + kAll,
          Mask("/S/Alpha"),
          {FormObject(kGroup + "/Resources<<" + states + forms + ">>", "/H gs /B Do"),
           FormObject(kGroup, kCircle + "f")}}},
        {"hatch in a round clip",
         {kCircle + "W n /C cs 1 0 0/P scn" + kAll,
          pattern + "/ColorSpace<</C[/Pattern/DeviceRGB]>>",
          {Cell("/PaintType 2/BBox[0 0 10 6]/XStep 12/YStep 9/Matrix[0 1 -1 0 0 0]", "0 0 7 4 re f")}}},
        {"slanted cells in a stroke",
         {"/Pattern CS/P SCN 16 w" + " "s + kCircle + "s",
          pattern,
          {Cell("/PaintType 1/BBox[0 0 10 10]/XStep 10/YStep 10/Matrix[.7 .7 -.7 .7 0 0]",
                "0 .5 0 rg 0 0 10 5 re f")}}},
        {"pattern through a stencil",
         {"1 0 0 rg/Pattern cs/P scn 80 0 0 80 10 10 cm" + kStencil,
          pattern,
          {Cell("/PaintType 1/BBox[0 0 10 10]/XStep 10/YStep 10", "0 0 1 rg 0 0 5 10 re f")}}},
        {"smooth stencil", {"1 0 0 rg 80 0 0 80 10 10 cm BI/W 1/H 1/IM true/I true/F/AHx ID 00> EI"}},
        {"images, turned",
         {"q 0 40 -40 0 45 5 cm/A Do Q q -40 0 0 -40 95 45 cm/A Do Q 20 20 -20 20 50 52 cm"
          " BI/W 2/H 1/BPC 8/CS[/I/RGB 1<FF000000FF00>]/F/AHx ID 0001> EI",
          forms,
          {StreamOf("\1\x50\xA0\xD0",
                    "/Subtype/Image/Width 2/Height 2/BitsPerComponent 8/ColorSpace/DeviceGray/SMask 6 0 R"),
           StreamOf("\x80\xFF\xFF\xFF", "/Subtype/Image/Width 2/Height 2/BitsPerComponent 8/ColorSpace/DeviceGray")}}},
        {"images with masks of their own under a soft mask",
         {"0 0 1 rg" + kAll + "/M gs q 80 0 0 40 10 55 cm/A Do Q 80 0 0 40 10 5 cm/B Do",
          "/XObject<</A 6 0 R/B 8 0 R>>" + Mask("/S/Luminosity"),
          {FormObject(kGroup, "1 g 0 0 50 100 re f"),
           StreamOf("\xFF", "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray/SMask 7 0 R"),
           StreamOf("\x80\xFF", "/Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray"),
           StreamOf("\xFF", "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray/Mask 9 0 R"),
           StreamOf("\x80", "/Subtype/Image/Width 2/Height 1/BitsPerComponent 1/ColorSpace/DeviceGray")}}},
        {"hidden layer",
         {"/OC/L BDC" + kAll + "1 0 0 rg 20 20 60 60 re W n /P BMC EMC" + kAll + "EMC 0 0 50 50 re f",
          "/Properties<</L 5 0 R>>",
          {"<</Type/OCG/Name(L)>>"},
          "/MediaBox[0 0 100 100]",
          "/OCProperties<</OCGs[5 0 R]/D<</OFF[5 0 R]>>>>"}},
    };
    // Takes a copy of the case, because its entries are replaced for each rotation.
    for (auto [name, source] : kCases) {
        for (const char* const angle : {"0", "270"}) {
            source.Entries = "/MediaBox[0 0 100 100]/Rotate "s + angle;
            ImportedPage page(source, 2);
            const TRendering picture = page.Render();
            // Two empty pictures would agree as well, so something has to be painted.
            EXPECT_GT(picture.Ink(), 100) << name;
            EXPECT_LT(picture.Unlike(page.ByMuPDF(), 40), 0.005) << name << " at " << angle;
            EXPECT_EQ(page.Log(), "") << name;
        }
    }
}

// Draws each shading at full and at half opacity. Along the seams of a mesh and in the folds of a
// patch a pixel could be painted twice, which full opacity hides and half opacity shows.
TEST(Rendering, BlendsEveryPixelOfAShadingOnce)
{
    // Coordinates are one byte each and run from 0 to 100, so 0x80 is 50.2; three color components
    // follow them.
    const std::string mesh = "/ColorSpace/DeviceRGB/BitsPerCoordinate 8/BitsPerComponent 8/BitsPerFlag 8/Decode[0 100 "
                             "0 100 0 1 0 1 0 1]/Filter/ASCIIHexDecode";
    // Flag 00 starts a new patch, and the twelve points go round its border. The four corner
    // colors close the hex data with >, so they have to come last.
    const std::string edges = "00 2020 1060 30A0 20E0 60F0 A0D0 E0E0 F0A0 D060 E020 A010 6030",
                      corners = " FF0000 00FF00 0000FF FFFF00>";
    // The function {0} leaves x and y as red and green and adds no blue. In type 4, flag 01 builds
    // on the last edge, so the fourth vertex makes a second triangle.
    const std::string kShadings[] = {
        "<</ShadingType 1/ColorSpace/DeviceRGB/Matrix[40 40 -40 40 50 10]/Function 6 0 R>>",
        "<</ShadingType 2/Coords[30 30 70 60]/Extend[true false]/BBox[10 10 90 90]" + kRamp + ">>",
        "<</ShadingType 3/Coords[50 50 10 55 50 40]/Extend[false true]" + kRamp + ">>",
        "<</ShadingType 3/Coords[10 50 0 60 50 20]/Extend[true true]" + kRamp + ">>",
        StreamOf("00 1010 FF0000 00 F010 00FF00 00 80F0 0000FF 01 F0F0 000000>", "/ShadingType 4" + mesh),
        StreamOf("1010 FF0000 F020 00FF00 20F0 0000FF E0E0 000000>", "/ShadingType 5/VerticesPerRow 2" + mesh),
        StreamOf("00 1010 FF0000 00 F010 FF0000 00 80F0 FF0000>", "/ShadingType 4" + mesh),
        StreamOf(edges + corners, "/ShadingType 6" + mesh),
        StreamOf(edges + " 00FF00 00FF00 00FF00 00FF00>", "/ShadingType 6" + mesh),
        StreamOf("00 10F0 FFF0 FF64 3264 6E49 AA2F E614 6414 6464 1014 105D 10A7" + corners, // lies over itself
                 "/ShadingType 6" + mesh),
        StreamOf(edges + " 6060 60A0 A0A0 A060" + corners, "/ShadingType 7" + mesh),
    };
    for (const std::string& shading : kShadings) {
        TTestPage source{"/S sh",
                         "/Shading<</S 5 0 R>>/ExtGState<</H<</ca .5>>>>",
                         {shading, StreamOf("{0}", "/FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1]")},
                         "/MediaBox[0 0 100 100]/Rotate 270"};
        ImportedPage page(source, 2);
        const TRendering opaque = page.Render();
        EXPECT_LT(opaque.Unlike(page.ByPoppler(), 16), 0.01) << shading;
        source.Content = "/H gs /S sh";
        const TRendering half = Render(source, 2);
        // Half opacity on white gives the mean with 255: a channel of 0 becomes 127. Painted twice
        // it would be about 64, far outside the tolerance of 1. Where the shading doesn't reach,
        // both pictures stay at 255.
        for (size_t i = 0; i < half.Pixels.size(); ++i)
            ASSERT_NEAR(half.Pixels[i], (opaque.Pixels[i] + 255) / 2, 1) << shading;
    }
}

TEST(Rendering, GivesEveryPlaceItsColor)
{
    const std::string pattern = "/Pattern<</P 5 0 R>>", usePattern = "/Pattern cs/P scn" + kAll;
    const std::string shading = "/Shading<</S 5 0 R>>";
    const std::string wideRamp =
        "/Domain[0 100]/Function<</FunctionType 3/Domain[0 100]/Bounds[50]/Encode[0 1 0 1]/Functions"
        "[<</FunctionType 2/N 1/Domain[0 100]/C0[1 0 0]/C1[0 0 1]>><</FunctionType 2/N 1/Domain[0 100]/C0[0 0 1]"
        "/C1[0 1 0]>>]>>";
    std::string triangles = "00 0000 00 00 FF00 FF 00 00FF 00"; // runs from red to blue, beside many tiny ones
    // From 0xFE to 0xFF is 100 / 255 = .39 of a point, so these 300 triangles share one corner
    // pixel. The large one must keep its full range of colors beside them.
    for (int i = 0; i < 300; ++i) triangles += " 00 FEFE 00 00 FEFF 00 00 FFFE 00";
    // The colors hold for the middle of a pixel. In the first case column 12 is x = 12.5, a
    // quarter of the way to the bound at 50, so red is .75 * 255 = 191 and blue 64. In the small
    // circle, column 51 and row 60 lie 10.6 from the center, .424 of the radius, which leaves 147
    // of red. The stripes are 4 points wide in a domain of 1000: 42.5 / 4 is cut to 10, even and
    // black, 46.5 / 4 to 11, odd and white.
    const struct {
        const char* Name;
        TTestPage Page;
        // A place is column and row, counted from the top left. In the case of the blend mode,
        // Difference of (.5, .25, 0) with white gives 127, 191, 255. Bare paper is no backdrop, so
        // there the paint stays 128, 64, 0. Over the half-transparent orange half of the paint is
        // blended, to |1 - .5| and |.5 - .25|, which comes to the same 128, 64, 0.
        std::vector<std::pair<std::array<int32_t, 2>, TColor>> Colors;
    } kCases[] = {
        {"a function with a wide domain",
         {"/S sh", shading, {"<</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 100 0]" + wideRamp + ">>"}},
         {{{12, 50}, {191, 0, 64}}, {{75, 50}, {0, 130, 125}}}},
        {"a large triangle among many",
         {"/S sh",
          shading,
          {StreamOf(triangles + ">", "/ShadingType 4/BitsPerCoordinate 8/BitsPerComponent 8/BitsPerFlag 8/Decode"
                                     "[0 100 0 100 0 1]/Filter/ASCIIHexDecode" +
                                         kRamp)}},
         {{{10, 90}, {228, 0, 27}}, {{30, 70}, {178, 0, 77}}, {{45, 60}, {139, 0, 116}}}},
        {"a small circle of many colors",
         {"/S sh", shading, {"<</ShadingType 3/Coords[50 50 0 50 50 25]" + kRamp + ">>"}},
         {{{51, 60}, {147, 0, 108}}, {{59, 50}, {158, 0, 97}}, {{61, 50}, {138, 0, 117}}}},
        {"stripes of a large domain in a small clip, and a program that can't divide 0 by 0",
         {"40 40 20 20 re W n /S sh",
          shading,
          {"<</ShadingType 1/ColorSpace/DeviceRGB/Domain[0 1000 0 1000]/Function 6 0 R>>",
           StreamOf("{2 copy div pop pop 4 div cvi 2 mod dup dup}",
                    "/FunctionType 4/Domain[0 1000 0 1000]/Range[0 1 0 1 0 1]")}},
         {{{42, 50}, {0, 0, 0}}, {{46, 50}, {255, 255, 255}}, {{50, 50}, {0, 0, 0}}, {{54, 50}, {255, 255, 255}}}},
        {"rings that go on far beyond the page",
         {"/S sh",
          shading,
          {"<</ShadingType 3/ColorSpace/DeviceGray/Coords[50 50 0 60 50 50000]/Function 6 0 R>>",
           StreamOf("{500 mul dup floor sub}", "/FunctionType 4/Domain[0 1]/Range[0 1]")}},
         {{{60, 50}, {28, 28, 28}}, {{50, 75}, {66, 66, 66}}}},
        {"a program that leaves its input below its results",
         {"/S sh",
          shading,
          {"<</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 100 0]/Function 6 0 R>>",
           StreamOf("{dup 0 exch 1 exch}", "/FunctionType 4/Domain[0 1]/Range[0 1 0 1 0 1]")}},
         {{{20, 50}, {0, 255, 52}}, {{80, 50}, {0, 255, 205}}}},
        {"a background that leaves out the spot ink",
         {usePattern,
          pattern,
          {"<</PatternType 2/Shading<</ShadingType 2/Coords[0 0 50 0]/Background[0 0 0 0]/ColorSpace[/DeviceN"
           "[/Cyan/Magenta/Yellow/Black/Spot]/DeviceCMYK 6 0 R]/Function<</FunctionType 2/N 1/Domain[0 1]"
           "/C0[0 0 0 0 1]/C1[0 0 0 0 1]>>>>>>",
           StreamOf("{5 1 roll pop pop pop pop 0 exch 0 0}",
                    "/FunctionType 4/Domain[0 1 0 1 0 1 0 1 0 1]/Range[0 1 0 1 0 1 0 1]")}},
         {{{25, 50}, {236, 0, 140}}, {{75, 50}, {255, 255, 255}}}},
        {"turned cells that overlap by a hair",
         {usePattern,
          pattern,
          {Cell("/PaintType 1/BBox[-20.001 0 20.001 40.002]/XStep 40/YStep 40/Matrix[.6 .8 -.8 .6 50 30]",
                "-10 10 20 20 re f")}},
         {{{34, 58}, {0, 0, 0}}, {{50, 70}, {255, 255, 255}}}},
        {"a cell that fills its own box, but no whole pixels",
         {"/Pattern cs/P scn 20 20.3 50 50 re f",
          pattern,
          {Cell("/PaintType 1/BBox[0 0 50 50]/XStep 50/YStep 50/Matrix[1 0 0 1 20 20.3]",
                "1 0 0 rg 0 20 50 80 re f 0 0 1 rg 0 -50 50 70 re f")}},
         {{{45, 29}, {255, 178, 178}}, {{45, 79}, {76, 76, 255}}}},
        {"a gradient within a glyph",
         {"BT/T 1 Tf 50 0 0 50 0 0 Tm(a)Tj ET",
          "/Font<</T<</Type/Font/Subtype/Type3/FontBBox[0 0 1 1]/FontMatrix[1 0 0 1 0 0]/FirstChar 97/LastChar 97"
          "/Widths[1]/Encoding<</Differences[97/a]>>/CharProcs<</a 5 0 R>>/Resources<</Pattern<</P 6 0 R>>>>>>>>",
          {StreamOf("1 0 d0/Pattern cs/P scn 0 0 1 1 re f"),
           "<</PatternType 2/Shading<</ShadingType 2/Coords[0 0 1 0]" + kRamp + ">>>>"}},
         {{{12, 75}, {191, 0, 64}}, {{37, 75}, {64, 0, 191}}}},
        {"a blend mode on white paint, on bare paper and on half-transparent paint",
         {"1 g 0 0 30 100 re f/H gs 1 .5 0 rg 70 0 30 100 re f/D gs .5 .25 0 rg" + kAll,
          "/ExtGState<</H<</ca .5>>/D<</ca 1/BM/Difference>>>>"},
         {{{15, 50}, {127, 191, 255}}, {{50, 50}, {128, 64, 0}}, {{85, 50}, {128, 64, 0}}}},
        {"a half-transparent stroke in place of the fill",
         {"/H gs 1 0 0 rg 0 0 1 RG 20 w 30 30 40 40 re B", "/ExtGState<</H<</ca .5/CA .5>>>>"},
         {{{25, 50}, {127, 127, 255}}, {{35, 50}, {127, 127, 255}}, {{50, 50}, {255, 127, 127}}}},
        {"a half-transparent stroke in place of the fill, along the edge of a clip",
         {"30.5 0 m 100 0 l 90 50 l 100 100 l 30.5 100 l h W n/H gs 1 G 40 w 30.5 -50 200 200 re B",
          "/ExtGState<</H<</CA .5>>>>"},
         {{{30, 50}, {255, 255, 255}}, {{40, 50}, {255, 255, 255}}, {{70, 50}, {0, 0, 0}}}},
        {"objects that knock each other out",
         {"/A Do",
          "/XObject<</A 5 0 R>>",
          {FormObject("/Group<</S/Transparency/K true>>/Resources<</ExtGState<</H<</ca .5>>>>>>",
                      "/H gs 1 0 0 rg 0 0 60 100 re f 30 0 m 90 0 l 90 90 l 50 100 l 30 90 l W n 0 0 1 rg" + kAll)}},
         {{{15, 50}, {255, 127, 127}}, {{45, 50}, {127, 127, 255}}, {{80, 50}, {127, 127, 255}}}},
        {"colors that no profile manages",
         {"/L cs 50 0 0 sc 0 0 50 100 re f/R cs .5 .2 .1 sc 50 0 50 100 re f",
          "/ColorSpace<</L[/Lab<</WhitePoint[.9642 1 .8249]>>]/R[/CalRGB<</WhitePoint[.9505 1 1.089]"
          "/Matrix[.4124 .2126 .0193 .3576 .7152 .1192 .1805 .0722 .9505]>>]>>"},
         {{{25, 50}, {119, 119, 119}}, {{75, 50}, {188, 124, 89}}}},
    };
    for (const auto& [name, source, colors] : kCases) {
        ImportedPage page(source);
        const TRendering picture = page.Render();
        for (const auto& [place, color] : colors) {
            const TColor shown = picture.At(place[0], place[1]);
            for (size_t i = 0; i < 3; ++i)
                EXPECT_NEAR(shown[i], color[i], 3) << name << " at " << place[0] << ", " << place[1];
        }
        EXPECT_EQ(page.Log(), "") << name;
    }
}

TEST(Rendering, LeavesNoGapsAndLosesNothingThin)
{
    std::string strips, rules;
    for (int i = 0; i < 30; ++i) {
        const std::string image = " cm BI/W 1/H 1/BPC 8/CS/G/F/AHx ID 00> EI Q ";
        // Each strip ends where the next begins, the first at 3.37, inside a pixel row. Smoothed
        // one by one, coverages of .37 and .63 would let .63 * .37 = 23 % of the white through.
        // Thirty strips reach 101.1, past the edge of the page.
        strips += "q 100 0 0 3.37 0 " + std::to_string(i * 3.37) + image;
        // The offsets run from 0 to .7, so a rule .2 high stays within one pixel row: the eighth
        // lies from 21.7 to 21.9. Each is expected to blacken its whole row, hence 30 * 100.
        rules += "q 100 0 0 .2 0 " + std::to_string(i * 3 + i % 8 / 10.0) + image;
    }
    for (const char* const angle : {"0", "90", "180", "270"}) {
        const std::string entries = "/MediaBox[0 0 100 100]/Rotate "s + angle;
        EXPECT_EQ(Render({strips, "", {}, entries}).Ink(), 100 * 100);
        EXPECT_EQ(Render({rules, "", {}, entries}).Ink(), 30 * 100);
        EXPECT_EQ(Render({"/Pattern cs/P scn" + kAll,
                          "/Pattern<</P 5 0 R>>",
                          {Cell("/PaintType 1/BBox[0 0 7.3 6.6]/XStep 7.3/YStep 6.6", kAll)},
                          entries})
                      .Ink(),
                  100 * 100);
    }

    const std::string slant = ".7071 .7071 -.7071 .7071 ";
    for (const char* const content : {"0 0 7.3 6.6 re f", "-5 -5 20 20 re f"}) {
        const std::string cell =
            Cell("/PaintType 1/BBox[0 0 7.3 6.6]/XStep 7.3/YStep 6.6/Matrix[" + slant + "0 0]", content);
        EXPECT_NEAR(Render({"/Pattern cs/P scn" + kAll, "/Pattern<</P 5 0 R>>", {cell}}).Ink(), 100 * 100, 30);
    }
    const std::string largeCell = Cell("/PaintType 1/BBox[0 0 90 80]/XStep 90/YStep 80/Matrix[" + slant + "0 0]", kAll);
    EXPECT_NEAR(Render({"/Pattern cs/P scn" + kAll, "/Pattern<</P 5 0 R>>", {largeCell}}, 2).Ink(), 200 * 200, 30);

    // True in the first fiftieth of each tenth: .301 * 10 has the fraction .01 and is on a line,
    // .305 * 10 has .05 and is not.
    const std::string isOnLine = "10 mul dup floor sub .02 lt ";
    const TRendering grid =
        Render({"/S sh",
                "/Shading<</S<</ShadingType 1/ColorSpace/DeviceGray/Matrix[595 0 0 842 0 0]/Function 5 0 R>>>>",
                {StreamOf("{" + isOnLine + "exch " + isOnLine + "or {0}{1} ifelse}",
                          "/FunctionType 4/Domain[0 1 0 1]/Range[0 1]")},
                "/MediaBox[0 0 595 842]"});
    // Lines in both directions cover .02 + .02 - .0004 = .0396 of the page. They are 1.2 and 1.7
    // pixels wide, so sampling the function more coarsely than that would lose some.
    EXPECT_NEAR(grid.Ink() / (595 * 842), 0.04, 0.005);

    // Exact coverage would be 50 * .2 = 10 pixels of ink. More than 30 demands that the thin image
    // is widened, wherever it falls between the pixels.
    for (const char* const place : {"20 20", "20.3 20", "20.6 20"})
        EXPECT_GT(Render({slant + place + " cm 50 0 0 .2 0 0 cm BI/W 1/H 1/BPC 8/CS/G/F/AHx ID 00> EI"}).Ink(), 30);
}

TEST(Rendering, SmoothsPicturesThatAreEnlargedALittle)
{
    const auto square = [](const std::string& row, const std::string& entries) {
        const std::string size = std::to_string(row.size());
        std::string samples;
        for (size_t y = 0; y < row.size(); ++y) samples += row;
        return StreamOf(samples, "/Subtype/Image/BitsPerComponent 8/ColorSpace/DeviceGray/Width " + size + "/Height " +
                                     size + entries);
    };
    const std::string images = "/XObject<</I 5 0 R>>";
    // The first two are enlarged 1.25 and 1.67 times and have to be smoothed unasked; the third,
    // enlarged 5 times, asks for it with Interpolate.
    for (const auto& [width, entries] : {std::pair(80, ""), {60, ""}, {20, "/Interpolate true"}}) {
        // 240 is a multiple of the three widths, which gives steps of 3, 4 and 12, and the last
        // sample, 240 - step, still fits into a byte.
        const int step = 240 / width;
        std::string ramp;
        for (int x = 0; x < width; ++x) ramp += static_cast<char>(x * step);
        const TRendering page = Render({"100 0 0 100 0 0 cm/I Do", images, {square(ramp, entries)}});
        for (int x = 0; x < 100; ++x) {
            // The middle of sample n lies at (n + .5) * 100 / width and has the value n * step.
            // Solved for the value at x + .5 this is the formula here: 119.7 at x = 50 with a step
            // of 3. Beyond the first and last middles there is no neighbor to blend with, hence
            // the clamp.
            const double even = std::clamp(2.4 * (x + .5) - step / 2.0, 0.0, 240.0 - step);
            ASSERT_NEAR(page.At(x, 50)[0], even, 1) << width << " at " << x;
        }
    }

    // What is clear has no colour.
    const std::string white = square("\0\xFF\xFF\0"s, "/SMask 6 0 R"), mask = square("\0\xFF\xFF\0"s, "");
    // The outer columns are black but fully masked. Mixing colors without weighing them by their
    // opacity would give the enlarged white a dark rim.
    EXPECT_LT(Render({"6 0 0 6 10 10 cm/I Do", images, {white, mask}}).Ink(), .01);
}

TEST(Rendering, KeepsTextAndScansSharpInBlackAndWhite)
{
    const std::string words = "(Hamburg)Tj 0 -11 Td(The quick)Tj 0 -11 Td(brown fox)Tj ET";
    for (const char* const font : {"Helvetica", "Times-Roman"}) {
        for (const double scale : {1.4, 2.8, 4.2}) {
            ImportedPage page(
                {"BT/F 10 Tf 5 80 Td" + words, "/Font<</F<</Type/Font/Subtype/Type1/BaseFont/"s + font + ">>>>"},
                scale);
            // Gray ink is the measure of how heavy the letters should be. At 14 pixels to the em a
            // single pixel more per stem weighs much, so a quarter of deviation is allowed there
            // and a tenth at the larger sizes.
            const double ink = page.Render(PDF_PIXEL_GRAY).Ink();
            EXPECT_NEAR(page.Render(PDF_PIXEL_BILEVEL).Ink() / ink, 1, scale < 2 ? .25 : .1) << font << " " << scale;
        }
    }
    const std::string text = "BT/F 10 Tf 5 80 Td" + words;
    const std::string fonts = "/Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>";
    ImportedPage plain({text, fonts}),
        inGroup({"/A Do",
                 "/XObject<</A 5 0 R>>",
                 {FormObject("/Group<</S/Transparency/I true>>/Resources<<" + fonts + ">>", text)}});
    EXPECT_EQ(inGroup.Render(PDF_PIXEL_BILEVEL), plain.Render(PDF_PIXEL_BILEVEL));

    // Lines of a quarter of a pixel, within one or across two.
    for (const std::string& x : {"10"s, "10.3"s, "10.87"s}) {
        const std::string lines = x + " 10 .25 60 re " + x + " 10 m 50 50 l 50.35 50 l f 10 " + x + " 60 .25 re f";
        ImportedPage page(
            {"BT/T 1 Tf(a)Tj ET",
             "/Font<</T<</Type/Font/Subtype/Type3/FontBBox[0 0 80 80]/FontMatrix[1 0 0 1 0 0]/FirstChar 97"
             "/LastChar 97/Widths[80]/Encoding<</Differences[97/a]>>/CharProcs<</a 5 0 R>>>>>>",
             {StreamOf("80 0 0 0 80 80 d1 " + lines)}});
        // The upright line, the slanted sliver and the level line are expected to be one pixel
        // thick along their 60, 40 and 60 pixels. Their true area is only about 37.
        EXPECT_NEAR(page.Render(PDF_PIXEL_BILEVEL).Ink(), 60 + 40 + 60, 8) << x;
    }

    const std::string stripes = "q 96 0 0 96 1.2 1.7 cm BI/W 64/H 1/BPC 1/CS/G/F/AHx ID CCCCCCCCCCCCCCCC> EI Q";
    for (const std::string& entries : {""s, "/Group<</S/Transparency/I true>>"s}) {
        ImportedPage page({"/A Do", "/XObject<</A 5 0 R>>", {FormObject(entries, stripes)}});
        const TRendering scan = page.Render(PDF_PIXEL_BILEVEL);
        // The image has a single row, so neighboring rows of the picture must be equal; a dither
        // pattern that changes from row to row would break this. Its samples are 96 / 64 = 1.5
        // pixels wide, in pairs of white and black.
        for (int x = 0; x < 100; ++x) EXPECT_EQ(scan.At(x, 20), scan.At(x, 21)) << x;
    }
}

TEST(Rendering, FadesSoftMasksAlikeInGrayAndColor)
{
    const std::string ramp = StreamOf("\0\x40\x80\xC0\xFF"s, "/Subtype/Image/Width 5/Height 1/BitsPerComponent 8"
                                                             "/ColorSpace/DeviceGray");
    const std::string black = StreamOf("\0\0\0\0\0"s, "/Subtype/Image/Width 5/Height 1/BitsPerComponent 8"
                                                      "/ColorSpace/DeviceGray/SMask 6 0 R");
    // A sample becomes 1, 1.6 or 18 pixels wide. The mask averages one half and the opacity halves
    // it again, so at width 90 about 90 * 90 / 4 = 2025 of ink is due in either format.
    for (const int width : {5, 8, 90}) {
        ImportedPage page({"/H gs " + std::to_string(width) + " 0 0 90 5 5 cm/I Do",
                           "/ExtGState<</H<</ca .5>>>>/XObject<</I 5 0 R>>",
                           {black, ramp}});
        EXPECT_NEAR(page.Render(PDF_PIXEL_GRAY).Ink(), page.Render(PDF_PIXEL_RGB).Ink(), 10) << width;
    }
}

TEST(Rendering, TakesTheOpacityOfAJPEG2000ImageWhereItIsAskedTo)
{
    const std::string file = OutputOf("convert -size 4x4 'xc:rgba(100,60,20,0.502)' -depth 8 jp2:-");
    // With 0 or no entry the opacity in the file is ignored. 1 applies it: 100 * .502 + 255 * .498
    // = 177. 2 takes the color as already multiplied, so the white is simply added: 100 + 127 =
    // 227.
    const std::pair<const char*, TColor> kCases[] = {{"", {100, 60, 20}},
                                                     {"/SMaskInData 0", {100, 60, 20}},
                                                     {"/SMaskInData 1", {177, 157, 137}},
                                                     {"/SMaskInData 2", {227, 187, 147}}};
    for (const auto& [entry, color] : kCases) {
        const std::string image =
            StreamOf(file, "/Subtype/Image/Width 4/Height 4/ColorSpace/DeviceRGB/Filter/JPXDecode"s + entry);
        const TColor shown = Render({"100 0 0 100 0 0 cm/I Do", "/XObject<</I 5 0 R>>", {image}}).At(50, 50);
        for (size_t i = 0; i < 3; ++i) EXPECT_NEAR(shown[i], color[i], 1) << entry;
    }
}

TEST(Rendering, PaintsEveryCellOfAPattern)
{
    const std::string slant = "/Matrix[.7071 .7071 -.7071 .7071 0 0]";
    // The share is that of one step, not of the box: a bar of .4 in a step of 5 is .08, and 5 by 5
    // in steps of 10 by 10 is .25, although that box is 200 wide and overlaps its neighbors. With
    // steps of 6, boxes of 9 join into bands 3 high, hence .5. The cell of .4 is smaller than a
    // pixel at each scale, so its share shows as gray.
    const struct {
        std::string Entries, Content;
        double Ink; // of the whole area
    } kCases[] = {
        {"/BBox[0 0 5 5]/XStep 5/YStep 5", "0 0 5 .4 re f", 0.08},
        {"/BBox[0 0 5 5]/XStep 5/YStep 5", "4.6 0 .4 5 re f", 0.08},
        {"/BBox[-100 -50 100 50]/XStep 10/YStep 10", "2 2 5 5 re f", 0.25},
        {"/BBox[0 0 9 9]/XStep 6/YStep 6", "0 0 9 3 re f", 0.5},
        {"/BBox[0 0 .4 .4]/XStep .4/YStep .4", "0 0 .1 .4 re f", 0.25},
        {"/BBox[0 0 1.5 1.5]/XStep 1.5/YStep 1.5" + slant, "0 .75 1.5 .375 re f", 0.25},
        {"/BBox[-20 -20 20 20]/XStep 8/YStep 16" + slant, "0 0 4 8 re f", 0.25},
        {"/BBox[0 0 70 70]/XStep 70/YStep 70" + slant, "0 0 70 35 re f", 0.5},
    };
    for (const auto& [entries, content, ink] : kCases) {
        for (const double scale : {1.0, 4 / 3.0, 25 / 12.0}) {
            const TRendering picture = Render({"/Pattern cs/P scn 0 0 200 200 re f",
                                               "/Pattern<</P 5 0 R>>",
                                               {Cell("/PaintType 1" + entries, content)},
                                               "/MediaBox[0 0 200 200]"},
                                              scale);
            EXPECT_NEAR(picture.Ink() / (picture.Width * picture.Height), ink, 0.1 * ink + 0.01) << entries << scale;
        }
    }
}

TEST(Rendering, PutsEachCellOnThoseBeforeIt)
{
    // Of each cell, the next ones hide all but the red part.
    const std::string cell = "1 0 0 rg 10 0 10 10 re f 0 0 1 rg 0 10 20 10 re f";
    // The cells overlap by half. They have to be painted row by row in the pattern's own space, to
    // the right and then upward; a matrix that turns or mirrors moves these rows on the page but
    // must not change their order.
    for (const char* const matrix : {"1 0 0 1", "8 0 0 8", "-1 0 0 1", "1 0 0 -1", "0 1 -1 0", "0 -1 1 0", "0 2 2 0",
                                     ".2 0 0 .2", ".866 .5 -.5 .866", "7 7 -7 7"}) {
        const TRendering picture =
            Render({"/Pattern cs/P scn" + kAll,
                    "/Pattern<</P 5 0 R>>",
                    {Cell("/PaintType 1/BBox[0 0 20 20]/XStep 10/YStep 10/Matrix["s + matrix + " 0 0]", cell)}});
        double blue = 0;
        // Red has no blue in it, while both the blue paint and bare white have, so the sum catches
        // a wrong order and gaps alike.
        for (int32_t i = 0; i < 100 * 100; ++i) blue += picture.At(i % 100, i / 100)[2] / 255.0;
        EXPECT_LT(blue, 300) << matrix;
    }
}

TEST(Rendering, KeepsTextUnderAHighlightAlikeWithAndWithoutAlpha)
{
    const std::string highlight = "/X gs 1 1 0 rg" + kAll;
    // Black multiplied by yellow stays black, so the letters must survive, both when the yellow is
    // painted directly and when it comes from a group at .9 opacity.
    for (const std::string& above : {highlight, "/H gs /A Do"s}) {
        ImportedPage page({"BT/F 9 Tf 5 50 Td(Small text)Tj ET " + above,
                           kFont + "/ExtGState<</X<</BM/Multiply>>/H<</ca .9>>>>/XObject<</A 5 0 R>>",
                           {FormObject(kGroup, highlight)}});
        EXPECT_EQ(page.Render().Unlike(page.Render(PDF_PIXEL_RGBA), 3), 0);
        EXPECT_NEAR(page.Render().Ink(), page.Render(PDF_PIXEL_RGBA).Ink(), 30);
    }
}

TEST(Rendering, GivesTheOutsideOfASoftMaskItsTransferredBackdrop)
{
    const std::string inverse = "/TR<</FunctionType 2/N 1/Domain[0 1]/C0[1]/C1[0]>>";
    // Lies 500 points to the right, so the whole page is outside the mask's shape.
    const std::string farAway = FormObject(kGroup + "/Matrix[1 0 0 1 500 0]", kAll);
    EXPECT_EQ(Render({"/M gs" + kAll, Mask("/S/Alpha"), {farAway}}).Ink(), 0);
    // Outside, the alpha of the mask is 0, which hides everything; the transfer function turns
    // this 0 into 1, and the page shows in full.
    EXPECT_EQ(Render({"/M gs" + kAll, Mask("/S/Alpha" + inverse), {farAway}}).Ink(), 100 * 100);
}

TEST(Rendering, ShowsTheLayersThatBeginShown)
{
    const std::string layer = "<</Type/OCG/Name(L)>>";
    const TTestPage page{"/OC/A BDC" + kAll + "EMC/OC/B BDC 0 0 20 20 re f EMC",
                         "/Properties<</A 5 0 R/B 6 0 R>>",
                         {layer, layer},
                         "/MediaBox[0 0 100 100]",
                         "/OCProperties<</OCGs[5 0 R 6 0 R]/D<</BaseState/OFF/ON[6 0 R]>>>>"};
    EXPECT_EQ(Render(page).Ink(), 400);
}

TEST(Rendering, GetsOverDamage)
{
    // An empty message means that the log must stay empty. The image of 9 bytes holds "a EI x EI",
    // so its end has to be found by its size and not by the first EI. Of the two Q, one belongs to
    // the q that starts the page and the other has no partner.
    const struct {
        std::string Damage, Message;
    } kCases[] = {
        {"1 2 what", "undefined operators"},
        {"BX what EX", ""},
        {"q 0 0 0 0 re f Q W n", ""},
        {"Q Q", "Invalid RestoreGraphicState()!"},
        {"(a) 0 0 1 0 0 cm 1 2 3 g 0 g", "Number of operants"},
        {"/None Do /None gs /None sh", "Resource object not found!"},
        {"BT/None 9 Tf(a)Tj ET", "Missing font resource!"},
        {"EMC", "EMC operator without"},
        {"BI/W 0 ID abc EI", "invalid inline image"},
        {"q 0 0 0 0 re W n BI/W 9/H 1/BPC 8/CS/G ID a EI x EI EI Q", ""},
        {"/A Do", "Invalid RestoreGraphicState()!"},
    };
    for (const auto& [damage, message] : kCases) {
        // The form has a surplus Q and leaves white paint, a clip of one point, a doubled scale
        // and an open text object behind. None of this may reach the page, or the square would not
        // be black and 20 wide.
        ImportedPage page({"q " + damage + " 10 10 20 20 re f",
                           "/XObject<</A 5 0 R>>",
                           {FormObject("", "Q 1 g 0 0 1 1 re W n q q 2 0 0 2 0 0 cm BT")}});
        EXPECT_EQ(page.Render().Ink(), 400) << damage;
        EXPECT_THAT(page.Log(), HasSubstr(message));
        // HasSubstr accepts any log when the message is empty, so silence needs a check of its
        // own.
        EXPECT_EQ(page.Log().empty(), message.empty()) << damage;
    }
}

TEST(Rendering, FailsWhenTheSourceFileHasChanged)
{
    ImportedPage page({kAll});
    // The temporary stream is closed at the end of the statement, so the extra byte is in the file
    // before rendering starts.
    std::ofstream(page.File.Path(), std::ios::app) << ' ';
    uint8_t pixel = 0;
    IRasterizer* rasterizer = rasCreateRasterizer(page.Pdf, nullptr, &pixel, 1, 1, 1, PDF_PIXEL_GRAY);
    EXPECT_EQ(pdfRenderPage(page.Pdf, page.Page, rasterizer, &page.Params), 0);
    EXPECT_STREQ(pdfGetErrorMessage(page.Pdf), "Error reading file!");
    rasDeleteRasterizer(&rasterizer);
}

TEST(Rendering, RepeatsTheMoreTheLongerThePageIs)
{
    // B paints a square of 9 by 9, which white covers at once. At the very end it comes back,
    // after 2000 times A, and shows whether the renderer got that far.
    std::string content = "/B Do 1 g" + kAll + "0 g ";
    for (int i = 0; i < 2000; ++i) content += "/A Do ";
    const auto render = [&](size_t padding) {
        ImportedPage page({content + std::string(padding, ' ') + "/B Do",
                           "/XObject<</A 5 0 R/B 6 0 R>>",
                           {FormObject("", kLongAndEmpty), FormObject("", "0 0 9 9 re f" + kLongAndEmpty)}});
        // Rendered in a statement of its own: the log has to be read afterwards, and the order in
        // which arguments are evaluated isn't fixed.
        const double ink = page.Render().Ink();
        return std::pair(ink, page.Log());
    };
    // An ink of 0 means that the last B was left out, 81 that it was painted. The same repeats
    // pass once the page is a million bytes longer, as the budget grows with its length.
    EXPECT_THAT(render(0), testing::Pair(0, HasSubstr("some of it was left out")));
    EXPECT_THAT(render(1'000'000), testing::Pair(81, ""));
}

TEST(Rendering, CountsImagesAndShadingsTheFirstTimeToo)
{
    // The box of what they show is the whole page, which counts, and the rest of it is quickly passed over.
    const std::string start = "100 0 0 100 0 0 cm q 0 0 m 1 1 l 1 .99 l h W n";
    // A box of 100 * 100 taken 33,000 times makes 330 million pixels, while the clip, a sliver of
    // half a percent of the page, lets about 50 through.
    std::string shadings;
    for (int i = 0; i < 33'000; ++i) shadings += "/S sh ";
    for (const std::string last : {"/S sh", "BI/W 1/H 1/BPC 8/CS/G/F/AHx ID 00> EI"}) {
        // Q takes the clip off again, so the last item covers the page if it is painted. An ink
        // below 500 means that just the sliver was.
        const auto inkAfter = [&](const std::string& before) {
            ImportedPage page(
                {start + " " + before + "Q " + last, "/Shading<</S<</ShadingType 2/Coords[0 0 1 0]" + kRamp + ">>>>"});
            const double ink = page.Render().Ink();
            EXPECT_EQ(page.Log().empty(), before.empty());
            return ink;
        };
        EXPECT_GT(inkAfter(""), 5000);
        EXPECT_LT(inkAfter(shadings), 500);
    }
}

TEST(Rendering, PaintsThousandsOfSmallShadings)
{
    const std::string kShadings[] = {
        StreamOf("00 0000 00 00 FF00 00 00 00FF FF>",
                 "/ShadingType 4/BitsPerCoordinate 8/BitsPerComponent 8/BitsPerFlag 8/Decode"
                 "[0 5 0 5 0 1]/Filter/ASCIIHexDecode" +
                     kRamp),
        "<</ShadingType 3/Coords[2 2 0 2 2 2]/Extend[true false]" + kRamp + ">>"};
    for (const std::string& shading : kShadings) {
        std::string content;
        // The moves add up: 4000 steps of .1 spread the shadings over 400 points, within the width
        // of 595.
        for (int i = 0; i < 4000; ++i) content += "1 0 0 1 .1 0 cm/S sh ";
        ImportedPage page({content, "/Shading<</S 5 0 R>>", {shading}, "/MediaBox[0 0 595 842]"});
        EXPECT_GT(page.Render().Ink(), 200);
        EXPECT_EQ(page.Log(), "");
    }
}

TEST(Rendering, RepeatsGroupsAndBlendModesThatPaintLittle)
{
    std::string lines = "/M gs .2 w ", boxes;
    for (int i = 0; i < 420; ++i) {
        const std::string y = std::to_string(i);
        lines += "0 " + y + " m 297 " + std::to_string(421 - i) + " l S ";
        boxes += "q 1 0 0 1 0 " + y + " cm /B Do Q ";
    }
    // The forms declare the whole page as their box, 1240 by 1754 pixels at 150 dpi, but paint
    // little of it. Six times 420 groups, each counted with its full box, would come to more than
    // 5 billion pixels.
    const std::string page = "/Subtype/Form/BBox[0 0 595 842]", forms = "/XObject<</A 5 0 R/B 6 0 R>>";
    const std::string states = "/Resources<<" + forms + "/ExtGState<</M<</BM/Multiply>>/H<</ca .5>>>>>>";
    for (const std::string& form : {lines, "/H gs " + boxes}) {
        ImportedPage shown({"/A Do /A Do /A Do 1 0 0 1 297 0 cm /A Do 1 0 0 1 -297 421 cm /A Do 1 0 0 1 297 0 cm /A Do",
                            forms,
                            {StreamOf(form, page + states), StreamOf("0 0 9 1 re f", page + kGroup)},
                            "/MediaBox[0 0 595 842]"},
                           150 / 72.0);
        EXPECT_GT(shown.Render().Ink(), 10'000);
        EXPECT_EQ(shown.Log(), "");
    }
}

TEST(Rendering, EndsOnHostilePages)
{
    const std::string huge = "1" + std::string(30, '0') + ".0 ";
    const std::string usePattern = "/Pattern cs/P scn" + kAll, pattern = "/Pattern<</P 5 0 R>>";
    TTestPage bomb{"/A Do", "/XObject<</A 5 0 R>>"};
    // Each form shows the next one ten times, so the tenth level would be drawn a billion times,
    // with a megabyte of content in each.
    for (int level = 0; level < 10; ++level) {
        bomb.Objects.push_back(FormObject("/Resources<</XObject<</A " + std::to_string(6 + level) + " 0 R>>>>",
                                          "/A Do/A Do/A Do/A Do/A Do/A Do/A Do/A Do/A Do/A Do" + kLongAndEmpty));
    }
    // Steps of .00001 would make ten million columns and as many rows on this page. A dash pattern
    // of .2 along 4,000,000 points means 20 million dots, each as wide as the line is long. The
    // run-length data in the last case stands for 128 bytes, against the 1.6 billion that 40,000
    // by 40,000 samples take. The literals are split after \x81 because the a would be read as
    // another hex digit.
    const TCase kCases[] = {
        {"pattern in itself", {usePattern, pattern, {Cell("/PaintType 1/BBox[0 0 9 9]/XStep 9/YStep 9", usePattern)}}},
        {"mask in itself", {"/M gs" + kAll, Mask("/S/Alpha"), {FormObject(kGroup, "/M gs" + kAll)}}},
        {"tiny steps",
         {usePattern, pattern, {Cell("/PaintType 1/BBox[0 0 90 90]/XStep .00001/YStep .00001", "0 0 1 1 re f")}}},
        {"far away",
         {"q [.2]0 d 0 0 m " + huge + "9 l S Q " + huge + "w 0 0 m " + huge + huge + "l -" + huge + "5 5 5 9 " + huge +
              "c B",
          ""}},
        {"no end of scaling",
         {[&] {
              std::string all;
              // The matrices multiply: in the eleventh round the scale would be 10 to the 330th,
              // beyond the range of a double.
              for (int i = 0; i < 20; ++i)
                  all += huge + "0 0 " + huge + "1 1 cm 0 0 1 1 re B BT/F 9 Tf(a)Tj ET" + kStencil;
              return all;
          }(),
          kFont}},
        {"stretched image",
         {"100 0 0 10000000 0 -500 cm BI/W 1/H 1000/BPC 8/CS/G ID " + std::string(1000, 'a') + " EI"}},
        {"stretched image next to the page",
         {"3276800 100 0 -3276800 0 -14 cm BI/W 500000/H 100/IM true/F/RL ID \x81"
          "a\x80 EI"}},
        {"pattern of a wild matrix",
         {usePattern,
          pattern,
          {Cell("/PaintType 1/BBox[0 0 100 100]/XStep 100/YStep 100/Matrix[.4 0 4294967295 .4 0 0]", kAll)}}},
        {"pattern as thin as long",
         {usePattern, pattern, {Cell("/PaintType 1/BBox[0 0 .0001 1000000000]/XStep 10/YStep 1000000000", kAll)}}},
        {"forms that multiply", bomb},
        {"dashes of a huge pen", {"1 J [0 .2]0 d 4000000 w -2000000 0 m 2000000 0 l S"}},
        {"image without its rows",
         {"100 0 0 100 0 0 cm BI/W 40000/H 40000/BPC 8/CS/G/F/RL ID \x81"
          "a\x80 EI"}},
    };
    for (auto [name, page] : kCases) {
        // Q undoes clip, matrix and color, so the red square tells whether the page goes on as
        // usual after the trouble.
        page.Content = "q " + page.Content + " Q 1 0 0 rg 0 0 9 9 re f";
        // Row 99 is the bottom one, where the square begins in the left corner.
        EXPECT_EQ(Render(page).At(0, 99), (TColor{255, 0, 0})) << name;
    }
}
