#pragma once

#include "core/graphics/matrix.h"
#include "core/objects/base_object.h"

#include <array>
#include <corvane.h>
#include <cstdint>

namespace Corvane {

class CPDFPages;

// A page of the document and the part of it that a viewer shows: where links, bookmarks and actions lead.
class CPDFDest : public DOCDRV::CBaseObject
{
public:
    int32_t Page = 0; // from 0 on; it may not exist yet
    int32_t Type = PDF_DEST_XYZ;
    std::array<float, 4> Coords{}; // those that the type has; 0 leaves the view as it was

    explicit CPDFDest(const CPDFPages& pages) : m_pages(pages) { SetUsed(); }

    // Takes coordinates of the host. The matrix, which doesn't turn, leads to those of the page.
    void SetView(int32_t type, const std::array<double, 4>& coords, const DOCDRV::CMatrix& pageCoords);

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
    // Writes it as the value of a key.
    void WriteValue(CPDFWriter& writer) const;

private:
    const CPDFPages& m_pages;
};

} // namespace Corvane
