#pragma once

#include "core/base/bytes.h"
#include "tests/pdf_file.h"

#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <string>

// Image files as other programs make and read them. A file, and the pixels of one, are strings of bytes here.

// What a command prints when "{}" in it stands for a file with that content.
inline std::string OutputFor(const std::string& content, std::string command)
{
    const PdfFile file;
    file.Write(content.data(), content.size());
    return OutputOf(command.replace(command.find("{}"), 2, std::string("- < ") + file.Path()));
}

// A small photograph, 70 × 46 pixels, changed by these options of ImageMagick, the last of which is its format.
inline std::string Rose(const std::string& options)
{
    return OutputOf("convert rose: " + options + ":-");
}

// "rgb" and "gray" give bytes for each pixel.
inline std::string PixelsOf(const std::string& file, const std::string& options = "rgb")
{
    return OutputFor(file, "convert {} -depth 8 " + options + ":-");
}

inline std::string AsString(std::span<const uint8_t> bytes)
{
    return {bytes.begin(), bytes.end()};
}

// In levels of 255; infinite for pixels that can't be compared.
inline double MeanDifference(const std::string& a, const std::string& b)
{
    if (a.size() != b.size() || a.empty()) return INFINITY;
    double sum = 0;
    for (size_t i = 0; i < a.size(); ++i) sum += std::abs(uint8_t(a[i]) - uint8_t(b[i]));
    return sum / static_cast<double>(a.size());
}

// Makes Windows bitmaps that no program would.
struct TBitmap {
    int32_t Width = 1, Height = 1;
    uint32_t Bits = 8, Compression = 0, ColorsUsed = 0;
    std::string Table; // the masks or the colours
    std::string Pixels;

    static std::string Words(std::initializer_list<uint32_t> words)
    {
        std::string bytes;
        for (const uint32_t word : words) {
            for (const int shift : {0, 8, 16, 24}) bytes += static_cast<char>(word >> shift);
        }
        return bytes;
    }
    std::string DIB() const
    {
        return Words({40, uint32_t(Width), uint32_t(Height), 1 | Bits << 16, Compression, 0, 0, 0, ColorsUsed, 0}) +
               Table + Pixels;
    }
    std::string File() const
    {
        const auto offset = static_cast<uint32_t>(54 + Table.size());
        return "BM" + Words({offset + static_cast<uint32_t>(Pixels.size()), 0, offset}) + DIB();
    }
};
