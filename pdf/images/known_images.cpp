#include "pdf/images/known_images.h"

#include "pdf/color/color_space.h"
#include "pdf/images/image.h"

#include <algorithm>
#include <functional>
#include <string_view>
#include <tuple>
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

size_t DigestOfData(CPDFImage& image)
{
    if (!image.DataDigest) image.DataDigest = std::hash<std::string_view>{}(TextOf(image.Stream.Encoded().Data()));
    return *image.DataDigest;
}

// Inks of one name may look different in two files.
bool HasComparableColors(const CPDFImage& image)
{
    const IPDFColorSpace* const space = image.ColorSpace;
    const IPDFColorSpace* const colors = space && space->Type() == TColorSpaceType::Indexed ? space->Base() : space;
    return !colors || colors->Type() <= TColorSpaceType::ICCBased;
}

// The data of one that was written is gone, and whatever else one has may lead anywhere.
bool IsComparable(const CPDFImage& image)
{
    return !image.IsWritten() && image.KeptEntries().empty() && HasComparableColors(image);
}

bool AreEqual(const CPDFImage& a, const CPDFImage& b)
{
    const auto look = [](const CPDFImage& image) {
        return std::tie(image.Width, image.Height, image.BitsPerComponent, image.IsImageMask, image.Decode,
                        image.Intent, image.Interpolate, image.SoftMask, image.MaskImage, image.ColorKeyRanges,
                        image.Matte, image.SMaskInData, image.OptionalContent);
    };
    if (look(a) != look(b) || a.Stream.Filters() != b.Stream.Filters()) return false;
    if (a.ColorSpace != b.ColorSpace && !(a.ColorSpace && b.ColorSpace && a.ColorSpace->IsEqual(*b.ColorSpace)))
        return false;
    const CEncodedData ownData = a.Stream.Encoded(), otherData = b.Stream.Encoded();
    return std::ranges::equal(ownData.Data(), otherData.Data());
}

} // namespace

CPDFImage* CKnownImages::FindImageByDigestEx(CPDFImage& image, const TFile& file)
{
    const auto found = m_images.find(DigestOf(image));
    if (found == m_images.end() || !IsComparable(image)) return nullptr;
    auto& [unread, byData] = found->second;
    if (byData.empty() && unread.front().File == file) return nullptr;
    const size_t digest = DigestOfData(image);
    const auto isUseless = [](const TKnown& known) { return !IsComparable(*known.Image); };
    std::erase_if(unread, isUseless);
    for (const TKnown& known : unread) byData[DigestOfData(*known.Image)].push_back(known);
    unread.clear();

    std::vector<TKnown>& alike = byData[digest];
    alike.erase(alike.begin(), std::ranges::find_if_not(alike, isUseless));
    const auto known = std::ranges::find_if(alike, [&](const TKnown& known) {
        return known.File != file && !isUseless(known) && AreEqual(*known.Image, image);
    });
    return known != alike.end() ? known->Image : nullptr;
}

void CKnownImages::Add(CPDFImage& image, TFile file)
{
    if (IsComparable(image)) m_images[DigestOf(image)].Unread.push_back({&image, std::move(file)});
}

} // namespace Corvane
