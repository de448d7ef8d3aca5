#include "pdf/text/formatted_text.h"

#include "core/base/restore.h"
#include "core/base/saturate.h"
#include "core/text/text_string.h"
#include "font/bidi/bidi.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/own/font_base.h"
#include "pdf/ground/try_or_warn.h"
#include "pdf/pages/pages.h"
#include "pdf/text/text.h"
#include "pdf/text/visual_line.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using TKind = TTextRun::TKind;

namespace {

constexpr int32_t kAlignments = 3;
constexpr double kTolerance = 0.01; // by which text may stick out, so that rounding breaks no line
constexpr size_t kMostIndents = 6;
constexpr int32_t kFirstNumber = 1000; // among bullets

CString CopyOf(TextView text)
{
    const bool hasByteOrderMark = !text.empty() && (text[0] == 0xFEFF || text[0] == 0xFFFE);
    return text.substr(hasByteOrderMark).Visit([](auto units) { return CString(units); });
}

size_t VisibleEnd(TextView text)
{
    size_t end = text.size();
    while (end > 0 && text[end - 1] <= ' ') --end;
    return end;
}

// The standard fonts are never embedded, whatever the host asks for.
bool IsChosenToEmbed(const IFont& font)
{
    return font.Info().IsEmbedded || font.Info().ForbidsEmbedding || !dynamic_cast<const CPDFFontBase*>(&font);
}

void SetStyle(TGraphicsState& state, const TTextStyle& style, double extraSpace)
{
    static_cast<TTextState&>(state) = style;
    state.Fill = style.Fill;
    state.WordSpacing += static_cast<float>(extraSpace * 100 / style.TextScaling);
}

// What text takes along to the next page.
void KeepLook(TGraphicsState& state, const TGraphicsState& before)
{
    static_cast<TTextState&>(state) = before;
    state.Fill = before.Fill;
    state.Stroke = before.Stroke;
}

} // namespace

CFormattedText::CFormattedText(CPDFCore& core, TextView text, int32_t alignment, TUse use)
    : m_core(core),
      m_copy(CopyOf(text)),
      m_text(m_copy),
      m_visibleEnd(VisibleEnd(m_text)),
      m_switches(alignment),
      m_use(use),
      m_alignment(alignment & kAlignments),
      m_tabLength(core.Settings.TabLen),
      m_line(m_text)
{
    const TGraphicsState& state = core.In<CPDFDrawing>().State();
    auto style = std::make_shared<TTextStyle>(TTextStyle{state, state.Fill});
    style->Leading = std::max(state.Leading, static_cast<float>(state.Font.Size));
    m_style = style;
    m_fonts = {state.Font.Font};
    m_bidiLevel = DRV_FONT::BidiLevel(*state.Font.Font, core.Settings.BidiMode);
    if (m_bidiLevel && use == TUse::Drawing) m_bidiLevels = FindBidiLevels();
    m_top = core.In<CPDFText>().TextRect().Top;
    BeginLine(m_style->Leading);
    m_lowest = m_top - m_leastHeight;
}

// Where lines break doesn't matter to the levels, and commands are no part of the text, but some end a paragraph.
std::vector<uint8_t> CFormattedText::FindBidiLevels() const
{
    constexpr char16_t kPassedOver = 0x200C;
    std::u16string characters = DRV_FONT::ToCharacters(*m_style->Font.Font, m_text);
    double alignment = m_alignment;
    for (size_t i = 0; i < m_text.size(); ++i) {
        if (m_text[i] != '\\') continue;
        if (const auto command = CommandAt(i)) {
            characters.replace(i, command->Length, command->Length, kPassedOver);
            using enum TFormatCommand::TKind;
            const bool isAligned = command->Kind == Alignment && std::exchange(alignment, command->Number) != alignment;
            if (isAligned || command->Kind == PageBreak || command->Kind == ListItem || command->Kind == EndList)
                characters[i] = '\n';
            i += command->Length - 1;
        } else if (const auto plain = CommandAt(i + 1)) { // only its second backslash is text
            characters[i] = kPassedOver;
            i += plain->Length;
        }
    }
    return DRV_FONT::BidiLevels(characters, *m_bidiLevel);
}

