#include "pdf/pages/template.h"

#include "core/errors/error.h"
#include "core/objects/walk.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/group.h"
#include "pdf/pages/page.h"
#include "pdf/writer/write_matrix.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

bool IsFinite(const TFloatRect& box)
{
    return std::isfinite(box.Left) && std::isfinite(box.Bottom) && std::isfinite(box.Right) && std::isfinite(box.Top);
}

} // namespace

const TFloatRect* CPDFTemplate::Box(int32_t kind) const
{
    if (kind == PDF_BOX_MEDIA) return &BBox;
    if (kind < PDF_BOX_ART || kind > PDF_BOX_MEDIA) return nullptr;
    const TFloatRect& box = m_boxes[static_cast<size_t>(kind)];
    return box.Left != box.Right ? &box : nullptr;
}

void CPDFTemplate::SetBox(int32_t kind, const TFloatRect& box)
{
    if (kind < PDF_BOX_ART || kind > PDF_BOX_MEDIA) throw CDrvException(Error::EnumConstantNotDefined);
    const bool hasWidth = box.Right - box.Left >= 1;
    if (!IsFinite(box) || (!hasWidth && kind == PDF_BOX_MEDIA)) throw CDrvException(Error::InvalidValue);
    (kind == PDF_BOX_MEDIA ? BBox : m_boxes[static_cast<size_t>(kind)]) = hasWidth ? box : TFloatRect{};
    if (kind == PDF_BOX_MEDIA) OuterCoords.reset();
}

const TFloatRect& CPDFTemplate::VisibleBox() const
{
    const TFloatRect* const crop = Box(PDF_BOX_CROP);
    return crop ? *crop : BBox;
}

const TFloatRect& CPDFTemplate::CoordsBox(bool isVisible) const
{
    if (isVisible) return VisibleBox();
    return OuterCoords ? OuterCoords->Box : BBox;
}

void CPDFTemplate::SwapOrientation()
{
    for (TFloatRect* const box : {&BBox, &m_boxes[PDF_BOX_CROP]}) {
        std::swap(box->Left, box->Bottom);
        std::swap(box->Right, box->Top);
    }
}

void CPDFTemplate::SetRotation(int32_t degrees)
{
    DropAsRead();
    Matrix.reset();
    if (degrees % 360 == 0) return;
    Matrix = std::make_unique<CMatrix>(CMatrix::Rotation(degrees));
    if (degrees % 90 != 0) return;
    const TFloatRect turned = TransformRectBBox(BBox, *Matrix);
    Matrix->e = -turned.Left;
    Matrix->f = -turned.Bottom;
}

void CPDFTemplate::RequireOutside(CBaseResource& resource) const
{
    // Nothing draws a page, whatever links lead to it.
    const auto isPage = [](const CBaseObject& object) { return dynamic_cast<const CPDFPage*>(&object) != nullptr; };
    if (isPage(*this) || Resources.Has(resource)) return; // it was asked about before
    std::unordered_set<const CBaseObject*> seen;
    Walk(resource, [&](const CBaseObject& object) {
        if (&object == this) throw CDrvException(Error::SourceIsTarget);
        return !isPage(object) && seen.insert(&object).second;
    });
}

void CPDFTemplate::Clear()
{
    DropAsRead();
    Content.Clear();
    Resources.Clear();
    KeptEntries().clear();
}

void CPDFTemplate::ForEachChild(const Visitor& visit) const
{
    if (Group) visit(*Group);
    Resources.ForEachChild(visit);
    VisitKeptObjects(visit);
}

void CPDFTemplate::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Printf("/Type/XObject/Subtype/Form/BBox[%f %f %f %f]", BBox.Left, BBox.Bottom, BBox.Right, BBox.Top);
    if (Matrix) WriteMatrix(out, *Matrix);
    writer.WriteReference("/Group", Group);
    if (!Resources.IsEmpty()) Resources.Write(writer, *this);
    writer.EndStream(*this, Content.Join());
    Content.Clear(); // it's in the file now
}

} // namespace Corvane
