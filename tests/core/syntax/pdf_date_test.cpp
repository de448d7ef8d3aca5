/*
 * Runs date strings through ParsePDFDate and broken-down times through FormatPDFDate, and checks
 * the two directions apart from each other. The writing test changes the time zone of the process
 * and puts it back.
 */
#include "core/syntax/pdf_date.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace DOCDRV;

TEST(PdfDate, ReadsWhatFilesHold)
{
    // Offsets are in seconds: +05'30' is 5 * 3600 + 30 * 60 = 19800. A date without seconds loses
    // its offset too.
    const struct {
        std::string_view text;
        std::optional<TPDFDate> date;
    } cases[] = {
        {"D:20231231235959+05'30'", TPDFDate{2023, 12, 31, 23, 59, 59, 19800}},
        {"D:20231231235959-08'00'", TPDFDate{2023, 12, 31, 23, 59, 59, -28800}},
        {"D:20231231235959Z00'00'", TPDFDate{2023, 12, 31, 23, 59, 59, 0}},
        {"D:20231231235959", TPDFDate{2023, 12, 31, 23, 59, 59, 0}},
        {"D:202312312359+05'30'", TPDFDate{2023, 12, 31, 23, 59, 0, 0}},
        {"D:20230100000000", TPDFDate{2023, 1, 0, 0, 0, 0, 0}},
        {"D:2023 (corrected)", TPDFDate{2023, 1, 1, 0, 0, 0, 0}},
        {"D:2023123123595", std::nullopt},
        {"2023-12-31 23:59:59", std::nullopt},
        {"D:unknown date 99", std::nullopt},
    };
    for (const auto& c : cases) EXPECT_EQ(ParsePDFDate(c.text), c.date) << c.text;
    EXPECT_EQ(ParsePDFDate(u"D:20231231235959+05'30'"), cases[0].date);
}

TEST(PdfDate, WritesTheClockWithItsOffset)
{
    // The value is copied because setenv may invalidate the pointer that getenv returned.
    const char* const before = std::getenv("TZ");
    const std::string zone = before ? before : "";
    // The rule is spelled out in full, so no zone database is needed: July gets +02'00', January
    // +01'00'.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    EXPECT_EQ(FormatPDFDate(*LocalTimeWithOffset(1'720'000'000)), "D:20240703114640+02'00'");
    EXPECT_EQ(FormatPDFDate(*LocalTimeWithOffset(1'705'000'000)), "D:20240111200640+01'00'");
    EXPECT_EQ(FormatPDFDateTZ(2'210'000'000), "D:20400112175320+01'00'"); // beyond 31 bits
    before ? setenv("TZ", zone.c_str(), 1) : unsetenv("TZ");

    EXPECT_EQ(FormatPDFDate({2023, 1, 2, 3, 4, 5, -12600}), "D:20230102030405-03'30'");
    EXPECT_EQ(FormatPDFDate({2023, 1, 2, 3, 4, 5, 1800}), "D:20230102030405Z");
}
