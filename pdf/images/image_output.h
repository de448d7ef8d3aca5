#pragma once

#include "core/syntax/stream.h"
#include "image/decoders/decoder.h"
#include "image/encoders/encoder.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace Corvane {

// The image file that the host has open for writing, on disk or in memory. It doesn't depend on the document, and no
// failure to write it costs the document.
class CPDFImageOutput : public CPDFArea
{
public:
    static constexpr bool kIsApartFromDocument = true; // so the callbacks of the host may use it at any time

    explicit CPDFImageOutput(CPDFCore& core) : CPDFArea(core) {}

    // Of a PDF_IMAGE_FILE_... value. Throws for one that can't be written.
    static DOCDRV::TImageFileFormat FormatOf(int32_t code);

    // In memory when the path is empty. The format is such a value.
    void Create(const std::string& path, int32_t format);
    void RequireOpen() const;

    // Each appends a whole file. Some filters ask for black and white; the others mean nothing.
    void AddRows(const DOCDRV::TPixelRows& rows, int32_t filter, DOCDRV::TImageResolution resolution,
                 std::span<const uint8_t> profile = {});
    void AddImage(const TImageObjRecord& record, int32_t filter);

    // A file in memory stays until it's discarded.
    void Close();
    std::span<const uint8_t> Buffer() const;
    void Discard() { m_file.reset(); }

private:
    struct TFile {
        DOCDRV::TImageFileFormat Format;
        DOCDRV::CStream Out;
    };

    void Encode(const DOCDRV::TPixelRows& rows, DOCDRV::TImageResolution resolution,
                std::span<const uint8_t> profile = {});

    std::optional<TFile> m_file;
};

} // namespace Corvane