double CFormattedText::Height() const
{
    return m_core.In<CPDFText>().TextRect().Top - m_lowest;
}

void CFormattedText::Layout()
{
    try {
        while (!m_isFull && m_next < m_text.size()) ReadText();
        if (!m_isFull) EndLine();
        if (!m_isFull) AddBookmarks(m_text.size());
    } catch (const CDrvException&) {
        KeepSettings();
        throw;
    }
    KeepSettings();
    for (IFont* const font : m_fonts) m_core.In<CPDFText>().ReportMissingGlyphs(*font);
}

// Most of what commands have set stays in effect, but not the size and the place of the text.
void CFormattedText::KeepSettings() const
{
    auto& drawing = m_core.In<CPDFDrawing>();
    if (m_use != TUse::Drawing || !drawing.IsOpen()) return;
    TGraphicsState& state = drawing.State();
    const TTextFont& kept = state.Font.Font ? state.Font : m_style->Font; // a callback may have opened another page
    state.Font = {m_style->Font.Font, kept.Size, kept.Style, m_style->Font.ImitatesBold, m_style->Font.ImitatesItalic};
    state.CharacterSpacing = m_style->CharacterSpacing;
    state.TextScaling = m_style->TextScaling;
    state.Fill = m_style->Fill;
    m_core.Settings.TabLen = m_tabLength;
}

void CFormattedText::ReadText()
{
    switch (m_text[m_next]) {
    case '\r':
        if (m_next + 1 < m_text.size() && m_text[m_next + 1] == '\n') ++m_next;
        [[fallthrough]];
    case '\n': ++m_next; return FinishLine(false);
    case '\t': return AddTab();
    case '\\':
        if (ReadCommand()) return;
        [[fallthrough]];
    default:
        if (m_line.IsEmpty() && (!HasWidth() || !FindRoom())) return;
        if (IsBidiCode(m_next)) return AddRun(TKind::BidiCode, m_next + 1, 0);
        if (m_line.IsEmpty() && m_text[m_next] == ' ') return AddIndent();
        return AddText();
    }
}

// Text and tabs

// Where something else than plain text comes.
size_t CFormattedText::FindTextEnd(size_t begin) const
{
    for (size_t i = begin + 1; i < m_text.size(); ++i) {
        const char16_t unit = m_text[i];
        if (unit == '\t' || unit == '\r' || unit == '\n') return i;
        if (unit == '\\' && (CommandAt(i) || CommandAt(i + 1))) return i;
        if (IsBidiCode(i)) return i;
    }
    return m_text.size();
}

bool CFormattedText::IsBidiCode(size_t position) const
{
    if (!m_bidiLevel) return false;
    const char16_t unit = m_text[position];
    return DRV_FONT::IsBidiCode(m_text.IsUTF16() ? unit : m_style->Font.Font->Codes()[unit]);
}

// Whether the text rectangle is wide enough for the next letter. If not, the text ends: it would run down the pages.
bool CFormattedText::HasWidth()
{
    if (m_switches & kTextInBox) return true;
    constexpr size_t kLongestCode = 4;
    const TFloatRect& frame = m_core.In<CPDFText>().TextRect();
    const TextView next = m_text.substr(m_next, std::min(kLongestCode, m_text.size() - m_next));
    const double width = frame.Right - frame.Left + kTolerance;
    m_isFull = FitText(m_style->Font.Get(), next, width, m_style->TextSpacing()).Length == 0;
    if (m_isFull && m_use == TUse::Drawing) m_core.ErrorLog.Add("pdf_text", "Text rectangle is too narrow!");
    return !m_isFull;
}

