/*
 * Turns the font dictionaries of a PDF into plain structures from which the classes of imported
 * fonts are built. ReadFontDictInfo gathers what the kinds of font share, ReadSimpleFontCodes the
 * tables of fonts with one-byte codes, and ReadCMapSource and ReadCIDFont the two sides of a
 * composite font. Streams are passed on as importer streams without being decoded here. Entries
 * that are missing or of the wrong type mostly become zero, empty or a default instead of an
 * error. Font programs and the budget for array items live in state kept by the importer, so they
 * are shared between fonts.
 */
#include "pdf/import/font_dictionaries.h"

#include "core/base/bytes.h"
#include "core/errors/work_budget.h"
#include "core/errors/work_limits.h"
#include "font/cmap/cmap_parser.h"

#include <algorithm>
#include <map>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr size_t kCodeCount = 256;

// Fetched through importer.State, so the cache and the budget outlast the reading of a single
// font.
struct TFontsOfFile {
    std::map<int32_t, std::shared_ptr<CEmbeddedProgram>> Programs; // by object number
    // For the items of arrays, of which one may be named by every font, and in /W many times.
    WorkBudget Items{Limits::kFontArrayItems};
};

// The size is charged before the items are copied out, and again at each use: an array of 1000
// items named by 50 fonts costs 50,000.
std::vector<CFileValue> ItemsOf(CImporter& importer, const CFileValue& array)
{
    importer.State<TFontsOfFile>().Items.Spend(array.Size());
    return array.Items();
}

std::unique_ptr<CComprStream> StreamOrNull(CImporter& importer, const CFileValue& value)
{
    return value.IsStream() ? std::make_unique<CComprStream>(importer.Stream(value)) : nullptr;
}

std::shared_ptr<CEmbeddedProgram> ReadProgram(CImporter& importer, const CFileValue& descriptor)
{
    using enum CPDFFontFile::TKind;
    using enum CPDFFontFile::TSubtype;
    // The order of the keys decides: the first one that holds a stream wins, so a descriptor with
    // both /FontFile and /FontFile2 yields a Type1 program.
    for (const auto& [key, kind] : {std::pair{"/FontFile", Type1}, {"/FontFile2", TrueType}, {"/FontFile3", Other}}) {
        const CFileValue stream = descriptor[key];
        if (!stream.IsStream()) continue;
        // The lookup creates an empty entry, which is filled through this reference. Descriptors
        // that name the same stream object therefore share one program, and its kind stays that of
        // the key under which it was first met.
        auto& program = importer.State<TFontsOfFile>().Programs[stream.ObjectNumber()];
        if (program) return program;
        program = std::make_shared<CEmbeddedProgram>(kind);
        CPDFFontFile& file = program->File;
        file.Stream = importer.Stream(stream);
        file.Length1 = stream["/Length1"].Int().value_or(0);
        file.Length2 = stream["/Length2"].Int().value_or(0);
        file.Length3 = stream["/Length3"].Int().value_or(0);
        const CFileValue subtype = stream["/Subtype"];
        // Only /FontFile3 depends on its /Subtype; a missing or unknown one counts as Type1C.
        if (kind == Other)
            file.Subtype = subtype.Is("/OpenType") ? OpenType : subtype.Is("/CIDFontType0C") ? CIDFontType0C : Type1C;
        return program;
    }
    return nullptr;
}

std::unique_ptr<CPDFFontDescriptor> ReadDescriptor(const CFileValue& value)
{
    using D = CPDFFontDescriptor;
    // Pairs each key with the member that takes its number, so a further plain number needs only a
    // row here. Absent ones become 0.
    constexpr std::pair<std::string_view, float D::*> kNumbers[] = {
        {"/Ascent", &D::Ascent},   {"/AvgWidth", &D::AvgWidth},     {"/CapHeight", &D::CapHeight},
        {"/Descent", &D::Descent}, {"/FontWeight", &D::FontWeight}, {"/ItalicAngle", &D::ItalicAngle},
        {"/Leading", &D::Leading}, {"/MaxWidth", &D::MaxWidth},     {"/MissingWidth", &D::MissingWidth},
        {"/StemH", &D::StemH},     {"/StemV", &D::StemV},           {"/XHeight", &D::XHeight},
    };
    auto descriptor = std::make_unique<CPDFFontDescriptor>();
    for (const auto& [key, member] : kNumbers) (*descriptor).*member = value[key].Float().value_or(0);
    descriptor->FontName = TNameValue(ReadFontName(value["/FontName"]));
    descriptor->FontStretch = TNameValue(value["/FontStretch"].Name());
    descriptor->Lang = TNameValue(value["/Lang"].Name());
    descriptor->FontFamily = CString::FromPdf(value["/FontFamily"].String());
    descriptor->Flags = static_cast<uint32_t>(value["/Flags"].Int().value_or(0));
    for (size_t i = 0; i < descriptor->FontBBox.size(); ++i)
        descriptor->FontBBox[i] = value["/FontBBox"][i].Number().value_or(0);
    return descriptor;
}

