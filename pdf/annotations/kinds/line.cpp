#include "pdf/annotations/kinds/line.h"

#include "pdf/annotations/painting.h"
#include "pdf/content/stack.h"
#include "pdf/text/text.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using TShape = CFigure::TShape;

namespace {

constexpr int32_t kCaptionOnTop = 1;
constexpr std::string_view kParmKeys[] = {"/Cap", "/CO", "/CP", "/LL", "/LLE", "/LLO"};

// The line itself, in coordinates that run from its first point to the second. So does everything below.
struct TLine {
    double Length;
    double Y;
    double StartInset = 0, EndInset = 0;
};

struct TCaption {
    std::vector<std::u16string> Lines;
    TTextFont Font;
    TRect Box;
    double Rise = 0; // of its baseline above the line, unless it was moved

    bool Meets(const TLine& line) const
    {
        return Box.Right >= 0 && Box.Left <= line.Length && Box.Bottom <= line.Y && line.Y <= Box.Top;
    }
};

std::vector<std::u16string> SplitLines(std::u16string_view text)
{
    std::vector<std::u16string> lines;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of(u"\r\n"), text.size());
        lines.emplace_back(text.substr(0, end));
        text.remove_prefix(end);
        text.remove_prefix(text.starts_with(u"\r\n") ? 2 : std::min<size_t>(text.size(), 1));
    }
    return lines;
}

TCaption PlaceCaption(const CPDFLineAnnot& annot, const TTextFont& textFont, const TLine& line)
{
    TCaption caption{SplitLines(annot.Contents->UTF16()), textFont};
    IFont& font = textFont.Get();
    double width = 0;
    for (const auto& text : caption.Lines) width = std::max(width, DRV_FONT::GetTextWidth(font, text));

    const auto& info = font.Info();
    // Within the line its capitals are centred on it.
    const double rise = annot.Parms.CaptionPos == kCaptionOnTop ? std::max<double>(annot.Border.Width, 1) + 1
                                                                : -(info.CapHeight + info.Descent) * font.Scale() / 2;
    const double x = line.Length / 2 + annot.Parms.CaptionOffsetX;
    const double baseline = line.Y + rise + annot.Parms.CaptionOffsetY;
    const double above = static_cast<double>(caption.Lines.size() - 1) * textFont.Size;
    caption.Rise = rise;
    caption.Box = {x - width / 2, baseline + info.Descent * font.Scale(), x + width / 2,
                   baseline + above + info.Ascent * font.Scale()};
    return caption;
}

void DrawCaption(CPDFCore& core, CPDFStack& stack, const TCaption& caption, const CMatrix& frame)
{
    stack.State.Font = caption.Font;
    const IFont& font = caption.Font.Get();
    double y = caption.Box.Top - font.Info().Ascent * font.Scale();
    for (const auto& text : caption.Lines) {
        core.In<CPDFText>().WriteTextMatrix(CMatrix::Product({1, 0, 0, 1, caption.Box.Left, y}, frame), text);
        y -= caption.Font.Size;
    }
}

// Leads from the line to a caption that was moved away from it. Empty when it's near enough.
std::vector<TPoint> Connector(const TLine& line, const TCaption& caption)
{
    const TRect& box = caption.Box;
    const double near = line.StartInset;
    const TPoint middle{line.Length / 2, line.Y};
    const TPoint centre{(box.Left + box.Right) / 2, (box.Bottom + box.Top) / 2};
    const bool isAbove = box.Bottom > line.Y + std::max(near, caption.Rise);
    const bool isBelow = box.Top < line.Y - near;
    const bool isBefore = box.Right < 0;

    if (!isAbove && (isBefore || box.Left > line.Length)) {
        const TPoint end{isBefore ? 0 : line.Length, line.Y};
        if (!isBelow) return {end, {isBefore ? box.Right : box.Left, line.Y}};
        if (box.Top >= -near) return {end, {centre.X, line.Y}, {centre.X, box.Top}};
    }
    if (!isAbove && !isBelow) return {};
    if (box.Left > middle.X - near) return {middle, {middle.X, centre.Y}, {box.Left, centre.Y}};
    if (box.Right < middle.X + near) return {middle, {middle.X, centre.Y}, {box.Right, centre.Y}};
    return {middle, {middle.X, isAbove ? box.Bottom : box.Top}};
}

