/*
 * Checks how Text reads a host's char strings: byte for byte until PDF_GSTATE_UTF8 is set, as
 * UTF-8 from then on.
 */
#include "pdf/interface/arguments.h"

#include <gtest/gtest.h>

using namespace Corvane;
using DOCDRV::CString;

TEST(Arguments, ReadEightBitTextAsTheHostMeansIt)
{
    IPDF* const pdf = pdfNewPDF();
    EXPECT_EQ(Text(pdf, "\xC4"), CString(u"Ä"));
    EXPECT_TRUE(Text(pdf, static_cast<const char*>(nullptr)).IsEmpty());

    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    const CString narrow = Text(pdf, "Ä");
    EXPECT_EQ(narrow, CString(u"Ä"));
    EXPECT_FALSE(narrow.IsUTF16());
    EXPECT_EQ(Text(pdf, "Ж"), CString(u"Ж"));
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 0);
    // The lone byte opens a UTF-8 sequence that nothing completes, so the text ends before it and
    // one message is logged.
    EXPECT_EQ(Text(pdf, "ab\xC4"), CString("ab"));
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 1);
    pdfDeletePDF(pdf);
}
