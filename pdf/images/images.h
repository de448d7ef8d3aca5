#pragma once

#include "core/crypto/md5.h"
#include "pdf/ground/core.h"
#include "pdf/images/image.h"
#include "pdf/images/known_images.h"

#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Corvane {

class CImageDigest;
class CPDFTemplate;
class CRawPixels;
struct TNewImage;

// Where an image goes on the open page or template: its lower left corner, and a size as TOutputSize has it.
struct TImagePlace {
    double X = 0;
    double Y = 0;
    double Width = -1;
    double Height = -1;

    TOutputSize Size() const { return TOutputSize{Width, Height}.OrPixels(); }
};

// The images of the document, known by their handles. Masks are images of their own.
class CPDFImages : public CPDFArea
{
public:
    explicit CPDFImages(CPDFCore& core) : CPDFArea(core) {}

    int32_t Count() const { return static_cast<int32_t>(m_images.size()); }
    // Throws when there is no such image.
    CPDFImage& Image(int32_t handle) const;
    // Takes an image that the document is to own, and gives it its handle.
    CPDFImage& Add(std::unique_ptr<CPDFImage> image);

    CKnownImages Imported;

    // The colour that new images leave out. White stays white when the fill colour space changes unasked, as it does on
    // each new page, and for images that have colours of their own.
    void SetTransparentColor(uint32_t color);
    void MakeWhiteTransparent(uint32_t whiteOfFillSpace);

    // Hands the pixels of any image to the host, as GetImageObj does. That changes nothing of the document.
    TImageObjRecord HandOut(CPDFImage& image, int32_t flags) const;

    // Or a template.
    void RequireOpenPage() const;
    // These draw an image and answer its handle. What was inserted in the same way before is used again.
    int32_t InsertFile(const std::string& path, const TImagePlace& place, int32_t index = 1);
    int32_t InsertBuffer(std::span<const uint8_t> file, const TImagePlace& place, int32_t index = 1);
    int32_t InsertRawImage(const void* buffer, int32_t bitsPerPixel, int32_t flags, int32_t pixelWidth,
                           int32_t pixelHeight, const TImagePlace& place);
    int32_t InsertRawImage(const TRawImageRecord& record, const TImagePlace& place);
    // What it was made from becomes a new image when it's inserted again.
    void StopReuse(CPDFImage& image);
    // Draws an image of the document.
    void Place(int32_t handle, const TImagePlace& place);

    // Each takes the place of the mask that the image has, wherever it's drawn; but where it was inserted again on a
    // new page just before, the earlier pages stay. The image doesn't stand for what is inserted later in the same way.
    // No ranges remove those that were set before.
    void AddMask(int32_t handle, std::span<const uint8_t> rows, int32_t stride, int32_t bitsPerPixel, TRasterSize size);
    void SetColorMask(int32_t handle, std::span<const int32_t> ranges);

    // Writes all images that are in use to the file, and frees their data.
    void Flush();

    bool UsesTransparency() const override;
    void Free() noexcept override;

private:
    using TLoad = std::function<TNewImage(const CPDFImage::TOrigin&)>;

    struct TKnown {
        CPDFImage* Image;
        double Scale = 0; // of the coordinates that it was made for

        // As a thumbnail is for a place where the same size in units is much larger.
        bool IsTooCoarse(double scale) const;
    };

    struct TInserted {
        std::string Name; // by which the content draws it
        bool IsElsewhere; // is drawn on other pages or templates, too
    };

    // A picture file as it was when it was read.
    struct TFile {
        uintmax_t Size;
        std::filesystem::file_time_type Time;
        DOCDRV::MD5::Result Digest;
    };

    // Reads the file only if it's new or has changed.
    DOCDRV::MD5::Result ContentDigest(const std::string& path, std::optional<DOCDRV::Bytes>& read);
    int32_t Insert(CImageDigest& digest, const TImagePlace& place, const TLoad& load);
    TNewImage LoadFile(std::span<const uint8_t> file, int32_t index, const CPDFImage::TOrigin& origin);
    TNewImage LoadRawPixels(const CRawPixels& pixels, IPDFColorSpace& space, const CPDFImage::TOrigin& origin);
    IPDFColorSpace& FillSpace() const;
    IPDFColorSpace& SpaceOf(const TRawImageRecord& record, size_t components) const;
    void Draw(CPDFImage& image, double x, double y, TOutputSize size);
    const TInserted* NewDrawingOf(int32_t handle) const;
    void Mask(int32_t handle, CImageDigest& change, const std::function<void(CPDFImage&)>& setMask);
    void Replace(int32_t handle, CPDFImage& other);
    void SetElsewhere(const CPDFImage& image);
    std::unique_ptr<CPDFImage> CopyOf(const CPDFImage& image) const;
    void DropMasks(CPDFImage& image) const;

    std::vector<std::shared_ptr<CPDFImage>> m_images; // several handles may mean the same
    std::map<std::array<uint8_t, 16>, TKnown> m_byDigest;
    DOCDRV::TKeptLink m_object;              // the page or template of the last insertion
    std::map<int32_t, TInserted> m_inserted; // on it, by their handles
    std::map<std::string, TFile> m_files;    // by their paths
    bool m_keysWhite = true;
};

} // namespace Corvane
