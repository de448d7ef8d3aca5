/*
 * Reports the objects that a stream's filter parameters refer to, then those in its kept entries,
 * alike for both classes.
 */
#include "core/objects/stream_obj.h"

namespace DOCDRV {

void CStreamObj::ForEachChild(const Visitor& visit) const
{
    VisitFilterObjects(Stream.Filters(), visit);
    VisitKeptObjects(visit);
}

void CStreamRes::ForEachChild(const Visitor& visit) const
{
    VisitFilterObjects(Stream.Filters(), visit);
    VisitKeptObjects(visit);
}

} // namespace DOCDRV
