#include "pdf/content/drawing.h"
#include "pdf/images/images.h"
#include "pdf/interface/guard.h"

#include <algorithm>
#include <type_traits>

using namespace Corvane;

namespace {

using TOfDocument = TSettings::TOfDocument;

template <class Type>
Type& Find(IPDF* pdf, Type TSettings::*setting)
{
    return static_cast<CPDFCore&>(*pdf).Settings.*setting;
}

template <class Type>
Type& Find(IPDF* pdf, Type TOfDocument::*setting)
{
    return static_cast<CPDFCore&>(*pdf).Settings.Document.*setting;
}

// Settings that are only kept here can't fail.
template <class Group, class Type>
auto Get(IPDF* pdf, Type Group::*setting) -> std::conditional_t<std::is_same_v<Type, bool>, int32_t, Type>
{
    return pdf ? Find(pdf, setting) : Type{};
}

template <class Group, class Type>
int32_t Set(IPDF* pdf, Type Group::*setting, std::type_identity_t<Type> value)
{
    if (!pdf) return 0;
    Find(pdf, setting) = value;
    return 1;
}

int32_t SetEnum(IPDF* pdf, const char* method, int32_t TSettings::*setting, int32_t value, int32_t highest)
{
    return Succeeded(pdf, method, [&](CPDFCore& core) {
        if (value < 0 || value > highest) throw CDrvException(Error::EnumConstantNotDefined);
        core.Settings.*setting = value;
    });
}

template <class Type>
int32_t SetWithin(IPDF* pdf, const char* method, Type TSettings::*setting, std::type_identity_t<Type> value,
                  std::type_identity_t<Type> lowest, std::type_identity_t<Type> highest)
{
    return Succeeded(pdf, method, [&](CPDFCore& core) {
        if (!(value >= lowest && value <= highest)) throw CDrvException(Error::InvalidValue);
        core.Settings.*setting = value;
    });
}

} // namespace

// Writing documents

int32_t pdfSetAllocBy(IPDF* pdf, int32_t kilobytes)
{
    constexpr int32_t kTooMany = 1 << 21; // the bytes don't fit an int32_t
    const int32_t bytes = kilobytes < 1 ? 1024 : kilobytes < kTooMany ? kilobytes * 1024 : 1 << 20;
    if (!Set(pdf, &TSettings::AllocBy, bytes)) return 0;
    return kilobytes < kTooMany ? bytes / 1024 : 1000;
}

int32_t pdfGetAllocBy(IPDF* pdf)
{
    return Get(pdf, &TSettings::AllocBy);
}

int32_t pdfSetProgressProc(IPDF* pdf, void* userData, TInitProgressProc initProgress, TProgressProc progress)
{
    return Set(pdf, &TSettings::OnProgressData, userData) && Set(pdf, &TSettings::OnInitProgress, initProgress) &&
           Set(pdf, &TSettings::OnProgress, progress);
}

int32_t pdfSetCompressionFilter(IPDF* pdf, int32_t filter)
{
    return Succeeded(pdf, "SetCompressionFilter", [&](CPDFCore& core) {
        if ((filter < PDF_FILTER_FLATE || filter > PDF_FILTER_FAX_G4) && filter != PDF_FILTER_JPEG2000)
            throw CDrvException(Error::EnumConstantNotDefined);
        core.Settings.CompressionFilter = filter;
    });
}

int32_t pdfGetCompressionFilter(IPDF* pdf)
{
    return Get(pdf, &TSettings::CompressionFilter);
}

int32_t pdfSetCompressionLevel(IPDF* pdf, int32_t level)
{
    return SetWithin(pdf, "SetCompressionLevel", &TSettings::CompressionLevel, level, PDF_COMPRESSION_NONE,
                     PDF_COMPRESSION_BEST);
}

int32_t pdfGetCompressionLevel(IPDF* pdf)
{
    return Get(pdf, &TSettings::CompressionLevel);
}

int32_t pdfSetPDFVersion(IPDF* pdf, int32_t version)
{
    return Succeeded(pdf, "SetPDFVersion", [&](CPDFCore& core) {
        if (version < PDF_VERSION_1_0 || version > PDF_VERSION_A3U) throw CDrvException(Error::InvalidValue);
        core.Settings.Document.PDFVersion = version;
    });
}

int32_t pdfGetPDFVersion(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::PDFVersion);
}

