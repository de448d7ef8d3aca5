/*
 * Carries out one content stream and turns it into events for the adaptor. Run calls RunNext until
 * the content ends, the work is stopped or the budget is used up; RunNext reads an operator and
 * gives it to Execute. An operator that fails is passed over, and the next one finds the state as
 * it was left. Hidden marked content holds back painting, but matrices, clips and text positions
 * still change, as later content builds on them. At the end, open text and saved states are
 * closed, so the adaptor's events stay in pairs.
 */
#include "pdf/interpreter/content_run.h"

#include "core/base/saturate.h"
#include "pdf/color/colors.h"
#include "pdf/images/image.h"
#include "pdf/interpreter/content_objects.h"
#include "pdf/layers/optional_content.h"
#include "pdf/paint/pattern.h"
#include "pdf/paint/state_names.h"

#include <algorithm>
#include <array>
#include <memory>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using ras::TFillRule;

namespace {

// Holds for all nested runs together, as the count lies in the interpreter.
constexpr size_t kMostSavedStates = 8192;
constexpr size_t kDeepestMarkedContent = 8192;

CMatrix MatrixOf(const TOperation& operation)
{
    return {operation.Number(0), operation.Number(1), operation.Number(2),
            operation.Number(3), operation.Number(4), operation.Number(5)};
}

std::vector<double> NumbersOf(std::span<const TOperand> items)
{
    std::vector<double> numbers;
    for (const TOperand& item : items) numbers.push_back(item.Number);
    return numbers;
}

// The numbers that the operands begin with.
void SetComponents(TPDFColor& color, std::span<const TOperand> operands)
{
    std::array<double, TPDFColor::kMaxComponents> components;
    size_t count = 0;
    // Stops at the first operand that isn't a number: "0.2 0.4 /P1" gives two components and
    // leaves the name to SetColor. Numbers beyond the largest count of components are dropped.
    for (; count < std::min(operands.size(), components.size()) && operands[count].Is(TOperand::TKind::Number); ++count)
        components[count] = operands[count].Number;
    color.SetComponents(std::span<const double>(components).first(count));
}

} // namespace

void CContentRun::Run()
{
    // The order matters: an operator is only read when the work goes on and its price is paid.
    while (!m_interpreter.IsStopped() && m_interpreter.Spend(1) && RunNext()) {
    }
    // An operation that is still set means that the loop was cut short, and then operands that
    // remain are no damage.
    if (!m_operation && m_reader.HasOperandsLeft()) m_interpreter.Report(Error::UnconsumedOperands);

    try {
        if (m_isInText) m_adaptor.EndText();
    } catch (...) {
        m_interpreter.PassOver();
    }
    // Saves that weren't kept sent no event, so they are dropped. Each kept one is restored, which
    // also brings the shared count back.
    m_unkeptSaves = 0;
    while (!m_saved.empty()) RestoreState();
}

bool CContentRun::RunNext()
{
    m_operation = nullptr;
    try {
        m_operation = m_reader.Next();
        if (!m_operation) return false;
        m_adaptor.SeeOperation(*m_operation);
        // Too many operands are reported, but the operator still runs; with too few it's skipped.
        if (!m_operation->HasItsOperands || m_operation->HadTooMany) m_interpreter.Report(Error::WrongOperandCount);
        // SeeOperation may have stopped the work, so this is asked again.
        if (m_operation->HasItsOperands && !m_interpreter.IsStopped()) Execute(*m_operation);
    } catch (...) {
        m_interpreter.PassOver();
    }
    // Null after an exception means that reading itself failed, which ends the run. When only the
    // carrying out failed, the operation is set and the next one follows.
    return m_operation != nullptr;
}

