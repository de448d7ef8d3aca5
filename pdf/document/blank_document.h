/*
 * Supplies the page and the page tree of a document that has no pages. The two dictionaries refer
 * to each other, one through /Parent and the other through /Kids, and are handed out in separate
 * sections of the file.
 */
#pragma once

#include "pdf/document/core.h"
#include "pdf/writer/writer.h"

namespace Corvane {

// The least that a PDF file holds, with one empty page, as long as documents have no pages of their own.
class CPDFBlankDocument : public CPDFAreaOf<CPDFBlankDocument>
{
public:
    explicit CPDFBlankDocument(CPDFCore& core) : CPDFAreaOf(core) {}

    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override
    {
        if (section == TFileSection::Pages) visit(m_page);
        if (section == TFileSection::PageTree) visit(m_pageTree);
    }
    void Free() noexcept override
    {
        for (TDictionary* const object : {&m_page, &m_pageTree}) {
            object->Reset();
            object->SetUsed();
        }
    }

    const DOCDRV::CBaseObject& PageTree() const { return m_pageTree; }

private:
    struct TDictionary : DOCDRV::CBaseObject {
        TDictionary(std::string_view key, const TDictionary* other, std::string_view rest)
            : Key(key), Other(other), Rest(rest)
        {
            SetUsed();
        }
        void Write(CPDFWriter& writer) override
        {
            writer.BeginDictionary(*this);
            // The reference stands between the two texts, so Rest has to close what Key opens:
            // "/Kids[" needs the "]" at the start of its Rest.
            writer.WriteReference(Key, Other);
            writer.Out().Write(Rest);
            writer.EndDictionary(*this);
        }

        std::string_view Key;
        const TDictionary* Other;
        std::string_view Rest;
    };

    // The address of m_pageTree is taken before that member is constructed. This works because the
    // constructor only stores the pointer.
    TDictionary m_page{"/Parent", &m_pageTree, "/Type/Page/MediaBox[0 0 595 842]/Resources<<>>"};
    TDictionary m_pageTree{"/Kids[", &m_page, "]/Type/Pages/Count 1"};
};

} // namespace Corvane
