/*
 * Interprets a page once and gathers what each operator that shows text draws, in three lists:
 * texts, their runs (one for each string) and the codes of all runs. While the lists grow, a text
 * knows its runs only by the index of the first. The constructor sets the pointers from runs to
 * codes when all is collected, and RecordOf adds the pointer to the runs on request.
 */
#include "pdf/reading/found_texts.h"

#include "core/errors/work_limits.h"
#include "pdf/ground/host_matrix.h"
#include "pdf/interpreter/content_interpreter.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

// A text that is added halfway would shift the codes of all others.
template <class Type>
void MakeRoom(std::vector<Type>& list, size_t more)
{
    // Room is at least doubled to keep repeated growth cheap: with 90 of 100 places taken and 20
    // needed, 200 are reserved. Once there is room, the insertions in ShowText can't fail for lack
    // of memory between runs and codes.
    if (list.capacity() - list.size() < more) list.reserve(std::max(2 * list.capacity(), list.size() + more));
}

} // namespace

class CFoundTexts::CFinder final : public CBaseAdaptor
{
public:
    explicit CFinder(CFoundTexts& found) : m_found(found) {}

    // Operators whose text ShowText leaves out are counted too, so an ordinal always matches the
    // operator's place in the content.
    void SeeOperation(const TOperation& operation) override { m_counts.back() += ShowsText(operation.Operator); }
    bool BeginTemplate(CPDFTemplate&, const TContentState&) override
    {
        // Each run of a form counts from 0, and the outer count resumes after it. A page that
        // shows a text, a form with two texts and another text gives the ordinals 0, then 0 and 1,
        // then 1.
        m_counts.push_back(0);
        return true;
    }
    void EndTemplate() override { m_counts.pop_back(); }

    void ShowText(const CTextRun& run, const TContentState& state) override
    {
        const auto pieces = run.Pieces();
        if (pieces.empty() || !Interpreter().Spend(Limits::kPriceOfFoundText + 4 * pieces.size() + run.Glyphs().size()))
            return;
        const double lead = pieces.front().Begin;
        size_t codeCount = 0;
        for (const auto& piece : pieces) codeCount += piece.Text.size();
        MakeRoom(m_found.m_codes, codeCount);
        MakeRoom(m_found.m_runs, pieces.size());
        m_found.m_texts.push_back({.Record = {.Matrix = ForHost(state.CTM),
                                              .TextMatrix = ForHost(run.TextMatrixAt(lead)),
                                              .FontSize = state.FontSize,
                                              .CharSpacing = state.CharSpacing,
                                              .WordSpacing = state.WordSpacing,
                                              .TextScaling = state.HorizontalScaling * 100,
                                              .TextRise = state.TextRise,
                                              .Leading = state.Leading,
                                              .LineWidth = state.LineWidth,
                                              .HaveText = 1,
                                              .RunCount = static_cast<int32_t>(pieces.size()),
                                              .Font = state.Font},
                                   .FirstRun = m_found.m_runs.size(),
                                   .Object = Interpreter().CurrentObject(),
                                   .Resources = &Interpreter().CurrentResources(),
                                   .Ordinal = m_counts.back() - 1,
                                   .Lead = lead,
                                   .Advance = run.Advance()});
        for (size_t i = 0; i < pieces.size(); ++i) {
            const CTextRun::TPiece& piece = pieces[i];
            // A run ends where the next one begins, so the gap lies between Width and EndPos. With
            // strings from 2 to 10 and from 12 to 20 and an advance of 20, the lead is 2; the
            // first run goes from 0 to 10 with a width of 8, the second from 10 to 18.
            const double end = i + 1 < pieces.size() ? pieces[i + 1].Begin : run.Advance();
            m_found.m_runs.push_back({.StartPos = static_cast<float>(piece.Begin - lead),
                                      .Length = static_cast<uint32_t>(piece.Text.size()),
                                      .EndPos = static_cast<float>(end - lead),
                                      .Width = static_cast<float>(piece.End - piece.Begin)});
            m_found.m_codes.insert(m_found.m_codes.end(), piece.Text.begin(), piece.Text.end());
        }
    }

private:
    CFoundTexts& m_found;
    std::vector<size_t> m_counts{0}; // of the operators that show text, in the page and in each form that is running
};

CFoundTexts::CFoundTexts(CPDFCore& core, CPDFTemplate& page)
{
    CFinder finder(*this);
    CContentInterpreter(core, finder).InterpretContent(page, {});

    // Only now the codes have their last place. The zero gives empty strings one too.
    m_codes.push_back(0);
    const uint8_t* next = m_codes.data();
    // Codes were appended in the order of the runs, so adding up lengths finds them: lengths of 3,
    // 0 and 2 begin at 0, 3 and 3.
    for (TPageTextRun& run : m_runs) {
        run.Text = next;
        next += run.Length;
    }
}

// The text must come from this object's All(), and the pointers in the record hold only as long as
// the object lives.
TPageTextRecord CFoundTexts::RecordOf(const TFoundText& text) const
{
    TPageTextRecord record = text.Record;
    record.Runs = &m_runs[text.FirstRun];
    return record;
}

std::span<const uint8_t> CFoundTexts::CodesOf(const TFoundText& text) const
{
    // ShowText stores no text without strings, so there is a first and a last run. Their codes lie
    // side by side, and one span covers them all.
    const TPageTextRecord record = RecordOf(text);
    const TPageTextRun& last = record.Runs[record.RunCount - 1];
    return {record.Runs->Text, last.Text + last.Length};
}

} // namespace Corvane