int32_t pdfSetPageLayout(IPDF* pdf, int32_t layout)
{
    return Set(pdf, &TOfDocument::PageLayout, layout);
}

int32_t pdfGetPageLayout(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::PageLayout);
}

int32_t pdfSetPageMode(IPDF* pdf, int32_t mode)
{
    return Set(pdf, &TOfDocument::PageMode, mode);
}

int32_t pdfGetPageMode(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::PageMode);
}

int32_t pdfSetTrapped(IPDF* pdf, int32_t trapped)
{
    return Set(pdf, &TOfDocument::Trapped, trapped != 0) && Set(pdf, &TOfDocument::TrappedIsSet, true);
}

int32_t pdfGetTrapped(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::Trapped);
}

// Drawing and text

int32_t pdfSetGStateFlags(IPDF* pdf, int32_t flags, int32_t reset)
{
    return Set(pdf, &TSettings::GStateFlags, reset ? flags : pdfGetGStateFlags(pdf) | flags);
}

int32_t pdfGetGStateFlags(IPDF* pdf)
{
    return Get(pdf, &TSettings::GStateFlags);
}

int32_t pdfSetTabLen(IPDF* pdf, int32_t spaces)
{
    return SetWithin(pdf, "SetTabLen", &TSettings::TabLen, spaces, 1, 256);
}

int32_t pdfGetTabLen(IPDF* pdf)
{
    return Get(pdf, &TSettings::TabLen);
}

int32_t pdfSetBidiMode(IPDF* pdf, int32_t mode)
{
    return SetEnum(pdf, "SetBidiMode", &TSettings::BidiMode, mode, PDF_BIDI_OFF);
}

int32_t pdfGetBidiMode(IPDF* pdf)
{
    return Get(pdf, &TSettings::BidiMode);
}

int32_t pdfSetUseVisibleCoords(IPDF* pdf, int32_t use)
{
    return Succeeded(pdf, "SetUseVisibleCoords", [&](CPDFCore& core) {
        core.Settings.UseVisibleCoords = use != 0;
        core.In<CPDFDrawing>().State().DirectMatrix.reset();
    });
}

int32_t pdfGetUseVisibleCoords(IPDF* pdf)
{
    return Get(pdf, &TSettings::UseVisibleCoords);
}

// Fonts

int32_t pdfSetFontSelMode(IPDF* pdf, int32_t mode)
{
    return SetWithin(pdf, "SetFontSelMode", &TSettings::FontSelMode, mode, PDF_FONT_SELECT_FAMILY_NAME,
                     PDF_FONT_SELECT_FULL_NAME);
}

int32_t pdfGetFontSelMode(IPDF* pdf)
{
    return Get(pdf, &TSettings::FontSelMode);
}

int32_t pdfSetFontSearchOrder(IPDF* pdf, const int32_t order[4])
{
    return order ? pdfSetFontSearchOrderEx(pdf, order[0], order[1], order[2], order[3]) : 0;
}

int32_t pdfSetFontSearchOrderEx(IPDF* pdf, int32_t first, int32_t second, int32_t third, int32_t fourth)
{
    return Set(pdf, &TSettings::FontSearchOrder, {first, second, third, fourth});
}

int32_t pdfGetFontSearchOrder(IPDF* pdf, int32_t order[4])
{
    if (!pdf || !order) return 0;
    std::ranges::copy(Get(pdf, &TSettings::FontSearchOrder), order);
    return 1;
}

int32_t pdfSetUseStdFonts(IPDF* pdf, int32_t use)
{
    return Set(pdf, &TSettings::UseStdFonts, use != 0);
}

int32_t pdfGetUseStdFonts(IPDF* pdf)
{
    return Get(pdf, &TSettings::UseStdFonts);
}

int32_t pdfSetUseSystemFonts(IPDF* pdf, int32_t use)
{
    return Set(pdf, &TSettings::UseSystemFonts, use != 0);
}

int32_t pdfGetUseSystemFonts(IPDF* pdf)
{
    return Get(pdf, &TSettings::UseSystemFonts);
}

int32_t pdfSetItalicAngle(IPDF* pdf, double angle)
{
    return SetWithin(pdf, "SetItalicAngle", &TSettings::ItalicAngle, angle, -30.0, 30.0);
}

