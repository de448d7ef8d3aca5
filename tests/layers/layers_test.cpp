/*
 * Tests layers from both sides: documents written through the library are checked by picture and
 * by their objects, and visibility expressions are evaluated directly on objects built in memory.
 * The fixture's DrawSquare puts one square on a layer, so the color found at a place tells whether
 * that layer was shown.
 */
#include "core/objects/unknown_obj.h"
#include "pdf/layers/layers.h"
#include "tests/pages_test.h"
#include "tests/picture.h"

#include <array>

using namespace Corvane;
using namespace DOCDRV;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct Layers : PagesTest {
    void DrawSquare(int32_t layer, uint32_t color, double x)
    {
        EXPECT_EQ(pdfBeginLayer(pdf, layer), 1);
        pdfSetFillColor(pdf, color);
        pdfRectangle(pdf, x, 0, 50, 50, PDF_PAINT_FILL);
        EXPECT_EQ(pdfEndLayer(pdf), 1);
    }
};

} // namespace

TEST_F(Layers, HideWhatIsDrawnOnThoseThatAreOff)
{
    // The two layers differ in the fourth argument: Grid starts off and Map starts on.
    const std::array layers{pdfCreateOCGA(pdf, "Grid", 1, 0, PDF_LAYER_INTENT_VIEW),
                            pdfCreateOCGW(pdf, u"Map", 1, 1, PDF_LAYER_INTENT_VIEW)};
    pdfAppend(pdf);
    DrawSquare(layers[0], 0x0000FF, 0);
    DrawSquare(layers[1], 0xFF0000, 50);
    // Grid is off, so the rule for any layer off shows its square at 100, while the rule for all
    // layers on hides the one at 150.
    DrawSquare(pdfCreateOCMD(pdf, PDF_LAYER_RULE_ANY_OFF, layers.data(), 2), 0x00FF00, 100);
    DrawSquare(pdfCreateOCMD(pdf, PDF_LAYER_RULE_ALL_ON, layers.data(), 2), 0x00FF00, 150);
    // The four squares closed their layers, so there is none left to end, and this call causes the
    // one expected error.
    EXPECT_EQ(pdfEndLayer(pdf), 0);
    pdfBeginLayer(pdf, layers[0]); // ends with its page
    pdfEndPage(pdf);
    pdfEditPage(pdf, 1);
    pdfSetFillColor(pdf, 0);
    // This square would be hidden too if the layer left open on the page were still in force.
    // Black at 225 shows that it ended.
    pdfRectangle(pdf, 200, 0, 50, 50, PDF_PAINT_FILL);
    pdfEndPage(pdf);
    Close();

    const Picture page(file);
    EXPECT_THAT((std::array{page.At(25, 25), page.At(75, 25), page.At(125, 25), page.At(175, 25), page.At(225, 25)}),
                ElementsAre(kWhite, kBlue, kGreen, kWhite, kBlack));
    EXPECT_THAT(errors, ElementsAre("EndLayer: No open layer in memory!"));
    // Optional content came with PDF 1.5, so using layers raises the version of the file.
    EXPECT_THAT(file.Info(), HasSubstr("1.5"));
}

TEST_F(Layers, ThatNothingUsesStayOutOfTheFile)
{
    pdfLockLayer(pdf, pdfCreateOCGA(pdf, "Unused", 0, 0, 0));
    Close();
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("/OC")));
}

TEST_F(Layers, AreDisplayedInTheTreeThatTheHostBuilds)
{
    const int32_t first = pdfCreateOCGA(pdf, "First", 0, 1, 0);
    const int32_t second = pdfCreateOCGA(pdf, "Second", 0, 1, 0);
    ILayerNode* const top = pdfAddLayerToDisplTreeA(pdf, nullptr, first, nullptr);
    // Without a layer and a title this makes a bare list below the first layer. A second such list
    // inside it is refused, but a layer with a title is added and gives the same list back.
    ILayerNode* list = pdfAddLayerToDisplTreeA(pdf, top, -1, nullptr);
    EXPECT_EQ(pdfAddLayerToDisplTreeA(pdf, list, -1, nullptr), nullptr);
    EXPECT_EQ(pdfAddLayerToDisplTreeA(pdf, list, second, "More"), list);
    // The address of the test itself stands for a node that is not in the tree, and it must be
    // refused.
    EXPECT_EQ(pdfAddLayerToDisplTreeA(pdf, reinterpret_cast<ILayerNode*>(this), second, nullptr), nullptr);
    pdfLockLayer(pdf, first);
    pdfLockLayer(pdf, second);
    pdfUnLockLayer(pdf, first);
    Close();

    EXPECT_THAT(file.Object("OCProperties/D/Order"), ContainsRegex(R"(^\[[0-9]+ 0 R\[\(More\)[0-9]+ 0 R\]\])"));
    EXPECT_THAT(file.Object("OCProperties/D/Locked/*"), HasSubstr("Second"));
    EXPECT_THAT(file.Object("OCProperties/D/Locked/*"), Not(HasSubstr("First")));
}

TEST(LayerExpression, IsEvaluatedAtAnyDepthAndEndsWhenItLeadsToItself)
{
    CPDFOCGroup on, off;
    off.IsOn = false;
    // The operator name comes first in the array and its operands follow, which is the form of a
    // /VE entry.
    const auto apply = [](const char* name, auto... operands) { return TKeptArray{{TKeptName{name}, operands...}}; };
    CUnknownObj loop;
    // The expression contains itself twice, so going down without an end to it would never finish.
    // The operand that is off makes the result false in any case.
    loop.Value = apply("/And", &loop, &loop, &off);
    // In the first case /Not turns on into false and off into true, so /Or gives true. In the
    // second the inner /Or has only false operands, which makes /And false. An unknown operator
    // leaves the content visible even though its operand is off.
    const std::pair<TKeptValue, bool> cases[] = {
        {apply("/Or", apply("/Not", &on), apply("/Not", &off)), true},
        {apply("/And", &on, apply("/Or", &off, apply("/Not", &on))), false},
        {apply("/Not", &on), false},
        {apply("/Unknown", &off), true},
        {&loop, false},
    };
    for (const auto& [expression, isVisible] : cases) {
        CPDFOCMD membership;
        membership.SetEntry("/VE", expression);
        EXPECT_EQ(IsVisible(&membership), isVisible);
    }
}