// Adds plain text as far as it fits into the line. Where boxes or indents leave no room, it takes one letter.
void CFormattedText::AddText()
{
    if (m_next >= m_textEnd) m_textEnd = FindTextEnd(m_next);
    const TextView text = m_text.substr(m_next, m_textEnd - m_next);
    const double room = Width() - m_line.Width() + kTolerance;
    const auto [length, advance] =
        FitText(m_style->Font.Get(), text, room, m_style->TextSpacing(), m_line.Width() > 0 ? 0 : 1);
    const size_t fittingEnd = m_next + length;

    size_t next = fittingEnd;
    while (next < m_textEnd && m_text[next] == ' ') ++next; // spaces need no room at the end of a line
    if (next == m_textEnd) {
        const double spaces = m_style->Advance(m_text.substr(fittingEnd, next - fittingEnd));
        return AddRun(TKind::Text, next, advance + spaces);
    }
    size_t lineEnd = fittingEnd;
    if (next == fittingEnd) {
        const auto lineBreak = FindLineBreak(m_text, m_next, fittingEnd);
        if (!lineBreak && WrapLastWord()) return;
        lineEnd = next = lineBreak.value_or(fittingEnd); // a word that is longer than a line breaks anywhere
    }
    AddRun(TKind::Text, lineEnd, advance - m_style->Advance(m_text.substr(lineEnd, fittingEnd - lineEnd)));
    m_next = next;
    FinishLine(true);
}

// Lets the next line begin with the last word of this one, which began in another style. From there on the text is read
// again.
bool CFormattedText::WrapLastWord()
{
    const auto word = m_line.DropLastWord();
    if (!word) return false;
    m_next = word->Position;
    std::erase_if(m_bookmarks, [&](const TBookmark& bookmark) { return bookmark.Position >= m_next; });
    m_style = word->Style;
    m_textEnd = m_plainEnd = 0;
    FinishLine(true);
    return true;
}

void CFormattedText::AddIndent()
{
    size_t end = m_next;
    while (end < m_text.size() && m_text[end] == ' ') ++end;
    AddRun(TKind::Indent, end, m_style->Advance(m_text.substr(m_next, end - m_next)));
}

void CFormattedText::AddTab()
{
    const double wordSpacing = m_style->WordSpacing * m_style->TextScaling / 100;
    const double width = m_tabLength * (m_style->Advance(" ") - wordSpacing);
    if (!m_line.IsEmpty() && m_line.Width() + width > Width() + kTolerance) FinishLine(true);
    AddRun(TKind::Tab, m_next + 1, width);
}

void CFormattedText::AddRun(TKind kind, size_t end, double width)
{
    const size_t begin = std::exchange(m_next, end);
    m_line.Add({kind, begin, end, width, m_style});
}

// Commands

std::optional<TFormatCommand> CFormattedText::CommandAt(size_t position) const
{
    if (position < m_plainEnd || (m_switches & PDF_FTEXT_NO_COMMANDS)) return std::nullopt;
    return ParseFormatCommand(m_text.substr(position));
}

bool CFormattedText::ReadCommand()
{
    if (const auto command = CommandAt(m_next)) {
        Apply(*command);
        m_next += command->Length;
        return true;
    }
    // Two backslashes before a command write it, with one of them.
    if (const auto command = CommandAt(m_next + 1)) {
        ++m_next;
        m_plainEnd = m_next + command->Length;
        return true;
    }
    return false;
}

void CFormattedText::Apply(const TFormatCommand& command)
{
    using enum TFormatCommand::TKind;
    const auto number = static_cast<float>(command.Number);
    switch (command.Kind) {
    case Underline: return ChangeLines(true, false);
    case StrikeOut: return ChangeLines(false, true);
    case UnderlineStrikeOut: return ChangeLines(true, true);
    case PageBreak:
        EndLine();
        if (!m_isFull) BreakPage(true);
        return;
    case ListItem: return BeginListItem(command);
    case EndList:
        if (m_indents.empty()) return;
        EndLine();
        return m_indents.pop_back();
    case Alignment:
        if (m_alignment != number) EndLine();
        m_alignment = Saturate<int32_t>(number);
        return;
    case TabLength: m_tabLength = Saturate<int32_t>(number); return;
    case Leading: return ChangeStyle([&](TTextStyle& style) { style.Leading = number; });
    case CharacterSpacing: return ChangeStyle([&](TTextStyle& style) { style.CharacterSpacing = number; });
    case TextRise: return ChangeStyle([&](TTextStyle& style) { style.TextRise = number; });
    case TextScaling: return ChangeStyle([&](TTextStyle& style) { style.TextScaling = number; });
    case FontSize:
        if (m_line.IsEmpty()) m_leastHeight = m_plainHeight = number;
        return ChangeStyle([&](TTextStyle& style) { style.Font.Size = style.Leading = number; });
    case Font: return ChangeFont(command);
    case FillColor:
        return ChangeStyle([&](TTextStyle& style) {
            const auto color = static_cast<uint32_t>(Saturate<int64_t>(command.Number));
            if (style.Fill.Color.Components().size() <= 4) style.Fill.SetPacked(color);
        });
    case Bookmark:
        return m_bookmarks.push_back({m_next, command.Argument.Visit([](auto text) { return CString(text); })});
    }
}

