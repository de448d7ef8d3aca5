/*
 * Drives extended graphics states and soft masks through the C interface. A test fills the record
 * of the fixture, turns it into a state with pdfCreateExtGState and puts that into force on an
 * open page with pdfSetExtGState. What is drawn afterwards is judged by the pixels that Show
 * returns, or by the bytes of the finished file. Soft masks take one step more: a transparency
 * group is recorded and ended first, and the mask made from it goes into the record.
 */
#include "tests/pages_test.h"
#include "tests/picture.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Transparency : PagesTest {
    // An initialised record has no value set, so a test sets only what it is about; creating a
    // state from an untouched record fails.
    Transparency() { pdfInitExtGState(&record); }

    // Ends the page and shows it as another program does.
    Picture Show()
    {
        EXPECT_EQ(pdfEndPage(pdf), 1);
        Close();
        return Picture(file);
    }

    TExtGStateRecord record{};
};

} // namespace

TEST_F(Transparency, EndsWithTheGraphicsStateThatWasSaved)
{
    record.FillOpacity = 0.5f;
    const int32_t half = pdfCreateExtGState(pdf, &record);
    // An equal record yields the handle that exists already, and one changed value yields another.
    EXPECT_EQ(pdfCreateExtGState(pdf, &record), half);
    record.BlendModeCode = PDF_BLEND_MULTIPLY;
    EXPECT_NE(pdfCreateExtGState(pdf, &record), half);

    pdfAppend(pdf);
    pdfSetFillColor(pdf, 0x0000FF);
    pdfSaveGraphicState(pdf);
    EXPECT_EQ(pdfSetExtGState(pdf, half), 1);
    pdfRectangle(pdf, 0, 0, 50, 50, PDF_PAINT_FILL);
    pdfRestoreGraphicState(pdf);
    pdfRectangle(pdf, 100, 0, 50, 50, PDF_PAINT_FILL);
    const Picture picture = Show();
    // Half of red over white leaves red at 255 and gives (0 + 255) / 2, rounded to 128, for green
    // and blue. The second rectangle comes after the restore and is opaque.
    EXPECT_EQ(picture.At(25, 25), (TPixel{255, 128, 128}));
    EXPECT_EQ(picture.At(125, 25), kRed);
}

TEST_F(Transparency, FollowsTheLightOfASoftMask)
{
    pdfAppend(pdf);
    const int32_t group = pdfBeginTransparencyGroup(pdf, 0, 0, 200, 200, 1, 0, PDF_COLOR_SPACE_GRAY, -1);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_GRAY);
    // The gradient from black to white becomes an opacity from 0 to 1 across the 200 units,
    // because the mask goes by luminosity.
    pdfApplyShading(pdf, pdfCreateAxialShading(pdf, 0, 0, 200, 0, 1, 0, 255, 1, 1));
    pdfEndTemplate(pdf);
    record.SoftMaskObj = pdfCreateSoftMask(pdf, group, PDF_SOFT_MASK_LUMINOSITY, 0);
    EXPECT_EQ(pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &record)), 1);
    pdfSetFillColor(pdf, 0x0000FF);
    pdfRectangle(pdf, 0, 0, 200, 200, PDF_PAINT_FILL);

    const Picture picture = Show();
    EXPECT_EQ(picture.At(0, 100), kWhite);
    // Green falls as the red rectangle covers more of the white page, so each step to the right
    // must be darker in green than the last.
    for (int x = 10; x < 200; x += 10) EXPECT_LT(picture.At(x, 100).Green, picture.At(x - 10, 100).Green);
    EXPECT_EQ(picture.At(199, 100), kRed);
}

TEST_F(Transparency, HidesEverythingBehindAnEmptiedSoftMask)
{
    pdfAppend(pdf);
    const int32_t group = pdfBeginTransparencyGroup(pdf, 0, 0, 200, 200, 1, 0, PDF_COLOR_SPACE_GRAY, -1);
    pdfEndTemplate(pdf);
    record.SoftMaskObj = pdfCreateSoftMask(pdf, group, PDF_SOFT_MASK_LUMINOSITY, 0);
    pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &record));
    // The mask still refers to the group when its template is deleted. Without any light in it the
    // mask lets nothing through, and the page stays white.
    EXPECT_EQ(pdfDeleteTemplate(pdf, group), 1);
    pdfRectangle(pdf, 0, 0, 200, 200, PDF_PAINT_FILL);
    EXPECT_EQ(Show().At(100, 100), kWhite);
}

