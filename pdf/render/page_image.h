#pragma once

#include <corvane.h>
#include <cstdint>
#include <string>

namespace Corvane {

class CPDFCore;
class CPDFImageOutput;
class CRasterizer;

// An image file that a page is to become.
struct TPageImage {
    std::string Path;
    int32_t Format;      // PDF_IMAGE_FILE_...
    int32_t PixelFormat; // PDF_PIXEL_...
    int32_t Resolution;
};

// The resolution takes the place of the record's way of fitting, and its matrix comes on top. False when memory
// was lacking: for something on the page, which the file is written without, or for the bitmap.
bool RenderPageToImage(CPDFCore& core, int32_t pageNumber, const TPageImage& image, TRasterParams& params);
// Every page, with its number in the name of its file.
bool RenderPDFFile(CPDFCore& core, const TPageImage& image, TRasterParams& params);

// Writes the bitmap of a rasterizer into the image file that is open.
void AddRasImage(CPDFImageOutput& output, const CRasterizer& rasterizer, int32_t filter);

} // namespace Corvane