// None stands both for no base encoding and for a name not listed here.
CPDFEncoding::TBase BaseEncodingOf(const CFileValue& name)
{
    using enum CPDFEncoding::TBase;
    if (name.Is("/WinAnsiEncoding")) return WinAnsi;
    if (name.Is("/MacRomanEncoding")) return MacRoman;
    return name.Is("/MacExpertEncoding") ? MacExpert : None;
}

// Problems with /FirstChar and /LastChar are logged but do not stop the reading. With a first code
// of 32, a last of 34 and five widths, the end is 37 by the array and 35 by /LastChar, so three
// widths are kept, for 32 to 34.
void ReadWidths(CImporter& importer, const CFileValue& font, TSimpleFontCodes& codes)
{
    const CFileValue widths = font["/Widths"];
    if (widths.Size() == 0) return;
    const auto first = font["/FirstChar"].Int();
    const auto last = font["/LastChar"].Int();
    if (!first || !last)
        importer.Log("Missing FirstChar / LastChar in font resource!", font);
    else if (*first < 0 || *last < *first || *last > UINT8_MAX)
        importer.Log("Invalid value for First and LastChar in font!", font);

    const int64_t firstCode = first.value_or(0);
    int64_t end = std::min<int64_t>(firstCode + static_cast<int64_t>(widths.Size()), kCodeCount);
    // A /LastChar below /FirstChar sets no bound; the length of the array alone then counts.
    if (first && last && *last >= *first) end = std::min(end, int64_t{*last} + 1);
    codes.FirstChar = static_cast<uint8_t>(std::clamp<int64_t>(firstCode, 0, UINT8_MAX));
    // Widths of negative codes are skipped, not shifted: with a first code of -2 and five widths,
    // codes 0 to 2 take the third to the fifth, and FirstChar is 0.
    for (int64_t code = std::max<int64_t>(firstCode, 0); code < end; ++code)
        codes.Widths.push_back(widths[static_cast<size_t>(code - firstCode)].Float().value_or(0));
}

TCIDSystemInfo ReadCollection(const CFileValue& info)
{
    return {ReadFontName(info["/Registry"]), ReadFontName(info["/Ordering"]), info["/Supplement"].Int().value_or(0)};
}

// "first [metrics metrics ...]" and "first last metrics", where metrics are one number in /W and three in /W2.
CCIDMetrics ReadCIDMetrics(CImporter& importer, const CFileValue& array, size_t numberCount)
{
    std::vector<CCIDMetrics::TEntry> entries;
    const auto add = [&](int64_t first, int64_t last, std::span<const CFileValue> values) {
        // The span may run on into the entries that follow, so numbers past numberCount have to be
        // given as 0 and not read from it.
        const auto number = [&](size_t i) { return i < numberCount ? values[i].Float().value_or(0) : 0; };
        // An entry whose first metric is no number is dropped; a later metric that is none becomes
        // 0.
        if (values.front().Number()) entries.push_back({first, last, {number(0), number(1), number(2)}});
    };
    const std::vector<CFileValue> items = ItemsOf(importer, array);
    // Each round takes one whole entry off the front. In /W, [10 [500 600] 20 22 700] gives 500 to
    // CID 10, 600 to CID 11 and 700 to CIDs 20 to 22.
    for (std::span rest(items); rest.size() >= 2;) {
        int64_t cid = rest[0].Int().value_or(0);
        if (rest[1].IsArray()) {
            const std::vector<CFileValue> list = ItemsOf(importer, rest[1]);
            // Left-over numbers at the end of a list, such as two of the three that /W2 needs, are
            // ignored.
            for (size_t i = 0; i + numberCount <= list.size(); i += numberCount, ++cid)
                add(cid, cid, std::span(list).subspan(i));
            rest = rest.subspan(2);
        } else {
            // A range cut short ends the reading, but the entries found so far are kept.
            if (rest.size() < 2 + numberCount) break;
            add(cid, rest[1].Int().value_or(-1), rest.subspan(2));
            rest = rest.subspan(2 + numberCount);
        }
    }
    return CCIDMetrics(entries);
}

} // namespace

