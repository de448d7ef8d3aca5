#include "pdf/fonts/font_family.h"

#include "core/base/saturate.h"
#include "pdf/fonts/font_descriptor.h"

#include <algorithm>
#include <cstdint>
#include <iterator>

namespace Corvane {

using DOCDRV::TFontStyle;

namespace {

constexpr size_t kTagLength = 7; // of a subset: six letters and the plus sign
constexpr size_t kMaxLength = 127;
constexpr std::string_view kFoundryMark = "MT"; // behind the words for the style, as in "Arial-BoldMT"

// Each before the words that it ends with.
constexpr struct {
    std::string_view word;
    uint16_t weight;
} kWeights[] = {
    {"Thin", 100},    {"Medium", 500},    {"UltraLight", 200}, {"Normal", 400},     {"ExtraLight", 200},
    {"Regular", 400}, {"Light", 300},     {"Book", 400},       {"Demi", 600},       {"ExtraBlack", 900},
    {"Semi", 600},    {"Fat", 1000},      {"DemiBold", 600},   {"UltraBlack", 900}, {"SemiBold", 600},
    {"Ultra", 900},   {"ExtraBold", 800}, {"Bold", 700},       {"Black", 900},      {"Heavy", 800},
};

// Takes the words for a style from the end of a name, as far as they don't stand for all of it. The weight stays as it
// is when the descriptor has told it.
std::string_view WithoutStyle(std::string_view name, TFontStyle& style, bool knowsWeight)
{
    for (const std::string_view word : {"Italic", "Oblique"}) {
        if (name.size() <= word.size() || !name.ends_with(word)) continue;
        style.Italic = true;
        name.remove_suffix(word.size());
        if (name.back() == '-') name.remove_suffix(1);
        break;
    }
    if (knowsWeight) return name;
    const auto weight = std::ranges::find_if(kWeights, [&](const auto& entry) { return name.ends_with(entry.word); });
    if (weight != std::end(kWeights)) {
        style.Weight = weight->weight;
        name.remove_suffix(weight->word.size());
    }
    return name;
}

} // namespace

TFontFamily BuildFamilyNameAndStyle(const CPDFFontDescriptor* descriptor, std::string_view name)
{
    TFontFamily family;
    TFontStyle& style = family.Style;
    bool knowsWeight = false;
    if (descriptor) {
        const auto weight = DOCDRV::Saturate<uint16_t>(descriptor->FontWeight);
        knowsWeight = weight != 0;
        if (weight >= 100) style.Weight = std::min<uint16_t>(weight, 1000);
        style.Italic = (descriptor->Flags & CPDFFontDescriptor::Italic) != 0 || descriptor->ItalicAngle != 0;
        if (const char* const known = descriptor->FontName.Name()) name = known;
    }
    if (name.size() > kTagLength && name[kTagLength - 1] == '+') name.remove_prefix(kTagLength);

    const size_t comma = name.find(',');
    if (comma != name.npos) {
        WithoutStyle(name.substr(comma), style, knowsWeight);
        name = name.substr(0, comma);
        family.IsFamily = true;
    } else {
        const bool isMarked = name.ends_with(kFoundryMark);
        const std::string_view words = name.substr(0, name.size() - (isMarked ? kFoundryMark.size() : 0));
        const std::string_view base = WithoutStyle(words, style, knowsWeight);
        // "Arial-Bold" is a font's own name, "ArialBold" was made of a family's.
        family.IsFamily = !isMarked && base.size() < name.size() && !base.ends_with('-') && !base.empty();
        if (family.IsFamily) name = base;
    }
    family.Name = name.substr(0, kMaxLength);
    return family;
}

} // namespace Corvane