void AddLineProper(CFigure& figure, const CMatrix& frame, const TLine& line, const std::optional<TCaption>& caption)
{
    const TPoint start{line.StartInset, line.Y}, end{line.Length - line.EndInset, line.Y};
    if (!caption) return figure.Add(TShape::Open, {start, end}, frame);

    const auto [left, bottom, right, top] = caption->Box;
    if (caption->Meets(line)) {
        const TPoint before{left - line.StartInset, line.Y}, behind{right + line.StartInset, line.Y};
        if (start.X < before.X) figure.Add(TShape::Open, {start, before}, frame);
        if (behind.X < end.X) figure.Add(TShape::Open, {behind, end}, frame);
    } else {
        figure.Add(TShape::Open, {start, end}, frame);
        if (auto connector = Connector(line, *caption); !connector.empty())
            figure.Add(TShape::Open, std::move(connector), frame);
    }
    figure.Add(TShape::Room, {{left, bottom}, {left, top}, {right, top}, {right, bottom}}, frame);
}

} // namespace

void CPDFLineAnnot::SetIntent(std::string_view intent)
{
    Change(Intent, TNameValue(intent), "/IT");
}

void CPDFLineAnnot::SetLineEnds(int32_t start, int32_t end)
{
    m_wantedEnds.reset();
    if (LineEnds == std::array{start, end}) return;
    CPDFPolygonAnnot::SetLineEnds(start, end);
    if (Intent.IsEmpty() || Intent.Is("LineArrow")) SetIntent(start != 0 || end != 0 ? "LineArrow" : "");
}

void CPDFLineAnnot::SetLineParams(const TLineAnnotParms* parms)
{
    for (const std::string_view key : kParmKeys) RemoveEntry(key);
    SetChanged();
    if (!parms) {
        Parms = {};
        if (Intent.Is("LineDimension")) SetIntent(LineEnds == std::array{0, 0} ? "" : "LineArrow");
        return;
    }
    if (!parms->Caption) Parms = {};
    Parms.Caption = parms->Caption != 0;
    Parms.CaptionPos = parms->Caption && parms->CaptionPos == kCaptionOnTop;
    if (parms->Caption && (parms->CaptionOffsetX != 0 || parms->CaptionOffsetY != 0)) {
        Parms.CaptionOffsetX = parms->CaptionOffsetX;
        Parms.CaptionOffsetY = parms->CaptionOffsetY;
    }
    Parms.LeaderLength = parms->LeaderLength;
    Parms.LeaderExtension = std::max(0.0f, parms->LeaderExtension);
    Parms.LeaderOffset = std::max(0.0f, parms->LeaderOffset);
    SetIntent("LineDimension");
}

void CPDFLineAnnot::SetCaptionFont(IFont* font, double size)
{
    m_captionFont = font;
    m_captionSize = size > 1 ? size : kCaptionSize;
}

void CPDFLineAnnot::SetContents(CString contents)
{
    CPDFPolygonAnnot::SetContents(std::move(contents));
    if (Parms.Caption) DeleteAppearance();
}

void CPDFLineAnnot::FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const
{
    CPDFPolygonAnnot::FillRecord(record, core);
    record.Caption = Parms.Caption;
    record.CaptionOffset[0] = Parms.CaptionOffsetX;
    record.CaptionOffset[1] = Parms.CaptionOffsetY;
    record.CaptionTop = Parms.CaptionPos;
    record.LeaderLength = Parms.LeaderLength;
    record.LeaderExtension = Parms.LeaderExtension;
    record.LeaderOffset = Parms.LeaderOffset;
}