// Only the string form is cut to kLongestName; a name is returned whole but for its first
// character.
std::string ReadFontName(const CFileValue& value)
{
    constexpr size_t kLongestName = 4096;
    return value.IsName() ? value.Name().substr(1) : std::string(TextOf(value.String()).substr(0, kLongestName));
}

// The descriptor is a parameter of its own because a composite font has it in its descendant, not
// in the font dictionary. Without a descriptor, Descriptor and Program stay null.
TFontDictInfo ReadFontDictInfo(CImporter& importer, int32_t type, const CFileValue& font, const CFileValue& descriptor)
{
    TFontDictInfo info;
    info.Type = type;
    info.BaseFont = ReadFontName(font[type == PDF_FONT_KIND_TYPE3 ? "/Name" : "/BaseFont"]);
    info.ToUnicode = StreamOrNull(importer, font["/ToUnicode"]);
    // A prefix is enough, so /Identity-H and /Identity-V count as well as /Identity.
    info.HasIdentityToUnicode = font["/ToUnicode"].Name().starts_with("/Identity");
    if (!descriptor.IsDictionary()) return info;
    info.Descriptor = ReadDescriptor(descriptor);
    if (type != PDF_FONT_KIND_TYPE3) info.Program = ReadProgram(importer, descriptor);
    // This is a bare pointer into the shared program, so whoever keeps the descriptor must keep
    // Program too.
    if (info.Program) info.Descriptor->FontFile = &info.Program->File;
    return info;
}

TSimpleFontCodes ReadSimpleFontCodes(CImporter& importer, const CFileValue& font)
{
    TSimpleFontCodes codes;
    const CFileValue encoding = font["/Encoding"];
    // /Encoding is either the name of an encoding or a dictionary that holds one under
    // /BaseEncoding.
    codes.BaseEncoding = BaseEncodingOf(encoding.IsName() ? encoding : encoding["/BaseEncoding"]);
    int64_t code = 0;
    // A number sets the code for the next name, and each name moves it on by one: [65 /A /B 200
    // /x] maps 65 to A, 66 to B and 200 to x.
    for (const CFileValue& item : ItemsOf(importer, encoding["/Differences"])) {
        if (!item.IsName()) {
            if (const auto first = item.Int()) code = *first;
            continue;
        }
        // Names outside 0 to 255 are left out but still counted, so those after them keep their
        // places.
        if (std::in_range<uint8_t>(code)) codes.Differences[static_cast<uint8_t>(code)] = ReadFontName(item);
        ++code;
    }
    ReadWidths(importer, font, codes);
    return codes;
}

// Follows /UseCMap from the font's own CMap to the ones it builds on, in that order. A stream that
// uses /Identity-H gives one embedded CMap and the name Identity-H; an encoding that is just a
// name gives no embedded ones.
TCMapSource ReadCMapSource(CImporter& importer, const CFileValue& encoding)
{
    TCMapSource source;
    CFileValue cmap = encoding;
    for (; cmap.IsStream(); cmap = cmap["/UseCMap"]) {
        // The limit also ends a chain that leads back to itself, which would otherwise go on
        // forever.
        if (source.Embedded.size() == kMostUsedCMaps) {
            importer.Log(Error::ErrorLoadingCMapFile, encoding);
            break;
        }
        TCMapInfo info;
        info.Name = ReadFontName(cmap["/CMapName"]);
        info.Collection = ReadCollection(cmap["/CIDSystemInfo"]);
        info.WMode = cmap["/WMode"].Int().value_or(0);
        source.Embedded.push_back({importer.Stream(cmap), std::move(info)});
    }
    source.Name = ReadFontName(cmap);
    return source;
}

TCIDFont ReadCIDFont(CImporter& importer, const CFileValue& descendant)
{
    TCIDFont font;
    font.Collection = ReadCollection(descendant["/CIDSystemInfo"]);
    // A name such as /Identity is no stream, so the map is then null.
    font.CIDToGIDMap = StreamOrNull(importer, descendant["/CIDToGIDMap"]);
    font.Widths = ReadCIDMetrics(importer, descendant["/W"], 1);
    font.DefaultWidth = descendant["/DW"].Float().value_or(font.DefaultWidth);
    font.VerticalMetrics = ReadCIDMetrics(importer, descendant["/W2"], 3);
    // Any length but two leaves both defaults of TCIDFont as they are.
    if (const CFileValue defaults = descendant["/DW2"]; defaults.Size() == 2) {
        font.DefaultOriginY = defaults[size_t{0}].Float().value_or(font.DefaultOriginY);
        font.DefaultVerticalAdvance = defaults[size_t{1}].Float().value_or(font.DefaultVerticalAdvance);
    }
    return font;
}

} // namespace Corvane
