#pragma once

#include "core/objects/stream_obj.h"
#include "pdf/annotations/3d/view.h"
#include "pdf/annotations/annotations.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Corvane {

// When a model runs, by the numbers of PDF_3D_START_..., PDF_3D_STOP_..., PDF_3D_STARTED_... and PDF_3D_STOPPED_...
struct T3DActivation {
    int32_t Start, Stop, WhenStarted, WhenStopped;
    bool ShowsToolbar, ShowsModelTree, IsTransparent;
};

// The 3D models of the document and their views. An annotation and its model have what is special to them in kept
// entries, so that those of imported files can be changed in the same way. The handles are those of the annotations.
class CPDF3DModels : public CPDFArea
{
public:
    explicit CPDF3DModels(CPDFCore& core) : CPDFArea(core) {}

    // Shows the image, if there's a path to one, until the model runs.
    int32_t CreateAnnot(const TAnnotPlace& place, DOCDRV::CString name, const std::string& modelPath,
                        const std::string& imagePath);
    void SetActivation(int32_t handle, const T3DActivation& activation);
    void SetScript(int32_t handle, std::span<const uint8_t> script);

    // A default view that there was before becomes one of the others.
    CPDF3DView& AddView(int32_t handle, DOCDRV::CString name, bool isDefault);
    // Throw for a pointer that is no view of this document, and the second one for a view that is in the file.
    CPDF3DView& View(const I3DView* view) const;
    CPDF3DView& EditView(const I3DView* view);

    void Free() noexcept override;

private:
    CPDFBaseAnnot& Annot(int32_t handle);
    DOCDRV::CBaseObject& ModelOf(const CPDFBaseAnnot& annot);
    DOCDRV::CStreamObj& AddStream(DOCDRV::Bytes data);

    std::vector<std::unique_ptr<DOCDRV::CStreamObj>> m_streams;
    std::vector<std::unique_ptr<CPDF3DView>> m_views;
};

} // namespace Corvane
