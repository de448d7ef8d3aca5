#include "pdf/images/known_images.h"

#include "pdf/color/color_space.h"
#include "pdf/images/image.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

uint64_t DigestOf(const CPDFImage& image)
{
    uint64_t digest = image.Stream.Length();
    for (const uint64_t part : {image.Width, image.Height, image.BitsPerComponent}) digest = digest * 1'000'003 + part;
    return digest;
}

// Inks of one name may look different in two files.
bool HaveSameColors(const IPDFColorSpace* a, const IPDFColorSpace* b)
{
    if (a == b) return true;
    const auto isComparable = [](const IPDFColorSpace* space) {
        const IPDFColorSpace* const colors = space && space->Type() == TColorSpaceType::Indexed ? space->Base() : space;
        return colors && colors->Type() <= TColorSpaceType::ICCBased;
    };
    return isComparable(a) && isComparable(b) && a->IsEqual(*b);
}

bool AreEqual(const CPDFImage& a, const CPDFImage& b)
{
    const auto look = [](const CPDFImage& image) {
        return std::tie(image.Width, image.Height, image.BitsPerComponent, image.IsImageMask, image.Decode,
                        image.Intent, image.Interpolate, image.SoftMask, image.MaskImage, image.ColorKeyRanges,
                        image.Matte, image.SMaskInData, image.OptionalContent);
    };
    if (look(a) != look(b) || a.Stream.Length() != b.Stream.Length() || a.Stream.Filters() != b.Stream.Filters())
        return false;
    // Whatever else they have may lead anywhere.
    if (!a.KeptEntries().empty() || !b.KeptEntries().empty() || !HaveSameColors(a.ColorSpace, b.ColorSpace))
        return false;
    const CEncodedData ownData = a.Stream.Encoded(), otherData = b.Stream.Encoded();
    return std::ranges::equal(ownData.Data(), otherData.Data());
}

} // namespace

CPDFImage* CKnownImages::FindImageByDigestEx(const CPDFImage& image, const TFile& file) const
{
    const auto [begin, end] = m_images.equal_range(DigestOf(image));
    const auto found = std::find_if(begin, end, [&](const auto& entry) {
        const TKnown& known = entry.second;
        return known.File != file && !known.Image->IsWritten() && AreEqual(*known.Image, image);
    });
    return found != end ? found->second.Image : nullptr;
}

void CKnownImages::Add(CPDFImage& image, TFile file)
{
    m_images.emplace(DigestOf(image), TKnown{&image, std::move(file)});
}

} // namespace Corvane
