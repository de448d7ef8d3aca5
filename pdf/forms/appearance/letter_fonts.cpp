#include "pdf/forms/appearance/letter_fonts.h"

#include "core/text/utf.h"
#include "font/standard/std_font_program.h"
#include "font/truetype/truetype_base.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/host_fonts.h"
#include "pdf/fonts/imported/substitute_fonts.h"
#include "pdf/fonts/own/create_font.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr uint32_t kMostCharacters = 0x30000; // the planes behind have no letters
constexpr int32_t kUprightForItalic = 500;    // in 1/1000 em, as if the widths differed by that
constexpr int32_t kBoldForRegular = 1000;     // bold letters may be as wide as the regular ones of another font
constexpr uint16_t kLeastBoldWeight = 600;

bool IsBold(const TFontStyle& style)
{
    return style.Weight >= kLeastBoldWeight;
}

std::vector<bool> LettersOf(const CTrueTypeBase& program)
{
    std::vector<bool> letters;
    const CCMapSubtable* const full = program.FindCMap(kFullUnicodeCMap);
    const CCMapSubtable* const cmap = full ? full : program.FindCMap(kUnicodeCMap);
    if (!cmap) return letters;
    cmap->ForEachCode([&](uint32_t character, uint16_t) {
        const bool isControl = character >= 0x80 && character < 0xA0; // some fonts have symbols there
        if (character >= kMostCharacters || isControl) return;
        if (character >= letters.size()) letters.resize(character + 1);
        letters[character] = true;
    });
    return letters;
}

} // namespace

CPDFLetterFonts::TWidths::TWidths(const IRasterFont& program)
{
    std::ranges::transform(kMeasuredLetters, begin(), [&](char letter) {
        return program.GetGlyphWidth(program.FindGlyph(static_cast<uint8_t>(letter)));
    });
}

void CPDFLetterFonts::ReadHostFonts()
{
    auto& hostFonts = m_core.In<CPDFHostFonts>();
    const size_t count = hostFonts.Count();
    if (std::exchange(m_hostFontCount, count) == count) return;
    std::erase_if(m_candidates, [](const TCandidate& candidate) { return !candidate.Font; });
    TFontProgram program; // keeps the file of a collection in memory for its next face
    hostFonts.EnumHostFonts([&](const THostFontEntry& entry, const THostFontEntry&) {
        if (entry.Kind == THostFontKind::Type1 || entry.Info.ForbidsEmbedding) return true;
        try {
            program = hostFonts.LoadProgram(entry.Path, entry.Face);
            if (const auto* const sfnt = dynamic_cast<const CTrueTypeBase*>(program.get()))
                m_candidates.push_back({entry.Path, entry.Face, entry.Info.Style, TWidths(*sfnt), LettersOf(*sfnt)});
        } catch (const CDrvException&) {
            // A folder may hold damaged ones.
        }
        return true;
    });
}

IFont* CPDFLetterFonts::Load(TCandidate& candidate)
{
    if (candidate.Font) return candidate.Font;
    try {
        TFontSource source{m_core.In<CPDFHostFonts>().LoadProgram(candidate.Path, candidate.Face), candidate.Path,
                           candidate.Face};
        candidate.Font =
            &m_core.In<CPDFFonts>().AddFormFont(CreateFont(std::move(source), {PDF_CP_UNICODE}, m_core.Settings));
        candidate.Font->CodePage = PDF_CP_UNICODE;
    } catch (const CDrvException&) {
        candidate.Letters.clear(); // the file may be gone
    }
    return candidate.Font;
}

IFont* CPDFLetterFonts::Find(const IFont& like, const std::set<char32_t>& present, const std::set<char32_t>& missing)
{
    ReadHostFonts();
    const TStdFontRecord& standard = NearestStdFont(like.Descriptor(), like.Info().Name);
    auto known = m_standardWidths.find(&standard);
    if (known == m_standardWidths.end())
        known = m_standardWidths.emplace(&standard, TWidths(CStdFontProgram(standard))).first;
    const TWidths& widths = known->second;
    const auto distance = [&](const TCandidate& candidate) {
        int32_t sum = std::abs(candidate.Style.Weight - standard.Style.Weight);
        if (candidate.Style.Italic != standard.Style.Italic) sum += kUprightForItalic;
        if (IsBold(candidate.Style) != IsBold(standard.Style)) sum += kBoldForRegular;
        for (size_t i = 0; i < widths.size(); ++i) sum += std::abs(candidate.Widths[i] - widths[i]);
        return sum;
    };
    while (true) {
        TCandidate* best = nullptr;
        std::pair<ptrdiff_t, int32_t> most;
        for (TCandidate& candidate : m_candidates) {
            const auto has = [&](char32_t letter) { return candidate.Has(letter); };
            const std::pair order(std::ranges::count_if(missing, has), -distance(candidate));
            if (order.first == 0 || (best && order <= most) || !std::ranges::all_of(present, has)) continue;
            if (order.first < std::ssize(missing) && !has('?')) continue; // which stands for the rest
            best = &candidate;
            most = order;
        }
        if (!best) return nullptr;
        if (IFont* const font = Load(*best)) return font;
    }
}

void CPDFLetterFonts::Free() noexcept
{
    for (TCandidate& candidate : m_candidates) candidate.Font = nullptr;
}

} // namespace Corvane
