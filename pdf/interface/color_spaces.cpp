/*
 * Turns the colour space calls of the C interface into calls on CPDFColors and the spot colour
 * functions. An entry point hands a lambda to Value or Succeeded with the method's name, and the
 * lambda checks its arguments, throws CDrvException on bad ones and passes the rest on. Colorant
 * names take one of two paths: Colorant converts them by the document's text setting unless the
 * caller flags them as raw, while RawColorant, used for renaming, takes the bytes as they are. The
 * flag travels inside an ordinary count or handle, so TFlagged has to split it off before the
 * number is used.
 */
#include "core/bytes/read_file.h"
#include "pdf/color/color.h"
#include "pdf/color/spot_colors.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

using namespace Corvane;
using DOCDRV::CString;
using DOCDRV::TNameValue;

namespace {

// A handle or a count that may come with PDF_RAW_COLORANT_NAMES. Negative handles, as device colour spaces have them,
// say nothing.
struct TFlagged {
    // A count of 3 with the flag gives Value 3 and RawNames true. The sign is tested first because
    // -1 has every bit set: masking it would spoil the handle and the flag would seem to be on.
    explicit TFlagged(int32_t argument)
        : Value(argument < 0 ? argument : argument & ~PDF_RAW_COLORANT_NAMES),
          RawNames(argument >= 0 && (argument & PDF_RAW_COLORANT_NAMES) != 0)
    {}

    int32_t Value;
    bool RawNames;
};

// The text of a name is UTF-8 in the file.
TNameValue Colorant(IPDF* pdf, const char* text, bool isRaw)
{
    if (!text) throw CDrvException(Error::StringIsNull);
    const bool isUTF8 = static_cast<CPDFCore&>(*pdf).Settings.IsUTF8();
    // Raw names and names from a program that works in UTF-8 already have the bytes that the file
    // needs. Other text has to go through CString to be converted.
    return isRaw || isUTF8 ? TNameValue(text) : TNameValue::FromText(CString(text));
}

// A null list is fine as long as the count is 0 and gives an empty vector, so a caller that needs
// at least one name must check for that itself. A null entry within the list throws in Colorant.
// The count must already be free of the raw flag, or it would fail the upper limit.
std::vector<TNameValue> Colorants(IPDF* pdf, const char* const* texts, int32_t count, bool areRaw)
{
    if (count < 0) throw CDrvException(Error::InvalidValue);
    if (count > static_cast<int32_t>(TPDFColor::kMaxComponents)) throw CDrvException(Error::TooManyColorants);
    if (count > 0 && !texts) throw CDrvException(Error::StringIsNull);
    std::vector<TNameValue> names;
    for (int32_t i = 0; i < count; ++i) names.push_back(Colorant(pdf, texts[i], areRaw));
    return names;
}

// A name as it stands in the file. What some programs put before UTF-8 text isn't a part of it.
TNameValue RawColorant(const char* text)
{
    std::string_view name = text ? text : "";
    // The first mark is U+FEFF in UTF-8, the second is U+FFFE, the same mark with its bytes
    // swapped. One mark at most is dropped, so EF BB BF followed by Gold gives Gold.
    for (const std::string_view mark : {"\xEF\xBB\xBF", "\xEF\xBF\xBE"})
        if (name.starts_with(mark)) return TNameValue(name.substr(mark.size()));
    return TNameValue(name);
}

// Serves the narrow and the wide entry point, which therefore report errors under the same method
// name. The profile is read inside the guarded call, so an exception from reading passes through
// the guard like any other.
template <class Char>
int32_t CreateICCBased(IPDF* pdf, const Char* path)
{
    return Value(pdf, "CreateICCBasedColorSpace",
                 [&](CPDFColors& colors) { return colors.CreateICCBased(DOCDRV::ReadFile(Path(path))); });
}

// The narrow path wins when both are given. No path at all gives nullopt, which keeps a profile
// that wasn't named apart from one with an empty path.
std::optional<std::string> ProfilePath(const char* path8, const char16_t* path16)
{
    if (path8) return Path(path8);
    if (path16) return Path(path16);
    return std::nullopt;
}

} // namespace

int32_t pdfGetColorSpaceCount(IPDF* pdf)
{
    return Value(pdf, "GetColorSpaceCount", [](const CPDFColors& colors) { return colors.Count(); });
}

int32_t pdfCreateCIEColorSpace(IPDF* pdf, int32_t type, const float* whitePoint, const float* blackPoint,
                               const float* gammaOrRange, const float* matrix)
{
    return Value(pdf, "CreateCIEColorSpace", [&](CPDFColors& colors) {
        return colors.CreateCIE(type, whitePoint, blackPoint, gammaOrRange, matrix);
    });
}

int32_t pdfCreateICCBasedColorSpaceA(IPDF* pdf, const char* path)
{
    return CreateICCBased(pdf, path);
}

int32_t pdfCreateICCBasedColorSpaceW(IPDF* pdf, const char16_t* path)
{
    return CreateICCBased(pdf, path);
}

