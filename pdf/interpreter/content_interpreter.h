#pragma once

#include "core/base/bytes.h"
#include "pdf/interpreter/base_adaptor.h"
#include "pdf/interpreter/content_state.h"
#include "pdf/interpreter/text_run.h"
#include "pdf/pages/content_streams.h"

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

namespace Corvane {

class CContentRun;
class CPDFCore;
class CResourceList;

inline constexpr const char* kTooMuchWork = "Content takes too much work, so that some of it was left out!";

// Runs the content of a page, with all that it draws, and tells an adaptor. It changes nothing in the document. Damage
// is logged and passed over, and so is what wants more memory than there is. It throws only what RequireData finds, and
// when a source file can't be read any more.
//
//     CContentInterpreter interpreter(core, adaptor);
//     interpreter.InterpretContent(page, TContentState::Under(toDevice));
//
// One interpreter serves one page: everything that it runs shares its limits.
class CContentInterpreter
{
public:
    // Another thread may stop the work by setting the status to anything but 0.
    CContentInterpreter(CPDFCore& core, CBaseAdaptor& adaptor, const std::atomic<int32_t>* status = nullptr);
    ~CContentInterpreter();

    // Runs the content of a page, of a pattern's cell or of a template as it is, without its matrix, box and group.
    // False when the work was stopped. This and the next three may be called from an event.
    bool InterpretContent(CPDFTemplate& object, const TContentState& state);
    // Draws a template as the operator "Do" does.
    void DrawTemplate(CPDFTemplate& form, const TContentState& state);
    // Runs the procedure of a code in the state's font, if that is a Type 3 font. The matrix leads from 1/1000 em to
    // the device, as that of a text run.
    void DrawGlyph(uint32_t code, const DOCDRV::CMatrix& glyphMatrix, const TContentState& state);
    // For a procedure that is only a shape, the box that it tells, in 1/1000 em.
    std::optional<ras::TBox> GlyphShapeBox(const IFont& font, uint32_t code);

    // False, and logged, when it would run inside itself or too deep.
    bool MayRun(const CPDFTemplate& object);

    // False, and logged, when a path is so long that nothing may be added to it.
    bool HasRoom(const ras::CPath& path);
    // Appends the glyph of a code. The matrix leads from 1/1000 em to the device. False, and logged, when that is too
    // much work, and also when the work was stopped.
    bool AppendGlyphOutline(const IFont& font, uint32_t code, const DOCDRV::CMatrix& matrix, ras::CPath& path);

    // No event follows, but for those that close what is open.
    void Stop() { m_isStopped = true; }
    bool IsStopped() const { return m_isStopped || (m_status && m_status->load(std::memory_order_relaxed) != 0); }

    // For events whose work is worth many operators. It only counts while content runs that has run before: the file
    // pays for the first time with its bytes. False, and logged, when there's no budget left for it.
    bool Spend(uint64_t operators) { return !m_isRepeating || Pay(operators); }
    // The same for work that is done.
    void Count(uint64_t operators)
    {
        if (m_isRepeating) Charge(operators);
    }
    // These are for work that a few bytes can ask for, and so counts the first time too.
    bool Pay(uint64_t operators);
    void Charge(uint64_t operators) { m_operatorsLeft -= std::min(m_operatorsLeft, operators); }
    uint64_t OperatorsLeft() const { return m_operatorsLeft; }
    // Logs the first of the reasons for which something isn't drawn as it should be.
    void TellLimit(const char* text);

    // Of the innermost content that is running: the page or template, null in a glyph, and what its names mean.
    CPDFTemplate* CurrentObject() const;
    const CResourceList& CurrentResources() const;

private:
    friend class CContentRun;
    class CSavedState;

    // Something that has content.
    struct TProgram {
        const void* Identity;
        std::function<TReadableContent()> Read;
        const CResourceList& Resources;
        CPDFTemplate* Object = nullptr;
    };
    struct TDecoded {
        std::shared_ptr<const DOCDRV::Bytes> Content; // null when it's too much to keep
        bool HasRun = false;
    };

    TProgram ProgramOf(CPDFTemplate& object);
    bool MayRun(const void* identity);
    void Run(const TProgram& program, const TContentState& state);
    std::shared_ptr<const DOCDRV::Bytes> ContentOf(const TProgram& program);
    void Report(int32_t code);
    // Reports the exception that was caught, or throws it on when the rest of the page can't do without what failed.
    void PassOver();

    CPDFCore& m_core;
    CBaseAdaptor& m_adaptor;
    const std::atomic<int32_t>* const m_status;
    bool m_isStopped = false;
    const std::unique_ptr<IPDFColorSpace> m_patternSpace; // the one that needs no resource

    struct TRunning {
        const void* Identity;
        CContentRun& Run;
    };
    std::vector<TRunning> m_running; // the innermost last
    size_t m_savedStates = 0;        // of all of them

    uint64_t m_operatorsLeft;
    bool m_isRepeating = false;
    bool m_hasToldLimit = false;
    bool m_hasCostlyGlyphs = false;
    bool m_hasCutPath = false;
    std::unordered_map<const void*, TDecoded> m_decoded;
    size_t m_keptBytes = 0;
};

// Throws for a page, template, pattern or image that has given up its content or pixels when it went into the file.
// Pages that aren't flushed yet may still show it.
void RequireData(const DOCDRV::CBaseObject& object);

// Whether the objects of a form are put together before they meet what lies below it.
bool IsTransparencyGroup(const CPDFTemplate& form);

// Whether its glyphs are content in place of outlines.
bool HasGlyphProcedures(const IFont& font);

} // namespace Corvane
