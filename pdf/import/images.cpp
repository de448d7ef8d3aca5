#include "pdf/images/images.h"

#include "core/base/saturate.h"
#include "pdf/import/attachments.h"
#include "pdf/import/colors.h"
#include "pdf/import/parts.h"
#include "pdf/import/resources.h"
#include "pdf/paint/state_names.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TFileOfImages {
    CKnownImages::TFile File = std::make_shared<int>();
};

uint32_t ReadCount(const CFileValue& value)
{
    return static_cast<uint32_t>(std::max(value.Int().value_or(0), 0));
}

void ReadSamples(CImporter& importer, const CFileValue& value, CPDFImage& image)
{
    image.Stream = importer.Stream(value);
    image.Width = ReadCount(value["/Width"]);
    image.Height = ReadCount(value["/Height"]);
    image.IsImageMask = value["/ImageMask"].Bool().value_or(false);
    image.BitsPerComponent = image.IsImageMask ? 1 : ReadCount(value["/BitsPerComponent"]);
    if (!image.IsImageMask) image.ColorSpace = ImportColorSpace(importer, value["/ColorSpace"]);
    image.Decode = value["/Decode"].Floats();

    const bool tellsItself = HasFilter(image.Stream.Filters(), TFilterKind::JPX);
    const bool isDescribed = image.IsImageMask || (image.ColorSpace && image.BitsPerComponent != 0);
    if (image.Width == 0 || image.Height == 0 || !(isDescribed || tellsItself))
        throw CDrvException(Error::ErrorReadingImage);
}

void ReadMasks(CImporter& importer, const CFileValue& value, CPDFImage& image)
{
    image.SoftMask = ImportImage(importer, value["/SMask"]);
    image.MaskImage = ImportImage(importer, value["/Mask"]);
    for (const int32_t sample : value["/Mask"].Ints()) image.ColorKeyRanges.push_back(Saturate<uint16_t>(sample));
    image.Matte = value["/Matte"].Floats();
    image.SMaskInData = value["/SMaskInData"].Int();
}

} // namespace

CPDFImage* ImportImage(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFImage>(value, [&]() -> CPDFImage* {
        if (!value.IsStream()) return nullptr;
        auto image = std::make_unique<CPDFImage>();
        ReadSamples(importer, value, *image);
        ReadMasks(importer, value, *image);
        if (const auto intent = IntentNamed(value["/Intent"].Name())) image->Intent = static_cast<int32_t>(*intent);
        image->Interpolate = value["/Interpolate"].Bool().value_or(false);
        image->OptionalContent = ImportOptionalContent(importer, value["/OC"]);
        importer.KeepAsRead(*image, value,
                            {"/Type", "/Subtype", "/Width", "/Height", "/BitsPerComponent", "/ColorSpace", "/ImageMask",
                             "/Decode", "/Intent", "/Interpolate", "/SMask", "/Mask", "/Matte", "/SMaskInData", "/OC"});
        WatchAssociatedFiles(importer, *image);

        auto& images = importer.In<CPDFImages>();
        const auto& file = importer.State<TFileOfImages>().File;
        if (CPDFImage* const known = images.Imported.FindImageByDigestEx(*image, file)) return known;
        CPDFImage& added = images.Add(std::move(image));
        images.Imported.Add(added, file);
        return &added;
    });
}

} // namespace Corvane
