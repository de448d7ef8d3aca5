#pragma once

#include "core/text/text_string.h"
#include "core/text/text_view.h"
#include "pdf/ground/core.h"
#include "pdf/text/format_command.h"
#include "pdf/text/formatted_line.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Corvane {

class CPDFStack;

// Sets text with format commands in lines that fill the text rectangle, page after page, or only measures it. Lengths
// are those of bottom-up page coordinates.
class CFormattedText
{
public:
    enum class TUse : uint8_t { Drawing, Measuring };

    // The alignment may have the switches of the interface.
    CFormattedText(CPDFCore& core, DOCDRV::TextView text, int32_t alignment, TUse use);

    void Layout();
    // From the upper edge down to the lowest line.
    double Height() const;

private:
    using TStylePtr = std::shared_ptr<const TTextStyle>;
    struct TBullet {
        std::string Text;
        TStylePtr Style;
        double Indent; // from the edge at which lines begin
    };
    struct TBookmark {
        size_t Position; // of its command
        DOCDRV::CString Title;
    };

    std::vector<uint8_t> FindBidiLevels() const;
    void ReadText();
    void KeepSettings() const;

    // Text and tabs
    size_t FindTextEnd(size_t begin) const;
    bool IsBidiCode(size_t position) const;
    bool HasWidth();
    void AddText();
    void AddIndent();
    void AddTab();
    void AddRun(TTextRun::TKind kind, size_t end, double width);
    bool WrapLastWord();

    // Commands
    std::optional<TFormatCommand> CommandAt(size_t position) const;
    bool ReadCommand();
    void Apply(const TFormatCommand& command);
    template <class Change>
    void ChangeStyle(const Change& change);
    void ChangeLines(bool underline, bool strikeOut);
    void ChangeFont(const TFormatCommand& command);
    void BeginListItem(const TFormatCommand& item);
    TBullet MakeBullet(int32_t bullet);

    // Lines
    bool BeginsRight() const;
    double Indent() const;
    double Width() const;
    double Baseline() const;
    void BeginLine(double leastHeight);
    void EndLine();
    void FinishLine(bool isWrapped);
    void AddBookmarks(size_t end);
    void DrawLine(double baseline, bool isWrapped);
    double DrawRuns(DOCDRV::TextView text, const std::vector<TTextRun>& runs, double x, double baseline,
                    double extraSpace) const;
    DOCDRV::CMatrix PlaceAt(double x, double baseline) const;

    // Pages
    bool FindRoom();
    void BreakPage(bool isForced);
    void AppendPage();
    void AskForPage(bool isForced);

    CPDFCore& m_core;
    const DOCDRV::CString m_copy; // the host's callback may take the text away
    const DOCDRV::TextView m_text;
    const size_t m_visibleEnd; // only white space follows
    const int32_t m_switches;
    const TUse m_use;

    size_t m_next = 0;     // what isn't on a line yet
    size_t m_textEnd = 0;  // of plain text from there on, when it's known
    size_t m_plainEnd = 0; // where commands count again
    bool m_isFull = false; // nothing more has a place

    std::optional<uint8_t> m_bidiLevel; // none when the text stays in its order
    std::vector<uint8_t> m_bidiLevels;  // of each character that's drawn
    int32_t m_alignment;
    int32_t m_tabLength;
    TStylePtr m_style;
    std::vector<double> m_indents;
    std::vector<IFont*> m_fonts; // that were used

    CFormattedLine m_line;
    std::optional<TBullet> m_bullet;
    std::vector<TBookmark> m_bookmarks; // that wait for the place of their line
    double m_top;                       // the baseline of the line before, or the upper edge
    double m_leastHeight;               // from there to the baseline
    double m_plainHeight; // only text that is larger or raised asks for more, so that lines can be set tight
    double m_lowest;      // what text reached so far
    bool m_isNew = false; // the page that the text has broken to has no line yet
};

} // namespace Corvane
