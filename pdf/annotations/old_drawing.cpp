#include "pdf/annotations/old_drawing.h"

#include "core/base/saturate.h"
#include "font/font.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/template.h"
#include "pdf/paint/ext_gstate.h"

#include <algorithm>
#include <bitset>
#include <string>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kMostForms = 100;   // in an appearance, with itself
constexpr size_t kMostRead = 300'000; // bytes of its content
constexpr char16_t kFirstLetter = 0xC0, kFirstOther = 0x2000;
constexpr size_t kMostSaved = 1000; // states, in a damaged one

// Follows the graphics state through an appearance and the forms that it shows.
class CDrawingReader
{
public:
    TOldDrawing Drawing;

    explicit CDrawingReader(std::u16string_view text)
    {
        for (const char16_t unit : text) {
            if (unit < kFirstOther) m_letters.set(unit);
        }
    }

    struct TState {
        TPaintMixing Fill, Stroke;
        TPackedColor Color{0}; // that text is filled with
        const IFont* Font = nullptr;
        double FontSize = 0;
        int32_t Mode = 0; // of text

        void Set(const TExtGState& settings);
    };

    // A form without resources takes those of what shows it.
    void Read(const CPDFTemplate& form, TState state, const CResourceList& outer);

private:
    static void Add(std::optional<TPaintMixing>& seen, const TPaintMixing& mixing);
    void AddText(const TState& state);
    void AddLetters(const IFont* font, std::string_view string);

    std::bitset<kFirstOther> m_letters; // of the text
    int32_t m_formsLeft = kMostForms;
    size_t m_bytesLeft = kMostRead;
    bool m_hasText = false;
};

void CDrawingReader::TState::Set(const TExtGState& settings)
{
    Fill.Opacity = settings.FillAlpha.value_or(Fill.Opacity);
    Stroke.Opacity = settings.StrokeAlpha.value_or(Stroke.Opacity);
    if (!settings.BlendModes.empty())
        Fill.Multiplies = Stroke.Multiplies = settings.BlendModes.front() == TBlendMode::Multiply;
}

void CDrawingReader::Add(std::optional<TPaintMixing>& seen, const TPaintMixing& mixing)
{
    if (!(mixing.Opacity > 0)) return;
    if (!seen) seen = mixing;
    seen->Opacity = std::max(seen->Opacity, mixing.Opacity);
    seen->Multiplies &= mixing.Multiplies;
}

void CDrawingReader::AddText(const TState& state)
{
    constexpr int32_t kOutlined = 1, kHidden = 3, kWaysToClip = 4;
    if (state.Mode % kWaysToClip == kHidden) return;
    // The colour of outlines isn't known.
    const TPackedColor color = state.Mode % kWaysToClip == kOutlined ? kNoAnnotColor : state.Color;
    Add(Drawing.Text, state.Fill);
    if (!std::exchange(m_hasText, true)) {
        Drawing.TextFont = state.Font;
        Drawing.TextSize = state.FontSize;
        Drawing.TextColor = color;
    }
    Drawing.HasStyledText |= Drawing.TextFont != state.Font || Drawing.TextColor != color;
}

// Earlier versions took 8-bit text to be in the usual code page, whatever the one of its font, so the drawing alone has
// the letters that were meant. What few fonts have in common doesn't count, such as ligatures, nor do codes of symbols.
void CDrawingReader::AddLetters(const IFont* font, std::string_view string)
{
    if (!font || !font->Info().HasSingleByteCodes()) return;
    if (font->Info().IsSymbolic && !font->Info().IsEmbedded) return;
    std::u16string characters;
    for (const char code : string) font->AppendCharacters(static_cast<uint8_t>(code), characters);
    Drawing.HasOtherLetters |= std::ranges::any_of(characters, [&](char16_t character) {
        return character >= kFirstLetter && character < kFirstOther && !m_letters[character];
    });
}

