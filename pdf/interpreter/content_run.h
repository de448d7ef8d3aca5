/*
 * Holds what one content stream needs while its operators are carried out: a reader over its
 * bytes, the graphics state with its saved copies, the path at work, the text matrices and the
 * depth of marked content. The state is copied from the one passed in, so a change that the stream
 * makes to it doesn't reach the caller's. Resources are looked up by name in the list that came
 * with the stream.
 */
#pragma once

#include "core/objects/base_resource.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/interpreter/path_builder.h"
#include "pdf/operators/operator_reader.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace Corvane {

class IPDFColorSpace;

// Carries out the operators of one content stream for the interpreter. Nothing that it leaves open outlasts it.
class CContentRun
{
public:
    // The interpreter and the resource list are kept by reference, so both must outlive the run.
    CContentRun(CContentInterpreter& interpreter, CPDFTemplate* object, std::span<const uint8_t> content,
                const CResourceList& resources, const TContentState& state)
        : m_interpreter(interpreter),
          m_adaptor(interpreter.m_adaptor),
          m_object(object),
          m_resources(resources),
          m_reader(content, resources),
          m_state(state)
    {}

    void Run();

    CPDFTemplate* Object() const { return m_object; }
    const CResourceList& Resources() const { return m_resources; }
    // Gives -1 as long as no operation is current.
    int64_t Position() const { return m_operation ? static_cast<int64_t>(m_operation->Begin) : -1; }

private:
    // False at the end.
    bool RunNext();
    void Execute(const TOperation& operation);

    void SaveState();
    void RestoreState();
    void ChangeMatrix(const DOCDRV::CMatrix& matrix);
    void PaintPath(const TPathPainting& painting, bool closes = false);
    void SetExtGState(std::string_view name);
    void SetColorSpace(CInk& ink, std::string_view name);
    void SetColor(CInk& ink, const TOperation& operation);
    void SetDeviceColor(CInk& ink, DOCDRV::ColorModel model, const TOperation& operation);
    void PaintShading(std::string_view name);
    void DrawXObject(std::string_view name);
    void DrawInlineImage(const TInlineImage* image);

    void SetFont(std::string_view name, double size);
    void MoveToLine(double x, double y);
    void ShowItems(std::span<const TOperand> items);

    void EnterMarked(const TOperation& operation);
    void LeaveMarked();
    bool IsHidden() const { return m_hiddenFrom.has_value(); }
    bool IsShown(const DOCDRV::CBaseObject* optionalContent) const;

    // These throw when there is none.
    template <class Resource>
    Resource& Find(DOCDRV::TResourceKind kind, std::string_view name) const;
    IPDFColorSpace& FindColorSpace(std::string_view name) const;

    CContentInterpreter& m_interpreter;
    CBaseAdaptor& m_adaptor;
    CPDFTemplate* const m_object;
    const CResourceList& m_resources;
    COperatorReader m_reader;
    const TOperation* m_operation = nullptr;

    TContentState m_state;
    std::vector<TContentState> m_saved;
    size_t m_unkeptSaves = 0; // beyond the limit

    // Its points are on the device already, so a new CTM doesn't move them by itself:
    // CPathBuilder::ChangeMatrix has to.
    CPathBuilder m_path;
    // In PDF a clipping operator takes effect only after the painting operator behind it, so its
    // rule waits here.
    std::optional<ras::TFillRule> m_pendingClip;

    // Showing text moves on the text matrix alone; a new line starts from the line matrix.
    DOCDRV::CMatrix m_textMatrix, m_lineMatrix;
    CTextRun m_text;
    bool m_isInText = false;

    size_t m_markedDepth = 0;
    // A depth of 0 hides too, so test whether there's a value, not whether it's zero.
    std::optional<size_t> m_hiddenFrom; // the depth outside the marked content that hides
    size_t m_compatibleDepth = 0;
};

} // namespace Corvane
