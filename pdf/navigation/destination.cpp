/*
 * Writes destinations, either inside the dictionary of the object that has them or as objects of
 * their own. IsGrowing makes that choice in both VisitAsEntry and WriteEntry, so the two have to
 * get the same answer for one file. WriteValue then puts out a name, the array as it was read, or
 * one built from Page, Type and Coords; SetView drops what was read so that the new values count.
 */
#include "pdf/navigation/destination.h"

#include "core/crypto/encrypt.h"
#include "core/objects/as_read.h"
#include "pdf/ground/dest_views.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <iterator>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

const TDestView& ViewOf(int32_t type)
{
    // A type outside the table is treated as PDF_DEST_XYZ, in SetView and WriteValue alike.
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

void IDestination::VisitAsEntry(const Visitor& visit)
{
    if (IsGrowing()) visit(*this);
}

void IDestination::WriteEntry(CEntryWriter& entries, std::string_view key) const
{
    if (IsGrowing()) return entries.Reference(key, this);
    if (entries.IsKept(key)) return;
    entries.Out().Write(key);
    WriteValue(entries.Writer(), entries.Object());
}

void IDestination::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    WriteValue(writer, *this);
    writer.EndValue();
}

// Readers compare the bytes of a text with those in the name tree, which don't depend on how it was given.
void CPDFNamedDest::WriteValue(CPDFWriter& writer, const CBaseObject& owner) const
{
    // A string is encrypted for the object it stands in, so the owner has to be the holder of the
    // entry, or this destination when Write makes it an object.
    if (const auto* const text = std::get_if<CString>(&Name))
        writer.Security().WriteString(writer.Out(), text->ShortestPdfBytes(), owner.Reference());
    else
        writer.Out().Printf("%n", std::get<TNameValue>(Name).Text());
}

void CPDFDest::SetView(int32_t type, const std::array<double, 4>& coords, const CMatrix& pageCoords)
{
    const std::string_view kinds = ViewOf(type).Coords;
    DropAsRead();
    Type = type;
    Coords = {};
    // Kinds other than x and y pass through unscaled. With d = -1 and f = 842, a y of 100 becomes
    // 742. Both arrays hold four values, so a view can't have more kinds than that.
    for (size_t i = 0; i < kinds.size(); ++i) {
        double value = coords[i];
        if (kinds[i] == 'x') value = pageCoords.a * value + pageCoords.e;
        if (kinds[i] == 'y') value = pageCoords.d * value + pageCoords.f;
        Coords[i] = static_cast<float>(value);
    }
}

bool CPDFDest::HasPage() const
{
    return !IsRemote && Page >= 0 && Page < m_pages.Count();
}

bool CPDFDest::IsGrowing() const
{
    return !IsRemote && !m_pages.IsComplete();
}

void CPDFDest::ForEachChild(const Visitor& visit) const
{
    if (AsRead()) return VisitObjects(ArrayAsRead(*this), visit);
    if (HasPage()) visit(m_pages.Page(Page + 1));
    VisitKeptObjects(visit);
}

void CPDFDest::WriteValue(CPDFWriter& writer, const CBaseObject& owner) const
{
    if (AsRead()) return writer.WriteKeptValue(ArrayAsRead(*this), owner.Reference());
    CStream& out = writer.Out();
    out.Put('[');
    // A page of another file, or one that this document doesn't have, goes out as its number,
    // counted from 0.
    if (HasPage())
        writer.WriteReference({}, &m_pages.Page(Page + 1));
    else
        out.Printf("%d", Page);
    const auto& [name, kinds] = ViewOf(Type);
    out.Write(name);
    for (size_t i = 0; i < kinds.size(); ++i) {
        // Coordinates of 0, 742 and 0 come out as null, 742 and null.
        if (Coords[i] != 0 || name == "/FitR") // no side of a rectangle can stay as it is
            out.Printf(" %f", Coords[i]);
        else
            out.Write(" null");
    }
    out.Put(']');
}

} // namespace Corvane
