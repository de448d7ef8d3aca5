/*
 * Runs pages, forms and glyph procedures as nested runs and limits the work that they cause
 * together. The entry points ask MayRun, save the adaptor's state and call Run, which gets the
 * bytes from ContentOf and puts a CContentRun on m_running. Operators and adaptor events can lead
 * back to the entry points, so that list works as a stack. All runs share one budget of operators
 * and one store of decoded content. Exceptions end up in PassOver, which either logs them or
 * throws them on.
 */
#include "pdf/interpreter/content_interpreter.h"

#include "core/base/restore.h"
#include "core/errors/work_limits.h"
#include "pdf/color/colors.h"
#include "pdf/color/pattern_color_space.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/glyph_procedures.h"
#include "pdf/interpreter/content_run.h"
#include "pdf/interpreter/shapes.h"
#include "pdf/pages/template.h"

#include <algorithm>
#include <array>
#include <new>
#include <stdexcept>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr const char* kParserSource = "pdf_content_parser";

// Counts the programs in m_running: with 32 at work, MayRun refuses the next.
constexpr size_t kDeepestNesting = 32;

// From the space of a Type 3 font's procedures to 1/1000 em.
CMatrix ProcedureMatrix(const IGlyphProcedures& font)
{
    // The usual matrix of such a font scales by 0.001, which times 1000 gives 1.
    return CMatrix::Product(font.ProcedureMatrix(), {1000, 0, 0, 1000, 0, 0});
}

} // namespace

// The adaptor's state as it was before a form or a nested run.
class CContentInterpreter::CSavedState
{
public:
    // When the adaptor throws here, the destructor doesn't run, and so no restore comes without
    // its save. RestoreGraphicState itself mustn't throw, as it's called from a destructor.
    explicit CSavedState(CBaseAdaptor& adaptor) : m_adaptor(adaptor) { m_adaptor.SaveGraphicState(); }
    ~CSavedState() { m_adaptor.RestoreGraphicState(); }
    CSavedState(const CSavedState&) = delete;
    CSavedState& operator=(const CSavedState&) = delete;

private:
    CBaseAdaptor& m_adaptor;
};

CContentInterpreter::CContentInterpreter(CPDFCore& core, CBaseAdaptor& adaptor, const std::atomic<int32_t>* status)
    : m_core(core),
      m_adaptor(adaptor),
      m_status(status),
      m_patternSpace(std::make_unique<CPatternColorSpace>(core.In<CPDFColors>().Context(), nullptr)),
      m_operatorsLeft(Limits::kContentOperators.Free)
{
    adaptor.m_interpreter = this;
}

CContentInterpreter::~CContentInterpreter() = default;

CContentInterpreter::TProgram CContentInterpreter::ProgramOf(CPDFTemplate& object)
{
    RequireData(object);
    // Only called when ContentOf has nothing kept. RequireData above doesn't wait for that, so its
    // check also covers content that is kept.
    const auto read = [this, &object] {
        m_core.In<CPDFDrawing>().EndText(object);
        return object.Content.Read();
    };
    return {&object, read, object.Resources, &object};
}

bool CContentInterpreter::InterpretContent(CPDFTemplate& object, const TContentState& state)
{
    if (MayRun(&object)) {
        const CSavedState saved(m_adaptor);
        Run(ProgramOf(object), state);
    }
    // Content that MayRun refuses for its nesting still gives true; only a stop gives false.
    return !IsStopped();
}

void CContentInterpreter::DrawTemplate(CPDFTemplate& form, const TContentState& outside)
{
    if (!MayRun(&form)) return;
    TContentState state = outside;
    // The form's matrix applies first, then the one outside: with a form scaled by 2 and an
    // outside moved by 10, x = 3 lands at 3 * 2 + 10 = 16.
    if (form.Matrix) state.CTM.PreMultiply(*form.Matrix);
    state.BaseMatrix = state.CTM;

    const CSavedState saved(m_adaptor);
    if (!m_adaptor.BeginTemplate(form, state)) return;
    // The adaptor has seen the opacity by now and applies it to the group as a whole. If the
    // objects kept it, 0.5 would count twice and give 0.25.
    if (IsTransparencyGroup(form)) {
        state.Fill.Alpha = state.Stroke.Alpha = 1;
        state.BlendMode = TBlendMode::Normal;
    }
    // Damage that is passed over must not skip EndTemplate, which the adaptor expects after a
    // BeginTemplate that answered true.
    try {
        Run(ProgramOf(form), state);
    } catch (...) {
        PassOver();
    }
    m_adaptor.EndTemplate();
}