void CContentRun::Execute(const TOperation& operation)
{
    using enum TOperator;
    const auto number = [&](size_t i = 0) { return operation.Number(i); };
    const auto name = [&] { return operation.Operands[0].Text; };
    switch (operation.Operator) {
    case Save: return SaveState();
    case Restore: return RestoreState();
    case Concat: return ChangeMatrix(CMatrix::Product(MatrixOf(operation), m_state.CTM));
    case LineWidth: m_state.LineWidth = number(); return;
    case LineCap: return m_state.SetLineCap(number());
    case LineJoin: return m_state.SetLineJoin(number());
    case MiterLimit: return m_state.SetMiterLimit(number());
    case Dash: return m_state.SetDash(NumbersOf(operation.Items(operation.Operands[0])), number(1));
    case Intent: m_state.Intent = IntentNamed(name()).value_or(m_state.Intent); return;
    case ExtGState: return SetExtGState(name());

    case MoveTo:
    case LineTo:
    case CurveTo:
    case CurveToV:
    case CurveToY:
    case Rectangle:
        // Segments beyond the limit are left out, while what the path has so far can still be
        // painted.
        if (m_interpreter.HasRoom(m_path.Path())) m_path.Add(operation, m_state.CTM);
        return;
    case ClosePath: return m_path.Close();
    // Only noted here. The clip takes effect with the operator that ends the path, after any
    // painting.
    case Clip: m_pendingClip = TFillRule::NonZero; return;
    case ClipEvenOdd: m_pendingClip = TFillRule::EvenOdd; return;

    case Stroke: return PaintPath({std::nullopt, true});
    case CloseStroke: return PaintPath({std::nullopt, true}, true);
    case Fill:
    case FillOld: return PaintPath({TFillRule::NonZero});
    case FillEvenOdd: return PaintPath({TFillRule::EvenOdd});
    case FillStroke: return PaintPath({TFillRule::NonZero, true});
    case FillStrokeEvenOdd: return PaintPath({TFillRule::EvenOdd, true});
    case CloseFillStroke: return PaintPath({TFillRule::NonZero, true}, true);
    case CloseFillStrokeEvenOdd: return PaintPath({TFillRule::EvenOdd, true}, true);
    // Paints nothing, but applies a clip that waits and clears the path.
    case EndPath: return PaintPath({});

    case StrokeSpace: return SetColorSpace(m_state.Stroke, name());
    case FillSpace: return SetColorSpace(m_state.Fill, name());
    case StrokeColor:
    case StrokeColorN: return SetColor(m_state.Stroke, operation);
    case FillColor:
    case FillColorN: return SetColor(m_state.Fill, operation);
    case StrokeGray: return SetDeviceColor(m_state.Stroke, ColorModel::Gray, operation);
    case FillGray: return SetDeviceColor(m_state.Fill, ColorModel::Gray, operation);
    case StrokeRGB: return SetDeviceColor(m_state.Stroke, ColorModel::RGB, operation);
    case FillRGB: return SetDeviceColor(m_state.Fill, ColorModel::RGB, operation);
    case StrokeCMYK: return SetDeviceColor(m_state.Stroke, ColorModel::CMYK, operation);
    case FillCMYK: return SetDeviceColor(m_state.Fill, ColorModel::CMYK, operation);

    case Shading: return PaintShading(name());
    case XObject: return DrawXObject(name());
    case InlineImage: return DrawInlineImage(operation.Image);

    case BeginText:
        m_isInText = true;
        m_textMatrix = m_lineMatrix = {};
        return;
    case EndText: m_isInText = false; return m_adaptor.EndText();
    case CharSpacing: m_state.CharSpacing = number(); return;
    case WordSpacing: m_state.WordSpacing = number(); return;
    // Given in percent: 80 becomes 0.8.
    case TextScaling: m_state.HorizontalScaling = number() / 100; return;
    case Leading: m_state.Leading = number(); return;
    case TextRise: m_state.TextRise = number(); return;
    case Font: return SetFont(name(), number(1));
    case TextMode:
        // Checked before the conversion; a value outside of 0 to 7 leaves the mode as it was.
        if (number() >= 0 && number() <= 7) m_state.TextMode = {Saturate<int32_t>(number())};
        return;
    // "0 -14 TD" sets the leading to 14 and moves by -14, so that a following "T*" moves just as
    // far.
    case MoveTextWithLeading: m_state.Leading = -number(1); [[fallthrough]];
    case MoveText: return MoveToLine(number(0), number(1));
    case TextMatrix: m_textMatrix = m_lineMatrix = MatrixOf(operation); return;
    case NextLine: return MoveToLine(0, -m_state.Leading);
    case ShowSpacedNextLine:
        m_state.WordSpacing = number(0);
        m_state.CharSpacing = number(1);
        [[fallthrough]];
    case ShowNextLine: MoveToLine(0, -m_state.Leading); [[fallthrough]];
    // The string is the last operand for all three operators that arrive here, also after the two
    // spacings.
    case ShowText: return ShowItems(operation.Operands.last(1));
    case ShowTexts: return ShowItems(operation.Items(operation.Operands[0]));
    // Only a glyph has no object. From here on its colour operators are ignored, as it's a shape
    // painted in the ink of the text.
    case GlyphBox: m_state.KeepsColors |= m_object == nullptr; return;

    case BeginMarked:
    case BeginMarkedWith: return EnterMarked(operation);
    case EndMarked: return LeaveMarked();
    case BeginCompatible: ++m_compatibleDepth; return;
    // An end without a beginning leaves the depth at 0 in place of wrapping or going below it.
    case EndCompatible: m_compatibleDepth -= m_compatibleDepth > 0; return;
    case Unknown:
        if (m_compatibleDepth == 0) m_interpreter.Report(Error::UndefinedContentOperators);
        return;
    case Flatness:
    case GlyphWidth:
    case MarkPoint:
    case MarkPointWith: return;
    }
}

