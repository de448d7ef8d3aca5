#include "tests/reading/reading_test.h"

#include <algorithm>
#include <functional>

using namespace testing;

namespace {

struct ReplaceText : ReadingTest {
    ReplaceText() { pdfAddFontSearchPathA(pdf, "/usr/share/fonts/truetype/dejavu", 0); }

    // Lets the work answer for each text that begins so, on the open page.
    void ForEach(std::u16string_view beginning, const std::function<int32_t()>& work)
    {
        ASSERT_EQ(pdfInitStack(pdf, &record), 1);
        while (pdfGetPageText(pdf, &record)) {
            if (!TextOfRecord().starts_with(beginning)) continue;
            EXPECT_EQ(work(), 1) << PrintToString(errors);
        }
    }
    void Finish()
    {
        EXPECT_EQ(pdfFlushPageContent(pdf, &record), 1) << PrintToString(errors);
        pdfEndPage(pdf);
        Close();
    }

    // Where another program finds these characters, a line for each.
    std::string Places(const std::string& characters) const
    {
        return OutputOf("mutool draw -q -F stext " + std::string(file.Path()) + " 2>/dev/null | grep 'c=\"[" +
                        characters + "]\"' | sed -E 's/.* x=\"([0-9.]+)\" y=\"([0-9.]+)\".*/\\1 \\2/' | " +
                        "xargs -r printf '%.2f %.2f\\n'");
    }
};

TEST_F(ReplaceText, LeavesNoTraceAndMovesNothingElse)
{
    const std::string content = "BT/F 5 Tf 1 Tc 2 Tw 80 Tz 7 TL 5 90 Td(1)Tj[-500(secret)-300( a)200]TJ(2)Tj"
                                "(secret b)'(3)Tj 3 .5(secret c)\"(4 5)Tj"
                                "/Span<</ActualText(secret)/Lang(en)>>BDC(secret)Tj EMC(6)Tj ET/X Do";
    const std::vector<std::function<int32_t()>> ways = {
        [&] { return pdfReplacePageTextA(pdf, "(N x)", &record); },
        [&] { return pdfReplacePageTextA(pdf, nullptr, &record); },
        [&] {
            pdfSetFontA(pdf, "DejaVu Sans", 0, 30, 1, PDF_CP_UNICODE);
            return pdfReplacePageTextExW(pdf, u"\u03B1\u03B2", &record);
        },
    };
    const auto addPage = [&] {
        AddPage(content, "/XObject<</X 5 0 R>>", {FormOf("BT/F 5 Tf 5 20 Td(secret d)Tj(7)Tj ET")});
    };
    addPage();
    Close();
    const std::string others = Places("1-7"), starts = Places("s");
    ASSERT_EQ(std::ranges::count(others, '\n'), 7);

    for (const auto& way : ways) {
        addPage();
        pdfEditPage(pdf, 1);
        ForEach(u"secret", way);
        Finish();
        EXPECT_THAT(ByQpdf(file.Bytes(), "--qdf --preserve-unreferenced"),
                    AllOf(Not(HasSubstr("secret")), HasSubstr("/Lang(en)")));
        EXPECT_EQ(Places("1-7"), others);
        EXPECT_EQ(Places("("), &way == &ways.front() ? starts : "");
    }
    EXPECT_THAT(file.Text("-raw"), HasSubstr("β"));
}

TEST_F(ReplaceText, LeavesNoTraceWhereOthersNameTheContentOrItsProperties)
{
    Import(ThreePages("/StructTreeRoot<</K 10 0 R>>",
                      "/Resources<</Font<</F 9 0 R>>/Properties<</P<</ActualText(secret)/Lang(en)>>>>>>",
                      {"<</S/P/Pg 3 0 R/K<</Type/MCR/MCID 0/Pg 3 0 R/Stm 6 0 R>>>>"}));
    pdfEditPage(pdf, 1);
    const std::string content = "/Span/P BDC BT/F 5 Tf(secret)Tj ET EMC";
    pdfSetContent(pdf, content.data(), static_cast<uint32_t>(content.size()));
    ForEach(u"secret", [&] { return pdfReplacePageTextA(pdf, nullptr, &record); });
    Finish();
    const std::string plain = ByQpdf(file.Bytes(), "--qdf --preserve-unreferenced");
    EXPECT_THAT(plain, AllOf(Not(HasSubstr("secret")), Not(HasSubstr("(one)")), HasSubstr("/Lang (en)")));
}

TEST_F(ReplaceText, TheHostMayDrawBeforeAndAfter)
{
    AddPage("BT/F 9 Tf 9 80 Td(old)Tj ET 9 0 0 9 0 0 cm");
    pdfEditPage(pdf, 1);
    pdfSetFontA(pdf, "Helvetica", 0, 9, 0, PDF_CP_1252);
    ForEach(u"old", [&] { return pdfWriteTextA(pdf, 9, 60, "before") && pdfReplacePageTextExA(pdf, "new", &record); });
    EXPECT_EQ(pdfFlushPageContent(pdf, &record), 1);
    pdfWriteTextA(pdf, 9, 40, "after");
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(Words(), "new before after ");
}

TEST_F(ReplaceText, SubsetsGiveWhatTheyHave)
{
    for (const int32_t codePage : {int32_t{PDF_CP_1252}, int32_t{PDF_CP_UNICODE}}) {
        Create();
        pdfAppend(pdf);
        ASSERT_GE(pdfSetFontA(pdf, "DejaVu Sans", 0, 10, 1, codePage), 0);
        pdfWriteTextW(pdf, 50, 50, u"listen up");
        pdfEndPage(pdf);
        Close();
        Import(file.Bytes());
        pdfCloseImportFile(pdf);
        pdfEditPage(pdf, 1);
        errors.clear();
        ForEach(u"listen", [&] {
            EXPECT_EQ(pdfReplacePageTextA(pdf, "zoo", &record), 0);
            EXPECT_EQ(pdfReplacePageTextExA(pdf, "zoo", &record), 0);
            return pdfReplacePageTextExA(pdf, "silent pet", &record);
        });
        EXPECT_THAT(errors, ElementsAre(HasSubstr(codePage == PDF_CP_1252 ? "3 Glyphs not found" : "Multibyte"),
                                        HasSubstr("No active font")));
        Finish();
        EXPECT_EQ(Words(), "silent pet ");
    }
}

TEST_F(ReplaceText, NothingChangesWithoutAFlushOfTheSameContent)
{
    AddPage("BT/F 9 Tf 9 9 Td(old)Tj ET");
    const auto replace = [&] { return pdfReplacePageTextA(pdf, "new", &record); };
    pdfEditPage(pdf, 1);
    ForEach(u"old", replace);
    EXPECT_EQ(replace(), 0); // behind the last text
    pdfEndPage(pdf);
    pdfEditPage(pdf, 1);
    EXPECT_EQ(pdfFlushPageContent(pdf, &record), 0);

    ForEach(u"old", replace);
    const std::string other = "BT/F 9 Tf 9 9 Td(other)Tj ET";
    pdfSetContent(pdf, other.data(), static_cast<uint32_t>(other.size()));
    EXPECT_EQ(pdfFlushPageContent(pdf, &record), 0);
    EXPECT_THAT(errors, Each(HasSubstr("Stack is not initialized")));
    EXPECT_THAT(Texts(), ElementsAre(u"other"));
}

} // namespace
