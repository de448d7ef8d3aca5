#pragma once

#include "tests/image_files.h"
#include "tests/pages_test.h"
#include "tests/picture.h"

#include <filesystem>
#include <fstream>
#include <iterator>

using namespace std::string_literals;

// A document with an open page, on which images stay as they are: opaque, at their size and without loss.
struct ImagesTest : PagesTest {
    ImagesTest()
    {
        pdfSetUseTransparency(pdf, 0);
        pdfSetSaveNewImageFormat(pdf, 0);
        pdfSetCompressionFilter(pdf, PDF_FILTER_FLATE);
        pdfAppend(pdf);
    }

    // Each in a square of 50 units, beside the one before.
    int32_t Insert(const std::string& image, double width = 50, double height = 50)
    {
        return pdfInsertImageFromBuffer(pdf, NextX(), 0, width, height, image.data(), uint32_t(image.size()), 1);
    }
    int32_t Insert(const TRawImageRecord& image) { return pdfInsertRawImageEx(pdf, NextX(), 0, 50, 50, &image); }
    double NextX() { return 50 * (count++ % 11); }

    // One row of pixels, which must outlive the record.
    static TRawImageRecord Raw(const DOCDRV::Bytes& row, uint32_t width, uint32_t components, int32_t space,
                               int32_t spaceHandle = -1, uint32_t bits = 8)
    {
        const auto size = static_cast<uint32_t>(row.size());
        return {0, row.data(), size, bits, components, space, spaceHandle, int32_t(size), 0, 0, 0, width, 1};
    }
    // From white to red.
    int32_t RedInk() { return pdfCreateSeparationCS(pdf, "Red", PDF_COLOR_SPACE_RGB, -1, 0x0000FF); }

    void Finish()
    {
        pdfEndPage(pdf);
        Close();
    }
    // Poppler remarks on JPEG 2000 data that is a bare code stream.
    Picture QuietPicture() const { return Picture(file, 1, "-q"); }
    std::string List() const { return OutputOf("pdfimages -list "s + file.Path()); }
    // The images of the file, each followed by its mask, as files that another program makes of them.
    std::vector<std::string> Extract(const std::string& option = "-png") const
    {
        const std::filesystem::path folder = file.Path() + ".images"s;
        std::filesystem::create_directory(folder);
        OutputOf("pdfimages " + option + " " + file.Path() + " " + (folder / "image").string());
        std::vector<std::filesystem::path> paths(std::filesystem::directory_iterator(folder), {});
        std::ranges::sort(paths);
        std::vector<std::string> images;
        for (const auto& path : paths) {
            std::ifstream in(path, std::ios::binary);
            images.emplace_back(std::istreambuf_iterator<char>(in), std::istreambuf_iterator<char>());
        }
        std::filesystem::remove_all(folder);
        return images;
    }

    int count = 0;
};
