#include "pdf/images/images.h"

#include <algorithm>
#include <utility>

namespace Corvane {

CPDFImage& CPDFImages::Image(int32_t handle) const
{
    if (handle < 0 || handle >= Count()) throw CDrvException(Error::InvalidHandle);
    return *m_images[static_cast<size_t>(handle)];
}

CPDFImage& CPDFImages::Add(std::unique_ptr<CPDFImage> image)
{
    image->Handle = Count();
    return *m_images.emplace_back(std::move(image));
}

bool CPDFImages::UsesTransparency() const
{
    return std::ranges::any_of(m_images, [](const auto& image) {
        return image->IsUsed() && (image->SoftMask || image->SMaskInData.value_or(0) != 0);
    });
}

} // namespace Corvane