template <class Change>
void CFormattedText::ChangeStyle(const Change& change)
{
    auto style = std::make_shared<TTextStyle>(*m_style);
    change(*style);
    m_style = std::move(style);
}

// At the beginning of the text these lines take the place of those that the font has.
void CFormattedText::ChangeLines(bool underline, bool strikeOut)
{
    ChangeStyle([&](TTextStyle& style) {
        TFontStyle& font = style.Font.Style;
        if (m_next == 0) font.Underline = font.StrikeOut = false;
        font.Underline ^= underline;
        font.StrikeOut ^= strikeOut;
    });
}

// When the font can't be had the text goes on in the old one.
void CFormattedText::ChangeFont(const TFormatCommand& command)
{
    auto& fonts = m_core.In<CPDFFonts>();
    TTextFont& active = m_core.In<CPDFDrawing>().State().Font;
    const Restore state(active);
    active = m_style->Font;
    const bool isChosen = TryOrWarn(m_core, [&] {
        const CString name = command.Argument.Visit([](auto text) { return CString(text); });
        if (command.Number >= 0)
            fonts.ChangeFont(Saturate<int32_t>(command.Number));
        else
            fonts.SetFont(name, 0, active.Size, active.Font->CodePage, IsChosenToEmbed(*active.Font));
    });
    if (!isChosen) return;
    m_fonts.push_back(active.Font);
    ChangeStyle([&](TTextStyle& style) {
        const TFontStyle before = std::exchange(style.Font, active).Style;
        style.Font.Style.Underline = before.Underline;
        style.Font.Style.StrikeOut = before.StrikeOut;
    });
}

void CFormattedText::BeginListItem(const TFormatCommand& item)
{
    if (m_indents.size() == kMostIndents) throw CDrvException(Error::TooManyNestedLists);
    EndLine();
    m_bullet = MakeBullet(item.Bullet);
    const double bullet = m_bullet->Style->Advance(m_bullet->Text);
    // Lists in each other are indented less where no letter would have room.
    const double most = std::max(Width() - m_style->Font.Size, 0.0);
    const double indent = std::min(item.Number + bullet + item.BulletDistance, most);
    m_bullet->Indent = std::min(Indent() + item.Number, std::max(Indent() + indent - bullet, 0.0));
    m_indents.push_back(indent);
}

CFormattedText::TBullet CFormattedText::MakeBullet(int32_t bullet)
{
    auto style = std::make_shared<TTextStyle>(*m_style);
    style->CharacterSpacing = 0;
    style->TextScaling = 100;
    style->Font.Style.Underline = style->Font.Style.StrikeOut = false;
    if (bullet >= kFirstNumber) {
        const std::string number = std::to_string(bullet - kFirstNumber);
        return {BeginsRight() ? '.' + number : number + '.', style};
    }

    auto& fonts = m_core.In<CPDFFonts>();
    auto code = static_cast<char>(bullet);
    IFont* font = fonts.ListFont();
    if (!font) font = fonts.FindSymbolFont("Wingdings-Regular");
    if (!font) {
        font = fonts.FindSymbolFont("Symbol");
        code = '\xB7'; // a bullet there, too
    }
    if (font) {
        style->Font = {font, style->Font.Size};
        m_fonts.push_back(font);
    }
    return {std::string(1, code), style};
}

