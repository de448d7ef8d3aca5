/*
 * Rewrites operators that show text, so that new codes stand where the old ones stood and the text
 * behind them keeps its place. One pass counts these operators and compares the count with the
 * sorted keys of the replacements. At a match the old codes are checked first, then the new
 * operators are built and handed to the rewriter with the range they replace. Marked content open
 * at that point is kept on a stack, so that text spelled out in its properties goes too.
 */
#include "pdf/reading/text_replacement.h"

#include "core/errors/error.h"
#include "core/objects/unknown_obj.h"
#include "core/syntax/literal.h"
#include "core/syntax/stream.h"
#include "pdf/interpreter/text_run.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/rewriting/content_rewriter.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Writes the operators for the new text.
class CNewText
{
public:
    CNewText(const TReplacement& replacement, CContentRewriter& rewriter)
        : m_replacement(replacement), m_old(replacement.Old->Record), m_rewriter(rewriter)
    {}

    Bytes Write(TOperator oldOperator)
    {
        // The operator that goes away may also have set both spacings and begun a new line. Later
        // text relies on that, so it is written out first.
        if (oldOperator == TOperator::ShowSpacedNextLine)
            m_out.Printf("%f Tw %f Tc ", m_old.WordSpacing, m_old.CharSpacing);
        if (oldOperator == TOperator::ShowSpacedNextLine || oldOperator == TOperator::ShowNextLine) m_out.Write("T* ");

        IFont& oldFont = *m_old.Font;
        IFont& font = *m_replacement.Font;
        // Lead and rest add up to the old advance, which leaves the text position where it was.
        // With an advance of 30 and a lead of 4, the codes begin at 4 and the rest is 26.
        const double lead = m_replacement.Old->Lead, rest = m_replacement.Old->Advance - lead;
        if (&font == &oldFont) {
            Show(font, lead, m_replacement.Codes, rest);
        } else {
            // The two fonts may write in different directions, so the new one goes back to where it began.
            Show(oldFont, lead, {}, 0);
            SetFont(font);
            Show(font, 0, m_replacement.Codes, 0);
            // Text after this operator counts on the old font being current.
            SetFont(oldFont);
            Show(oldFont, 0, {}, rest);
        }
        return m_out.TakeData();
    }

private:
    void SetFont(IFont& font) { m_out.Printf("%n %f Tf ", m_rewriter.Use(font), m_old.FontSize); }

    // Moves on by the lead, shows the codes, and ends that much room behind where they began.
    void Show(IFont& font, double lead, std::span<const uint8_t> codes, double room)
    {
        if (codes.empty() && lead + room == 0) return;
        const TContentState state{.Font = &font,
                                  .FontSize = m_old.FontSize,
                                  .CharSpacing = m_old.CharSpacing,
                                  .WordSpacing = m_old.WordSpacing,
                                  .HorizontalScaling = m_old.TextScaling / 100};
        CTextRun run;
        run.Begin(state, {});
        // A trial number of 1 tells how far one unit of the array moves. PDF subtracts these
        // numbers in thousandths of the font size, so horizontal text of size 12 at full scaling
        // has a unit of -0.012, and a move of 6 is written as -500.
        run.Adjust(1);
        const double unit = run.Advance(); // of the numbers of the array
        run.AddString(codes);
        const auto move = [&](double distance) {
            // A unit of 0, as at a font size of 0, makes the quotient infinite. No number can
            // express that move, so it is left out.
            if (distance != 0 && std::isfinite(distance / unit)) m_out.Printf("%f", distance / unit);
        };

        m_out.Put('[');
        if (codes.empty()) {
            move(lead + room);
        } else {
            Bytes literal;
            AppendLiteral(literal, codes);
            move(lead);
            m_out.Write(literal);
            // The run still holds the trial number, so the unit is taken off to get the width of
            // the codes. Codes 30 wide with a room of 26 need a move of -4.
            move(room - (run.Advance() - unit));
        }
        m_out.Write("]TJ ");
    }

    const TReplacement& m_replacement;
    const TPageTextRecord& m_old;
    CContentRewriter& m_rewriter;
    CStream m_out;
};

