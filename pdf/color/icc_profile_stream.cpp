#include "pdf/color/icc_profile_stream.h"

#include "core/errors/error.h"
#include "pdf/color/color_space.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Of the colours that profiles are for.
size_t ComponentsOf(TColorSpaceType space)
{
    return space == TColorSpaceType::CMYK ? 4 : space == TColorSpaceType::Gray ? 1 : 3;
}

} // namespace

void CICCProfStream::SetProfile(Bytes profile)
{
    m_info = CLR::ReadICCHeader(profile);
    Components = ComponentsOf(m_info->ColorSpace);
    Stream = CComprStream(std::move(profile));
    DropAsRead();
}

const CLR::TICCProfileInfo& CICCProfStream::Info() const
{
    if (m_info) return *m_info;
    m_info.emplace();
    try {
        m_info = CLR::ReadICCHeader(Stream.Decoded());
    } catch (const CDrvException&) { // a damaged profile of a file has no use but doesn't spoil the rest
    }
    return *m_info;
}

CLR::TProfilePtr CICCProfStream::Open() const
{
    try {
        CLR::TProfilePtr profile = CLR::CColorProfile::Open(Stream.Decoded());
        const auto space = profile ? profile->ColorSpace() : std::nullopt;
        return space && ComponentsOf(*space) == Components ? profile : nullptr;
    } catch (const CDrvException&) { // a filter that has no place here
        return nullptr;
    }
}

void CICCProfStream::ForEachChild(const Visitor& visit) const
{
    if (Metadata) visit(*Metadata);
    if (Alternate && !Alternate->IsDevice()) visit(*Alternate);
    CStreamObj::ForEachChild(visit);
}

void CICCProfStream::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Printf("/N %u", Components);
    if (Alternate && !Alternate->IsDevice()) writer.WriteReference("/Alternate", Alternate);
    if (Range.size() == 2 * Components) WriteArray(out, "/Range", Range);
    writer.WriteReference("/Metadata", Metadata);
    writer.EndStream(*this, Stream);
}

} // namespace Corvane
