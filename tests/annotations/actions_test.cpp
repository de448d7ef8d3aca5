/*
 * Checks how actions are attached to documents, pages and annotations, chained, counted, detached
 * and written. The tests build them through the C interface on the page that the fixture opened,
 * close the document, and compare what mutool or qpdf finds in the file with the expected entries.
 * Return values and the collected errors show which calls are refused.
 */
#include "tests/annotations/annotations_test.h"

using namespace testing;

namespace {

struct Actions : AnnotationsTest {
    int32_t Script(const char* text = "app.beep(0);") { return pdfCreateJSActionA(pdf, text); }
    int32_t Chain(int32_t head, int32_t next) { return pdfAddActionToObj(pdf, PDF_OBJECT_ACTION, 1, head, next); }
};

TEST_F(Actions, OfEachKindAreWrittenWithTheKeysOfTheStandard)
{
    pdfAttachFileExW(pdf, "x", 1, u"日本.txt", nullptr, 0);
    pdfAttachFileExA(pdf, "x", 1, "a", nullptr, 0);
    pdfCreateNamedDestW(pdf, u"top", 1, PDF_DEST_FIT_PAGE, 0, 0, 0, 0);
    const int32_t layer = pdfCreateOCGA(pdf, "Grid", 1, 1, 0);
    // Path is what follows the link's /A, and Value is what mutool shows there. Pages count from 1
    // in the calls and from 0 in the file, so page 3 becomes 2 in /D and page 2 becomes 1 in /P.
    // Bytes beyond ASCII in an address are escaped, while the space and the existing %20 stay. A
    // script of 256 bytes remains a string and has no Length, and one of 257 becomes a stream.
    const struct {
        int32_t Action;
        const char *Path, *Value;
    } cases[] = {
        {pdfCreateGoToActionEx(pdf, 0), "", "<</S/GoTo/D(top)>>"},
        {pdfCreateGoToRActionA(pdf, "b.pdf", 3), "", "<</S/GoToR/D[2/XYZ null null null]/F(b.pdf)/NewWindow true>>"},
        {pdfCreateGoToRActionExW(pdf, "b.pdf", u"end", 0), "", "<</S/GoToR/D(end)/F(b.pdf)/NewWindow false>>"},
        {pdfCreateGoToEActionA(pdf, PDF_TARGET_ATTACHED, nullptr, 0, "dir/x\\a", nullptr, 2, 0), "/T",
         "<</N<FEFF0061>/R/C>>"},
        {pdfCreateGoToEActionA(pdf, PDF_TARGET_IN_ANNOT_OF_FILE, "b.pdf", 2, "n", "end", 0, 0), "/T",
         "<</A(n)/P 1/R/C>>"},
        {pdfCreateLaunchAction(pdf, 1, "b.txt", "dir", nullptr, 0), "/Win", "<</F(b.txt)/D(dir)/O(print)>>"},
        {pdfCreateURIAction(pdf, "http://a/\xE2\x82\xAC %20"), "/URI", "(http://a/%E2%82%AC %20)"},
        {pdfCreateNamedAction(pdf, PDF_NAMED_QUIT), "", "<</S/Named/N/Quit>>"},
        {pdfCreateResetAction(pdf), "", "<</S/ResetForm>>"},
        {pdfCreateSubmitAction(pdf, PDF_SUBMIT_HTML, "http://a/\xC3\xA4"), "/F",
         "<</Type/Filespec/F(http://a/%C3%A4)/FS/URL>>"},
        {pdfCreateImpDataActionA(pdf, "d.fdf"), "/F/F", "(d.fdf)"},
        {pdfCreateSetOCGStateAction(pdf, nullptr, 0, nullptr, 0, &layer, 1, 0), "/State/2/Name", "(Grid)"},
        {Script(std::string(256, ';').c_str()), "/JS/Length", "null"},
        {Script(std::string(257, ';').c_str()), "/JS/Length", "257"},
    };
    for (const auto& entry : cases) {
        // Each action gets a link of its own in the order of the cases, which is how the loop at
        // the end finds it by counting.
        const int32_t link = pdfPageLink(pdf, 0, 0, 9, 9, 1);
        pdfAddActionToObj(pdf, PDF_OBJECT_ANNOT, PDF_EVENT_MOUSE_UP, entry.Action, link);
    }
    pdfEndPage(pdf);
    AddPages(1);
    // From here on the page with the links is the second, hence pages/2 in the paths below.
    pdfMovePage(pdf, 2, 1); // pages of other files stay where they are
    Close();
    EXPECT_THAT(errors, IsEmpty());
    for (int link = 0; const auto& [action, path, value] : cases)
        EXPECT_EQ(Show("pages/2/Annots/" + std::to_string(++link) + "/A" + path), value);
}

TEST_F(Actions, FormLongChainsButNoLoops)
{
    const int32_t first = Script();
    // The first action and the 999 added here make the 1000 that are counted below.
    for (int i = 1; i < 1000; ++i) Chain(first, Script());
    EXPECT_EQ(Chain(first, first), 1);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, first, 0);
    // Both calls are refused, yet only one error is expected from the two. The count afterwards
    // shows that the chain kept its length.
    EXPECT_EQ(Chain(999, first), 0);
    EXPECT_EQ(Chain(first, 500), 0);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Invalid action handle")));
    EXPECT_EQ(pdfGetObjActionCount(pdf, PDF_OBJECT_ACTION, first), 1000);
    Finish();
    // qpdf puts each key on a line of its own, so grep counts the links. The last action has no
    // Next, which leaves 999 for 1000 actions.
    EXPECT_EQ(OutputOf(std::string("qpdf --json ") + file.Path() + " | grep -c /Next"), "999\n");
}

