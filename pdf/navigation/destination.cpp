#include "pdf/navigation/destination.h"

#include "core/objects/as_read.h"
#include "pdf/ground/dest_views.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/writer.h"

#include <iterator>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

const TDestView& ViewOf(int32_t type)
{
    return kDestViews[type >= 0 && type < std::ssize(kDestViews) ? type : PDF_DEST_XYZ];
}

// One that has a name may stand in a dictionary, which links can't hold.
const TKeptValue& ArrayAsRead(const CPDFDest& dest)
{
    const TKeptValue& value = dest.AsRead()->Value;
    const auto dictionary = std::get_if<TKeptDictionary>(&value);
    const TKeptValue* const array = dictionary ? FindEntry(dictionary->Entries, "/D") : nullptr;
    return array ? *array : value;
}

} // namespace

void CPDFDest::SetView(int32_t type, const std::array<double, 4>& coords, const CMatrix& pageCoords)
{
    const std::string_view kinds = ViewOf(type).Coords;
    DropAsRead();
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
    if (AsRead()) return VisitObjects(ArrayAsRead(*this), visit);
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
    if (AsRead()) return writer.WriteKeptValue(ArrayAsRead(*this), Reference());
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
