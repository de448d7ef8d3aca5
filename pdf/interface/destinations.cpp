/*
 * Creates named destinations and reads them back by index. Both creating calls pack their four
 * coordinates into an array and share one template, whose text conversion is chosen by the
 * character type. Reading fills a record that the caller owns and whose size it must have set.
 */
#include "pdf/navigation/destinations.h"

#include "pdf/files/file_spec.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

#include <algorithm>

using namespace Corvane;

namespace {

// What the four coordinates mean depends on destType, so they are passed on unexamined and in the
// order given.
template <class Char>
int32_t CreateNamedDest(IPDF* pdf, const Char* name, int32_t destPage, int32_t destType,
                        const std::array<double, 4>& coords)
{
    return Value(pdf, "CreateNamedDest", [&](CPDFDestinations& destinations) {
        return destinations.CreateNamed(Text(pdf, name), destPage, destType, coords);
    });
}

} // namespace

int32_t pdfCreateNamedDestA(IPDF* pdf, const char* name, int32_t destPage, int32_t destType, double a, double b,
                            double c, double d)
{
    return CreateNamedDest(pdf, name, destPage, destType, {a, b, c, d});
}

int32_t pdfCreateNamedDestW(IPDF* pdf, const char16_t* name, int32_t destPage, int32_t destType, double a, double b,
                            double c, double d)
{
    return CreateNamedDest(pdf, name, destPage, destType, {a, b, c, d});
}

int32_t pdfGetNamedDestCount(IPDF* pdf)
{
    return Value(pdf, "GetNamedDestCount",
                 [](const CPDFDestinations& destinations) { return destinations.NamedCount(); });
}

int32_t pdfGetNamedDest(IPDF* pdf, int32_t index, TNamedDestRecord* record)
{
    return Succeeded(pdf, "GetNamedDest", [&](const CPDFDestinations& destinations) {
        if (!record) throw CDrvException(Error::PointerIsNull);
        // The assignment below writes the whole structure. A caller built with a smaller one would
        // have memory behind it overwritten, so the size must match exactly.
        if (record->StructSize != sizeof(TNamedDestRecord)) throw CDrvException(Error::StructSizeNotSet);
        // Looked up before the record is touched, so an exception from here leaves the caller's
        // record as it was.
        const auto named = destinations.Named(index);
        *record = {.StructSize = sizeof(TNamedDestRecord),
                   .NameA = named.NameA,
                   .NameW = named.NameW,
                   .NameLen = static_cast<uint32_t>(named.NameLength)};
        // The file's name must be filled in after the record was assigned, as that assignment
        // resets the members it doesn't name.
        if (named.File)
            record->DestFileLen = static_cast<uint32_t>(named.File->GetName(record->DestFileA, record->DestFileW));
        // A name without a destination still counts as success: the caller gets the name, and the
        // file if there is one, while page, type and coordinates keep their initial values.
        if (!named.Dest) return;
        // Pages count from 0 inside and from 1 for the caller, so page 0 is reported as 1.
        record->DestPage = named.Dest->Page + 1;
        record->DestType = named.Dest->Type;
        std::ranges::copy(named.Dest->Coords, record->DestCoords);
    });
}
