#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <random>
#include <span>
#include <string_view>
#include <tiffio.h>
#include <unistd.h>
#include <vector>

// A picture of black and white pixels, for the tests and benchmarks of fax and JBIG2.
struct TScan {
    TScan(int width, int height) : Width(width), Height(height), Stride((width + 7) / 8), Bits(Stride * height) {}

    int At(int x, int y) const
    {
        return x >= 0 && x < Width && y >= 0 && y < Height ? Bits[y * Stride + x / 8] >> (7 - x % 8) & 1 : 0;
    }
    void Set(int x, int y)
    {
        if (x >= 0 && x < Width && y >= 0 && y < Height) Bits[y * Stride + x / 8] |= 0x80 >> x % 8;
    }
    void Draw(const TScan& other, int left, int top)
    {
        for (int y = 0; y < other.Height; ++y) {
            for (int x = 0; x < other.Width; ++x) {
                if (other.At(x, y)) Set(left + x, top + y);
            }
        }
    }

    int Width, Height;
    size_t Stride;
    DOCDRV::Bytes Bits; // 1 for black
};

// Something like a letter: a ring with ragged edges, and a stem.
inline TScan Letter(int width, int height, unsigned seed)
{
    std::mt19937 random(seed);
    TScan letter(width, height);
    const int stem = static_cast<int>(random() % width);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const double u = (2.0 * x + 1) / width - 1, v = (2.0 * y + 1) / height - 1;
            const double distance = u * u + v * v + static_cast<double>(random() % 100) / 1500;
            if ((distance < 1 && distance > 0.55) || (x >= stem && x <= stem + width / 8)) letter.Set(x, y);
        }
    }
    return letter;
}

// Lines of words with letters of a size, between margins.
inline TScan ScannedPage(int width, int height, int size)
{
    std::mt19937 random;
    TScan page(width, height);
    for (int y = height / 12; y < height - height / 12; y += size * 5 / 2) {
        for (int x = width / 10; x < width - width / 10; x += size + size / 5) {
            if (random() % 6 != 0)
                page.Draw(Letter(size, size + static_cast<int>(random() % 2) * size / 2, random()), x, y);
        }
    }
    return page;
}

// The scan in a temporary TIFF file of one strip, as libtiff codes it.
class CFaxFile
{
public:
    CFaxFile(const TScan& scan, int compression, uint32_t group3Options = 0)
    {
        TIFF* const out = TIFFFdOpen(dup(fileno(m_file)), "scan", "w");
        TIFFSetField(out, TIFFTAG_IMAGEWIDTH, scan.Width);
        TIFFSetField(out, TIFFTAG_IMAGELENGTH, scan.Height);
        TIFFSetField(out, TIFFTAG_ROWSPERSTRIP, scan.Height);
        TIFFSetField(out, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
        TIFFSetField(out, TIFFTAG_COMPRESSION, compression);
        if (compression == COMPRESSION_CCITTFAX3) TIFFSetField(out, TIFFTAG_GROUP3OPTIONS, group3Options);
        DOCDRV::Bytes bits = scan.Bits;
        TIFFWriteEncodedStrip(out, 0, bits.data(), static_cast<tmsize_t>(bits.size()));
        TIFFClose(out);
        lseek(fileno(m_file), 0, SEEK_SET);
        m_tiff = TIFFFdOpen(dup(fileno(m_file)), "scan", "r");
    }
    ~CFaxFile()
    {
        TIFFClose(m_tiff);
        std::fclose(m_file);
    }
    CFaxFile(const CFaxFile&) = delete;
    CFaxFile& operator=(const CFaxFile&) = delete;

    DOCDRV::Bytes Data() const
    {
        DOCDRV::Bytes data(TIFFGetStrileByteCount(m_tiff, 0));
        TIFFReadRawStrip(m_tiff, 0, data.data(), static_cast<tmsize_t>(data.size()));
        return data;
    }
    void Decode(std::span<uint8_t> bits) const
    {
        TIFFReadEncodedStrip(m_tiff, 0, bits.data(), static_cast<tmsize_t>(bits.size()));
    }

private:
    std::FILE* m_file = std::tmpfile();
    TIFF* m_tiff;
};

// The bytes of a text of 0 and 1, in which blanks mean nothing and a | ends a byte.
inline DOCDRV::Bytes FromBits(std::string_view text)
{
    DOCDRV::Bytes bytes;
    int used = 8;
    for (const char bit : text) {
        if (bit == '|') used = 8;
        if (bit != '0' && bit != '1') continue;
        if (used == 8) bytes.push_back(used = 0);
        bytes.back() |= (bit == '1') << (7 - used++);
    }
    return bytes;
}
