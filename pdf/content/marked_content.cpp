/*
 * Writes the operators that open and close marked content and tracks what is open. Sections are
 * counted, while at most one tag sequence is open; the Mark methods begin it, and whatever starts
 * or ends a section closes it first.
 */
#include "pdf/content/marked_content.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

void CMarkedContent::BeginSection(CStream& out, std::string_view operation)
{
    EndSequence(out);
    out.Write(operation);
    ++m_sectionCount;
}

void CMarkedContent::EndSection(CStream& out)
{
    EndSequence(out);
    out.Write("EMC\n");
    --m_sectionCount;
}

void CMarkedContent::MarkText(CStream& out)
{
    if (Tagger && !m_hasSequence) BeginSequence(out, Tagger->MarkText());
}

void CMarkedContent::MarkGraphics(CStream& out)
{
    if (Tagger && !m_hasSequence) BeginSequence(out, Tagger->MarkGraphics());
}

// A template may have sequences of its own, which must not stand inside another one.
void CMarkedContent::MarkXObject(CStream& out, CBaseResource& xObject)
{
    if (!Tagger) return;
    EndSequence(out);
    BeginSequence(out, Tagger->MarkXObject(xObject));
}

void CMarkedContent::EndDrawing(CStream& out)
{
    if (Tagger && !Tagger->HasOpenTag()) EndSequence(out);
}

void CMarkedContent::BeginSequence(CStream& out, std::string_view operation)
{
    out.Write(operation);
    // An empty operation means that no mark was written, so no EMC may follow.
    m_hasSequence = !operation.empty();
}

void CMarkedContent::EndSequence(CStream& out)
{
    // The flag is cleared together with the write, so a second call does nothing.
    if (std::exchange(m_hasSequence, false)) out.Write("EMC\n");
}

void CMarkedContent::Forget()
{
    m_sectionCount = 0;
    m_hasSequence = false;
}

} // namespace Corvane
