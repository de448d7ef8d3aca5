/*
 * Holds shadings to two accounts of the same colours: the pixels of a page that was written to a
 * file and drawn from it, and the colours that CheckShading computes for the same points. The
 * fixture keeps one shading; a test fills it in, paints it with Painted, asks Check for the paint
 * and compares both through ExpectNear. Other tests need no picture and look at the colours for
 * several devices, at the message that a damaged shading leaves in a log, and at meshes of random
 * bytes. CheckShading gives null when it fails, so the tests that paint assert its result before
 * they read Colors or Mesh.
 */
#include "pdf/color/color_context.h"
#include "pdf/color/exponential_function.h"
#include "pdf/color/postscript_function.h"
#include "pdf/content/drawing.h"
#include "pdf/paint/shading.h"
#include "pdf/paint/shadings.h"
#include "tests/pages_test.h"
#include "tests/picture.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <random>

using namespace Corvane;
using namespace DOCDRV;
using testing::ElementsAre;

namespace {

// Meshes whose flags, coordinates and components are bytes.
const TMeshFormat kBytes{8, 8, 8, 3, {{0, 255}, {0, 255}, {0, 1}, {0, 1}, {0, 1}}};

struct Shadings : PagesTest {
    Shadings() { shading.ColorSpace = &colors.Device(ColorModel::RGB); }

    // Messages go to the fixture's own log, not to the error log of the document, so those of a
    // check don't mix with those of writing a page.
    const CPDFShading::TPaint* Check(ColorModel target = ColorModel::RGB)
    {
        return shading.CheckShading(log, target, TRenderingIntent::RelativeColorimetric);
    }
    // A page of 256 x 256 units as another program paints it with the shading.
    Picture Painted()
    {
        pdfSetPageWidth(pdf, 256);
        pdfSetPageHeight(pdf, 256);
        EXPECT_EQ(pdfAppend(pdf), 1);
        // Use returns the name under which the page's resources hold the shading, and sh needs
        // that name. The operator fills the whole clipping area, here the page, so what stays
        // white is what the shading itself leaves out.
        SetContent(static_cast<CPDFCore*>(pdf)->In<CPDFDrawing>().Object().Resources.Use(shading) + " sh");
        EXPECT_EQ(pdfEndPage(pdf), 1);
        // The file has to be finished before Picture reads it.
        Close();
        return Picture(file);
    }

    // The order of these members matters: the log refers to the lock, the colours to the log, and
    // the shading points at a colour space in colors and often at redToBlue. Being destroyed in
    // reverse order, nothing outlives what it refers to.
    TLockRecord lock;
    CErrorLog log{lock};
    CColorContext colors{log};
    CExponentialFunction redToBlue{1, 0x0000FF, 0xFF0000, 3};
    CPDFShading shading;
};

// Colours change from pixel to pixel, so they're only about the same.
void ExpectNear(const TPixel& pixel, uint32_t rgb)
{
    // Packed colours have red in the lowest byte: 0x0000FF becomes {255, 0, 0} and 0xFF0000
    // becomes {0, 0, 255}.
    const TPixel expected{static_cast<int>(rgb & 255), static_cast<int>(rgb >> 8 & 255),
                          static_cast<int>(rgb >> 16 & 255)};
    for (const auto component : {&TPixel::Red, &TPixel::Green, &TPixel::Blue})
        EXPECT_NEAR(pixel.*component, expected.*component, 8) << pixel << " " << expected;
}

struct TMesh {
    TShadingType Type;
    size_t Count; // of triangles or patches
    Bytes Data;
};
struct Meshes : Shadings, testing::WithParamInterface<TMesh> {};

} // namespace

TEST_F(Shadings, RunAlongAnAxisAsInOtherPrograms)
{
    shading.Functions = {&redToBlue};
    shading.Type = TShadingType::Axial;
    // The axis runs from x = 28 to x = 228. Only its end is extended, so x = 20 stays white while
    // x = 240 keeps the last colour, blue.
    shading.Coords = {28, 0, 228, 0};
    shading.ExtendsEnd = true;
    const Picture picture = Painted();
    const auto paint = Check();
    ASSERT_TRUE(paint);
    EXPECT_EQ(picture.At(20, 100), kWhite);
    // The parameter is the distance from the start over the length of 200: x = 80 gives 52 / 200 =
    // 0.26, still mostly red.
    for (const int x : {30, 80, 180, 227}) ExpectNear(picture.At(x, 100), paint->Colors.EvalColor1((x - 28) / 200.0f));
    EXPECT_EQ(picture.At(240, 100), kBlue);
}

