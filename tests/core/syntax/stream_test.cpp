/*
 * Pins the forms in which Format writes numbers and names, checks the encoding tables against each
 * other and follows CStream from memory into files. What a stream held before MoveToFile has to
 * arrive in the file, and errors have to show at Close at the latest. Temporary files carry the
 * process ID in their names, so that parallel runs don't meet.
 */
#include "core/errors/error.h"
#include "core/syntax/stream.h"
#include "core/text/encodings.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <limits>
#include <string>
#include <unistd.h>

using namespace DOCDRV;

TEST(Format, WritesNumbersAsPdfLikesThem)
{
    // Five decimals are kept, with no zero before the point: 0.000005 rounds up to .00001,
    // 0.000004 down to 0. A result of zero has no sign, and values beyond 64 bits end at the
    // largest integer.
    const struct {
        double value;
        const char* text;
    } cases[] = {
        {0.5, ".5"},
        {-0.25, "-.25"},
        {12.0, "12"},
        {3.14159265, "3.14159"},
        {1.999999, "2"},
        {0.000004, "0"},
        {0.000005, ".00001"},
        {-0.000001, "0"},
        {-0.0, "0"},
        {std::nan(""), "0"},
        {-1.0000049, "-1"},
        {2147483648.5, "2147483648.5"},
        {1e300, "9223372036854775807"},
    };
    for (const auto& c : cases) EXPECT_EQ(Format("%f", c.value), c.text) << c.value;
    EXPECT_EQ(Format("%.2f %f", 1.23456, 1.23456), "1.23 1.23456");
    // Halves round away from zero, also where binary can't hold the number exactly. For 2.5 the
    // usual printf would give 2.
    EXPECT_EQ(Format("%.2f %.2f", 0.285, -0.145), ".29 -.15");
    EXPECT_EQ(Format("%.0f", 2.5), "3");
    EXPECT_EQ(FormatReal(-0.25), "-0.25");
    // The precision is a fixed number of digits and higher ones are cut: 0x1234 leaves 34, and
    // 0x12345 leaves 2345.
    EXPECT_EQ(Format("%x %.4X %.8x %l", 0x1234u, 0x12345u, 255u, 5), "34 2345 000000ff 00000005");
}

TEST(Format, EscapesNamesAndKeepsTheirBytes)
{
    EXPECT_EQ(Format("%n%n", "/A B", std::string("/a#b")), "/A#20B/a#23b");
    EXPECT_EQ(Format("%n", "/\xC3\x84"), "/#C3#84");
    EXPECT_EQ(Format("/%N %S", u"Cyan 1", u"\u20AC\u4E00"), "/Cyan#201 \x80?");
    // A name that fits WinAnsi is written in its single bytes; otherwise it goes out as escaped
    // UTF-8.
    EXPECT_EQ(Format("/%N/%N", u"M\u00FCnchen", u"\u5B8B"), "/M\xFCnchen/#E5#AE#8B");
    EXPECT_EQ(Format("%R%%%s", TObjectRef{12, 0}, std::string(5000, 'x')), "12 0 R%" + std::string(5000, 'x'));
}

TEST(Encodings, AgreeWithEachOther)
{
    for (int code = 0x20; code < 256; ++code) {
        const auto byte = static_cast<uint8_t>(code);
        const char16_t character = kWinAnsiToUnicode[byte];
        if (character == 0x2022 || byte == 0xA0 || byte == 0xAD) continue; // these don't come back as they are
        EXPECT_EQ(UnicodeToWinAnsi(character), byte);
        // The way through PDFDoc has to reach the same character as the direct table.
        EXPECT_EQ(kPDFDocToUnicode[kWinAnsiToPDFDoc[byte]], character) << code;
    }
    EXPECT_EQ(UnicodeToWinAnsi(0xA0), '?');
    EXPECT_EQ(UnicodeToWinAnsi(0xAD), '-');
}

TEST(Stream, ContinuesInAFileWithWhatItHeld)
{
    const auto path = std::filesystem::path(testing::TempDir()) / ("corvane_stream_" + std::to_string(getpid()));
    const auto firstPath = path.string() + "_1";
    CStream out;
    out.Printf("%d 0 obj\r", 1);
    out.MoveToFile(firstPath);
    for (int i = 0; i < 100'000; ++i) {
        out.Printf("%d ", i);
        // The stream changes files in the middle of its output, so what the first file holds has
        // to come along. The next call names the file already in use and must not empty it.
        if (i == 80'000) out.MoveToFile(path);
        if (i == 90'000) out.MoveToFile(path); // is there already
    }
    // Tell counts from the beginning across both moves, so it has to equal the size of the last
    // file.
    const uint64_t length = out.Tell();
    out.Close();

    std::ifstream file(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    EXPECT_EQ(text.size(), length);
    EXPECT_TRUE(text.starts_with("1 0 obj\r0 1 2 "));
    EXPECT_TRUE(text.ends_with("99998 99999 "));
    std::filesystem::remove(path);
    std::filesystem::remove(firstPath);
}

TEST(Stream, LeavesAnOldFileAloneUntilTheNewOneIsComplete)
{
    const auto directory = std::filesystem::path(testing::TempDir()) / ("corvane_replaced_" + std::to_string(getpid()));
    const auto path = directory / "file";
    const auto link = directory / "link";
    const auto content = [&] {
        std::ifstream file(path, std::ios::binary);
        return std::string{std::istreambuf_iterator<char>(file), {}};
    };
    std::filesystem::create_directory(directory);
    std::ofstream(path) << "old";
    std::filesystem::create_symlink(path, link);
    const auto rights = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;
    std::filesystem::permissions(path, rights);

    // The first round drops the stream without Close, and the old content must survive that. Only
    // the second round completes the file.
    for (const bool completes : {false, true}) {
        CStream out(Bytes{'n', 'e'});
        // The stream gets the link, not the file. The link has to stay a link, and its target gets
        // the new content but keeps its permissions.
        out.MoveToFile(link, COutputFile::TReplace::WhenComplete);
        out.Put('w');
        EXPECT_EQ(content(), "old");
        if (completes) out.Close();
    }
    EXPECT_EQ(content(), "new");
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_EQ(std::filesystem::status(path).permissions(), rights);
    // The count covers the directory, the file and the link, so a forgotten temporary file would
    // make it 4.
    EXPECT_EQ(std::filesystem::remove_all(directory), 3u) << "no other file is left";
}

TEST(Stream, ReportsAFullDiskAtTheLatestWhenItCloses)
{
    CStream out;
    // On Linux this device can be opened, but writing to it fails for lack of space. The short
    // text waits in the buffer, so the error may come as late as Close.
    out.MoveToFile("/dev/full");
    out.Write("a few bytes that fit into the buffer");
    try {
        out.Close();
        FAIL() << "a full disk was taken for a success";
    } catch (const CDrvException& error) {
        EXPECT_EQ(error.Code(), Error::CannotWriteOutput);
    }

    // A move that fails must leave the content in memory.
    CStream kept(Bytes{'x'});
    EXPECT_THROW(kept.MoveToFile("/nowhere/file"), CDrvException);
    EXPECT_EQ(kept.Text(), "x");
}