TEST_F(Actions, AreCountedAndDetachedByTheirIndex)
{
    const int32_t named = pdfCreateNamedAction(pdf, PDF_NAMED_PRINT);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_WILL_PRINT, Script("print"), 0);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_WILL_PRINT, Script("second"), 0);
    const int32_t third = Script("third");
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_WILL_PRINT, third, 0);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_DID_SAVE, Script("saved"), 0);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, named, 0);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, Script("open"), 0);
    pdfAddActionToObj(pdf, PDF_OBJECT_PAGE, PDF_EVENT_CLOSE, Script("page"), 1);
    // Three for printing, one for saving and two for opening; the page's own action doesn't count
    // here. Indexes go by event and not by the order of the calls: opening has 0 and 1, printing 2
    // to 4, saving 5.
    EXPECT_EQ(pdfGetObjActionCount(pdf, PDF_OBJECT_DOCUMENT, 0), 6);
    EXPECT_EQ(pdfGetActionTypeEx(pdf, PDF_OBJECT_DOCUMENT, 0, 0), PDF_ACTION_NAMED);
    uint32_t length = 0;
    int32_t isUnicode = 1, event = 0;
    EXPECT_STREQ(
        static_cast<const char*>(pdfGetJavaScriptAction2(pdf, PDF_OBJECT_DOCUMENT, 0, 2, &length, &isUnicode, &event)),
        "print");
    EXPECT_EQ(event, PDF_EVENT_WILL_PRINT);
    EXPECT_EQ(pdfDeleteActionFromObjEx(pdf, PDF_OBJECT_DOCUMENT, 0, 2), 1);
    // Without "print" the later ones have moved down by one, so 4 is now "saved", which had 5
    // before.
    EXPECT_EQ(pdfDeleteActionFromObjEx(pdf, PDF_OBJECT_DOCUMENT, 0, 4), 1);
    for (const int32_t action : {third, named})
        EXPECT_EQ(pdfDeleteActionFromObj(pdf, PDF_OBJECT_DOCUMENT, action, 0), 1);
    // An object type that doesn't exist is answered with 0 but adds no error, as the next line
    // checks.
    EXPECT_EQ(pdfDeleteActionFromObj(pdf, 9, named, 0), 0);
    EXPECT_THAT(errors, IsEmpty());

    // Only "open" and "second" are left, so index 2 is out of range. This call and the three after
    // it bring one error each, matched in this order.
    pdfDeleteActionFromObjEx(pdf, PDF_OBJECT_DOCUMENT, 0, 2);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_CLOSE, named, 0);
    pdfAddActionToObj(pdf, PDF_OBJECT_ANNOT, PDF_EVENT_MOUSE_UP, named, AddSquare());
    pdfChangeJavaScriptActionA(pdf, named, "x");
    EXPECT_THAT(errors, ElementsAre(HasSubstr("action index"), HasSubstr("Event is not"), HasSubstr("object handle"),
                                    HasSubstr("not a JavaScript")));
    Finish();
    // The chains close over what was taken out: "open" has become the head of OpenAction, and
    // "second" stands under WP without a Next.
    EXPECT_EQ(Show("Root/OpenAction/JS"), "(open)");
    EXPECT_EQ(Show("Root/AA/WP"), "<</S/JavaScript/JS(second)>>");
    EXPECT_EQ(Show("Root/AA/DS"), "null");
    EXPECT_EQ(Show("pages/1/AA/C/JS"), "(page)");
}

