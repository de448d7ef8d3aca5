#pragma once

#include "core/errors/error.h"
#include "pdf/interpreter/base_adaptor.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/render/canvas.h"
#include "pdf/render/image_painter.h"
#include "pdf/render/path_painter.h"
#include "pdf/render/text_painter.h"

#include <memory>
#include <vector>

namespace Corvane {

class CPDFGroup;

// The adaptor that paints content, for one page. It hands each event to the painter of its kind, and keeps the layers
// of transparency groups itself.
class CRasterPage final : private CBaseAdaptor
{
public:
    // It adds to the counts of the record.
    CRasterPage(CPDFCore& core, CRasterizer& rasterizer, CRenderProgress& progress, TRasterParams& counts,
                const TRasterGState& first);

    CCanvas& Canvas() { return m_canvas; }
    // Whether something was left out that found no memory.
    bool LacksMemory() const { return m_lacksMemory; }

private:
    // A form that is running, and how its layer will meet the surface below, if it has one.
    struct TOpenForm {
        std::unique_ptr<ras::TRasterLayer> Layer;
        ras::CSurface* Parent = nullptr;
        std::shared_ptr<const ras::TSoftMask> SoftMask;
        DOCDRV::TBlendMode BlendMode = DOCDRV::TBlendMode::Normal;
        uint8_t Alpha = 255;
    };

    void SeeOperation(const TOperation& operation) override;
    void SeeDamage(int32_t code) override { m_lacksMemory |= code == DOCDRV::Error::OutOfMemory; }
    void SaveGraphicState() override { m_canvas.SaveGraphicState(); }
    void RestoreGraphicState() override { m_canvas.RestoreGraphicState(); }
    void SetExtGState(const CPDFExtGState& object, const TContentState& state) override;
    void PaintPath(const ras::CPath& path, const TPathPainting& painting, const TContentState& state) override;
    void ClipPath(const ras::CPath& path, ras::TFillRule rule) override;
    void PaintShading(CPDFShading& shading, const TContentState& state) override;
    void DrawImage(CPDFImage& image, bool isInline, const TContentState& state) override;
    void ShowText(const CTextRun& run, const TContentState& state) override;
    void EndText() override { m_text.ApplyTextClip(); }
    bool BeginTemplate(CPDFTemplate& form, const TContentState& state) override;
    void EndTemplate() override;

    TOpenForm BeginLayer(const CPDFGroup& group, const TContentState& state);

    CContentInterpreter m_content;
    CCanvas m_canvas;
    CPathPainter m_paths{m_canvas};
    CTextPainter m_text{m_canvas, m_paths};
    CImagePainter m_images;
    std::vector<TOpenForm> m_forms;
    bool m_lacksMemory = false;
};

} // namespace Corvane
