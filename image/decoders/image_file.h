#pragma once

#include "core/bytes/read_file.h"
#include "image/decoders/decoder.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace DOCDRV {

enum class TImageFileKind { Unknown, BMP, GIF, JPEG, JPEG2000, PGX, PNG, PSD, DIB, PNM };

// By the first eight bytes.
TImageFileKind DetectImageFormat(std::span<const uint8_t> file);

// Throws for a file that is no image, and for GIF, PSD and PNM. What is asked of the decoder may need no more than the
// beginning of a file, whose size is then told.
std::unique_ptr<IDecoder> CreateImageDecoder(std::span<const uint8_t> file, uint64_t fileSize = 0);

// An image file that can be opened by its path, and is read only as far as a question needs. Throws like
// CreateImageDecoder, once it has read eight bytes.
class CImageFile
{
public:
    explicit CImageFile(const std::string& path);

    TImageHeader ReadHeader();
    TImageResolution ReadResolution();
    Bytes ReadAll() &&;

private:
    template <class Question>
    auto Ask(const Question& question);

    CFileReader m_file;
};

} // namespace DOCDRV