TEST_F(Shadings, ComputeTheColourOfEachPointAsInOtherPrograms)
{
    // The stack starts as x y. Each is divided by 60000 and the second exch restores the order,
    // which leaves x / 60000 as red, y / 60000 as green and 0 as blue.
    CPostScriptFunction function("{60000 div exch 60000 div exch 0}", 2, 3, false);
    function.Domain = {{0, 60000}, {0, 60000}};
    shading.Functions = {&function};
    shading.Type = TShadingType::Function;
    shading.Domain = function.Domain;
    // One unit of the page is 250 units of the domain, so the domain covers 60000 * 0.004 = 240
    // units and all points below lie inside it. At x = 20 the function gets 5000, a red of about
    // 21 out of 255.
    shading.Matrix = {0.004, 0, 0, 0.004, 0, 0};
    const Picture picture = Painted();
    const auto paint = Check();
    ASSERT_TRUE(paint);
    for (const int x : {20, 200}) {
        for (const int y : {30, 150})
            ExpectNear(picture.At(x, y),
                       paint->Colors.EvalColor2(static_cast<float>(x) * 250, static_cast<float>(y) * 250));
    }
}

TEST_P(Meshes, LookAsInOtherPrograms)
{
    shading.Type = GetParam().Type;
    shading.Stream = CComprStream(GetParam().Data);
    // With eight bits and a range of 0 to 255 a coordinate is the byte itself, so the numbers in
    // the data can be read as places on the page. The components are scaled to 0 to 1, and a
    // lattice has three vertices in a row.
    shading.MeshFormat = kBytes;
    const Picture picture = Painted();
    const auto paint = Check();
    ASSERT_TRUE(paint);
    // Cutting off the fraction picks the pixel that contains the point.
    const auto expectAt = [&](TMeshPoint point, const TMeshColor& color) {
        ExpectNear(picture.At(static_cast<int>(point.X), static_cast<int>(point.Y)),
                   paint->Colors.EvalVertexColor(color));
    };

    // What lies in the middle of each part.
    const auto& [vertices, triangles, patches] = paint->Mesh;
    EXPECT_EQ(triangles.size() + patches.size(), GetParam().Count);
    for (const auto [first, second, third] : triangles) {
        const TMeshVertex corners[] = {vertices[first], vertices[second], vertices[third]};
        TMeshColor color{};
        // Each corner is divided before it is added, so three full components give 3 * 21845 =
        // 65535 and still fit into 16 bits. Rounding down loses at most 2 of these steps, far less
        // than ExpectNear allows.
        for (size_t i = 0; i < color.size(); ++i) {
            for (const auto& corner : corners) color[i] = static_cast<uint16_t>(color[i] + corner.Color[i] / 3);
        }
        // At the centroid the three corners weigh the same, so the plain average is the
        // interpolated colour.
        expectAt(1 / 3.0f * (corners[0].Point + corners[1].Point + corners[2].Point), color);
    }
    for (const TShadingPatch& patch : patches) {
        // The first corner of this quarter is the middle of the whole patch, where its position
        // and colour are known without drawing the patch.
        const TShadingPatch quarter = SplitPatch(patch)[3];
        expectAt(quarter.Rows[0][0], quarter.Colors[0]);
    }
}
// In the free-form mesh flag 0 starts a triangle of three vertices, while 1 and 2 add one vertex
// to an edge of the last triangle: 1 + 1 + 1 + 1 triangles. The lattice has two rows of three
// vertices, so two cells of two triangles. A Coons patch with flag 0 has 12 points and 4 colours;
// flags 1 to 3 take over an edge with its two colours and bring 8 points and 2 colours. The tensor
// patch adds four inner points after the 12 of its outline.
INSTANTIATE_TEST_SUITE_P(
    All, Meshes,
    testing::Values(
        TMesh{TShadingType::FreeFormTriangles, 4, {0, 10,  10,  255, 0,   0,   //
                                                   0, 200, 10,  0,   255, 0,   //
                                                   0, 10,  200, 0,   0,   255, //
                                                   1, 200, 200, 255, 255, 0,   //
                                                   2, 250, 100, 0,   255, 255, //
                                                   0, 210, 210, 90,  0,   0,   //
                                                   0, 250, 210, 0,   90,  0,   //
                                                   0, 230, 250, 0,   0,   90}},
        TMesh{TShadingType::LatticeTriangles, 4, {10,  10,  255, 0,   0,   //
                                                  120, 10,  0,   255, 0,   //
                                                  240, 30,  0,   0,   255, //
                                                  10,  200, 255, 255, 0,   //
                                                  130, 240, 0,   255, 255, //
                                                  240, 200, 255, 0,   255}},
        // Each patch begins with another edge of the one before.
        TMesh{TShadingType::CoonsPatches, 4, {0,   60,  60,  50,  80,  70,  100, 60,  120, 80,  130, 100, 110,
                                              120, 120, 130, 100, 110, 80,  120, 60,  100, 50,  80,  70,       //
                                              255, 0,   0,   0,   255, 0,   0,   0,   255, 255, 255, 0,        //
                                              1,   125, 140, 115, 160, 120, 180, 100, 190, 80,  170, 60,  180, //
                                              50,  160, 70,  140, 0,   255, 255, 255, 0,   255,                //
                                              2,   50,  200, 70,  220, 60,  240, 80,  250, 100, 230, 120, 240, //
                                              110, 220, 130, 200, 90,  0,   0,   0,   90,  0,                  //
                                              3,   140, 170, 160, 190, 180, 180, 190, 200, 170, 220, 180, 240, //
                                              160, 230, 140, 250, 0,   0,   90,  255, 255, 255}},
        TMesh{TShadingType::TensorPatches, 1, {0,   40,  40,  40,  100, 40,  160, 40,  220, 100, 220, 160, 220,
                                               220, 220, 220, 160, 220, 100, 220, 40,  160, 40,  100, 40, //
                                               150, 100, 150, 180, 200, 180, 200, 100,                    //
                                               255, 0,   0,   0,   255, 0,   0,   0,   255, 255, 255, 0}}),
    [](const auto& test) { return "Type" + std::to_string(static_cast<int>(test.param.Type)); });