void CPDFLineAnnot::ScaleLengths(float factor)
{
    CPDFPolygonAnnot::ScaleLengths(factor);
    for (const std::string_view key : kParmKeys) RemoveEntry(key);
    for (float* const length : {&Parms.CaptionOffsetX, &Parms.CaptionOffsetY, &Parms.LeaderLength,
                                &Parms.LeaderExtension, &Parms.LeaderOffset})
        *length *= factor;
    m_captionSize *= factor;
}

void CPDFLineAnnot::FitEndings(const CFigure& figure, double room)
{
    const auto [start, end] = std::exchange(m_wantedEnds, std::nullopt).value_or(LineEnds);
    CPDFPolygonAnnot::SetLineEnds(start, end);
    if (room > figure.EndingLength(start) + figure.EndingLength(end) + 4 * Border.Width) return;
    const auto reversed = [](int32_t end) -> int32_t {
        if (end == PDF_LINE_END_CLOSED_ARROW) return PDF_LINE_END_REVERSE_CLOSED_ARROW;
        return end == PDF_LINE_END_OPEN_ARROW ? PDF_LINE_END_REVERSE_OPEN_ARROW : end;
    };
    m_wantedEnds = {start, end};
    CPDFPolygonAnnot::SetLineEnds(reversed(start), reversed(end));
}

void CPDFLineAnnot::CreateAppearance(CPDFCore& core)
{
    const auto points = Points();
    if (points.size() < 2) return;
    if (KeepsOldDrawing(Parms.Caption && !Contents->IsEmpty())) return SetChanged(false);
    const CMatrix frame = CFigure::Frame(points[0], points[1]);
    const double side = Parms.LeaderLength < 0 ? -1 : 1;
    TLine line{std::hypot(points[1].X - points[0].X, points[1].Y - points[0].Y),
               Parms.LeaderLength + side * Parms.LeaderOffset};

    std::optional<TCaption> caption;
    if (Parms.Caption && !Contents->IsEmpty()) {
        const std::u16string text = Contents->UTF16();
        IFont& font = FontForText(core, m_captionFont, text);
        // The old appearance is better than one that lacks characters.
        if (!IsNew && !Appearances.IsEmpty() && !ShowsText(font, text)) return SetChanged(false);
        caption = PlaceCaption(*this, {&font, m_captionSize}, line);
    }

    CFigure figure(Border.Width);
    FitEndings(figure, line.Length - (caption && caption->Meets(line) ? caption->Box.Right - caption->Box.Left : 0));
    line.StartInset = figure.EndingInset(LineEnds[0]);
    line.EndInset = figure.EndingInset(LineEnds[1]);
    AddLineProper(figure, frame, line, caption);

    if (const double leaderEnd = line.Y + side * Parms.LeaderExtension; leaderEnd != 0) {
        for (const double x : {0.0, line.Length}) {
            figure.Add(TShape::Open, {{x, side * Parms.LeaderOffset}, {x, leaderEnd}}, frame);
            figure.Add(TShape::Room, {{x, 0}}, frame);
        }
    }
    figure.AddEnding(LineEnds[0], CMatrix::Product({1, 0, 0, 1, 0, line.Y}, frame));
    figure.AddEnding(LineEnds[1], CMatrix::Product({-1, 0, 0, -1, line.Length, line.Y}, frame));
    ShowFigure(core, figure, [&](CPDFStack& stack) {
        if (caption) DrawCaption(core, stack, *caption, frame);
    });
}

void CPDFLineAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFPolygonAnnot::WriteEntries(entries);
    if (Parms.Caption) entries.Boolean("/Cap", true);
    if (Parms.CaptionOffsetX != 0 || Parms.CaptionOffsetY != 0)
        entries.Numbers("/CO", std::array{Parms.CaptionOffsetX, Parms.CaptionOffsetY});
    if (Parms.CaptionPos == kCaptionOnTop) entries.Name("/CP", "/Top");
    if (Parms.LeaderExtension != 0) entries.Real("/LLE", Parms.LeaderExtension);
    if (Parms.LeaderExtension != 0 || Parms.LeaderLength != 0) entries.Real("/LL", Parms.LeaderLength);
    if (Parms.LeaderOffset != 0) entries.Real("/LLO", Parms.LeaderOffset);
}

} // namespace Corvane
