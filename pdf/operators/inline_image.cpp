#include "pdf/operators/inline_image.h"

#include "core/errors/error.h"
#include "core/parser/file_value.h"
#include "core/parser/parse_value.h"
#include "core/syntax/keyword_table.h"
#include "image/rows/inline_data.h"
#include "pdf/color/color_space.h"
#include "pdf/pages/resource_list.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr auto kDeviceSpaces = MakeKeywordTable<ColorModel>({
    {"/G", ColorModel::Gray},
    {"/DeviceGray", ColorModel::Gray},
    {"/CalGray", ColorModel::Gray},
    {"/RGB", ColorModel::RGB},
    {"/DeviceRGB", ColorModel::RGB},
    {"/CalRGB", ColorModel::RGB},
    {"/CMYK", ColorModel::CMYK},
    {"/DeviceCMYK", ColorModel::CMYK},
});

// Of an array, the name that it begins with.
std::string NameOf(const CFileValue& colorSpace)
{
    return colorSpace.IsArray() ? colorSpace[size_t{0}].Name() : colorSpace.Name();
}

CFileValue ParseDictionary(Scanner& in)
{
    TKeptDictionary dictionary;
    try {
        CValueParser parser;
        for (in.SkipSpacesAndComments(); in.Peek() == '/'; in.SkipSpacesAndComments()) {
            std::string key = UnescapeName(in.ReadToken());
            in.SkipSpacesAndComments();
            dictionary.Entries.push_back({std::move(key), parser.Parse(in)});
        }
    } catch (const CDrvException&) { // beyond the parser's limits
        dictionary = {};
    }
    return CFileValue(std::move(dictionary));
}

TInlineImage ReadDictionary(Scanner& in)
{
    const CFileValue dictionary = ParseDictionary(in);
    const auto entry = [&](std::string_view shortKey, std::string_view key) {
        const CFileValue value = dictionary[shortKey];
        return value ? value : dictionary[key];
    };

    TInlineImage image;
    image.Width = entry("/W", "/Width").Int().value_or(0);
    image.Height = entry("/H", "/Height").Int().value_or(0);
    image.IsImageMask = entry("/IM", "/ImageMask").Bool().value_or(false);
    image.BitsPerComponent = image.IsImageMask ? 1 : entry("/BPC", "/BitsPerComponent").Int().value_or(0);
    image.Interpolate = entry("/I", "/Interpolate").Bool().value_or(false);
    image.Intent = dictionary["/Intent"].Name();
    image.Decode = entry("/D", "/Decode").Floats();
    image.Filters = ReadFilters(entry("/F", "/Filter"), entry("/DP", "/DecodeParms"));

    const CFileValue space = entry("/CS", "/ColorSpace");
    image.ColorSpace = NameOf(space);
    if (space.IsArray() && (image.ColorSpace == "/I" || image.ColorSpace == "/Indexed")) {
        image.ColorSpace = NameOf(space[1]);
        image.MaxIndex = space[2].Int().value_or(0);
        image.Palette = space[3].String();
    }
    return image;
}

size_t ComponentCount(const TInlineImage& image, const CResourceList& resources)
{
    if (image.IsImageMask || image.MaxIndex) return 1;
    if (const auto model = DeviceModelByName(image.ColorSpace)) return ComponentsOf(*model);
    const auto* const space =
        dynamic_cast<IPDFColorSpace*>(resources.Find(TResourceKind::ColorSpace, image.ColorSpace));
    return space ? space->Components() : 1;
}

bool HasSamples(const TInlineImage& image)
{
    return image.Width > 0 && image.Height > 0 && image.BitsPerComponent > 0 && image.BitsPerComponent <= 16;
}

// How much of the rest of the content the image itself claims.
std::optional<size_t> ToldLength(const TInlineImage& image, size_t components, std::span<const uint8_t> rest,
                                 WorkBudget& work)
{
    if (!HasSamples(image)) return std::nullopt;
    const TRasterLayout layout{static_cast<uint32_t>(image.Width), static_cast<uint32_t>(image.Height),
                               static_cast<uint32_t>(image.BitsPerComponent), static_cast<uint32_t>(components)};
    if (!image.Filters.empty()) return InlineDataLength(rest, image.Filters.front(), layout, work);
    if (layout.RowBytes() > rest.size() / layout.Height) return std::nullopt;
    return static_cast<size_t>(layout.RowBytes() * layout.Height);
}

// Samples seldom look like text for long.
bool LooksLikeOperators(std::span<const uint8_t> rest)
{
    constexpr size_t kLookAhead = 12;
    for (const uint8_t byte : rest.first(std::min(rest.size(), kLookAhead))) {
        if (byte == '(') return true;
        const bool isWhite = byte == '\n' || byte == '\r' || byte == '\t' || byte == '\f';
        if (byte > '~' || (byte < ' ' && !isWhite)) return false;
    }
    return true;
}

// Where "EI" stands, or the end of the content.
size_t FindEnd(std::span<const uint8_t> rest)
{
    for (size_t i = 0; i + 2 <= rest.size(); ++i) {
        if (rest[i] != 'E' || rest[i + 1] != 'I') continue;
        const auto behind = rest.subspan(i + 2);
        const bool standsAlone = (i == 0 || rest[i - 1] <= ' ') && (behind.empty() || behind[0] <= ' ');
        if (standsAlone && LooksLikeOperators(behind)) return i;
    }
    return rest.size();
}

} // namespace

std::optional<TInlineImage> ReadInlineImage(Scanner& in, const CResourceList& resources, WorkBudget& work)
{
    TInlineImage image = ReadDictionary(in);
    const bool hasData = in.Peek() == 'I' && in.Peek(1) == 'D';
    if (hasData) in.Skip(in.Peek(2) <= ' ' ? 3 : 2);
    // One byte of white space stands before the data, but a line end may have two.
    if (!image.Filters.empty() && image.Filters.front().Kind != TFilterKind::CCITTFax &&
        image.Filters.front().Kind != TFilterKind::RunLength)
        in.Accept('\n');

    const auto rest = in.Rest();
    const size_t begin = in.Position();
    std::optional<size_t> length = ToldLength(image, ComponentCount(image, resources), rest, work);
    if (length) {
        in.Skip(*length);
        in.SkipSpaces();
    }
    if (!length || !in.MatchKeyword("EI")) {
        length = FindEnd(rest);
        in.Seek(begin + *length);
    }
    in.Skip(2);
    image.Data = rest.first(*length);
    if (!hasData || !HasSamples(image)) return std::nullopt;
    return image;
}

std::optional<ColorModel> DeviceModelByName(std::string_view name)
{
    return kDeviceSpaces.Find(name);
}

} // namespace Corvane
