#pragma once

#include "core/text_string.h"
#include "pdf/document/core.h"
#include "pdf/writer/writer.h"

namespace Corvane {

// The least that a PDF file holds, with one empty page, as long as documents have no pages and no catalog of their own.
class CPDFBlankDocument : public CPDFAreaOf<CPDFBlankDocument>
{
public:
    explicit CPDFBlankDocument(CPDFCore& core) : CPDFAreaOf(core) {}

    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override
    {
        if (section == TFileSection::Pages) visit(m_page);
        if (section == TFileSection::PageTree) visit(m_pageTree);
        if (section == TFileSection::Catalog) visit(m_catalog);
        if (section == TFileSection::Info) visit(m_info);
    }
    void Free() noexcept override
    {
        for (TDictionary* const object : {&m_page, &m_pageTree, &m_catalog, static_cast<TDictionary*>(&m_info)}) {
            object->Reset();
            object->SetUsed();
        }
    }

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
            writer.WriteReference(Key, Other);
            writer.Out().Write(Rest);
            writer.EndDictionary(*this);
        }

        std::string_view Key;
        const TDictionary* Other;
        std::string_view Rest;
    };

    TDictionary m_page{"/Parent", &m_pageTree, "/Type/Page/MediaBox[0 0 595 842]/Resources<<>>"};
    TDictionary m_pageTree{"/Kids[", &m_page, "]/Type/Pages/Count 1"};
    TDictionary m_catalog{"/Pages", &m_pageTree, "/Type/Catalog"};
    struct TInfo : TDictionary {
        TInfo() : TDictionary({}, nullptr, {}) {}
        void Write(CPDFWriter& writer) override
        {
            writer.BeginDictionary(*this);
            writer.WriteText("/Producer", DOCDRV::CString("Corvane 3.0.33.94"), *this);
            writer.EndDictionary(*this);
        }
    } m_info;
};

} // namespace Corvane
