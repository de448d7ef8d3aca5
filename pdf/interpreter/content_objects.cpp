/*
 * Finds the colour spaces that content names and builds images from inline data. NamedColorSpace
 * turns a failed search into an exception, and FillImage relies on it for the image's space. The
 * spaces found stay with the document's colours or resources; only the palette made here is handed
 * to the image.
 */
#include "pdf/interpreter/content_objects.h"

#include "pdf/color/colors.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/images/image.h"
#include "pdf/operators/inline_image.h"
#include "pdf/pages/resource_list.h"
#include "pdf/paint/state_names.h"

#include <memory>

namespace Corvane {

using namespace DOCDRV;

IPDFColorSpace* FindColorSpace(std::string_view name, CPDFColors& colors, const CResourceList& resources)
{
    // The short names of device colour spaces may be those of resources too.
    const auto model = DeviceModelByName(name);
    CBaseResource* const resource = resources.Find(TResourceKind::ColorSpace, name);
    // "/DeviceRGB" is the device space even if a resource has that name. A short name such as
    // "/RGB" gives way to a resource.
    if (model && (name.starts_with("/Device") || !resource)) return &colors.Device(*model);
    // A resource of another type gives null, just like a missing one.
    return dynamic_cast<IPDFColorSpace*>(resource);
}

IPDFColorSpace& NamedColorSpace(std::string_view name, CPDFColors& colors, const CResourceList& resources)
{
    IPDFColorSpace* const space = FindColorSpace(name, colors, resources);
    if (!space) throw CDrvException(Error::ResourceObjectNotFound);
    return *space;
}

void FillImage(CPDFImage& image, const TInlineImage& source, CPDFColors& colors, const CResourceList& resources)
{
    image.Width = static_cast<uint32_t>(source.Width);
    image.Height = static_cast<uint32_t>(source.Height);
    image.BitsPerComponent = static_cast<uint32_t>(source.BitsPerComponent);
    image.IsImageMask = source.IsImageMask;
    image.Interpolate = source.Interpolate;
    image.Decode = source.Decode;
    // An unknown name leaves the intent that the image had.
    if (const auto intent = IntentNamed(source.Intent)) image.Intent = static_cast<int32_t>(*intent);
    image.Stream = CComprStream(Bytes(source.Data.begin(), source.Data.end()), source.Filters);
    // A mask is painted with the current ink, so it gets neither colour space nor palette.
    if (!image.IsImageMask) {
        image.ColorSpace =
            &NamedColorSpace(source.ColorSpace.empty() ? "/DeviceGray" : source.ColorSpace, colors, resources);
        // The palette takes the space set above as its base, so that has to come first.
        if (source.MaxIndex) {
            image.SetPalette(std::make_unique<CIndexedColorSpace>(colors.Context(), *image.ColorSpace, *source.MaxIndex,
                                                                  CComprStream(source.Palette)));
        }
    }
}

} // namespace Corvane
