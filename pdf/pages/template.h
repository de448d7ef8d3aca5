#pragma once

#include "core/graphics/matrix.h"
#include "core/objects/base_resource.h"
#include "pdf/pages/content_streams.h"
#include "pdf/pages/resource_list.h"

#include <array>
#include <corvane.h>
#include <cstdint>
#include <memory>
#include <optional>

// What the host program holds of a page or template.
struct IPage {};

namespace Corvane {

class CPDFGroup;

// Of a template whose box was given in coordinates that go on inside it, as those of a page do in a group for a soft
// mask.
struct TOuterCoords {
    TFloatRect Box; // they begin at a corner of this one, unless only what is visible counts
    double X, Y;    // the corner of the template's box that is next to their origin
};

// A drawing that pages and other templates can place: a form XObject. Pages and patterns are drawn in the same way.
//
// Entries of its dictionary that have no member here, such as its metadata, are kept entries of the object.
class CPDFTemplate : public DOCDRV::CBaseResource, public IPage
{
public:
    int32_t Handle;                  // a template's place in the document's list, a page's number
    TFloatRect BBox{0, 0, 595, 842}; // the media box of a page
    int32_t Rotation = 0;
    float UserUnit = 1; // of a page, also when a template holds it: its length in points
    std::unique_ptr<DOCDRV::CMatrix> Matrix;
    std::optional<TOuterCoords> OuterCoords;
    CPDFGroup* Group = nullptr;
    bool HoldsImportedPage = false; // a whole one, whose group is that of a page
    CResourceList Resources;
    CContentStreams Content;

    explicit CPDFTemplate(int32_t handle, DOCDRV::TResourceKind kind = DOCDRV::TResourceKind::Template)
        : CBaseResource(kind), Handle(handle)
    {}

    // Whether its content may set colours.
    virtual bool HasColors() const { return true; }

    // One of the boxes (PDF_BOX_...), null when it isn't set.
    const TFloatRect* Box(int32_t kind) const;
    // A box without a width is removed, but for the media box, which must have one.
    void SetBox(int32_t kind, const TFloatRect& box);
    // The part that a reader sees.
    const TFloatRect& VisibleBox() const;
    // The box at whose corners the host's coordinates begin.
    const TFloatRect& CoordsBox(bool isVisible) const;

    // Lets the media box and the crop box change their width with their height.
    void SwapOrientation();

    // Gives it the matrix that turns its box counter-clockwise, by quarter turns back to the origin.
    void SetRotation(int32_t degrees);

    // Throws when the resource would draw this object inside itself.
    void RequireOutside(DOCDRV::CBaseResource& resource) const;

    // Empties it. It stays a transparency group, which soft masks rely on.
    void Clear();

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    std::array<TFloatRect, PDF_BOX_MEDIA> m_boxes{}; // without a width when not set
};

} // namespace Corvane
