/*
 * Writes plain text at a point, through a matrix or line below line, and keeps the frame for
 * formatted text. Plain writing goes through Write, which takes its stack from StackForText, so
 * the font is asked for and an open path dropped before anything is drawn. The advance that Write
 * returns leads to the stack's last text position. The frame is bottom-up whatever the page uses,
 * and calls with a frame of their own put the old one back.
 */
#include "pdf/text/text.h"

#include "core/base/restore.h"
#include "core/text/text_string.h"
#include "font/font_text.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"
#include "pdf/text/formatted_text.h"

#include <algorithm>
#include <string>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr float kNoLowerEdge = -3.4028233e30f; // as hosts read it

bool IsVertical(const TGraphicsState& state)
{
    return state.Font.Font && state.Font.Font->Info().IsVertical;
}

} // namespace

// Text stands at a place of its own, so a path that the host didn't end can't go on around it.
CPDFStack& CPDFText::StackForText()
{
    m_core.In<CPDFFonts>().ActiveFont();
    const auto& drawing = m_core.In<CPDFDrawing>();
    if (CPDFStack& stack = drawing.Stack(); stack.HasPath()) {
        m_core.Warn(Error::TextInOpenPath);
        stack.Path().Clear();
        m_core.In<CPDFFonts>().ActiveFont(); // the host's callback may have opened something else
    }
    // Fetched anew, since the callback may have changed which stack is current.
    return drawing.Stack();
}

double CPDFText::Write(CMatrix matrix, TextView text)
{
    CPDFStack& stack = StackForText();
    const IFont& font = *stack.State.Font.Font;
    // The origin of a column is in its middle, and the host names its left edge.
    if (font.Info().IsVertical) matrix.PreMultiply({1, 0, 0, 1, stack.State.Font.Size / 2, 0});
    const auto level = DRV_FONT::BidiLevel(font, m_core.Settings.BidiMode);
    return level ? stack.WriteText(matrix, DRV_FONT::ToVisualOrder(font, text, *level).Text)
                 : stack.WriteText(matrix, text);
}

// With the origin of the text at a point of the host, upright whichever way the coordinates run.
CMatrix CPDFText::TextPlace(double x, double y) const
{
    const TGraphicsState& state = m_core.In<CPDFDrawing>().State();
    const double up = state.PageCoords == PDF_COORDS_TOP_DOWN ? -1 : 1;
    // At size 12 and y = 100, a top origin moves the baseline to 88 bottom-up and to 112 top-down.
    // For a vertical font the next line cancels this.
    if (state.FontOrigin == PDF_FONT_ORIGIN_TOP) y -= up * state.Font.Size;
    if (IsVertical(state)) y += up * state.Font.Size; // its glyphs hang from their origin
    return {1, 0, 0, up, x, y};
}

void CPDFText::WriteText(double x, double y, TextView text)
{
    if (text.empty()) return;
    const double advance = Write(TextPlace(x, y), text);
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    stack.LastTextPos = {x + advance, y};
    ReportMissingGlyphs(*stack.State.Font.Font);
}

// The place where it ends is one of the page.
void CPDFText::WriteTextMatrix(const CMatrix& matrix, TextView text)
{
    if (text.empty()) return;
    double x = Write(matrix, text);
    double y = 0;
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    // Text advances along x in its own coordinates, so (advance, 0) goes through the text matrix
    // first and the stack's matrix after it.
    CMatrix::Product(matrix, stack.Matrix()).transform(x, y);
    stack.LastTextPos = {x, y};
}

void CPDFText::WriteAngleText(TextView text, double angle, double x, double y, double radius, double yOrigin)
{
    const bool isTopDown = m_core.In<CPDFDrawing>().State().PageCoords == PDF_COORDS_TOP_DOWN;
    CMatrix turned = CMatrix::Rotation(isTopDown ? -angle : angle);
    turned.e = x;
    turned.f = y;
    // The place applies first, then the turn and the move to (x, y). With angle 0, (x, y) = (100,
    // 200), radius 10 and yOrigin 5, a horizontal font with its origin at the baseline begins at
    // (110, 205).
    WriteTextMatrix(CMatrix::Product(TextPlace(radius, yOrigin), turned), text);
    if (!text.empty()) ReportMissingGlyphs(m_core.In<CPDFFonts>().ActiveFont());
}