bool Shows(const TOperation& operation, std::span<const uint8_t> codes)
{
    if (!operation.HasItsOperands) return false;
    const bool hasArray = operation.Operator == TOperator::ShowTexts;
    // Joins the strings and passes over the numbers between them: [(He) -20 (llo)] gives Hello.
    // Operators without an array have their string as the last operand.
    std::string shown;
    for (const TOperand& item : hasArray ? operation.Items(operation.Operands[0]) : operation.Operands.last(1)) {
        if (item.Is(TOperand::TKind::String)) shown += item.Text;
    }
    return std::ranges::equal(BytesOf(shown), codes);
}

struct TChange {
    size_t Begin, End;
    Bytes Operators;
};

bool SpellsText(std::string_view key)
{
    return key == "/ActualText" || key == "/Alt" || key == "/E";
}

// The beginning of marked content without the properties that tell its text. Nothing when it has none of them.
std::optional<TChange> WithoutSpelledText(const TOperation& operation)
{
    if (!operation.Operands[1].Is(TOperand::TKind::Dictionary)) return std::nullopt;
    const std::string_view dictionary = operation.Operands[1].Text;
    Scanner in(dictionary);
    CStream out;
    out.Printf("%n%s", operation.Operands[0].Text, in.ReadToken());
    bool spellsText = false;
    for (in.SkipSpacesAndComments(); in.Peek() == '/'; in.SkipSpacesAndComments()) {
        const size_t begin = in.Position();
        // Names may hold escapes, and /Actual#54ext is the same key as /ActualText. Entries that
        // stay are copied as they were written.
        const std::string key = UnescapeName(in.ReadToken());
        in.SkipValue();
        if (SpellsText(key))
            spellsText = true;
        else
            out.Write(dictionary.substr(begin, in.Position() - begin));
    }
    out.Write(">>BDC");
    return spellsText ? std::optional(TChange{operation.Begin, operation.End, out.TakeData()}) : std::nullopt;
}

// The same for properties among the resources, which may serve more than one place.
void DropSpelledText(CUnknownRes& properties)
{
    auto* const dictionary = std::get_if<TKeptDictionary>(&properties.Value);
    if (dictionary && !properties.IsWritten())
        std::erase_if(dictionary->Entries, [](const TKeptEntry& entry) { return SpellsText(entry.Key); });
}

// Marked content that has begun.
struct TOpenMark {
    std::optional<TChange> Change;
    CUnknownRes* Properties = nullptr; // when they have a name
};

TOpenMark ReadMark(const TOperation& operation, const CResourceList& resources)
{
    // An empty mark still goes on the stack, so that each end of marked content takes off the
    // beginning it belongs to.
    if (!operation.HasItsOperands || operation.Operator != TOperator::BeginMarkedWith) return {};
    const TOperand& properties = operation.Operands[1];
    if (!properties.Is(TOperand::TKind::Name)) return {WithoutSpelledText(operation)};
    return {{}, dynamic_cast<CUnknownRes*>(resources.Find(TResourceKind::Properties, properties.Text))};
}

} // namespace

void ReplaceTexts(CContentRewriter& rewriter, const TReplacements& replacements)
{
    std::vector<TOpenMark> openMarks; // since the last replacement
    auto next = replacements.begin();
    size_t ordinal = 0;
    const CResourceList resources = rewriter.Resources();
    COperatorReader reader(rewriter.Content(), resources);
    while (next != replacements.end()) {
        const TOperation* const operation = reader.Next();
        if (!operation) throw CDrvException(Error::StackNotInitialized);
        const TOperator code = operation->Operator;
        if (code == TOperator::BeginMarked || code == TOperator::BeginMarkedWith)
            openMarks.push_back(ReadMark(*operation, resources));
        if (code == TOperator::EndMarked && !openMarks.empty()) openMarks.pop_back();
        // The ordinal rises only at operators that show text, since the first test cuts the second
        // short. The keys have to count the same way, from 0.
        if (!ShowsText(code) || ordinal++ != next->first) continue;

        const TReplacement& replacement = (next++)->second;
        if (!Shows(*operation, replacement.OldCodes)) throw CDrvException(Error::StackNotInitialized);
        rewriter.Replace(operation->Begin, operation->End, CNewText(replacement, rewriter).Write(code));
        // Emptying the stack keeps a mark around several replaced texts from being rewritten for
        // each of them; its end then finds nothing to take off. These ranges lie before that of
        // the text, so the rewriter doesn't get them in order.
        for (const auto& [change, properties] : std::exchange(openMarks, {})) {
            if (change) rewriter.Replace(change->Begin, change->End, change->Operators);
            if (properties) DropSpelledText(*properties);
        }
    }
}

} // namespace Corvane
