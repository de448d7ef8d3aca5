#include "core/objects/stream_obj.h"

namespace DOCDRV {

namespace {

void VisitFilterObjects(const CFilterChain& filters, const CBaseObject::Visitor& visit)
{
    for (const auto& filter : filters) {
        const auto params = std::get_if<TJBIG2Params>(&filter.Params);
        if (params && params->Globals) visit(*params->Globals);
    }
}

} // namespace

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