TEST_F(Transparency, GivesABackdropOnlyToAMaskOfLight)
{
    pdfAppend(pdf);
    const int32_t group = pdfBeginTransparencyGroup(pdf, 0, 0, 200, 200, 1, 0, PDF_COLOR_SPACE_GRAY, -1);
    pdfEndTemplate(pdf);
    // All three masks are given a backdrop of 255, the last with a kind that is neither alpha nor
    // luminosity. The casts give the list a single element type.
    for (const int32_t kind : {int32_t{PDF_SOFT_MASK_ALPHA}, int32_t{PDF_SOFT_MASK_LUMINOSITY}, 2}) {
        record.SoftMaskObj = pdfCreateSoftMask(pdf, group, kind, 255);
        EXPECT_EQ(pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &record)), 1);
    }
    Show();
    const std::string bytes = file.Bytes();
    EXPECT_THAT(bytes, HasSubstr("/BC[1]"));
    // The first and the last occurrence being the same means that only one mask has a backdrop;
    // its 255 is written as 1.
    EXPECT_EQ(bytes.find("/BC["), bytes.rfind("/BC["));
}

TEST_F(Transparency, IsFoundInADocument)
{
    // Normal blending at full opacity is no transparency, although a state exists. A stroke
    // opacity below 1 counts even though no page uses the state.
    record.BlendModeCode = PDF_BLEND_NORMAL;
    record.FillOpacity = 1;
    pdfCreateExtGState(pdf, &record);
    EXPECT_EQ(pdfGetDocUsesTransparency(pdf), 0);
    record.StrokeOpacity = 0.5f;
    pdfCreateExtGState(pdf, &record);
    EXPECT_EQ(pdfGetDocUsesTransparency(pdf), 1);
    pdfFreePDF(pdf);
    EXPECT_EQ(pdfGetDocUsesTransparency(pdf), 0);
    // The document was freed, so a new one is needed; in it a group alone is enough.
    Create();
    pdfBeginTransparencyGroup(pdf, 0, 0, 200, 200, 1, 0, PDF_COLOR_SPACE_GRAY, -1);
    EXPECT_EQ(pdfGetDocUsesTransparency(pdf), 1);
}

TEST_F(Transparency, NeedsSettingsAndAGroup)
{
    EXPECT_LT(pdfCreateExtGState(pdf, &record), 0);
    // A negative opacity counts as not set, whereas 0 is a value, and gives the first handle, 0.
    record.FillOpacity = -0.5f;
    EXPECT_LT(pdfCreateExtGState(pdf, &record), 0);
    record.FillOpacity = 0;
    EXPECT_EQ(pdfCreateExtGState(pdf, &record), 0);
    EXPECT_EQ(pdfSetExtGState(pdf, 0), 0);
    pdfAppend(pdf);
    EXPECT_EQ(pdfSetExtGState(pdf, 1), 0);
    pdfBeginTemplate(pdf, 10, 10);
    // Template 0 is a plain one and no transparency group, so no mask can be made of it. This
    // failure adds no message, and the two refused states above share one.
    EXPECT_EQ(pdfCreateSoftMask(pdf, 0, PDF_SOFT_MASK_ALPHA, 0), nullptr);
    EXPECT_THAT(errors, ElementsAre("CreateExtGState: No graphics state values are set!", "SetExtGState: No open page!",
                                    "SetExtGState: Invalid handle!"));
}

TEST_F(Transparency, WritesEverySettingThatIsMade)
{
    // Zeros test that a value of 0 is told from one that isn't set: the opacity for strokes, the
    // overprint for fills and the knockout all appear in the file. A flatness of 0 leaves no
    // entry.
    record = {.StrokeAdjust = 1,
              .BlendModeCode = PDF_BLEND_SOFT_LIGHT,
              .Flatness = 0,
              .FillOverprint = 0,
              .StrokeOverprint = 1,
              .OverprintMode = 1,
              .Intent = PDF_INTENT_PERCEPTUAL,
              .Smoothness = 0.5f,
              .FillOpacity = 0.25f,
              .StrokeOpacity = 0,
              .AlphaShape = 1,
              .Knockout = 0,
              .NoSoftMask = 1,
              .SoftMaskObj = nullptr,
              .Spare = {}};
    pdfAppend(pdf);
    pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &record));
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(file.Bytes(), HasSubstr("/Type/ExtGState/AIS true/BM/SoftLight/CA 0/ca .25/OPM 1/OP true/op false"
                                        "/RI/Perceptual/SA true/SM .5/SMask/None/TK false>>"));
}