double pdfGetItalicAngle(IPDF* pdf)
{
    return Get(pdf, &TSettings::ItalicAngle);
}

// Importing

int32_t pdfSetImportFlags(IPDF* pdf, int32_t flags)
{
    return Set(pdf, &TSettings::ImportFlags, flags);
}

int32_t pdfGetImportFlags(IPDF* pdf)
{
    return Get(pdf, &TSettings::ImportFlags);
}

int32_t pdfSetImportFlags2(IPDF* pdf, int32_t flags)
{
    return Set(pdf, &TSettings::ImportFlags2, flags);
}

int32_t pdfSetUseExactPwd(IPDF* pdf, int32_t use)
{
    return Set(pdf, &TOfDocument::UseExactPwd, use != 0);
}

int32_t pdfGetUseExactPwd(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::UseExactPwd);
}

int32_t pdfSetUseGlobalImpFiles(IPDF* pdf, int32_t use)
{
    return Set(pdf, &TSettings::UseGlobalImpFiles, use != 0);
}

int32_t pdfGetUseGlobalImpFiles(IPDF* pdf)
{
    return Get(pdf, &TSettings::UseGlobalImpFiles);
}

// Images

int32_t pdfSetJPEGQuality(IPDF* pdf, int32_t quality)
{
    return Succeeded(pdf, "SetJPEGQuality", [&](CPDFCore& core) {
        if (quality < -1000 || quality == 0 || quality > 1000) throw CDrvException(Error::InvalidValue);
        core.Settings.JPEGQuality = quality;
    });
}

int32_t pdfGetJPEGQuality(IPDF* pdf)
{
    return Get(pdf, &TSettings::JPEGQuality);
}

int32_t pdfSetDefBitsPerPixel(IPDF* pdf, int32_t bitsPerPixel)
{
    return SetWithin(pdf, "SetDefBitsPerPixel", &TSettings::DefBitsPerPixel, bitsPerPixel, 4, 24);
}

int32_t pdfGetDefBitsPerPixel(IPDF* pdf)
{
    return Get(pdf, &TSettings::DefBitsPerPixel);
}

int32_t pdfSetResolution(IPDF* pdf, int32_t resolution)
{
    return SetWithin(pdf, "SetResolution", &TSettings::Resolution, resolution, 72, 4800);
}

int32_t pdfGetResolution(IPDF* pdf)
{
    return Get(pdf, &TSettings::Resolution);
}

int32_t pdfSetSaveNewImageFormat(IPDF* pdf, int32_t use)
{
    return Set(pdf, &TOfDocument::SaveNewImageFormat, use != 0);
}

int32_t pdfGetSaveNewImageFormat(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::SaveNewImageFormat);
}

int32_t pdfSetUseTransparency(IPDF* pdf, int32_t use)
{
    return Set(pdf, &TOfDocument::UseTransparency, use != 0);
}

int32_t pdfGetUseTransparency(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::UseTransparency);
}

int32_t pdfSetTransparentColor(IPDF* pdf, uint32_t color)
{
    return Succeeded(pdf, "SetTransparentColor", [&](CPDFImages& images) { images.SetTransparentColor(color); });
}

uint32_t pdfGetTransparentColor(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::TransparentColor);
}

// Annotations and form fields

int32_t pdfSetAnnotFlags(IPDF* pdf, int32_t flags)
{
    return Set(pdf, &TOfDocument::AnnotFlags, flags ? pdfGetAnnotFlags(pdf) | flags : 0);
}

int32_t pdfGetAnnotFlags(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::AnnotFlags);
}

int32_t pdfSetIconColor(IPDF* pdf, uint32_t color)
{
    return Set(pdf, &TOfDocument::IconColor, color);
}

uint32_t pdfGetIconColor(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::IconColor);
}

int32_t pdfSetBorderStyle(IPDF* pdf, int32_t style)
{
    return Set(pdf, &TSettings::BorderStyle, style);
}

int32_t pdfGetBorderStyle(IPDF* pdf)
{
    return Get(pdf, &TSettings::BorderStyle);
}

int32_t pdfSetLinkHighlightMode(IPDF* pdf, int32_t mode)
{
    return Set(pdf, &TOfDocument::LinkHighlightMode, mode);
}

int32_t pdfGetLinkHighlightMode(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::LinkHighlightMode);
}

