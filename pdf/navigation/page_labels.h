#pragma once

#include "core/text/text_string.h"
#include "pdf/ground/core.h"
#include "pdf/trees/key_tree.h"

#include <corvane.h>
#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

namespace Corvane {

// How viewers count the pages from one of them on.
class CPDFPageLabel : public DOCDRV::CBaseObject
{
public:
    static constexpr std::string_view kStyles[] = {"/D", "/R", "/r", "/A", "/a"}; // by the numbers of PDF_LABEL_...

    int32_t StartPage = 1;
    int32_t Style = PDF_LABEL_DECIMAL;
    int32_t FirstNumber = 0; // 0 and below: the count begins with 1
    bool HasNumber = true;   // an imported label may be its prefix alone
    DOCDRV::CString Prefix;

    CPDFPageLabel() { SetUsed(); }

    // Whether it says no more than viewers do anyway.
    bool IsDefault() const { return HasNumber && Style == PDF_LABEL_DECIMAL && FirstNumber <= 0 && Prefix.IsEmpty(); }
    void Write(CPDFWriter& writer) override;
};

class CPDFPageLabels : public CPDFArea
{
public:
    explicit CPDFPageLabels(CPDFCore& core) : CPDFArea(core) {}

    // Numbers the pages from one on and returns the index of the label, which may have been there already.
    int32_t Add(int32_t startPage, int32_t style, DOCDRV::CString prefix, int32_t firstNumber);
    // The label that begins with a page, made if there is none, and whether there is one that says something.
    CPDFPageLabel& Begin(int32_t startPage);
    bool Starts(int32_t startPage) const;
    void DeleteAll();
    const CPDFPageLabel& Label(int32_t index) const;
    int32_t Count() const { return static_cast<int32_t>(m_labels.size()); }

    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override
    {
        m_tree.reset();
        m_labels.clear();
        m_indexes.clear();
    }

private:
    int32_t Get(int32_t startPage);

    std::vector<std::unique_ptr<CPDFPageLabel>> m_labels;
    std::map<int32_t, int32_t> m_indexes;      // by the start page
    std::unique_ptr<TKeyTree<int32_t>> m_tree; // once the document is being written
};

} // namespace Corvane
