#pragma once

#include "orbitel/geometry/path.h"
#include "pdf/interpreter/content_state.h"

#include <cstdint>
#include <optional>

namespace Corvane {

class CContentInterpreter;
class CPDFExtGState;
class CPDFImage;
class CPDFShading;
class CPDFTemplate;
class CTextRun;
struct TOperation;

// What a painting operator does with its path.
struct TPathPainting {
    std::optional<ras::TFillRule> Fill;
    bool Strokes = false;
};

// Hears what content does. Each use of the interpreter derives its own and takes the events that matter to it.
//
// Paths come in device space, and all else with the matrix of the state. What an event throws is logged and the content
// goes on, unless it's fatal. Cells of patterns, soft masks and the glyphs of Type 3 fonts only run when the adaptor
// asks the interpreter for them; their events then arrive in the middle of the one at work.
class CBaseAdaptor
{
public:
    CBaseAdaptor(const CBaseAdaptor&) = delete;
    CBaseAdaptor& operator=(const CBaseAdaptor&) = delete;

    // Before every operator, whether it can be carried out or not.
    virtual void SeeOperation(const TOperation&) {}
    // With the code of what was passed over.
    virtual void SeeDamage(int32_t) {}

    // These come in pairs, also around each form and nested run.
    virtual void SaveGraphicState() {}
    virtual void RestoreGraphicState() {}
    // The state has all of it already, but for the soft mask.
    virtual void SetExtGState(const CPDFExtGState&, const TContentState&) {}

    virtual void PaintPath(const ras::CPath&, const TPathPainting&, const TContentState&) {}
    // After the path was painted. An empty one hides everything.
    virtual void ClipPath(const ras::CPath&, ras::TFillRule) {}
    virtual void PaintShading(CPDFShading&, const TContentState&) {}
    // An inline image ends with the event.
    virtual void DrawImage(CPDFImage&, bool /*isInline*/, const TContentState&) {}

    // In every mode, invisible text too.
    virtual void ShowText(const CTextRun&, const TContentState&) {}
    virtual void EndText() {}

    // Answers whether the content of the form is to run, and only then gets the end. The state has the matrix of the
    // form, whose box the adaptor clips to, and still the opacity and blend mode for a group as a whole.
    virtual bool BeginTemplate(CPDFTemplate&, const TContentState&) { return true; }
    virtual void EndTemplate() {}

    // Whether what lies on hidden layers is reported like the rest.
    virtual bool SeesHiddenContent() const { return false; }

protected:
    CBaseAdaptor() = default;
    ~CBaseAdaptor() = default;

    // The one that this adaptor was given to.
    CContentInterpreter& Interpreter() const { return *m_interpreter; }

private:
    friend class CContentInterpreter;

    CContentInterpreter* m_interpreter = nullptr;
};

} // namespace Corvane