TEST_F(Shadings, HaveTheColoursOfEachDevice)
{
    shading.Functions = {&redToBlue};
    shading.Coords = {0, 0, 100, 0};
    EXPECT_EQ(Check(ColorModel::RGB)->Colors.EvalColor1(0), 0x0000FF);
    EXPECT_EQ(Check(ColorModel::Gray)->Colors.EvalColor1(0),
              ConvertPackedColor(ColorModel::RGB, ColorModel::Gray, 0x0000FF));
    // Asking for RGB again after gray shows that a check answers for the device it is given, not
    // for the one before.
    EXPECT_EQ(Check(ColorModel::RGB)->Colors.EvalColor1(0), 0x0000FF);
}

TEST_F(Shadings, TakeParametersOfAnyRangeFromAMesh)
{
    CExponentialFunction function(1, 64, 128, 1); // -1 gives 0 and 3 gives 256
    function.Domain = {{-1, 3}};
    shading.ColorSpace = &colors.Device(ColorModel::Gray);
    shading.Functions = {&function};
    shading.Type = TShadingType::LatticeTriangles;
    // With a function each vertex carries one parameter in place of its colour components, hence a
    // single range after those of the coordinates.
    shading.MeshFormat = {8, 8, 8, 3, {{0, 255}, {0, 255}, {-1, 3}}};
    // One row of three vertices makes no triangle, but the vertices are still there to be read.
    // Byte 64 becomes 64 / 255 * 4 - 1, about 0.004, and so gray 64; byte 255 becomes 3, whose 256
    // is limited to 255.
    shading.Stream = CComprStream({0, 0, 0, 1, 0, 64, 2, 0, 255});
    const auto paint = Check(ColorModel::Gray);
    ASSERT_TRUE(paint);
    std::vector<uint32_t> grays;
    for (const auto& vertex : paint->Mesh.Vertices) grays.push_back(paint->Colors.EvalVertexColor(vertex.Color));
    EXPECT_THAT(grays, ElementsAre(0, 64, 255));
}