TEST_F(Actions, NameTheFieldsThatTheyWorkOnAndNeverMore)
{
    const auto addField = [&](const char* name) { return pdfCreateTextField(pdf, name, -1, 0, 0, 50, 50, 99, 20); };
    const int32_t first = addField("a"), second = addField("b"), deleted = addField("c");
    pdfDeleteField(pdf, deleted);
    const int32_t show = pdfCreateHideAction(pdf, first, 0);
    // The first field is in the action already. Adding it again must not list it twice, so T has
    // two entries and T/3 is null.
    for (const int32_t field : {second, first}) pdfAddFieldToHideAction(pdf, show, field);
    const int32_t reset = pdfCreateResetAction(pdf);
    // The 0 exempts the field from the reset, which the file expresses as Flags 1: reset
    // everything except Fields.
    pdfAddFieldToFormAction(pdf, reset, second, 0);
    const int32_t submit = pdfCreateSubmitAction(pdf, 0, "http://a/");
    // A field that is gone must leave an empty Fields behind. Without that entry, a viewer would
    // submit the whole form.
    pdfAddFieldToFormAction(pdf, submit, deleted, 1);
    for (const int32_t action : {show, reset, submit})
        pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, action, 0);
    Finish();
    const std::pair<std::string, const char*> cases[] = {{"H", "false"},      {"T/2/T", "(b)"},
                                                         {"T/3", "null"},     {"Next/Fields/1/T", "(b)"},
                                                         {"Next/Flags", "1"}, {"Next/Next/Fields", "[]"}};
    for (const auto& [path, value] : cases) EXPECT_EQ(Show("Root/OpenAction/" + path), value) << path;
}

TEST_F(Actions, OfAFlushedPageDontKeepFieldsFromGoing)
{
    const int32_t reset = pdfCreateResetAction(pdf);
    pdfAddActionToObj(pdf, PDF_OBJECT_PAGE, PDF_EVENT_OPEN, reset, 1);
    pdfEndPage(pdf);
    // The page goes into the file here, while the action that it refers to can still change.
    pdfFlushPages(pdf, 0);
    pdfAppend(pdf);
    const int32_t field = pdfCreateTextField(pdf, "a", -1, 0, 0, 50, 50, 99, 20);
    pdfAddFieldToFormAction(pdf, reset, field, 1);
    pdfCreateHideAction(pdf, pdfCreateGroupField(pdf, "empty", -1), 1); // the group goes with closing
    // Deleting succeeds although the action names the field, and the action then ends up with an
    // empty list.
    EXPECT_EQ(pdfDeleteField(pdf, field), 1);
    Finish();
    EXPECT_EQ(Show("pages/1/AA/O"), "<</S/ResetForm/Fields[]>>");
}

} // namespace
