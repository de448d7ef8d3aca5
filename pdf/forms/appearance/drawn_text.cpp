#include "pdf/forms/appearance/drawn_text.h"

#include "core/graphics/matrix.h"
#include "core/objects/as_read.h"
#include "core/text/letter_forms.h"
#include "core/text/utf.h"
#include "font/font.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/template.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kMostForms = 100;       // in an appearance, with itself
constexpr size_t kMostNested = 1'000'000; // bytes of content, of the forms inside an appearance
constexpr size_t kMostSaved = 1000;       // states, in a damaged one
constexpr double kSameLine = 1;           // in points

// The codes of a composite font from a file mean nothing by themselves, unless it names a CMap for text. Nor do those
// of an embedded one without an encoding, whose glyphs may be numbered.
bool TellsCharacters(const IFont& font)
{
    const auto* const dictionary = font.AsRead() ? std::get_if<TKeptDictionary>(&font.AsRead()->Value) : nullptr;
    if (!dictionary || DOCDRV::FindEntry(dictionary->Entries, "/ToUnicode")) return true;
    const TKeptValue* const encoding = DOCDRV::FindEntry(dictionary->Entries, "/Encoding");
    if (font.Info().HasSingleByteCodes()) return !font.Info().IsEmbedded || encoding;
    const auto* const name = encoding ? std::get_if<TKeptName>(encoding) : nullptr;
    return name && name->Text.find("Identity") == name->Text.npos;
}

// The letters of a ligature go in the same direction as its neighbours.
void AppendText(std::u16string& text, const IFont& font, std::string_view string)
{
    std::span codes(reinterpret_cast<const uint8_t*>(string.data()), string.size());
    for (DRV_FONT::TRawCode code; (code = font.ReadCode(codes)).Length != 0; codes = codes.subspan(code.Length)) {
        std::u16string characters;
        font.AppendCharacters(code.Code, characters);
        characters = WithPlainLetters(characters);
        if (std::ranges::any_of(characters, RunsFromRightToLeft)) std::ranges::reverse(characters);
        text += characters;
    }
}

// Text that is written on from where it begins. X goes along its line and Y across, however that is turned.
struct TPiece {
    double X, Y;
    std::u16string Text;
};

bool IsOnSameLine(const TPiece& piece, const TPiece& other)
{
    return std::abs(piece.Y - other.Y) < kSameLine;
}

// From the top to the bottom, and from left to right.
void SortByPlace(std::vector<TPiece>& pieces)
{
    std::ranges::stable_sort(pieces, std::greater(), &TPiece::Y);
    for (auto begin = pieces.begin(); begin != pieces.end();) {
        const auto end =
            std::find_if_not(begin, pieces.end(), [&](auto& piece) { return IsOnSameLine(*begin, piece); });
        std::stable_sort(begin, end, [](auto& piece, auto& other) { return piece.X < other.X; });
        begin = end;
    }
}

// Follows the places of text through an appearance and the forms that it shows.
class CPieceReader
{
public:
    std::vector<TPiece> Pieces;
    bool IsKnown = true; // all of it can be read

    // A form without resources takes those of what shows it.
    void Read(const CPDFTemplate& form, const CMatrix& place, const CResourceList& outer);

private:
    struct TState {
        CMatrix Place;
        const IFont* Font = nullptr;
        double Leading = 0;
    };

    void MoveTo(const CMatrix& line);
    void MoveBy(double x, double y) { MoveTo(CMatrix::Product({1, 0, 0, 1, x, y}, m_line)); }
    void Show(const TState& state, std::string_view string);

    int32_t m_formsLeft = kMostForms;
    size_t m_nestedBytes = 0;
    CMatrix m_line;
    bool m_isMoved = true;
};

void CPieceReader::MoveTo(const CMatrix& line)
{
    m_line = line;
    m_isMoved = true;
}

void CPieceReader::Show(const TState& state, std::string_view string)
{
    IsKnown &= state.Font && TellsCharacters(*state.Font);
    if (!state.Font) return;
    if (std::exchange(m_isMoved, false)) {
        const auto [a, b, c, d, e, f] = CMatrix::Product(m_line, state.Place);
        const double length = std::hypot(a, b), x = (e * a + f * b) / length, y = (f * a - e * b) / length;
        const bool isPlace = std::isfinite(x) && std::isfinite(y);
        Pieces.push_back({isPlace ? x : 0, isPlace ? y : 0, {}});
    }
    AppendText(Pieces.back().Text, *state.Font, string);
}

void CPieceReader::Read(const CPDFTemplate& form, const CMatrix& place, const CResourceList& outer)
{
    IsKnown &= --m_formsLeft >= 0;
    if (!IsKnown) return;
    const CResourceList& resources = form.Resources.IsEmpty() ? outer : form.Resources;
    TState state{place};
    if (form.Matrix) state.Place.PreMultiply(*form.Matrix);
    std::vector<TState> saved;
    const Bytes content = form.Content.Read().Data;
    const bool isNested = m_formsLeft < kMostForms - 1;
    if (isNested) m_nestedBytes += content.size();
    IsKnown &= m_nestedBytes <= kMostNested;
    COperatorReader reader(content, resources);
    while (const TOperation* const operation = IsKnown ? reader.Next() : nullptr) {
        if (!operation->HasItsOperands) continue;
        const auto number = [&](size_t i) { return operation->Number(i); };
        const auto matrix = [&] { return CMatrix{number(0), number(1), number(2), number(3), number(4), number(5)}; };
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
        case TOperator::Concat: state.Place.PreMultiply(matrix()); break;
        case TOperator::Font: state.Font = dynamic_cast<const IFont*>(named(TResourceKind::Font)); break;
        case TOperator::Leading: state.Leading = number(0); break;
        case TOperator::BeginText: MoveTo({}); break;
        case TOperator::MoveTextWithLeading: state.Leading = -number(1); [[fallthrough]];
        case TOperator::MoveText: MoveBy(number(0), number(1)); break;
        case TOperator::TextMatrix: MoveTo(matrix()); break;
        case TOperator::NextLine: MoveBy(0, -state.Leading); break;
        case TOperator::ShowTexts:
            for (const TOperand& item : operation->Items(operation->Operands.front())) {
                if (item.Is(TOperand::TKind::String)) Show(state, item.Text);
            }
            break;
        case TOperator::ShowNextLine:
        case TOperator::ShowSpacedNextLine: MoveBy(0, -state.Leading); [[fallthrough]];
        case TOperator::ShowText: Show(state, operation->Operands.back().Text); break;
        case TOperator::XObject:
            if (const auto* const shown = dynamic_cast<const CPDFTemplate*>(named(TResourceKind::Template)))
                Read(*shown, state.Place, resources);
            break;
        default: break;
        }
    }
}

} // namespace

std::optional<std::u16string> ReadDrawnText(const CPDFTemplate& appearance, bool isSorted)
{
    CPieceReader reader;
    reader.Read(appearance, {}, appearance.Resources);
    if (!reader.IsKnown) return std::nullopt;
    std::vector<TPiece>& pieces = reader.Pieces;
    if (isSorted) SortByPlace(pieces);
    std::u16string text;
    for (size_t i = 0; i < pieces.size(); ++i) {
        if (i > 0 && !IsOnSameLine(pieces[i - 1], pieces[i])) text += u'\n';
        text += pieces[i].Text;
    }
    return text.find(kReplacementCharacter) == text.npos ? std::optional(text) : std::nullopt;
}

} // namespace Corvane
