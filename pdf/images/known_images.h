#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

namespace Corvane {

class CPDFImage;

// The images that imported files brought along. A logo that all of them have is stored once.
class CKnownImages
{
public:
    // Tells the files apart. The images of one file are never taken for each other, since it has a reason to store them
    // twice, and comparing them would only take time.
    using TFile = std::shared_ptr<const int>;

    // An image of another file that equals this one in all that makes up its look, or null.
    CPDFImage* FindImageByDigestEx(const CPDFImage& image, const TFile& file) const;
    void Add(CPDFImage& image, TFile file);
    void Clear() { m_images.clear(); }

private:
    struct TKnown {
        CPDFImage* Image;
        TFile File;
    };

    std::unordered_multimap<uint64_t, TKnown> m_images; // by what can be compared without reading their data
};

} // namespace Corvane
