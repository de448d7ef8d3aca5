#include "pdf/rewriting/content_owner.h"

#include "core/errors/error.h"
#include "pdf/fonts/imported/type3_font.h"
#include "pdf/pages/template.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

CBaseObject& CContentOwner::Object() const
{
    return m_template ? static_cast<CBaseObject&>(*m_template) : *m_font;
}

CResourceList& CContentOwner::Resources() const
{
    return m_template ? m_template->Resources : m_font->Resources;
}

const CResourceList& CContentOwner::ResourcesWithin(const CResourceList& around) const
{
    return Resources().IsEmpty() ? around : Resources();
}

CContentOwner::TContent CContentOwner::Decode() const
{
    CStream content;
    int32_t damage = 0;
    const auto append = [&](const CComprStream& part) {
        try {
            if (!AppendContent(content, part)) damage = Error::CannotDecompressStream;
        } catch (const CDrvException& error) {
            if (IsOfClass(error.Code(), ErrorClass::Fatal)) throw;
            damage = error.Code();
        }
    };
    if (m_template) {
        for (const auto& part : m_template->Content.Parts()) append(part->Stream);
    } else {
        append(m_font->Procedures.at(m_code));
    }
    return {content.TakeData(), damage};
}

void CContentOwner::Edit() const
{
    if (m_template)
        m_template->DropAsRead();
    else
        m_font->Edit();
}

void CContentOwner::SetContent(Bytes content, int32_t compressionLevel) const
{
    if (!m_template) return m_font->SetProcedure(m_code, std::move(content));
    CContentStreams streams;
    streams.Replace(content);
    streams.End(compressionLevel);
    m_template->Content = std::move(streams);
    Edit();
}

} // namespace Corvane
