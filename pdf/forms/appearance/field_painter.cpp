#include "pdf/forms/appearance/field_painter.h"

#include "core/text/utf.h"
#include "font/bidi/bidi.h"
#include "font/bidi/bidi_classes.h"
#include "font/font_text.h"
#include "pdf/annotations/painting.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/own/font_base.h"
#include "pdf/fonts/std_font.h"
#include "pdf/forms/appearance/letter_fonts.h"
#include "pdf/forms/appearance/shown_text.h"
#include "pdf/ground/pdf_standard.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/templates.h"
#include "pdf/text/text.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <vector>

namespace Corvane {

using namespace DOCDRV;
using DRV_FONT::IsBidiCode;

namespace {

constexpr double kUsualSize = 12; // of text in several lines
constexpr double kLeastLineSize = 4;
constexpr TPackedColor kPlaceholderColor{192, ColorModel::Gray};
constexpr TPackedColor kSelectionColor{PackRGB(0x99, 0xC1, 0xDA)};
constexpr uint8_t kDrawnCross = '8'; // the symbol that is two lines in place of a glyph

// The measures of a font in em. Those that came from a file may lack some.
double Ascent(const IFont& font)
{
    constexpr int16_t kHighestLine = 1500; // that of fonts for formulas and calligraphy may reach over several lines
    const auto& info = font.Info();
    if (info.Ascent > kHighestLine && info.CapHeight > 0) return std::min(info.Ascent, info.CapHeight) / 1000.0;
    return info.Ascent > 0 ? info.Ascent / 1000.0 : 0.75;
}

double CapHeight(const IFont& font)
{
    return font.Info().CapHeight > 0 ? font.Info().CapHeight / 1000.0 : Ascent(font);
}

double DescentInEm(const IFont& font)
{
    return font.Info().Descent / 1000.0;
}

// Many font files have their ascent in its place.
bool TellsCapHeight(const IFont& font)
{
    return CapHeight(font) < 1;
}

// The height that is put in the middle of a line. The ascent of a standard font is the height of its letters; that of
// others leaves room for accents.
double LineMiddle(const IFont& font)
{
    return (Ascent(font) + (dynamic_cast<const CPDFStdFont*>(&font) ? 0 : DescentInEm(font))) / 2;
}

// The same where each character has a cell.
double CombMiddle(const IFont& font)
{
    return TellsCapHeight(font) ? CapHeight(font) / 2 : LineMiddle(font);
}

double LineHeight(const IFont& font)
{
    const auto& box = font.Info().BoundingBox;
    return box[3] > box[1] ? (box[3] - box[1]) / 1000.0 : 1.2;
}

// How much of its box a symbol fills.
double SymbolFactor(uint8_t symbol, bool isRound)
{
    if (isRound) return 0.65;
    if (symbol == '4' || symbol == '5' || symbol == 'l') return 0.9;
    return symbol == 'n' ? 0.75 : 1;
}

// How far text moves to the right when that much room is left beside it.
double Indent(int32_t align, double room)
{
    return align == PDF_FTEXT_CENTER ? room / 2 : align == PDF_FTEXT_RIGHT ? room : 0;
}

const char* FallbackFont(const CPDFBaseField& widget, const TSettings& settings)
{
    if (widget.FieldType() == PDF_FIELD_CHECK_BOX) return "ZapfDingbats";
    const bool mustEmbed = widget.FieldType() == PDF_FIELD_SIGNATURE && settings.Document.PDFVersion == PDF_VERSION_A1B;
    return mustEmbed ? "Arial" : "Helvetica";
}

void RequireFont(CPDFCore& core, CPDFBaseField& widget)
{
    const TDefaultAppearance* const look = widget.GetDefaultAppearance();
    if (look && look->Font) return;
    CPDFBaseField& owner = widget.DefaultAppearance ? widget : widget.Holder();
    owner.DefaultAppearance = look ? *look : TDefaultAppearance();
    owner.DefaultAppearance->Font = &core.In<CPDFFonts>().SetFormFont(FallbackFont(widget, core.Settings));
    owner.RemoveEntry("/DA");
}

// Their letters take other forms beside each other, which viewers know and the library doesn't.
bool IsArabicOrIndic(char16_t unit)
{
    return (unit >= 0x600 && unit < 0xE00) || (unit >= 0x1000 && unit < 0x10A0) || (unit >= 0x1780 && unit < 0x1800);
}

// That of its first letter, whatever stands before (UAX #9, P2 and P3).
int32_t DirectionOf(std::u16string_view text)
{
    using DRV_FONT::BidiClass;
    for (const char16_t unit : text) {
        const BidiClass kind = DRV_FONT::BidiFullClass(unit);
        if (kind == BidiClass::R || kind == BidiClass::AL) return PDF_BIDI_RIGHT_TO_LEFT;
        if (kind == BidiClass::L && !IsHighSurrogate(unit) && !IsLowSurrogate(unit)) break;
    }
    return PDF_BIDI_LEFT_TO_RIGHT;
}

// Whether it stands above or below a letter, as Thai tones do.
bool IsMark(char16_t unit)
{
    return DRV_FONT::BidiFullClass(unit) == DRV_FONT::BidiClass::NSM;
}

std::set<char32_t> LettersOf(std::u16string_view text)
{
    std::set<char32_t> letters;
    while (const auto letter = TakeUTF16(text)) {
        const bool isSeen = *letter >= ' ' && (*letter > UINT16_MAX || !IsBidiCode(char16_t(*letter)));
        if (isSeen) letters.insert(*letter);
    }
    return letters;
}

// Those of a text that a font lacks.
std::set<char32_t> MissingLetters(IFont& font, std::u16string_view text)
{
    if (ShowsText(font, text)) return {};
    std::set<char32_t> letters = LettersOf(text);
    std::erase_if(letters, [&](char32_t letter) {
        std::u16string units;
        AppendUTF16(units, letter);
        return ShowsText(font, units);
    });
    return letters;
}

// The widget's font, or one of the host's that has more letters of the text.
IFont& FontWithLetters(CPDFCore& core, const TDefaultAppearance* look, std::u16string_view text)
{
    IFont& font = FontForText(core, look ? look->Font : nullptr, text);
    const std::set<char32_t> missing = MissingLetters(font, text);
    if (missing.empty()) return font;
    std::set<char32_t> present = LettersOf(text);
    std::erase_if(present, [&](char32_t letter) { return missing.contains(letter); });
    IFont* const found = core.In<CPDFLetterFonts>().Find(look && look->Font ? *look->Font : font, present, missing);
    return found ? *found : font;
}

// A check for PDF/A has embedded the letters that were shown by then. What is drawn later gets a font of the host that
// is embedded with its letters when the file is written.
IFont& FontAfterCheck(CPDFCore& core, IFont& font, std::u16string_view text)
{
    if (font.Info().IsEmbedded || !IsPDFA(core.Settings.Document.PDFVersion)) return font;
    // The host's font of that name, or one that is known to look like it, spares a look into all of them.
    std::vector<std::string> names{font.Info().Name};
    if (names.front() == "Helvetica") names = {"Arial", "Liberation Sans"};
    for (const std::string& name : names) {
        IFont* const twin = core.In<CPDFFonts>().SelectFontWithFallback(CString(name), {}, {PDF_CP_UNICODE});
        const auto* const own = dynamic_cast<const CPDFFontBase*>(twin);
        if (own && !own->Source().Program->Info().ForbidsEmbedding && ShowsText(*twin, text)) return *twin;
    }
    const std::set<char32_t> letters = LettersOf(text);
    std::set<char32_t> latin = letters;
    std::erase_if(latin, [](char32_t letter) { return letter > '~'; }); // of which fonts for bar codes have only some
    IFont* const found = core.In<CPDFLetterFonts>().Find(font, latin, letters);
    return found ? *found : font;
}

// A font that has its own glyph for missing letters would show that, which PDF/A forbids. Fonts of one script may lack
// question marks too.
std::u16string WithQuestionMarks(IFont& font, std::u16string_view text)
{
    const std::set<char32_t> missing = MissingLetters(font, text);
    for (const char32_t letter : missing) font.MissingGlyphs.Add(letter);
    const bool hasMark = ShowsText(font, u"?");
    std::u16string shown;
    while (const auto letter = TakeUTF16(text)) {
        if (!missing.contains(*letter))
            AppendUTF16(shown, *letter);
        else if (hasMark)
            shown += u'?';
    }
    return shown;
}

} // namespace

bool CanShow(CPDFCore& core, const CPDFBaseField& widget, std::u16string_view text)
{
    const TDefaultAppearance* const look = widget.GetDefaultAppearance();
    const std::u16string shown = TextOnPage(text);
    if (ShowsText(FontForText(core, look ? look->Font : nullptr, shown), shown)) return true;
    return std::ranges::none_of(shown, IsArabicOrIndic) && ShowsText(FontWithLetters(core, look, shown), shown);
}

CPDFTemplate& DrawWidget(CPDFCore& core, CPDFBaseField& widget, const std::function<void(CFieldPainter&)>& draw)
{
    RequireFont(core, widget);
    const auto [width, height] = widget.WidgetSize();
    CPDFTemplate& drawing =
        core.In<CPDFTemplates>().Create({0, 0, static_cast<float>(width), static_cast<float>(height)});
    drawing.SetRotation(widget.MK.Rotation);
    core.In<CPDFDrawing>().DrawPlain(drawing, [&](CPDFStack& stack) {
        CFieldPainter painter(core, widget, stack);
        draw(painter);
    });
    return drawing;
}

CFieldPainter::CFieldPainter(CPDFCore& core, CPDFBaseField& widget, CPDFStack& stack)
    : m_core(core),
      m_bidiMode(core.Settings.BidiMode),
      m_hostMode(core.Settings.BidiMode),
      m_widget(widget),
      m_stack(stack),
      m_size(widget.WidgetSize()),
      m_line(widget.Border.Width),
      m_look(*widget.GetDefaultAppearance())
{}

void CFieldPainter::DrawPlaceholder()
{
    SetFill(m_stack, kPlaceholderColor);
    m_stack.Path().Rectangle(0, 0, m_size.Width, m_size.Height);
    m_stack.PaintShape(PDF_PAINT_FILL);
}

// An icon that was made for a widget of this size fills the room. Another one keeps its proportions.
void CFieldPainter::DrawIcon(CPDFTemplate& icon, double margin, double shift)
{
    const TFloatRect box = TransformRectBBox(icon.BBox, icon.Matrix ? *icon.Matrix : CMatrix());
    const double width = box.Right - box.Left, height = box.Top - box.Bottom;
    double scaleX = (m_size.Width - 2 * margin) / width, scaleY = (m_size.Height - 2 * margin) / height;
    if (!(width > 0 && height > 0 && scaleX > 0 && scaleY > 0)) return;
    if (std::hypot(width - m_size.Width, height - m_size.Height) > 0.01) scaleX = scaleY = std::min(scaleX, scaleY);
    const double x = (m_size.Width - scaleX * (box.Left + box.Right)) / 2 + shift;
    const double y = (m_size.Height - scaleY * (box.Bottom + box.Top)) / 2 - shift;
    m_stack.PlaceXObject({scaleX, 0, 0, scaleY, x, y}, icon);
}

void CFieldPainter::DrawVariableText(const std::function<void()>& draw)
{
    m_stack.BeginSection("/Tx BMC\n");
    draw();
    m_stack.EndSection();
}

double CFieldPainter::GetContentInset() const
{
    if (m_widget.FieldType() != PDF_FIELD_TEXT) return BorderInset() + 2;
    return m_widget.HasBevel() || m_line > 0 ? BorderInset() + 1 : 0;
}

double CFieldPainter::UsableWidth(double inset) const
{
    return std::max(m_size.Width - 2 * inset - (m_line > 0 ? 2 : 0), 1.0);
}

std::u16string CFieldPainter::SelectFont(std::u16string_view value)
{
    const std::u16string text = TextOnPage(value);
    IFont& font = FontWithLetters(m_core, &m_look, text);
    m_stack.State.Font = {&font, kUsualSize};
    std::u16string drawn = WithQuestionMarks(font, text), letters = drawn;
    std::erase_if(letters, IsBidiCode);
    const bool goesLeft = DRV_FONT::FindBidiText(letters) != letters.npos;
    if (!goesLeft) drawn = letters; // without what only tells directions
    m_core.Settings.BidiMode = goesLeft && m_hostMode != PDF_BIDI_OFF ? m_hostMode : DirectionOf(drawn);
    m_stack.State.CharacterSpacing = m_look.CharacterSpacing;
    m_stack.State.TextScaling = m_look.Scaling > 0 ? m_look.Scaling : 100;
    m_stack.State.WordSpacing = m_look.WordSpacing;
    SetFill(m_stack, m_look.TextColor);
    return drawn;
}

void CFieldPainter::PutInOrder(std::u16string& line)
{
    line.resize(DRV_FONT::BidiReorder(line, m_core.Settings.BidiMode == PDF_BIDI_RIGHT_TO_LEFT));
    m_core.Settings.BidiMode = PDF_BIDI_OFF;
}

void CFieldPainter::SetFontSize(double size)
{
    m_stack.State.Font.Size = size;
    m_stack.State.Leading = static_cast<float>(size * LineHeight(*m_stack.State.Font.Font));
}

double CFieldPainter::TextWidth(TextView text) const
{
    return DRV_FONT::GetTextWidth(m_stack.State.Font.Get(), text, m_stack.State.TextSpacing());
}

double CFieldPainter::TextHeight(std::u16string_view text, double width) const
{
    return m_core.In<CPDFText>().GetFTextHeightEx(width, PDF_FTEXT_NO_COMMANDS | kTextInBox, text);
}

void CFieldPainter::Write(double x, double baseline, TextView text)
{
    m_core.In<CPDFText>().WriteText(x, baseline, text);
}

void CFieldPainter::WriteLines(double inset, double shift, int32_t align, std::u16string_view text)
{
    // Formatted text puts lines in order only where their font is one for any text.
    int32_t& codePage = m_stack.State.Font.Font->CodePage;
    const Restore restore(codePage, DRV_FONT::FindBidiText(text) == text.npos ? codePage : PDF_CP_UNICODE);
    m_core.In<CPDFText>().WriteFTextEx(inset + shift, m_size.Height - inset - shift, m_size.Width - 2 * inset, 0,
                                       align | PDF_FTEXT_NO_COMMANDS | kTextInBox, text);
}

double CFieldPainter::HeightLimit(double inset) const
{
    const IFont& font = *m_stack.State.Font.Font;
    double room = m_size.Height;
    double limit = room - (room - 2 * (inset + 1)) / 3;
    if (!IsAutomatic()) {
        limit = room;
    } else if (m_widget.FieldType() == PDF_FIELD_BUTTON) {
        limit = room - 3 * inset;
    } else if (m_line >= 1) {
        room = room > 2 * (inset - 1) ? room - 2 * (inset - 1) : 1;
        limit = room * (CapHeight(font) - (font.Info().IsFixedPitch ? DescentInEm(font) : 0));
    }
    if (!(limit > 0)) limit = 1;
    return limit > room && room > 0 ? room / Ascent(font) : limit;
}

double CFieldPainter::StartSize(double inset)
{
    const double limit = HeightLimit(inset);
    if (IsAutomatic()) return limit;
    if (m_look.FontSize <= limit) return m_look.FontSize;
    const double size = std::max(std::floor(limit), 1.0);
    if (m_widget.DefaultAppearance) m_widget.DefaultAppearance->FontSize = static_cast<float>(size);
    return size;
}

void CFieldPainter::FitLines(std::u16string_view text, double inset)
{
    double size = StartSize(inset);
    if (!IsAutomatic()) return SetFontSize(size);
    const double limit = HeightLimit(inset);
    for (size = std::min(size, kUsualSize);;) {
        SetFontSize(size);
        const double height = TextHeight(text, UsableWidth(inset));
        const double step = height > 2 * limit && size > 2 ? 2 : height > 1.5 * limit ? 0.5 : 0.25;
        if (!(height > limit) || (step < 2 && size - step < 1)) return;
        size -= step;
    }
}

// Whether a line reaches into the border with its accents or tails.
bool CFieldPainter::IsCut(std::u16string_view text, double size, double middle) const
{
    std::u16string letters;
    for (const char32_t letter : LettersOf(text)) AppendUTF16(letters, letter);
    const auto [above, below] = DRV_FONT::GetTextReach(*m_stack.State.Font.Font, letters);
    return size * std::max(above - middle, below + middle) > m_size.Height / 2 - BorderInset();
}

// Leaves room for all letters of the font where the text needs it. Fonts that don't tell the height of their capitals
// always do, so that fields side by side look alike.
double CFieldPainter::LineSize(std::u16string_view text, double inset, double middle)
{
    const double size = StartSize(inset), room = m_size.Height - 2 * BorderInset();
    IFont& font = *m_stack.State.Font.Font;
    const double fitting = room / (Ascent(font) + std::abs(DescentInEm(font)));
    // A smaller word can be read, and one without its tones is another.
    if (!IsAutomatic() && room > 0 && std::ranges::any_of(text, IsMark)) {
        const auto [above, below] = DRV_FONT::GetTextReach(font, text);
        return std::min(size, std::max(room / (above + below), kLeastLineSize));
    }
    if (!IsAutomatic() || !(fitting > 0 && fitting < size)) return size;
    return TellsCapHeight(font) && !IsCut(text, size, middle) ? size : fitting;
}

// Text that doesn't fit shows its beginning, also when a viewer sets it anew.
void CFieldPainter::FitLine(std::u16string_view text, double inset, double middle)
{
    const double size = LineSize(text, inset, middle);
    SetFontSize(size);
    const double fitting = size * UsableWidth(inset) / TextWidth(text);
    if (!(fitting > 0 && fitting < size)) return;
    const int32_t type = m_widget.FieldType();
    if (type == PDF_FIELD_BUTTON) return SetFontSize(std::max(fitting - 0.001, 0.001));
    if (IsAutomatic()) SetFontSize(std::max(fitting, kLeastLineSize));
    if (type == PDF_FIELD_TEXT && (!IsAutomatic() || fitting < kLeastLineSize)) m_widget.TextAlign = PDF_FTEXT_LEFT;
}

void CFieldPainter::DrawText(std::u16string text, const TTextLayout& layout)
{
    text = SelectFont(text);
    if (text.empty()) return;
    const double inset = GetContentInset();
    const bool isComb = layout.IsComb && layout.MaxLen > 0;
    if (layout.IsMultiline && !isComb) {
        FitLines(text, inset);
        return WriteLines(inset, layout.Shift, m_widget.GetTextAlign(), text);
    }
    if (layout.MaxLen > 0) text.resize(std::min(text.size(), static_cast<size_t>(layout.MaxLen)));
    std::ranges::replace_if(
        text, [](char16_t unit) { return unit < ' '; }, u' ');
    PutInOrder(text);
    const IFont& font = *m_stack.State.Font.Font;
    FitLine(text, inset, isComb ? CombMiddle(font) : LineMiddle(font));
    m_stack.State.CharacterSpacing = 0;
    isComb ? DrawComb(text, layout.MaxLen) : DrawLine(text, layout.Shift);
}

void CFieldPainter::DrawComb(std::u16string_view text, int32_t cells)
{
    const TTextFont& font = m_stack.State.Font;
    const double cell = m_size.Width / cells;
    const double baseline = m_size.Height / 2 - font.Size * CombMiddle(*font.Font);
    double x = Indent(m_widget.GetTextAlign(), m_size.Width - cell * static_cast<double>(text.size()));
    for (size_t i = 0; i < text.size(); ++i, x += cell)
        Write(x + (cell - TextWidth(text.substr(i, 1))) / 2, baseline, text.substr(i, 1));
}

// That of a line in the middle. Marks and tails for which the measures of the font leave no room move it off the
// border.
double CFieldPainter::Baseline(std::u16string_view text) const
{
    IFont& font = *m_stack.State.Font.Font;
    const double size = m_stack.State.Font.Size;
    const double middle = m_size.Height / 2 - size * LineMiddle(font);
    const auto [above, below] = DRV_FONT::GetTextReach(font, text);
    if (std::ranges::none_of(text, IsMark) && below < 0.05 - DescentInEm(font)) return middle;
    const double lowest = BorderInset() + size * below, highest = m_size.Height - BorderInset() - size * above;
    return std::clamp(middle, std::min(lowest, highest), std::max(lowest, highest));
}

void CFieldPainter::DrawLine(std::u16string_view text, double shift)
{
    const double inset = GetContentInset();
    const double x =
        inset + (m_line > 1 ? 1 : 0) + Indent(m_widget.GetTextAlign(), m_size.Width - 2 * inset - TextWidth(text));
    Write(x + shift, Baseline(text) - shift, text);
}

void CFieldPainter::DrawFittedText(std::u16string_view value)
{
    std::u16string text = SelectFont(value);
    IFont*& font = m_stack.State.Font.Font;
    double& size = m_stack.State.Font.Size;
    m_core.In<CPDFText>().ReportMissingGlyphs(*font);
    const double lineHeight = LineHeight(*font); // other fonts may have room for scripts that this text isn't in
    font = &FontAfterCheck(m_core, *font, text);
    text = WithQuestionMarks(*font, text);

    constexpr double kGreatestSize = 1000; // bounds the search
    const double inset = GetContentInset(), room = m_size.Height - 2 * inset;
    size = std::min({IsAutomatic() ? kUsualSize : m_look.FontSize, m_size.Height, kGreatestSize});
    const auto isTooHigh = [&] {
        m_stack.State.Leading = static_cast<float>(size * lineHeight);
        return TextHeight(text, m_size.Width - 2 * inset) > room;
    };
    while (isTooHigh() && size > 1) size = std::max(size - 1, 1.0);
    WriteLines(inset, 0, PDF_FTEXT_LEFT, text);
}

void CFieldPainter::DrawList(std::span<const TListLine> lines, size_t first)
{
    std::u16string all;
    for (const TListLine& line : lines) all += line.Text;
    // A line gets another one only where this lacks some of its letters.
    m_look.Font = &FontWithLetters(m_core, &m_look, TextOnPage(all));
    m_stack.State.Font = {m_look.Font, kUsualSize};
    const double inset = BorderInset();
    SetFontSize(std::min(StartSize(inset), kUsualSize));
    const double size = m_stack.State.Font.Size, height = m_stack.State.Leading;
    const double descent = size * DescentInEm(*m_stack.State.Font.Font);

    // The last line can be read though its tails are cut off.
    const size_t visible = std::max<size_t>(Saturate<size_t>((m_size.Height - 2 * inset - descent) / height), 1);
    const auto selected = static_cast<size_t>(std::ranges::find(lines, true, &TListLine::IsSelected) - lines.begin());
    if (selected < lines.size()) first = std::clamp(first, selected - std::min(selected, visible - 1), selected);

    double top = m_size.Height - inset;
    for (const auto& [value, isSelected] : lines.subspan(first)) {
        if (!(top > 0)) break;
        std::u16string text = SelectFont(value);
        PutInOrder(text);
        SetFontSize(size);
        top -= height;
        if (isSelected) {
            SetFill(m_stack, kSelectionColor);
            m_stack.Path().Rectangle(inset, top, m_size.Width - 2 * inset, height);
            m_stack.PaintShape(PDF_PAINT_FILL);
        }
        SetFill(m_stack, m_look.TextColor);
        const double room = std::max(m_size.Width - 2 * (inset + 1) - TextWidth(text), 0.0);
        Write(inset + 1 + Indent(m_widget.GetTextAlign(), room), top - descent, text);
    }

    // The last selection may reach into the border.
    if (!(m_line > 0) || m_widget.MK.BorderColor == kNoAnnotColor) return;
    SetStroke(m_stack, m_widget.MK.BorderColor);
    m_stack.Path().Rectangle(m_line / 2, m_line / 2, m_size.Width - m_line, m_size.Height - m_line);
    m_stack.PaintShape(PDF_PAINT_CLOSE_STROKE);
}

// The symbols are those of ZapfDingbats, whichever font the default appearance names.
void CFieldPainter::DrawCheckSymbol(uint8_t symbol, bool isRound)
{
    if (symbol == kDrawnCross) return DrawCross();
    IFont& font = m_core.In<CPDFFonts>().SetFormFont("ZapfDingbats");
    m_stack.State.Font = {&font, kUsualSize};
    SetFill(m_stack, m_look.TextColor);

    const std::string text(1, static_cast<char>(symbol));
    const double inset = BorderInset(), room = UsableWidth(inset), factor = SymbolFactor(symbol, isRound);
    double size = StartSize(inset);
    if (isRound && IsAutomatic()) size = std::min(size, room);
    SetFontSize(size *= factor);
    if (room < HeightLimit(inset) && TextWidth(text) > room) SetFontSize(size *= factor * room / TextWidth(text));
    m_stack.WriteText({1, 0, 0, 1, (m_size.Width - TextWidth(text)) / 2, (m_size.Height - size * CapHeight(font)) / 2},
                      text);
}

void CFieldPainter::DrawCross()
{
    const auto [width, height] = m_size;
    const double margin = std::max(m_line + 1, 2.0);
    const double x = margin + std::max(width - height, 0.0) / 2;
    const double y = margin + std::max(height - width, 0.0) / 2;
    m_stack.State.LineWidth = 1;
    SetStroke(m_stack, m_look.TextColor);
    for (const double start : {y, height - y}) {
        m_stack.Path().MoveTo(x, start);
        m_stack.Path().LineTo(width - x, height - start);
        m_stack.PaintPath(PDF_PAINT_STROKE);
    }
}

} // namespace Corvane
