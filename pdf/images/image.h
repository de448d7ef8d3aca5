#pragma once

#include "core/graphics/rendering_intent.h"
#include "core/objects/stream_obj.h"
#include "pdf/ground/swap_file.h"
#include "pdf/images/output_size.h"

#include <array>
#include <corvane.h>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

// What the host holds is the image itself.
struct IImage {};

namespace Corvane {

class CIndexedColorSpace;
class IPDFColorSpace;
struct TImagePixels;

// An image XObject: its encoded samples, and what its dictionary tells about them. Images that the library made, those
// of a file and inline ones are all described alike, so who draws or reads one needn't know where it came from.
//
// Entries that have no member here, such as /Metadata, /Alternates and /StructParent, are kept entries of the object.
class CPDFImage : public DOCDRV::CStreamRes, public IImage
{
public:
    static constexpr int32_t kNoIntent = 4;

    // The place for which an image was made. A mask that is added later is reduced by the same measure.
    struct TOrigin {
        TOutputSize Size;
        double Resolution = 0; // in pixels per inch of the host's units
        bool MayResample = false;
        bool IsReduced = false;           // it had more pixels than the place needs
        bool HasColorKey = false;         // the ranges are those of the document's transparent colour
        std::array<uint8_t, 16> Digest{}; // of what it was made from, with its mask
    };

    int32_t Handle = -1; // its place in the document's list
    uint32_t Width = 0;
    uint32_t Height = 0;
    uint32_t BitsPerComponent = 0;        // 0 when JPEG 2000 data tells it
    IPDFColorSpace* ColorSpace = nullptr; // null for a stencil, and when JPEG 2000 data tells it
    bool IsImageMask = false;             // a stencil: paints the fill colour where a sample is decoded as 0
    std::vector<float> Decode;
    int32_t Intent = kNoIntent; // a TRenderingIntent otherwise
    bool Interpolate = false;

    CPDFImage* SoftMask = nullptr;
    CPDFImage* MaskImage = nullptr;
    std::vector<uint16_t> ColorKeyRanges; // the lowest and highest transparent sample of each component
    std::vector<float> Matte;             // of an image that is a soft mask
    std::optional<int32_t> SMaskInData;

    DOCDRV::CBaseResource* OptionalContent = nullptr; // what shows or hides it

    std::optional<TOrigin> Origin;            // of an image that the library made
    std::optional<size_t> DataDigest;         // of an imported one that was compared with others
    std::unique_ptr<TImagePixels> ConvBuffer; // what the host was handed last, until it frees it
    CPDFSwapFile::TShare MemoryShare;

    CPDFImage();
    ~CPDFImage() override;

    // The samples of a pixel.
    size_t GetComponentCount() const;
    DOCDRV::TRenderingIntent IntentOr(DOCDRV::TRenderingIntent otherwise) const
    {
        return Intent == kNoIntent ? otherwise : DOCDRV::ToRenderingIntent(Intent);
    }

    // Gives it a colour space that is no object of the file, but stands in the image's own dictionary.
    void SetPalette(std::unique_ptr<CIndexedColorSpace> palette);
    // Whether its colour space is an object of the file.
    bool HasSharedColorSpace() const;

    void ForEachChild(const Visitor& visit) const override;
    // The data is gone afterwards.
    void Write(CPDFWriter& writer) override;

private:
    void WriteColorSpace(CPDFWriter& writer) const;

    std::unique_ptr<CIndexedColorSpace> m_palette;
};

} // namespace Corvane