TEST_F(Shadings, TellOnceWhyTheyCannotBePainted)
{
    // Static, because the functions in the table are lambdas turned into plain function pointers:
    // they can't capture a local variable, but may name a static one.
    static CExponentialFunction gray(1, 0, 255, 1);
    const struct {
        TShadingType Type;
        void (*Damage)(CPDFShading& shading);
        const char* Text;
    } cases[] = {
        {TShadingType::Axial, [](auto& s) { s.ColorSpace = nullptr; }, "Missing shading color space!"},
        {TShadingType::Axial, [](auto& s) { s.Functions = {}; }, "Invalid shading function!"},
        {TShadingType::Axial,
         [](auto& s) {
             // Two functions are neither one for all components nor one for each of the three. The
             // single gray function in the next case has the right count but only one output.
             s.Functions = {&gray, &gray};
         },
         "Invalid shading function!"},
        {TShadingType::Axial, [](auto& s) { s.Functions = {&gray}; }, "Error reading PDF function!"},
        {TShadingType::Radial, [](auto& s) { s.Coords.pop_back(); }, "Missing shading coords!"},
        {TShadingType(8), [](auto&) {}, "Skipped unknown shading type!"},
        {TShadingType::FreeFormTriangles, [](auto& s) { s.MeshFormat.BitsPerCoordinate = 33; },
         "Gouraud Shading contains invalid parameters!"},
        {TShadingType::LatticeTriangles, [](auto& s) { s.MeshFormat.VerticesPerRow = -5; },
         "Gouraud Shading contains invalid parameters!"},
        {TShadingType::LatticeTriangles, [](auto& s) { s.MeshFormat.VerticesPerRow = 1'000'000; },
         "Gouraud Shading contains invalid parameters!"},
        {TShadingType::CoonsPatches, [](auto& s) { s.MeshFormat.BitsPerComponent = 0; },
         "Coons Patch Shading contains invalid parameters!"},
        {TShadingType::TensorPatches, [](auto& s) { s.MeshFormat.BitsPerFlag = -1; },
         "Tensor Product Shading contains invalid paramters!"},
        {TShadingType::TensorPatches, [](auto& s) { s.MeshFormat.Decode.resize(2); },
         "Shading contains an invalid decode array!"},
        {TShadingType::CoonsPatches, [](auto&) {}, "Shading contains invalid patch data!"},
    };
    for (const auto& [type, damage, text] : cases) {
        CPDFShading damaged;
        damaged.Type = type;
        damaged.ColorSpace = &colors.Device(ColorModel::RGB);
        damaged.Functions = {&redToBlue};
        // Six numbers are what a radial shading needs, so taking one away is enough to damage it.
        damaged.Coords = {0, 0, 0, 1, 1, 1};
        damaged.MeshFormat = kBytes;
        damaged.Stream = CComprStream(Bytes(100, 1)); // the flag of a patch that goes on from another one
        damage(damaged);
        // Three failed checks, one of them for another device, must leave a single message.
        for (const auto model : {ColorModel::RGB, ColorModel::RGB, ColorModel::Gray})
            EXPECT_FALSE(damaged.CheckShading(log, model, TRenderingIntent::Perceptual)) << text;
        ASSERT_EQ(log.Count(), 1) << text;
        EXPECT_EQ(log.Find(0)->Text, text);
        // The count for the next case starts from zero again.
        log.Clear();
    }
}

TEST_F(Shadings, AreWrittenWithoutTheirFunction)
{
    auto& core = static_cast<CPDFCore&>(*pdf);
    auto damaged = std::make_unique<CPDFShading>();
    damaged->ColorSpace = shading.ColorSpace;
    damaged->SetUsed();
    // The list takes over the shading, which has a colour space but no function. The error is
    // expected from Close, which writes the document.
    core.In<CPDFShadings>().Add(std::move(damaged));
    Close();
    ASSERT_EQ(core.ErrorLog.Count(), 1);
    EXPECT_EQ(core.ErrorLog.Find(0)->Text, "Missing PDF function in shading object!");
}

TEST_F(Shadings, SurviveAnyMesh)
{
    // The fixed seed gives the same 5000 meshes in each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto upTo = [&](uint32_t most) { return static_cast<int32_t>(random() % (most + 1)); };
    const CShadingColors paint({}, 1, shading.ColorSpace->Converter(ColorModel::RGB, TRenderingIntent::Perceptual));
    for (int i = 0; i < 5000; ++i) {
        // The ranges are chosen to be awkward: the first is wider than a float can express, since
        // 3e38 - -3e38 overflows, the second is empty and the fourth runs backwards. Bit counts
        // may be 0 or odd sizes.
        const TMeshFormat format{
            upTo(32), upTo(16), upTo(32), upTo(10), {{-3e38f, 3e38f}, {5, 5}, {0, 1}, {1, 0}, {-9, 9}}};
        Bytes data(static_cast<size_t>(upTo(200)));
        for (uint8_t& byte : data) byte = static_cast<uint8_t>(upTo(255));
        try {
            // Types 4 to 7 are the four kinds of mesh. A TShadingFault is as good an answer as a
            // mesh; what is returned must have indices within its vertices and, despite the huge
            // range, finite x coordinates.
            const auto mesh = DecodeMesh(static_cast<TShadingType>(4 + upTo(3)), format, data, paint);
            for (const auto& triangle : mesh.Triangles) EXPECT_LT(std::ranges::max(triangle), mesh.Vertices.size());
            for (const auto& vertex : mesh.Vertices) EXPECT_TRUE(std::isfinite(vertex.Point.X));
        } catch (const TShadingFault&) {
        }
    }
}