void CContentInterpreter::DrawGlyph(uint32_t code, const CMatrix& glyphMatrix, const TContentState& outside)
{
    const auto* const font = dynamic_cast<const IGlyphProcedures*>(outside.Font);
    const CComprStream* const procedure = font ? font->Procedure(code) : nullptr;
    if (!procedure || !MayRun(procedure)) return;

    // Of the state around it, a glyph only takes what it's painted with. A pattern among that stays where it lies.
    const CMatrix matrix = CMatrix::Product(ProcedureMatrix(*font), glyphMatrix);
    // Strokes in the glyph take the fill ink of the text as well. What isn't named here, such as
    // the font and line width, starts from its default.
    TContentState state{.CTM = matrix,
                        .BaseMatrix = outside.Fill.Pattern() ? outside.BaseMatrix : matrix,
                        .Fill = outside.Fill,
                        .Stroke = outside.Fill,
                        .KeepsColors = outside.KeepsColors,
                        .BlendMode = outside.BlendMode,
                        .Intent = outside.Intent};
    const CSavedState saved(m_adaptor);
    Run({procedure, [procedure] { return ReadContent(std::array{procedure}); }, font->ProcedureResources()}, state);
}

std::optional<ras::TBox> CContentInterpreter::GlyphShapeBox(const IFont& anyFont, uint32_t code)
{
    const auto* const font = dynamic_cast<const IGlyphProcedures*>(&anyFont);
    const CComprStream* const procedure = font ? font->Procedure(code) : nullptr;
    if (!procedure) return std::nullopt;
    // Reading doesn't mark the procedure as run, so a later DrawGlyph still counts as its first
    // run and finds the bytes kept.
    const auto content =
        ContentOf({procedure, [procedure] { return ReadContent(std::array{procedure}); }, font->ProcedureResources()});
    COperatorReader reader(*content, font->ProcedureResources());
    const TOperation* const first = reader.Next();
    // Such a procedure begins with two numbers for the width and four for the box: "500 0 10 20
    // 400 700 d1" gives the box 10, 20, 400, 700. Only the first operator is looked at, and
    // nothing is run.
    if (!first || first->Operator != TOperator::GlyphBox || !first->HasItsOperands) return std::nullopt;
    const ras::TBox box{first->Number(2), first->Number(3), first->Number(4), first->Number(5)};
    return box.Transformed(ProcedureMatrix(*font));
}

bool CContentInterpreter::HasRoom(const ras::CPath& path)
{
    // Checked before something is added, so a path can end somewhat above the limit.
    if (path.Vertices().size() < Limits::kPathVertices) return true;
    if (!std::exchange(m_hasCutPath, true))
        m_core.ErrorLog.Add(kParserSource, "Path has too many points to be read completely!");
    return false;
}

bool CContentInterpreter::AppendGlyphOutline(const IFont& font, uint32_t code, const CMatrix& matrix, ras::CPath& path)
{
    if (IsStopped() || !HasRoom(path) || !Spend(Limits::kPriceOfOutline)) return false;
    // Outside of repeated content, Spend asks for nothing. An empty budget then only stops glyphs
    // once one of them has proved costly.
    if (m_operatorsLeft == 0 && m_hasCostlyGlyphs) {
        TellLimit("Glyphs take too much work, so that some were left out!");
        return false;
    }
    const size_t before = path.Vertices().size();
    // The steps are known only when the work is done, so they are charged afterwards, and Charge
    // stops at 0. The namespace is needed, as the member of the same name hides the function.
    const uint64_t steps = Corvane::AppendGlyphOutline(font, code, matrix, path);
    Charge(steps / Limits::kGlyphStepsPerOperator);
    m_hasCostlyGlyphs |= steps > Limits::kStepsOfCostlyGlyph;
    Count((path.Vertices().size() - before) / Limits::kVerticesPerOperator);
    return true;
}

bool CContentInterpreter::MayRun(const CPDFTemplate& object)
{
    return MayRun(&object);
}

bool CContentInterpreter::MayRun(const void* identity)
{
    if (IsStopped()) return false;
    // A program is known by its address, so one that is at work anywhere in the stack can't start
    // again, whether directly or by way of another.
    if (m_running.size() < kDeepestNesting && std::ranges::count(m_running, identity, &TRunning::Identity) == 0)
        return true;
    Report(Error::RecursionTooDeep);
    return false;
}

