#include "font/font_aliases.h"

#include "core/text/text_compare.h"

#include <algorithm>
#include <iterator>

namespace DRV_FONT {

namespace {

constexpr DOCDRV::TFontStyle kLight{300};
constexpr DOCDRV::TFontStyle kLightItalic{300, true};
constexpr DOCDRV::TFontStyle kRegular{400};
constexpr DOCDRV::TFontStyle kItalic{400, true};
constexpr DOCDRV::TFontStyle kDemi{600};
constexpr DOCDRV::TFontStyle kDemiItalic{600, true};
constexpr DOCDRV::TFontStyle kBold{700};
constexpr DOCDRV::TFontStyle kBoldItalic{700, true};

constexpr struct {
    std::string_view name;
    TFontAlias alias;
} kAliases[] = {
    {"Helvetica", {"Arial", kRegular}},
    {"Helvetica-Book", {"Arial", kRegular}},
    {"Helvetica-Roman", {"Arial", kRegular}},
    {"Helvetica-Regular", {"Arial", kRegular}},
    {"Helvetica-Bold", {"Arial", kBold}},
    {"Helvetica-Oblique", {"Arial", kItalic}},
    {"Helvetica-BoldOblique", {"Arial", kBoldItalic}},
    {"Verdana", {"Arial", kRegular}},
    {"Verdana-Book", {"Arial", kRegular}},
    {"Verdana-Regular", {"Arial", kRegular}},
    {"Verdana-Bold", {"Arial", kBold}},
    {"Verdana-Italic", {"Arial", kItalic}},
    {"Verdana-BoldItalic", {"Arial", kBoldItalic}},
    {"Helvetica-Condensed", {"Arial Narrow", kRegular}},
    {"Helvetica-Condensed-Bold", {"Arial Narrow", kBold}},
    {"Helvetica-Condensed-Black", {"Arial Narrow", kBold}},
    {"Helvetica-Condensed-Light", {"Arial Narrow", kLight}},
    {"Courier", {"Courier New", kRegular}},
    {"Courier-Book", {"Courier New", kRegular}},
    {"Courier-Roman", {"Courier New", kRegular}},
    {"CourierStd", {"Courier New", kRegular}},
    {"Courier Std", {"Courier New", kRegular}},
    {"Courier-BookItalic", {"Courier New", kItalic}},
    {"Courier-Oblique", {"Courier New", kItalic}},
    {"Courier-Bold", {"Courier New", kBold}},
    {"Courier-BoldOblique", {"Courier New", kBoldItalic}},
    {"Times", {"Times New Roman", kRegular}},
    {"Times-Book", {"Times New Roman", kRegular}},
    {"Times-Roman", {"Times New Roman", kRegular}},
    {"Times-Bold", {"Times New Roman", kBold}},
    {"Times-Italic", {"Times New Roman", kItalic}},
    {"Times-BoldItalic", {"Times New Roman", kBoldItalic}},
    {"Palatino", {"Palatino Linotype", kRegular}},
    {"Palatino-Book", {"Palatino Linotype", kRegular}},
    {"Palatino-Regular", {"Palatino Linotype", kRegular}},
    {"Palatino-Roman", {"Palatino Linotype", kRegular}},
    {"Palatino-BookItalic", {"Palatino Linotype", kItalic}},
    {"Palatino-Italic", {"Palatino Linotype", kItalic}},
    {"Palatino-Bold", {"Palatino Linotype", kBold}},
    {"Palatino-BoldItalic", {"Palatino Linotype", kBoldItalic}},
    {"Garamond-Book", {"Garamond", kRegular}},
    {"Garamond-Regular", {"Garamond", kRegular}},
    {"Garamond-BookItalic", {"Garamond", kItalic}},
    {"Garamond-Italic", {"Garamond", kItalic}},
    {"Garamond-Bold", {"Garamond", kBold}},
    {"Garamond-BoldItalic", {"Garamond", kBoldItalic}},
    {"Bookman-Light", {"ITC Bookman", kLight}},
    {"Bookman-LightItalic", {"ITC Bookman", kLightItalic}},
    {"Bookman-Demi", {"ITC Bookman", kDemi}},
    {"Bookman-DemiItalic", {"ITC Bookman", kDemiItalic}},
    {"Bookman-Bold", {"ITC Bookman", kBold}},
    {"Bookman-BoldItalic", {"ITC Bookman", kBoldItalic}},
    {"Century-Book", {"Century Schoolbook", kRegular}},
    {"Century725BT-RomanCondensed", {"Century Schoolbook", kRegular}},
    {"CenturyExpanded", {"Century Schoolbook", kRegular}},
    {"NewCenturySchlbk-Roman", {"Century Schoolbook", kRegular}},
    {"Century-BookItalic", {"Century Schoolbook", kItalic}},
    {"CenturyExpanded-Italic", {"Century Schoolbook", kItalic}},
    {"NewCenturySchlbk-Italic", {"Century Schoolbook", kItalic}},
    {"Century-Bold", {"Century Schoolbook", kBold}},
    {"Century725BT-BoldCondensed", {"Century Schoolbook", kBold}},
    {"NewCenturySchlbk-Bold", {"Century Schoolbook", kBold}},
    {"Century-BoldItalic", {"Century Schoolbook", kBoldItalic}},
    {"NewCenturySchlbk-BoldItalic", {"Century Schoolbook", kBoldItalic}},
    {"BauerBodoni-Roman", {"Bodoni MT", kRegular}},
    {"BauerBodoni-Italic", {"Bodoni MT", kItalic}},
    {"BauerBodoni-Bold", {"Bodoni MT", kBold}},
    {"BauerBodoni-BoldItalic", {"Bodoni MT", kBoldItalic}},
    {"ZapfDingbats", {"Zapf Dingbats", kRegular}},
};

} // namespace

std::optional<TFontAlias> FindFontAlias(std::string_view postScriptName)
{
    const auto found = std::ranges::find_if(kAliases, [&](const auto& entry) {
        return DOCDRV::CompareStr(entry.name, postScriptName, DOCDRV::TextMatch::NoCase) == 0;
    });
    if (found == std::end(kAliases)) return std::nullopt;
    return found->alias;
}

} // namespace DRV_FONT
