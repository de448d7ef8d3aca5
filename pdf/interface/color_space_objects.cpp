#include "core/graphics/packed_color.h"
#include "core/text/utf.h"
#include "pdf/color/cie_color_spaces.h"
#include "pdf/color/color.h"
#include "pdf/color/colors.h"
#include "pdf/color/device_n_color_space.h"
#include "pdf/color/icc_color_space.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/color/separation_color_space.h"
#include "pdf/interface/guard.h"

#include <algorithm>
#include <limits>
#include <span>
#include <vector>

using namespace Corvane;
using DOCDRV::ColorModel;
using DOCDRV::TColorSpaceType;
using DOCDRV::TNameValue;

namespace {

// Text and data stay where they are, in the objects of the document.
void SetData(std::span<const uint8_t> data, const uint8_t*& pointer, uint32_t& size)
{
    if (data.empty() || data.size() > std::numeric_limits<uint32_t>::max()) return;
    pointer = data.data();
    size = static_cast<uint32_t>(data.size());
}

template <size_t Capacity>
int32_t SetNames(std::span<const TNameValue> names, const char* (&pointers)[Capacity])
{
    const size_t count = std::min(names.size(), Capacity);
    std::transform(names.begin(), names.begin() + count, pointers, [](const auto& name) { return name.Name(); });
    return static_cast<int32_t>(count);
}

const float* PointerTo(const auto& optionalNumbers)
{
    return optionalNumbers ? optionalNumbers->data() : nullptr;
}

void Describe(const CBaseCIEColorSpace& space, TColorSpaceRecord& record)
{
    record.WhitePoint = space.WhitePoint.data();
    record.BlackPoint = PointerTo(space.BlackPoint);
    if (const auto gray = dynamic_cast<const CCalGrayColorSpace*>(&space)) {
        record.Gamma = PointerTo(gray->Gamma);
    } else if (const auto rgb = dynamic_cast<const CCalRGBColorSpace*>(&space)) {
        record.Gamma = PointerTo(rgb->Gamma);
        record.Matrix = PointerTo(rgb->Matrix);
    } else if (const auto lab = dynamic_cast<const CLabColorSpace*>(&space)) {
        record.Range = PointerTo(lab->Range);
    }
}

void Describe(const CICCBasedColorSpace& space, TColorSpaceRecord& record)
{
    CICCProfStream& stream = space.Stream();
    SetData(stream.Stream.Decode(), record.Buffer, record.BufSize);
    if (!stream.Range.empty()) record.Range = stream.Range.data();
    if (stream.Metadata) SetData(stream.Metadata->Stream.Decode(), record.Metadata, record.MetadataSize);
}

void Describe(const CIndexedColorSpace& space, TColorSpaceRecord& record)
{
    SetData(space.Colors(), record.Buffer, record.BufSize);
    record.NumColors = space.MaxIndex() + 1;
}

void Describe(const CSeparationColorSpace& space, TColorSpaceRecord& record)
{
    record.ColorantCount = SetNames({&space.Colorant, 1}, record.Colorants);
    record.TintTransform = &space.TintTransform();
}

void Describe(const CDeviceNColorSpace& space, TColorSpaceRecord& record)
{
    record.ColorantCount = SetNames(space.Colorants, record.Colorants);
    record.TintTransform = &space.TintTransform();
    record.Attributes = space.Attributes.get();
}

template <class... Spaces>
void DescribeAs(const IPDFColorSpace& space, TColorSpaceRecord& record)
{
    const auto describe = [&](const auto* const own) {
        if (own) Describe(*own, record);
    };
    (describe(dynamic_cast<const Spaces*>(&space)), ...);
}

TColorSpaceRecord MakeRecord(IPDFColorSpace& space)
{
    const bool isPattern = space.Type() == TColorSpaceType::Pattern;
    const IPDFColorSpace& base = space.Base() && !isPattern ? *space.Base() : space;
    const IPDFColorSpace& counted = space.Type() == TColorSpaceType::ICCBased ? space : base;
    TColorSpaceRecord record{
        .Type = static_cast<int32_t>(space.Type()),
        .BaseType = static_cast<int32_t>(base.Type()),
        .BaseSpace = space.Base(),
        .NumComponents = static_cast<int32_t>(space.Components()),
        .NumBaseComponents = isPattern ? 0 : static_cast<int32_t>(counted.Components()),
        .Object = &space,
    };
    DescribeAs<CBaseCIEColorSpace, CICCBasedColorSpace, CIndexedColorSpace, CSeparationColorSpace, CDeviceNColorSpace>(
        space, record);
    return record;
}

} // namespace

int32_t pdfGetColorSpaceObj(IPDF* pdf, int32_t colorSpace, TColorSpaceRecord* record)
{
    return Succeeded(pdf, "GetColorSpaceObj", [&](const CPDFColors& colors) {
        if (!record) throw CDrvException(Error::PointerIsNull);
        *record = MakeRecord(colors.Space(colorSpace));
    });
}

int32_t pdfGetColorSpaceObjEx(IColorSpace* colorSpace, TColorSpaceRecord* record)
{
    if (!colorSpace || !record) return 0;
    const int32_t result = Unreported([&] {
        *record = MakeRecord(static_cast<IPDFColorSpace&>(*colorSpace));
        return 1;
    });
    return result == 1;
}

int32_t pdfGetDeviceNAttributes(IDeviceNAttributes* attributes, TDeviceNAttributes* record)
{
    if (!attributes || !record) return 0;
    const auto& options = static_cast<const CDeviceNOptions&>(*attributes);
    *record = {};
    if (options.Process) {
        record->ProcessColorSpace = static_cast<int32_t>(options.Process->ColorSpace->Type());
        record->ProcessColorantCount = SetNames(options.Process->Components, record->ProcessColorants);
    }
    const size_t count = std::min(options.Colorants.size(), std::size(record->Colorants));
    for (size_t i = 0; i < count; ++i) record->Colorants[i] = options.Colorants[i].Content;
    record->ColorantCount = static_cast<int32_t>(count);
    return 1;
}

uint32_t pdfConvColor(const double* components, int32_t componentCount, int32_t, IColorSpace* colorSpace,
                      int32_t target)
{
    const bool isSound = components && componentCount >= 0 &&
                         componentCount <= static_cast<int32_t>(TPDFColor::kMaxComponents) &&
                         target >= PDF_COLOR_SPACE_RGB && target <= PDF_COLOR_SPACE_GRAY;
    if (!isSound) return 0;
    const std::span color(components, static_cast<size_t>(componentCount));
    const auto model = static_cast<ColorModel>(target);
    if (!colorSpace) return DOCDRV::ColorToPacked(color, model);

    const int64_t result = Unreported([&]() -> int64_t {
        const std::vector<float> numbers(color.begin(), color.end());
        auto& space = static_cast<IPDFColorSpace&>(*colorSpace);
        return space.Converter(model, DOCDRV::TRenderingIntent::RelativeColorimetric)->ConvertToPacked(numbers);
    });
    return result < 0 ? 0 : static_cast<uint32_t>(result);
}