double CPDFText::GetTextWidth(TextView text) const
{
    const TGraphicsState& state = m_core.In<CPDFDrawing>().State();
    if (!state.Font.Font) {
        m_core.Warn(Error::NoActiveFont);
        return 0;
    }
    IFont& font = state.Font.Get();
    const double width = DRV_FONT::GetTextWidth(font, text, state.TextSpacing());
    ReportMissingGlyphs(font);
    return width;
}

void CPDFText::ReportMissingGlyphs(IFont& font) const
{
    if (font.MissingGlyphs.TakeNewMissingGlyphs() == 0) return;
    // The count is the size of Reported(), not the number of new glyphs.
    m_core.Warn(Error::GlyphsNotFound, {font.Info().Name, std::to_string(font.MissingGlyphs.Reported().size())});
}

void CPDFText::BeginContinueText(double x, double y)
{
    m_core.In<CPDFFonts>().ActiveFont();
    TGraphicsState& state = m_core.In<CPDFDrawing>().State();
    // With a leading of 0 all lines would fall on one place. The font size goes into the graphics
    // state itself, so it outlasts these lines.
    if (state.Leading == 0) state.Leading = static_cast<float>(state.Font.Size);
    m_continueX = x;
    m_continueY = y;
}

void CPDFText::AddContinueText(TextView text)
{
    // Empty text draws nothing but still moves on, which leaves a blank line. With leading 12, y =
    // 100 becomes 112 top-down and 88 bottom-up.
    WriteText(m_continueX, m_continueY, text);
    const TGraphicsState& state = m_core.In<CPDFDrawing>().State();
    if (IsVertical(state))
        m_continueX += state.Leading;
    else
        m_continueY += state.PageCoords == PDF_COORDS_TOP_DOWN ? state.Leading : -state.Leading;
}

void CPDFText::SetTextRect(double x, double y, double width, double height)
{
    const CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    // Checked before the frame changes, so a throw leaves the old one. A height of 0 or less has
    // no lower edge to check.
    if (height > 0 && stack.State.Leading > static_cast<float>(height)) throw CDrvException(Error::HeightBelowFontSize);
    SetFrame(x, y, width, height);
}

void CPDFText::SetFrame(double x, double y, double width, double height)
{
    const CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    if (stack.State.PageCoords == PDF_COORDS_TOP_DOWN) y = stack.FlipY(y);
    // Left, bottom, right, top: bottom-up x = 50, y = 700, width 200 and height 100 give 50, 600,
    // 250, 700.
    m_textRect = {static_cast<float>(x), height > 0 ? static_cast<float>(y - height) : kNoLowerEdge,
                  static_cast<float>(x + std::max(width, 1.0)), static_cast<float>(y)};
}

void CPDFText::WriteFText(int32_t alignment, TextView text)
{
    StackForText();
    CFormattedText(m_core, text, alignment, CFormattedText::TUse::Drawing).Layout();
}

void CPDFText::WriteFTextEx(double x, double y, double width, double height, int32_t alignment, TextView text)
{
    StackForText();
    // Restores the frame on return and on exceptions. StackForText comes earlier, so a callback
    // from its warning still finds the host's frame.
    const Restore frame(m_textRect);
    SetFrame(x, y, width, height);
    CFormattedText(m_core, text, alignment, CFormattedText::TUse::Drawing).Layout();
}

double CPDFText::GetFTextHeight(int32_t alignment, TextView text)
{
    if (text.empty()) return 0;
    m_core.In<CPDFFonts>().ActiveFont();
    auto& drawing = m_core.In<CPDFDrawing>();
    // Measuring refuses an open path and leaves it intact, where writing clears it. IsOpen comes
    // first, so the stack is only asked for when something is open.
    if (drawing.IsOpen() && drawing.Stack().HasPath()) throw CDrvException(Error::TextInOpenPath);
    CFormattedText formatted(m_core, text, alignment, CFormattedText::TUse::Measuring);
    formatted.Layout();
    return formatted.Height();
}

double CPDFText::GetFTextHeightEx(double width, int32_t alignment, TextView text)
{
    const Restore frame(m_textRect);
    m_textRect = {0, kNoLowerEdge, static_cast<float>(std::max(width, 1.0)), 0};
    return GetFTextHeight(alignment, text);
}

void CPDFText::Free() noexcept
{
    m_textRect = {};
    m_continueX = m_continueY = 0;
}

} // namespace Corvane
