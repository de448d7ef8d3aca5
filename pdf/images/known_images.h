#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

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
    CPDFImage* FindImageByDigestEx(CPDFImage& image, const TFile& file);
    void Add(CPDFImage& image, TFile file);
    void Clear() { m_images.clear(); }

private:
    struct TKnown {
        CPDFImage* Image;
        TFile File;
    };

    // Images that only their data tells apart. It's read once another file has such an image too, as most never do.
    struct TAlike {
        std::vector<TKnown> Unread;
        std::unordered_map<uint64_t, std::vector<TKnown>> ByData; // by its digest
    };

    std::unordered_map<uint64_t, TAlike> m_images;
};

} // namespace Corvane