void CContentRun::SaveState()
{
    // Once a save wasn't kept, the later ones are only counted too, so that restores meet them in
    // reverse order. With the limit reached, "q q Q Q" counts to 2 and back to 0, and touches no
    // kept state.
    if (m_unkeptSaves > 0 || m_interpreter.m_savedStates == kMostSavedStates) {
        ++m_unkeptSaves;
        return;
    }
    m_saved.push_back(m_state);
    // If the adaptor fails, the copy goes again, so that there are never more kept states than
    // successful save events.
    try {
        m_adaptor.SaveGraphicState();
    } catch (...) {
        m_saved.pop_back();
        throw;
    }
    ++m_interpreter.m_savedStates;
}

void CContentRun::RestoreState()
{
    if (m_unkeptSaves > 0) {
        --m_unkeptSaves;
    } else if (m_saved.empty()) {
        m_interpreter.m_core.ErrorLog.Add("orbitel/obt_rasterizer", "Invalid RestoreGraphicState()!");
        m_adaptor.SeeDamage(Error::UnbalancedSaveRestore);
    } else {
        // Must come before the state is replaced: the path being built needs the old matrix as
        // well as the new one.
        ChangeMatrix(m_saved.back().CTM);
        m_state = std::move(m_saved.back());
        m_saved.pop_back();
        --m_interpreter.m_savedStates;
        // Last, so that the stack and the count are already right if the adaptor throws.
        m_adaptor.RestoreGraphicState();
    }
}

void CContentRun::ChangeMatrix(const CMatrix& matrix)
{
    m_path.ChangeMatrix(m_state.CTM, matrix);
    m_state.CTM = matrix;
}

void CContentRun::PaintPath(const TPathPainting& asked, bool closes)
{
    if (closes) m_path.Close();
    // Taken out at once, so that the clip belongs to this path only, even if painting it throws.
    const auto clip = std::exchange(m_pendingClip, std::nullopt);
    // A blank ink takes away its part: filling and stroking with a blank fill only strokes.
    const TPathPainting painting{m_state.Fill.IsBlank() ? std::nullopt : asked.Fill,
                                 asked.Strokes && !m_state.Stroke.IsBlank()};
    try {
        if ((painting.Fill || painting.Strokes) && !m_path.Path().IsEmpty() && !IsHidden())
            m_adaptor.PaintPath(m_path.Path(), painting, m_state);
        // Not bound to IsHidden, since a clip also holds for visible content that follows. Without
        // a current point the clip stays as it was.
        if (clip && m_path.HasCurrentPoint()) m_adaptor.ClipPath(m_path.Path(), *clip);
    } catch (...) {
        // The path ends with its operator even on failure, or the next one would be added to it.
        m_path.Clear();
        throw;
    }
    m_path.Clear();
}

template <class Resource>
Resource& CContentRun::Find(TResourceKind kind, std::string_view name) const
{
    auto* const resource = dynamic_cast<Resource*>(m_resources.Find(kind, name));
    // A resource of the wrong type counts as missing.
    if (!resource) throw CDrvException(Error::ResourceObjectNotFound);
    return *resource;
}

IPDFColorSpace& CContentRun::FindColorSpace(std::string_view name) const
{
    if (name == "/Pattern") return *m_interpreter.m_patternSpace;
    return NamedColorSpace(name, m_interpreter.m_core.In<CPDFColors>(), m_resources);
}

void CContentRun::SetExtGState(std::string_view name)
{
    const auto& object = Find<CPDFExtGState>(TResourceKind::ExtGState, name);
    m_state.Apply(object.Settings);
    m_adaptor.SetExtGState(object, m_state);
}

void CContentRun::SetColorSpace(CInk& ink, std::string_view name)
{
    if (m_state.KeepsColors) return;
    IPDFColorSpace& space = FindColorSpace(name);
    TPDFColor color(space);
    // Black isn't zero everywhere: in CMYK, four zeros would be white.
    if (space.IsDevice()) color.SetBlack();
    ink.Set(color);
}

void CContentRun::SetColor(CInk& ink, const TOperation& operation)
{
    if (m_state.KeepsColors) return;
    // Also keeps back() below from being asked of an empty list.
    if (operation.Operands.empty()) throw CDrvException(Error::WrongOperandCount);
    // Starts from the current colour to stay in its colour space, as the operator only brings
    // components.
    TPDFColor color = ink.Color();
    SetComponents(color, operation.Operands);
    ink.Set(color);
    // For "0.2 /P1 scn" the component is set first and then the pattern. If Find throws, the
    // colour without the pattern remains.
    if (const TOperand& last = operation.Operands.back(); last.Is(TOperand::TKind::Name))
        ink.Set(color, &Find<CPDFPattern>(TResourceKind::Pattern, last.Text));
}

