/*
 * Finds fonts that can stand in for one that a file doesn't embed. The constructor ranks the
 * candidates once: the font of the same name, its alias, families for the collection, the nearest
 * standard font and at last families with many characters. Find then walks that list for each
 * glyph and loads a family when it first gets there. So the order of the calls in the constructor
 * is the order of preference, and m_order and m_style must be settled before a family is looked
 * for.
 */
#include "pdf/fonts/imported/substitute_fonts.h"

#include "font/font_aliases.h"
#include "pdf/fonts/host_fonts.h"
#include "pdf/fonts/std_font_names.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr int32_t kTrueTypeFirst[] = {PDF_FONT_SOURCE_TRUETYPE, PDF_FONT_SOURCE_OPENTYPE, PDF_FONT_SOURCE_TYPE1};
constexpr int32_t kType1First[] = {PDF_FONT_SOURCE_TYPE1, PDF_FONT_SOURCE_OPENTYPE, PDF_FONT_SOURCE_TRUETYPE};

// Families that hosts have for the collections of East Asia.
constexpr std::string_view kJapaneseSerif[] = {"IPAMincho", "IPAexMincho", "Noto Serif CJK JP", "MS Mincho"};
constexpr std::string_view kJapanese[] = {"IPAGothic", "IPAexGothic", "Noto Sans CJK JP", "TakaoGothic", "MS Gothic"};
constexpr std::string_view kSimplifiedChinese[] = {"Noto Sans CJK SC", "WenQuanYi Zen Hei", "AR PL UMing CN", "SimSun"};
constexpr std::string_view kTraditionalChinese[] = {"Noto Sans CJK TC", "AR PL UMing TW", "WenQuanYi Zen Hei",
                                                    "MingLiU"};
constexpr std::string_view kKorean[] = {"Noto Sans CJK KR", "NanumGothic", "UnDotum", "Baekmuk Gulim", "Gulim"};
// And for whatever character the others lack.
constexpr std::string_view kWideSerif[] = {"Liberation Serif", "DejaVu Serif"};
constexpr std::string_view kWideFixedPitch[] = {"Nimbus Mono PS", "Liberation Mono", "DejaVu Sans Mono"};
constexpr std::string_view kWide[] = {"Liberation Sans", "DejaVu Sans", "Droid Sans Fallback", "Arial Unicode MS",
                                      "IPAGothic"};

// An unknown ordering gives an empty span, which adds no candidates. The prefix "Japan" covers
// both "Japan1" and "Japan2".
std::span<const std::string_view> FamiliesOfCollection(std::string_view ordering)
{
    if (ordering.starts_with("Japan")) return kJapanese;
    if (ordering == "GB1") return kSimplifiedChinese;
    if (ordering == "CNS1") return kTraditionalChinese;
    if (ordering == "Korea1" || ordering == "KR") return kKorean;
    return {};
}

// Looks for the words anywhere in the name, and case matters.
bool HasAny(std::string_view name, std::initializer_list<std::string_view> words)
{
    return std::ranges::any_of(words, [&](std::string_view word) { return name.find(word) != name.npos; });
}

} // namespace

// Most names in files, such as "TimesNewRomanPS-BoldMT", tell family and style only somewhere in their middle.
const TStdFontRecord& NearestStdFont(const CPDFFontDescriptor* descriptor, std::string_view name)
{
    name = WithoutSubsetTags(name);
    if (const TStdFontRecord* const font = StdFontFromName(name)) return *font;
    // The mapped font is the starting point, which the words in the name then correct, and also
    // the answer if the corrected family and style match no standard font.
    const TStdFontRecord& mapped = MapStdFontName(descriptor, name);
    std::u16string_view family = mapped.Family.Name;
    if (HasAny(name, {"Arial", "Helvetica"})) family = u"Helvetica";
    if (HasAny(name, {"Times"})) family = u"Times";
    if (HasAny(name, {"Courier"})) family = u"Courier";
    // The fonts of symbols return at once, as bold or italic in the name doesn't matter for them.
    if (name.starts_with("Symbol")) return *StdFontFromName("Symbol");
    if (HasAny(name, {"Dingbats"})) return *StdFontFromName("ZapfDingbats");

    TFontStyle style = mapped.Style;
    // The words only add to the mapped style: a name without "Bold" or "Italic" doesn't take away
    // what the mapping found. "TimesNewRomanPS-BoldMT" gets the family Times and the weight 700,
    // and keeps the slant of the mapped font.
    if (HasAny(name, {"Bold", "Black", "Heavy"})) style.Weight = 700;
    style.Italic |= HasAny(name, {"Italic", "Oblique"});
    const auto font = std::ranges::find_if(kStdFonts, [&](const TStdFontRecord& candidate) {
        return candidate.Family.Name == family && candidate.Style == style;
    });
    return font != kStdFonts.end() ? *font : mapped;
}

