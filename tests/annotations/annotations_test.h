#pragma once

#include "tests/pages_test.h"

#include <string>

// A document with an open page.
struct AnnotationsTest : PagesTest {
    AnnotationsTest() { pdfAppend(pdf); }

    void Finish()
    {
        pdfEndPage(pdf);
        Close();
    }
    // Writes the document, and brings its pages into a new one.
    void Reopen(double scale = 1)
    {
        Finish();
        const std::string bytes = file.Bytes();
        Create();
        pdfOpenImportBuffer(pdf, bytes.data(), static_cast<uint32_t>(bytes.size()), 0, nullptr);
        EXPECT_EQ(pdfImportPDFFile(pdf, 1, scale, scale), 1);
    }
    // What another program finds along a path of keys and indexes, which count from 1, in one line.
    std::string Show(const std::string& path, const std::string& options = {}) const
    {
        std::string text = OutputOf("mutool show -g " + options + " " + file.Path() + " '" + path + "'");
        if (const size_t header = text.find(" 0 obj "); header < 8) text.erase(0, header + 7);
        return text.substr(0, text.find_last_not_of("\n ") + 1);
    }
    TAnnotRecordEx Record(int32_t annot) const
    {
        TAnnotRecordEx record{};
        EXPECT_EQ(pdfGetAnnotEx(pdf, annot, &record), 1);
        return record;
    }
    std::string LastError() const { return errors.empty() ? "" : errors.back(); }

    // Yellow inside a red border.
    int32_t AddSquare(double x = 100, double y = 600)
    {
        return pdfSquareAnnotA(pdf, x, y, 100, 50, 4, 0x00FFFF, 0x0000FF, PDF_COLOR_SPACE_RGB, "A", "S", "C");
    }
    // Red, with blue inside its ends.
    int32_t AddLine(double x1, double y1, double x2, double y2, double width, int32_t ends)
    {
        return pdfLineAnnotA(pdf, x1, y1, x2, y2, width, ends, ends, 0xFF0000, 0x0000FF, PDF_COLOR_SPACE_RGB, "A", "S",
                             "C");
    }
};

MATCHER_P4(IsRect, left, bottom, right, top, "")
{
    *result_listener << arg.Left << " " << arg.Bottom << " " << arg.Right << " " << arg.Top;
    const auto isNear = [](double a, double b) { return std::abs(a - b) < 0.01; };
    return isNear(arg.Left, left) && isNear(arg.Bottom, bottom) && isNear(arg.Right, right) && isNear(arg.Top, top);
}