int32_t pdfCreateICCBasedColorSpaceEx(IPDF* pdf, const void* buffer, uint32_t bufferSize)
{
    return Value(pdf, "CreateICCBasedColorSpaceEx", [&](CPDFColors& colors) {
        // Checked before the span is formed, so CreateICCBased doesn't get an empty profile from
        // here.
        if (!buffer || bufferSize == 0) throw CDrvException(Error::BufferIsNull);
        return colors.CreateICCBased({static_cast<const uint8_t*>(buffer), bufferSize});
    });
}

int32_t pdfCreateIndexedColorSpace(IPDF* pdf, int32_t baseType, int32_t baseHandle, const uint8_t* colorTable,
                                   int32_t colorCount)
{
    return Value(pdf, "CreateIndexedColorSpace", [&](CPDFColors& colors) {
        return colors.CreateIndexed({baseType, baseHandle}, colorTable, colorCount);
    });
}

int32_t pdfCreateSeparationCS(IPDF* pdf, const char* colorant, int32_t alternateType, int32_t alternateHandle,
                              uint32_t color)
{
    return Value(pdf, "CreateSeparationCS", [&](CPDFColors& colors) {
        // With a single colorant there is no count to carry the raw flag, so it comes with the
        // alternate handle. From here on handle.Value must be used, not alternateHandle.
        const TFlagged handle(alternateHandle);
        return CreateSeparation(colors, Colorant(pdf, colorant, handle.RawNames), {alternateType, handle.Value}, color);
    });
}

int32_t pdfChangeSeparationColor(IPDF* pdf, int32_t separation, uint32_t color, int32_t alternateType,
                                 int32_t alternateHandle)
{
    return Succeeded(pdf, "ChangeSeparationColor", [&](CPDFColors& colors) {
        ChangeSeparationColor(colors, separation, color, {alternateType, alternateHandle});
    });
}

int32_t pdfCreateDeviceNColorSpace(IPDF* pdf, const char* const* colorants, int32_t colorantCount, const char* program,
                                   int32_t alternateType, int32_t alternateHandle)
{
    return Value(pdf, "CreateDeviceNColorSpace", [&](CPDFColors& colors) {
        // Here the flag comes with the count, and the alternate handle is passed on untouched.
        const TFlagged count(colorantCount);
        std::vector<TNameValue> names = Colorants(pdf, colorants, count.Value, count.RawNames);
        // Colorants accepts an empty list, but a DeviceN space needs at least one name as well as
        // its program.
        if (names.empty() || !program) throw CDrvException(Error::StringIsNull);
        return CreateDeviceN(colors, std::move(names), program, {alternateType, alternateHandle});
    });
}

int32_t pdfAddDeviceNProcessColorants(IPDF* pdf, int32_t deviceN, const char* const* components, int32_t componentCount,
                                      int32_t processType, int32_t processHandle)
{
    return Succeeded(pdf, "AddDeviceNProcessColorants", [&](CPDFColors& colors) {
        // Process components carry no raw flag: the count is taken literally and the names follow
        // the document's text setting.
        SetProcessColorants(colors, deviceN, Colorants(pdf, components, componentCount, false),
                            {processType, processHandle});
    });
}

int32_t pdfAddDeviceNSeparations(IPDF* pdf, int32_t deviceN, const char* const* colorants, const int32_t* separations,
                                 int32_t colorantCount)
{
    return Succeeded(pdf, "AddDeviceNSeparations", [&](CPDFColors& colors) {
        const TFlagged count(colorantCount);
        const auto names = Colorants(pdf, colorants, count.Value, count.RawNames);
        if (!separations && !names.empty()) throw CDrvException(Error::PointerIsNull);
        // The span's length comes from the names, not from colorantCount, which may still hold the
        // flag and would then reach far beyond the array.
        SetSeparations(colors, deviceN, names, {separations, names.size()});
    });
}

int32_t pdfRenameSpotColor(IPDF* pdf, const char* colorant, const char* newName)
{
    return Value(pdf, "RenameSpotColor", [&](CPDFColors& colors) {
        if (!colorant) throw CDrvException(Error::StringIsNull);
        // The old name must be given, while a null new name goes on as an empty one. Neither is
        // converted, so the old name has to match the bytes in the file.
        return RenameSpotColor(colors, RawColorant(colorant), RawColorant(newName));
    });
}

int32_t pdfInitColorManagement(IPDF* pdf, const TColorProfiles* profiles, int32_t deviceType, int32_t flags)
{
    return Succeeded(pdf, "InitColorManagement", [&](CPDFColors& colors) {
        // Null profiles switch colour management off, a different thing from a structure whose
        // paths are all null, which goes on to InitColorManagement.
        if (!profiles) return colors.EndColorManagement();
        // The entries of Sources are told apart by position alone: RGB, CMYK, Gray.
        const DOCDRV::CLR::TProfilePaths paths{
            .Device = ProfilePath(profiles->DeviceProfileA, profiles->DeviceProfileW),
            .Sources = {ProfilePath(profiles->RGBProfileA, profiles->RGBProfileW),
                        ProfilePath(profiles->CMYKProfileA, profiles->CMYKProfileW),
                        ProfilePath(profiles->GrayProfileA, profiles->GrayProfileW)},
            .Proof = ProfilePath(profiles->ProofProfileA, profiles->ProofProfileW),
        };
        colors.InitColorManagement(paths, static_cast<DOCDRV::ColorModel>(deviceType), flags);
    });
}
