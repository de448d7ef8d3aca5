#pragma once

#include "core/text/text_string.h"
#include "pdf/actions/action.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <vector>

// What the host program holds of a view.
struct I3DView {};

namespace Corvane {

class CPDFBaseAnnot;

struct T3DProjection {
    int32_t Type = PDF_3D_ORTHOGRAPHIC;
    int32_t ScaleType = PDF_3D_SCALE_VALUE;
    double Scale = 0;
    double Value = 0; // the field of view of a perspective one, else the scale of the model
};

// One way to look at a 3D model.
class CPDF3DView : public DOCDRV::CBaseObject, public I3DView
{
public:
    DOCDRV::CString Name;
    std::vector<float> Camera; // twelve numbers, or none when the model has a view of that name
    double CenterOfOrbit = 0;
    int32_t RenderMode = PDF_3D_RENDER_NOT_SET;
    int32_t Lighting = PDF_3D_LIGHT_NOT_SET;
    std::optional<uint32_t> BackColor; // RGB

    CPDF3DView() { SetUsed(); }

    void SetProjection(const T3DProjection& projection);
    void Write(CPDFWriter& writer) override;

private:
    std::optional<T3DProjection> m_projection;
};

// Shows a view of a 3D annotation: the one given, or else the one that PDF_3D_VIEW_... tells.
class CPDFGoTo3DViewAction : public IAction
{
public:
    CPDFGoTo3DViewAction(const CPDFBaseAnnot& annot, DOCDRV::CBaseObject* view, int32_t namedView)
        : IAction(PDF_ACTION_GO_TO_3D_VIEW), m_annot(annot), m_view(view), m_namedView(namedView)
    {}

    // Not when the model has left its page before the action got into the file.
    bool CanRun() const override;

private:
    void ForEachOwnChild(const Visitor& visit) const override;
    void WriteEntries(CEntryWriter& entries) const override;

    const CPDFBaseAnnot& m_annot;
    DOCDRV::CBaseObject* const m_view;
    const int32_t m_namedView;
};

} // namespace Corvane
