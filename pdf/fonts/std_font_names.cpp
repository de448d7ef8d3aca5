#include "pdf/fonts/std_font_names.h"

#include "core/text/text_compare.h"
#include "pdf/fonts/font_descriptor.h"
#include "pdf/fonts/font_family.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

namespace Corvane {

using DRV_FONT::kStdFonts;
using DRV_FONT::TStdFontRecord;

namespace {

// By standard-font index. The bold, the italic and the bold italic font follow the regular one of each Latin family.
constexpr size_t kCourier = 0;
constexpr size_t kHelvetica = 4;
constexpr size_t kTimes = 8;
constexpr size_t kSymbol = 12;
constexpr size_t kZapfDingbats = 13;

struct TName {
    std::string_view name;
    size_t font;
};

// Other names that programs write for the standard fonts.
constexpr TName kOtherNames[] = {
    {"Arial", 4},         {"Arial,Bold", 5},         {"Arial,Italic", 6},          {"Arial,BoldItalic", 7},
    {"CourierNew", 0},    {"CourierNew,Bold", 1},    {"CourierNew,Italic", 2},     {"CourierNew,BoldItalic", 3},
    {"TimesNewRoman", 8}, {"TimesNewRoman,Bold", 9}, {"TimesNewRoman,Italic", 10}, {"TimesNewRoman,BoldItalic", 11},
};

constexpr TName kFamilies[] = {
    {"Arial", kHelvetica},
    {"Zapf Dingbats BT", kZapfDingbats},
    {"Arial MT", kHelvetica},
    {"Zapf Dingbats", kZapfDingbats},
    {"Courier", kCourier},
    {"Times New Roman PS", kTimes},
    {"Courier New", kCourier},
    {"Times New Roman", kTimes},
    {"Helvetica", kHelvetica},
    {"Times", kTimes},
    {"ITC Zapf Dingbats", kZapfDingbats},
    {"Symbol", kSymbol},
    {"Verdana", kHelvetica},
};

const TStdFontRecord* FindByPostScriptName(std::string_view name)
{
    const auto font = std::ranges::find(kStdFonts, name, &TStdFontRecord::Name);
    return font == kStdFonts.end() ? nullptr : &*font;
}

} // namespace

const TStdFontRecord* StdFontFromName(std::string_view name)
{
    const auto other = std::ranges::find(kOtherNames, name, &TName::name);
    return other == std::end(kOtherNames) ? FindByPostScriptName(name) : &kStdFonts[other->font];
}

const TStdFontRecord& MapStdFontName(const CPDFFontDescriptor* descriptor, std::string_view name)
{
    const TFontFamily family = BuildFamilyNameAndStyle(descriptor, name);
    const auto inStyle = [&](size_t regular) -> const TStdFontRecord& {
        if (regular >= kSymbol) return kStdFonts[regular];
        return kStdFonts[regular + size_t{family.Style.Weight > 500} + 2 * size_t{family.Style.Italic}];
    };
    if (family.IsFamily) {
        const auto known = std::ranges::find_if(kFamilies, [&](const TName& entry) {
            return DOCDRV::CompareStr(entry.name, family.Name, DOCDRV::TextMatch::NoSpacesNoCase) == 0;
        });
        if (known != std::end(kFamilies)) return inStyle(known->font);
    } else if (const TStdFontRecord* const font = FindByPostScriptName(family.Name)) {
        return *font;
    }
    const uint32_t flags = descriptor ? descriptor->Flags : 0;
    if (flags & CPDFFontDescriptor::FixedPitch) return inStyle(kCourier);
    return inStyle(flags & CPDFFontDescriptor::Serif ? kTimes : kHelvetica);
}

} // namespace Corvane