void CDrawingReader::Read(const CPDFTemplate& form, TState state, const CResourceList& outer)
{
    if (Drawing.HasPictures) return; // so it stays anyway
    const CResourceList& resources = form.Resources.IsEmpty() ? outer : form.Resources;
    const auto [content, damage] = form.Content.Read(m_bytesLeft);
    Drawing.HasPictures = --m_formsLeft < 0 || damage != 0;
    if (Drawing.HasPictures) return;
    m_bytesLeft -= std::min(m_bytesLeft, content.size());

    std::vector<TState> saved;
    COperatorReader reader(content, resources);
    while (const TOperation* const operation = reader.Next()) {
        if (!operation->HasItsOperands) continue;
        const auto number = [&](size_t i) { return operation->Number(i); };
        const auto byte = [&](size_t i) { return SaturateRound<uint8_t>(number(i) * 255); };
        const auto named = [&](TResourceKind kind) { return resources.Find(kind, operation->Operands.front().Text); };
        switch (operation->Operator) {
        case TOperator::Save:
            if (saved.size() < kMostSaved) saved.push_back(state);
            break;
        case TOperator::Restore:
            if (saved.empty()) break;
            state = saved.back();
            saved.pop_back();
            break;
        case TOperator::ExtGState:
            if (const auto* const set = dynamic_cast<const CPDFExtGState*>(named(TResourceKind::ExtGState)))
                state.Set(set->Settings);
            break;
        case TOperator::Font:
            state.Font = dynamic_cast<const IFont*>(named(TResourceKind::Font));
            state.FontSize = number(1);
            break;
        case TOperator::TextMode: state.Mode = SaturateRound<int32_t>(number(0)); break;
        case TOperator::Concat:
        case TOperator::TextMatrix:
            Drawing.HasTurnedText |= number(0) != 1 || number(1) != 0 || number(2) != 0 || number(3) != 1;
            break;
        case TOperator::FillGray: state.Color = {PackRGB(byte(0), byte(0), byte(0))}; break;
        case TOperator::FillRGB: state.Color = {PackRGB(byte(0), byte(1), byte(2))}; break;
        case TOperator::FillCMYK: state.Color = {PackCMYK(byte(0), byte(1), byte(2), byte(3)), ColorModel::CMYK}; break;
        case TOperator::FillSpace: state.Color = kNoAnnotColor; break;
        case TOperator::Fill:
        case TOperator::FillOld:
        case TOperator::FillEvenOdd: Add(Drawing.Areas, state.Fill); break;
        case TOperator::FillStroke:
        case TOperator::FillStrokeEvenOdd:
        case TOperator::CloseFillStroke:
        case TOperator::CloseFillStrokeEvenOdd: Add(Drawing.Areas, state.Fill); [[fallthrough]];
        case TOperator::Stroke:
        case TOperator::CloseStroke: Add(Drawing.Lines, state.Stroke); break;
        case TOperator::ShowTexts:
            AddText(state);
            for (const TOperand& item : operation->Items(operation->Operands.front())) {
                if (item.Is(TOperand::TKind::String)) AddLetters(state.Font, item.Text);
            }
            break;
        case TOperator::ShowText:
        case TOperator::ShowNextLine:
        case TOperator::ShowSpacedNextLine:
            AddText(state);
            AddLetters(state.Font, operation->Operands.back().Text);
            break;
        case TOperator::XObject:
            if (const auto* const shown = dynamic_cast<const CPDFTemplate*>(named(TResourceKind::Template)))
                Read(*shown, state, resources);
            else if (named(TResourceKind::Template))
                Drawing.HasPictures = true;
            break;
        case TOperator::Shading:
        case TOperator::InlineImage: Drawing.HasPictures = true; break;
        default: break;
        }
    }
}

} // namespace

TOldDrawing ReadOldDrawing(const CPDFTemplate& appearance, std::u16string_view text)
{
    CDrawingReader reader(text);
    reader.Read(appearance, {}, appearance.Resources);
    return reader.Drawing;
}

} // namespace Corvane