int32_t pdfSetCheckBoxChar(IPDF* pdf, int32_t checkBoxChar)
{
    return Set(pdf, &TSettings::CheckBoxChar, checkBoxChar);
}

int32_t pdfGetCheckBoxChar(IPDF* pdf)
{
    return Get(pdf, &TSettings::CheckBoxChar);
}

int32_t pdfSetFieldBackColor(IPDF* pdf, uint32_t color)
{
    return Succeeded(pdf, "SetFieldBackColor", [&](CPDFCore& core) {
        core.Settings.FieldBackColor = {color, core.In<CPDFDrawing>().State().Fill.Color.DeviceModel()};
    });
}

int32_t pdfSetFieldBorderColor(IPDF* pdf, uint32_t color)
{
    return Succeeded(pdf, "SetFieldBorderColor", [&](CPDFCore& core) {
        core.Settings.FieldBorderColor = {color, core.In<CPDFDrawing>().State().Stroke.Color.DeviceModel()};
    });
}

int32_t pdfSetFieldTextColor(IPDF* pdf, uint32_t color)
{
    return Succeeded(pdf, "SetFieldTextColor", [&](CPDFCore& core) {
        if (color == kNoColor) throw CDrvException(Error::TransparentTextColor);
        core.Settings.FieldTextColor = {color, core.In<CPDFDrawing>().State().Fill.Color.DeviceModel()};
    });
}

uint32_t pdfGetFieldBackColor(IPDF* pdf)
{
    return Get(pdf, &TSettings::FieldBackColor).Value;
}

uint32_t pdfGetFieldBorderColor(IPDF* pdf)
{
    return Get(pdf, &TSettings::FieldBorderColor).Value;
}

uint32_t pdfGetFieldTextColor(IPDF* pdf)
{
    return Get(pdf, &TSettings::FieldTextColor).Value;
}

int32_t pdfSetNeedAppearance(IPDF* pdf, int32_t needed)
{
    return Set(pdf, &TOfDocument::NeedAppearance, needed != 0);
}

int32_t pdfGetNeedAppearance(IPDF* pdf)
{
    return Get(pdf, &TOfDocument::NeedAppearance);
}

// Metafiles

int32_t pdfSetMetaConvFlags(IPDF* pdf, int32_t flags)
{
    return Set(pdf, &TSettings::MetaConvFlags, flags);
}

int32_t pdfGetMetaConvFlags(IPDF* pdf)
{
    return Get(pdf, &TSettings::MetaConvFlags);
}

int32_t pdfSetWMFDefExtent(IPDF* pdf, int32_t width, int32_t height)
{
    return Set(pdf, &TSettings::WMFDefExtent, {width, height});
}

int32_t pdfGetWMFDefExtent(IPDF* pdf, int32_t* width, int32_t* height)
{
    return Succeeded(pdf, "GetWMFDefExtent", [&](const CPDFCore& core) {
        if (!width || !height) throw CDrvException(Error::PointerIsNull);
        *width = core.Settings.WMFDefExtent[0];
        *height = core.Settings.WMFDefExtent[1];
    });
}

int32_t pdfSetWMFPixelPerInch(IPDF* pdf, int32_t resolution)
{
    return SetWithin(pdf, "SetWMFPixelPerInch", &TSettings::WMFPixelPerInch, resolution, 2000, 3000);
}

int32_t pdfGetWMFPixelPerInch(IPDF* pdf)
{
    return Get(pdf, &TSettings::WMFPixelPerInch);
}

int32_t pdfSetEMFFrameDPI(IPDF* pdf, int32_t resolutionX, int32_t resolutionY)
{
    return Succeeded(pdf, "SetEMFFrameDPI", [&](CPDFCore& core) {
        if (resolutionX == 0 || resolutionY == 0) throw CDrvException(Error::InvalidValue);
        core.Settings.EMFFrameDPI = {resolutionX, resolutionY};
    });
}

int32_t pdfSetEMFPatternDistance(IPDF* pdf, double distance)
{
    return Succeeded(pdf, "SetEMFPatternDistance", [&](CPDFCore& core) {
        if (!(distance > 1.0)) throw CDrvException(Error::InvalidValue);
        core.Settings.EMFPatternDistance = distance;
    });
}

double pdfGetEMFPatternDistance(IPDF* pdf)
{
    return Get(pdf, &TSettings::EMFPatternDistance);
}
