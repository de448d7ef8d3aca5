#pragma once

#include "pdf/ground/core.h"
#include "pdf/images/image.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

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

    bool UsesTransparency() const override;
    void Free() noexcept override { m_images.clear(); }

private:
    std::vector<std::unique_ptr<CPDFImage>> m_images;
};

} // namespace Corvane