// Lines

// Whether the first word of a line stands at its right end, and lists are indented from there.
bool CFormattedText::BeginsRight() const
{
    return m_bidiLevel == 1 && m_alignment != PDF_FTEXT_LEFT;
}

double CFormattedText::Indent() const
{
    return std::accumulate(m_indents.begin(), m_indents.end(), 0.0);
}

double CFormattedText::Width() const
{
    const TFloatRect& frame = m_core.In<CPDFText>().TextRect();
    return frame.Right - frame.Left - Indent();
}

double CFormattedText::Baseline() const
{
    const double height = m_line.Height();
    return m_top - (height > m_plainHeight ? std::max(m_leastHeight, height) : m_leastHeight);
}

void CFormattedText::BeginLine(double leastHeight)
{
    m_leastHeight = leastHeight;
    m_plainHeight = m_style->Font.Size;
}

void CFormattedText::EndLine()
{
    if (!m_line.IsEmpty() || m_bullet) FinishLine(false);
}

void CFormattedText::FinishLine(bool isWrapped)
{
    m_line.DropSpaces(isWrapped);
    const bool isVisible = !m_line.IsEmpty() || m_bullet;
    if ((isVisible || m_next < m_visibleEnd) && !FindRoom()) return;

    AddBookmarks(isWrapped && !m_line.IsEmpty() ? m_line.Runs().back().End : m_next);
    const double baseline = Baseline();
    m_top = baseline + m_line.LowestRise();
    if (isVisible) {
        if (m_use == TUse::Drawing) DrawLine(baseline, isWrapped);
        m_lowest = std::min(m_lowest, m_top);
    }
    m_isNew = false;
    BeginLine(m_style->Leading);
    m_line.Clear();
    m_bullet.reset();
}

// Those whose commands stand before the end lead to the top of the line that comes next.
void CFormattedText::AddBookmarks(size_t end)
{
    const auto last = std::ranges::lower_bound(m_bookmarks, end, {}, &TBookmark::Position);
    const CPDFPage* const page =
        m_use == TUse::Drawing && last != m_bookmarks.begin() ? m_core.In<CPDFDrawing>().Page() : nullptr;
    for (auto bookmark = m_bookmarks.begin(); page && page->Handle > 0 && bookmark != last; ++bookmark)
        m_core.In<CPDFText>().AddBookmark(bookmark->Title, page->Handle, m_top);
    m_bookmarks.erase(m_bookmarks.begin(), last);
}

void CFormattedText::DrawLine(double baseline, bool isWrapped)
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    const Restore state(stack.State);
    const TFloatRect& frame = m_core.In<CPDFText>().TextRect();
    const bool beginsRight = BeginsRight();
    if (m_bullet) {
        const auto& [text, style, indent] = *m_bullet;
        SetStyle(stack.State, *style, 0);
        const double x = beginsRight ? frame.Right - indent - style->Advance(text) : frame.Left + indent;
        stack.WriteText(PlaceAt(x, baseline), text);
    }

    const double free = Width() - m_line.Width();
    const double room = std::max(free, 0.0); // spaces behind it may be wider
    const size_t spaces = isWrapped && m_alignment == PDF_FTEXT_JUSTIFY ? m_line.Spaces() : 0;
    const double extraSpace = spaces > 0 ? room / static_cast<double>(spaces) : 0;
    double x = beginsRight ? frame.Left : frame.Left + Indent();
    if (m_bidiLevel == 1) x += std::min(free, 0.0); // they stand at its left
    if (m_alignment == PDF_FTEXT_CENTER) x += room / 2;
    if (m_alignment == PDF_FTEXT_RIGHT || (beginsRight && m_alignment == PDF_FTEXT_JUSTIFY && spaces == 0)) x += room;
    if (m_bidiLevel && !m_line.IsEmpty()) {
        const TVisualLine line = ToVisualLine(m_text, m_line.Runs(), *m_bidiLevel, m_bidiLevels);
        x = DrawRuns(line.Text, line.Runs, x, baseline, extraSpace);
    } else {
        x = DrawRuns(m_text, m_line.Runs(), x, baseline, extraSpace);
    }
    stack.LastTextPos = {x, baseline};
}

