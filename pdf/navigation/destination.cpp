#include "pdf/navigation/destination.h"

#include "pdf/pages/pages.h"
#include "pdf/writer/writer.h"

#include <iterator>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

// By the numbers of PDF_DEST_...
constexpr struct TView {
    std::string_view Name;
    std::string_view Coords; // x, y and the zoom factor, in their order
} kViews[] = {{"/XYZ", "xyz"},   {"/Fit", ""},  {"/FitH", "y"},  {"/FitV", "x"},
              {"/FitR", "xyxy"}, {"/FitB", ""}, {"/FitBH", "y"}, {"/FitBV", "x"}};

const TView& ViewOf(int32_t type)
{
    return kViews[type >= 0 && type < std::ssize(kViews) ? type : PDF_DEST_XYZ];
}

} // namespace

void CPDFDest::SetView(int32_t type, const std::array<double, 4>& coords, const CMatrix& pageCoords)
{
    const std::string_view kinds = ViewOf(type).Coords;
    Type = type;
    Coords = {};
    for (size_t i = 0; i < kinds.size(); ++i) {
        double value = coords[i];
        if (kinds[i] == 'x') value = pageCoords.a * value + pageCoords.e;
        if (kinds[i] == 'y') value = pageCoords.d * value + pageCoords.f;
        Coords[i] = static_cast<float>(value);
    }
}

void CPDFDest::ForEachChild(const Visitor& visit) const
{
    if (Page >= 0 && Page < m_pages.Count()) visit(m_pages.Page(Page + 1));
    VisitKeptObjects(visit);
}

void CPDFDest::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    WriteValue(writer);
    writer.EndValue();
}

void CPDFDest::WriteValue(CPDFWriter& writer) const
{
    CStream& out = writer.Out();
    out.Put('[');
    if (Page >= 0 && Page < m_pages.Count())
        writer.WriteReference({}, &m_pages.Page(Page + 1));
    else
        out.Printf("%d", Page);
    const auto& [name, kinds] = ViewOf(Type);
    out.Write(name);
    for (size_t i = 0; i < kinds.size(); ++i) {
        if (Coords[i] != 0)
            out.Printf(" %f", Coords[i]);
        else
            out.Write(" null");
    }
    out.Put(']');
}

} // namespace Corvane