void CContentInterpreter::Run(const TProgram& program, const TContentState& state)
{
    const Restore repeating(m_isRepeating);
    // Marked before it runs, so every later run of the same program is a repeat and pays for its
    // operators. The flag belongs to the content at work, so it's put back for the outer run at
    // the end.
    m_isRepeating = std::exchange(m_decoded[program.Identity].HasRun, true);
    const auto content = ContentOf(program);
    if (!m_isRepeating)
        m_operatorsLeft += Limits::kContentOperators.For(content->size()) - Limits::kContentOperators.Free;
    if (!Spend(Limits::kPriceOfRun + content->size() / Limits::kBytesPerOperator)) return;

    // Content without resources of its own uses those of the content around it. They must be
    // looked up before the push below, while the outer run is still the last.
    const bool inherits = program.Resources.IsEmpty() && !m_running.empty();
    CContentRun run(*this, program.Object, *content, inherits ? CurrentResources() : program.Resources, state);
    // The entry refers to a local object, so it has to go before this function is left, also by an
    // exception.
    m_running.push_back({program.Identity, run});
    try {
        run.Run();
    } catch (...) {
        m_running.pop_back();
        throw;
    }
    m_running.pop_back();
}

std::shared_ptr<const Bytes> CContentInterpreter::ContentOf(const TProgram& program)
{
    if (const auto& kept = m_decoded[program.Identity].Content) return kept;
    auto content = std::make_shared<Bytes>();
    try {
        auto [data, damage] = program.Read();
        *content = std::move(data);
        // The new run isn't on the stack yet, so the position logged is that of the content that
        // asked for it.
        if (damage != 0) Report(damage);
    } catch (...) {
        PassOver();
    }
    // m_keptBytes never exceeds the limit, so the subtraction can't wrap. Content that failed to
    // be read is kept as empty and its damage isn't reported again; what is too large is decoded
    // for each use.
    if (content->size() <= Limits::kKeptContentBytes - m_keptBytes) {
        m_keptBytes += content->size();
        m_decoded[program.Identity].Content = content;
    }
    return content;
}

bool CContentInterpreter::Pay(uint64_t operators)
{
    // All or nothing: a price above what is left takes nothing from the budget.
    if (operators <= m_operatorsLeft) {
        m_operatorsLeft -= operators;
        return true;
    }
    TellLimit(kTooMuchWork);
    return false;
}

void CContentInterpreter::TellLimit(const char* text)
{
    if (std::exchange(m_hasToldLimit, true)) return;
    m_core.ErrorLog.Add(kParserSource, text);
    m_adaptor.SeeDamage(Error::RecursionTooDeep);
}

void CContentInterpreter::Report(int32_t code)
{
    const int64_t position = m_running.empty() ? -1 : m_running.back().Run.Position();
    m_core.ErrorLog.Add(kParserSource, LogText(code), -1, position);
    m_adaptor.SeeDamage(code);
}

void CContentInterpreter::PassOver()
{
    // May only be called from a catch block, since throwing again without a current exception ends
    // the program. Types that aren't caught below go on to the caller.
    try {
        throw;
    } catch (const CStoppedException&) {
        throw;
    } catch (const CDrvException& error) {
        if (error.Code() == Error::NotSupported || error.Code() == Error::ErrorReadingFile) throw;
        Report(error.Code());
    } catch (const std::bad_alloc&) {
        Report(Error::OutOfMemory);
    } catch (const std::length_error&) {
        Report(Error::OutOfMemory);
    }
}

CPDFTemplate* CContentInterpreter::CurrentObject() const
{
    // Needs a run at work, since the list must not be empty here.
    return m_running.back().Run.Object();
}

const CResourceList& CContentInterpreter::CurrentResources() const
{
    return m_running.back().Run.Resources();
}

void RequireData(const CBaseObject& object)
{
    if (object.IsWritten() && !object.AsRead()) throw CDrvException(Error::NotSupported);
}

bool IsTransparencyGroup(const CPDFTemplate& form)
{
    // For an imported page, DrawTemplate leaves opacity and blend mode in the state, so its
    // objects take them one by one.
    return form.Group && !form.HoldsImportedPage;
}

bool HasGlyphProcedures(const IFont& font)
{
    return dynamic_cast<const IGlyphProcedures*>(&font) != nullptr;
}

} // namespace Corvane