// Returns where they end.
double CFormattedText::DrawRuns(TextView text, const std::vector<TTextRun>& runs, double x, double baseline,
                                double extraSpace) const
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    for (const TTextRun& run : runs) {
        SetStyle(stack.State, *run.Style, run.Kind == TKind::Text ? extraSpace : 0);
        if (run.Kind == TKind::Tab) {
            stack.AddTextLines(PlaceAt(x, baseline), run.Width);
            x += run.Width;
        } else {
            x += stack.WriteText(PlaceAt(x, baseline), text.substr(run.Begin, run.End - run.Begin));
        }
    }
    return x;
}

// Leads from a line of text to the host's coordinates.
CMatrix CFormattedText::PlaceAt(double x, double baseline) const
{
    const CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    if (stack.State.PageCoords != PDF_COORDS_TOP_DOWN) return {1, 0, 0, 1, x, baseline};
    return {1, 0, 0, -1, x, stack.FlipY(baseline)};
}

// Pages

// Looks for room for the line, if need be on another page. Each page that the text breaks to takes at least one line.
bool CFormattedText::FindRoom()
{
    const bool isBelow = Baseline() < m_core.In<CPDFText>().TextRect().Bottom - kTolerance;
    if (isBelow && !m_isNew && !m_isFull) BreakPage(false);
    return !m_isFull;
}

void CFormattedText::BreakPage(bool isForced)
{
    const auto& drawing = m_core.In<CPDFDrawing>();
    const bool hasCallback = m_core.Settings.OnPageBreak != nullptr;
    const bool isPage = m_use == TUse::Drawing && drawing.Page() == &drawing.Object();
    m_isFull = m_use == TUse::Measuring || (m_switches & PDF_FTEXT_NO_PAGE_BREAK) || !(hasCallback || isPage);
    if (m_isFull) return;

    if (hasCallback)
        AskForPage(isForced);
    else
        AppendPage();
    m_top = m_core.In<CPDFText>().TextRect().Top;
    BeginLine(m_style->Font.Size);
    m_isNew = true;
}

void CFormattedText::AppendPage()
{
    auto& drawing = m_core.In<CPDFDrawing>();
    const TGraphicsState before = drawing.State();
    drawing.EndAll();
    m_core.In<CPDFPages>().Append();
    KeepLook(drawing.State(), before);
}

// The host's callback opens the next page, or moves the text rectangle. A font and a leading that it sets count from
// now on; everything else about the text stays.
void CFormattedText::AskForPage(bool isForced)
{
    constexpr int32_t kAlignmentOfAnswer[] = {PDF_FTEXT_LEFT, PDF_FTEXT_RIGHT, PDF_FTEXT_CENTER, PDF_FTEXT_JUSTIFY};
    auto& drawing = m_core.In<CPDFDrawing>();
    const TSettings& settings = m_core.Settings;
    const TGraphicsState before = drawing.State();
    const auto [x, y] = drawing.Stack().LastTextPos;

    const int32_t answer = settings.OnPageBreak(settings.OnPageBreakData, x, y, isForced);
    if (m_core.IsGone()) throw CStoppedException(m_core.LastError());
    if (answer < 0) throw CDrvException(Error::OperationCanceled);
    if (answer >= PDF_PAGE_BREAK_LEFT && answer <= PDF_PAGE_BREAK_JUSTIFY)
        m_alignment = kAlignmentOfAnswer[answer - PDF_PAGE_BREAK_LEFT];

    TGraphicsState& state = drawing.Stack().State;
    ChangeStyle([&](TTextStyle& style) {
        const bool hasNewFont = state.Font.Font != before.Font.Font || state.Font.Size != before.Font.Size;
        if (state.Font.Font && hasNewFont) style.Font = state.Font;
        if (state.Leading > 0 && state.Leading != before.Leading) style.Leading = state.Leading;
    });
    KeepLook(state, before);
}

} // namespace Corvane
