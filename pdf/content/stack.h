#pragma once

#include "pdf/content/graphics_state.h"
#include "pdf/content/template.h"
#include "pdf/document/settings.h"

namespace Corvane {

// Leads from the host's page coordinates, whose origin is a corner of the object, to those of its content.
DOCDRV::CMatrix PageMatrix(const CPDFTemplate& object, int32_t pageCoords, const TSettings& settings);

// Writes the content of one page, template or pattern as long as it's open. CPDFDrawing makes one when it opens an
// object and closes it when the object ends. Each has its own graphics state, so that drawing a template leaves that of
// the page below alone.
class CPDFStack
{
public:
    TGraphicsState State;

    CPDFStack(CPDFTemplate& object, const TSettings& settings) : m_object(object), m_settings(settings) {}

    CPDFTemplate& Object() const { return m_object; }

    // Leads from the host's coordinates, with its own transformation, to those of the content.
    DOCDRV::CMatrix Matrix() const;

    // Has a viewer turn the page clockwise, and turns the host's coordinates back, so that what is drawn stands
    // upright. Until the content is closed, the boxes are those that the viewer shows.
    void SetOrientation(int32_t degrees);

    // Draws a template or image as the matrix maps it into the host's coordinates, or only what lies in a part of it.
    void PlaceXObject(const DOCDRV::CMatrix& matrix, DOCDRV::CBaseResource& xObject, const TFloatRect* part = nullptr);

    // Draws a template by the host's own transformation alone. Does nothing when that leaves nothing to see.
    bool PlaceXObjectByMatrix(CPDFTemplate& templ);

    // Ends the content with everything that is still to be written.
    void CloseContent();

private:
    void Place(const DOCDRV::CMatrix& matrix, DOCDRV::CBaseResource& xObject, const TFloatRect* part);

    CPDFTemplate& m_object;
    const TSettings& m_settings;
    int32_t m_orientation = 0; // that of the coordinates
};

} // namespace Corvane