void CContentRun::SetDeviceColor(CInk& ink, ColorModel model, const TOperation& operation)
{
    if (m_state.KeepsColors) return;
    TPDFColor color(m_interpreter.m_core.In<CPDFColors>().Device(model));
    SetComponents(color, operation.Operands);
    ink.Set(color);
}

void CContentRun::PaintShading(std::string_view name)
{
    // Hidden content isn't looked up, so a shading missing there isn't reported.
    if (!IsHidden()) m_adaptor.PaintShading(Find<CPDFShading>(TResourceKind::Shading, name), m_state);
}

void CContentRun::DrawXObject(std::string_view name)
{
    if (IsHidden()) return;
    auto& object = Find<CBaseResource>(TResourceKind::Template, name);
    // Images and forms share one kind of resource, so the type of the object decides. Each may
    // have a layer of its own besides the marked content around it.
    if (auto* const image = dynamic_cast<CPDFImage*>(&object)) {
        if (IsShown(image->OptionalContent)) m_adaptor.DrawImage(*image, false, m_state);
    } else if (auto* const form = dynamic_cast<CPDFTemplate*>(&object)) {
        if (IsShown(LayerOf(*form))) m_interpreter.DrawTemplate(*form, m_state);
    }
}

void CContentRun::DrawInlineImage(const TInlineImage* source)
{
    // Comes before the question of visibility, so a broken image is reported even where it's
    // hidden.
    if (!source) throw CDrvException(Error::InvalidInlineImage);
    if (IsHidden()) return;

    CPDFImage image;
    FillImage(image, *source, m_interpreter.m_core.In<CPDFColors>(), m_resources);
    m_adaptor.DrawImage(image, true, m_state);
}

void CContentRun::SetFont(std::string_view name, double size)
{
    // A missing font replaces the old one with null before the exception. Text that follows is
    // then refused in ShowItems and not shown in the wrong font.
    m_state.Font = dynamic_cast<IFont*>(m_resources.Find(TResourceKind::Font, name));
    m_state.FontSize = size;
    if (!m_state.Font) throw CDrvException(Error::MissingFontResource);
}

void CContentRun::MoveToLine(double x, double y)
{
    // The offset is measured in the space of the line: under a matrix that scales by 2, "5 0 Td"
    // moves by 10. It starts from the beginning of the line, not from the end of the text shown.
    m_lineMatrix.PreMultiply({1, 0, 0, 1, x, y});
    m_textMatrix = m_lineMatrix;
}

void CContentRun::ShowItems(std::span<const TOperand> items)
{
    if (!m_state.Font) throw CDrvException(Error::MissingFontResource);
    m_text.Begin(m_state, m_textMatrix);
    for (const TOperand& item : items) {
        if (item.Is(TOperand::TKind::String)) m_text.AddString(BytesOf(item.Text));
        if (item.Is(TOperand::TKind::Number)) m_text.Adjust(item.Number);
    }
    // Moves on for hidden text too, or visible text after it would shift. It comes before the
    // event, so the position is also right when the adaptor throws.
    m_textMatrix = m_text.TextMatrixAt(m_text.Advance());
    if (!IsHidden()) m_adaptor.ShowText(m_text, m_state);
}

void CContentRun::EnterMarked(const TOperation& operation)
{
    // Counted before anything can throw, so that the matching end finds its level even if this
    // beginning fails.
    const size_t outside = m_markedDepth++;
    if (outside >= kDeepestMarkedContent) throw CDrvException(Error::TooManyNestedMarkedContentOperators);
    const auto operands = operation.Operands;
    // Only "/OC" with a name can hide. Inside hidden content nothing is examined, so m_hiddenFrom
    // stays at the outermost hidden level.
    if (IsHidden() || operands.size() < 2 || operands[0].Text != "/OC" || !operands[1].Is(TOperand::TKind::Name))
        return;
    // If the name isn't found, Find throws first and the content stays visible.
    if (!IsShown(&Find<CBaseResource>(TResourceKind::Properties, operands[1].Text))) m_hiddenFrom = outside;
}

void CContentRun::LeaveMarked()
{
    if (m_markedDepth == 0) throw CDrvException(Error::EMCWithoutBMC);
    // Hidden from depth 0, content that opens one more level goes to 2 and back to 1, which
    // changes nothing; the end that reaches 0 shows content again. An empty m_hiddenFrom equals no
    // depth.
    if (--m_markedDepth == m_hiddenFrom) m_hiddenFrom.reset();
}

bool CContentRun::IsShown(const CBaseObject* optionalContent) const
{
    // For an adaptor that sees hidden content this is true throughout, so EnterMarked hides
    // nothing from it.
    return IsVisible(optionalContent) || m_adaptor.SeesHiddenContent();
}

} // namespace Corvane
