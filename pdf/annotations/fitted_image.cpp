#include "pdf/annotations/fitted_image.h"

#include "image/decoders/image_file.h"
#include "pdf/images/images.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void FitImage(CPDFCore& core, const std::string& path, TSize size, double border)
{
    const Bytes file = CImageFile(path).ReadAll();
    const auto pixels = CreateImageDecoder(file)->ReadHeader();
    if (pixels.Width == 0 || pixels.Height == 0) return;
    const double scale = std::min((size.Width - 2 * border) / pixels.Width, (size.Height - 2 * border) / pixels.Height);
    if (!(scale > 0)) return;
    const double width = scale * pixels.Width, height = scale * pixels.Height;
    core.In<CPDFImages>().InsertBuffer(file, {(size.Width - width) / 2, (size.Height - height) / 2, width, height});
}

} // namespace Corvane
