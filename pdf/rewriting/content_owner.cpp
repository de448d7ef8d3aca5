/*
 * Lets a template and a single glyph of a Type 3 font be read and changed alike: whichever of two
 * pointers is set decides in each method who does the work, and Edit on a glyph concerns its whole
 * font.
 */
#include "pdf/rewriting/content_owner.h"

#include "pdf/fonts/imported/type3_font.h"
#include "pdf/pages/template.h"

#include <array>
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
    // The result refers to the owner's own list or to the caller's, so it's good only as long as
    // that list is.
    return Resources().IsEmpty() ? around : Resources();
}

TReadableContent CContentOwner::Read() const
{
    if (m_template) return m_template->Content.Read();
    return ReadContent(std::array{&std::as_const(m_font->Procedures).at(m_code)});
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