std::span<const int32_t> SubstituteOrder(int32_t fontKind)
{
    return fontKind == PDF_FONT_KIND_TYPE1 || fontKind == PDF_FONT_KIND_MULTIPLE_MASTER ? kType1First : kTrueTypeFirst;
}

CSubstituteFonts::CSubstituteFonts(CPDFCore& core, const TFontDictInfo& font, std::string_view ordering) : m_core(core)
{
    m_order = SubstituteOrder(font.Type);
    const TStdFontRecord& standard = NearestStdFont(font.Descriptor.get(), font.BaseFont);
    // The style for the lookups of families in Find, unless an alias replaces it below.
    m_style = standard.Style;
    const bool hasSerifs =
        standard.Family.Name == u"Times" || HasAny(font.BaseFont, {"Mincho", "HeiseiMin", "KozMin", "Ryumin"});

    // In a composite font, the descendant's name goes before that of the font itself.
    const std::string_view name =
        WithoutSubsetTags<char>(font.DescendantName.empty() ? font.BaseFont : font.DescendantName);
    const TFontFamily family = BuildFamilyNameAndStyle(font.Descriptor.get(), name);
    m_namesake = core.In<CPDFHostFonts>().FindProgram(m_order, name, family);
    // Its family is empty because the search is already done. Find skips the entry if the program
    // is null.
    m_candidates.push_back({{}, m_namesake});
    // An alias only helps when the host lacks the font itself. Its style then holds for the
    // families added later, too.
    if (const auto alias = FindFontAlias(name); alias && !m_namesake) {
        m_style = alias->Style;
        m_candidates.push_back({alias->Family, nullptr});
    }
    // Must come before the collection's own families, or a sans serif one would win for each
    // character that both have.
    if (hasSerifs && ordering.starts_with("Japan")) AddFamilies(kJapaneseSerif);
    AddFamilies(FamiliesOfCollection(ordering));
    m_candidates.push_back({{}, std::make_shared<CStdFontProgram>(standard)});
    // A simple font of symbols stops here, so that a symbol missing from the standard font isn't
    // taken from a font of letters.
    if (standard.Family.IsSymbolic && font.Type != PDF_FONT_KIND_COMPOSITE) return;
    if (hasSerifs) AddFamilies(kWideSerif);
    if (standard.Family.IsFixedPitch) AddFamilies(kWideFixedPitch);
    AddFamilies(kWide);
}

void CSubstituteFonts::AddFamilies(std::span<const std::string_view> families)
{
    for (const std::string_view family : families) m_candidates.push_back({family, nullptr});
}

TProgramGlyph CSubstituteFonts::Find(const std::function<uint16_t(const IRasterFont&)>& glyphIn)
{
    for (auto& [family, program] : m_candidates) {
        // The family is emptied by the lookup itself, so one that the host lacks leaves a null
        // program and isn't searched for again with the next glyph.
        if (!family.empty())
            program = m_core.In<CPDFHostFonts>().FindFamilyProgram(m_order, std::exchange(family, {}), m_style,
                                                                   TProgramUse::Drawing);
        // Glyph 0 means that this program lacks it, and the next one is asked. The pointer
        // returned belongs to the candidate and lives as long as this object.
        if (const uint16_t glyph = program ? glyphIn(*program) : 0) return {program.get(), glyph};
    }
    return {};
}

} // namespace Corvane
