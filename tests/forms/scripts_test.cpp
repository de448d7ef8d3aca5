/*
 * Exercises adding, renaming, replacing, finding and deleting JavaScript through the pdf handle of
 * the fixture. Return values show what the library accepted, and the written file shows what
 * really reached the output, so the document is finished or closed before its bytes are searched.
 */
#include "tests/form_test.h"

using testing::HasSubstr;
using testing::Not;

using Scripts = FormTest;

TEST_F(Scripts, AreFoundByViewersUnderTheirNames)
{
    EXPECT_EQ(pdfAddJavaScriptA(pdf, "init", "var a = 1;"), 0);
    // A name that is taken gives a negative result and uses up no index, so the next script gets
    // 1.
    EXPECT_LT(pdfAddJavaScriptA(pdf, "init", "twice"), 0);
    EXPECT_EQ(pdfAddJavaScriptW(pdf, "old", u"old"), 1);
    pdfChangeJavaScriptNameA(pdf, 1, "more");
    pdfChangeJavaScriptA(pdf, 1, "var b;");
    uint32_t length = 1;
    int32_t isUnicode = 1;
    EXPECT_STREQ(static_cast<const char*>(pdfGetJavaScriptEx(pdf, "more", &length, &isUnicode)), "var b;");
    // The old name is gone after the renaming, and a failed lookup also resets the length left by
    // the successful one.
    EXPECT_EQ(pdfGetJavaScriptEx(pdf, "old", &length, &isUnicode), nullptr);
    EXPECT_EQ(length, 0u);
    Finish();
    EXPECT_THAT(file.Info("-js"), AllOf(HasSubstr("var a = 1;"), HasSubstr("var b;")));
}

TEST_F(Scripts, MayHaveNamesOfAnyLetters)
{
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    EXPECT_EQ(pdfAddJavaScriptA(pdf, "старт", "a"), 0);
    EXPECT_EQ(pdfAddJavaScriptA(pdf, "конец", "b"), 1);
}

TEST_F(Scripts, AreDeletedWhereverTheyRun)
{
    pdfAddJavaScriptA(pdf, "init", "run()");
    const auto attach = [&](int32_t type, int32_t event, int32_t object) {
        EXPECT_EQ(pdfAddActionToObj(pdf, type, event, pdfCreateJSActionA(pdf, "run()"), object), 1);
    };
    const int32_t field = AddText("field", nullptr);
    // The reset action shares the mouse-up event with a script, so deletion has to take one action
    // out of the chain and keep the other.
    pdfAddActionToObj(pdf, PDF_OBJECT_FIELD, PDF_EVENT_MOUSE_UP, pdfCreateResetAction(pdf), field);
    attach(PDF_OBJECT_FIELD, PDF_EVENT_MOUSE_UP, field);
    attach(PDF_OBJECT_FIELD, PDF_EVENT_CALCULATE, field);
    attach(PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, 0);
    attach(PDF_OBJECT_DOCUMENT, PDF_EVENT_WILL_PRINT, 0);
    attach(PDF_OBJECT_PAGE, PDF_EVENT_OPEN, 1);
    attach(PDF_OBJECT_BOOKMARK, PDF_EVENT_MOUSE_UP, pdfAddBookmarkA(pdf, "Title", -1, 1, 0));
    pdfDeleteJavaScripts(pdf, 1);
    Finish();
    // /CO is the calculation order of the form, which has no entry left once the only calculate
    // script is gone.
    EXPECT_THAT(file.Bytes(), AllOf(HasSubstr("/ResetForm"), Not(HasSubstr("/JavaScript")), Not(HasSubstr("/CO["))));
}

TEST_F(Scripts, OfFlushedPagesAreDeletedToo)
{
    pdfAddActionToObj(pdf, PDF_OBJECT_PAGE, PDF_EVENT_OPEN, pdfCreateJSActionA(pdf, "run()"), 1);
    const int32_t link = pdfPageLink(pdf, 0, 0, 9, 9, 1);
    pdfAddActionToObj(pdf, PDF_OBJECT_ANNOT, PDF_EVENT_MOUSE_UP, pdfCreateJSActionA(pdf, "run()"), link);
    pdfEndPage(pdf);
    // The page and its link leave the open state here, before the scripts are deleted, so deletion
    // must also reach objects already flushed.
    pdfFlushPages(pdf, 0);
    EXPECT_EQ(pdfDeleteJavaScripts(pdf, 1), 1);
    Close();
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("run()")));
}
