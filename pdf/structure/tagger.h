#pragma once

#include "pdf/content/marked_content.h"
#include "pdf/structure/struct_tree_root.h"

#include <corvane.h>
#include <cstdint>
#include <string>
#include <vector>

namespace Corvane {

struct TTag {
    int32_t Type; // PDF_TAG_...
    DOCDRV::CString Language, AltText, Expansion;
};

// The tags that are open on one page or template. Once the tree is withdrawn, nothing is marked any more.
class CTagger : public ITagger
{
public:
    CTagger(CPDFStructTreeRoot& root, TTaggedContent& content) : m_root(root), m_content(content) {}

    bool IsActive() const { return m_root.IsUsed(); }

    void Open(TTag tag);
    void Close();
    // The type is that of an element that holds such an annotation.
    void AddAnnot(DOCDRV::CBaseObject& annot, int32_t type);

    bool HasOpenTag() const override { return IsActive() && !m_open.empty(); }
    void ContinueAt(int32_t number) override;
    std::string MarkText() override { return Mark(PDF_TAG_P); }
    std::string MarkGraphics() override { return HasOpenTag() ? Mark(PDF_TAG_FIGURE) : std::string(); }
    std::string MarkXObject(DOCDRV::CBaseResource& xObject) override;

private:
    bool IsInArtifact() const { return !m_open.empty() && !m_open.back(); }
    std::vector<TStructKid>& Siblings();
    CPDFStructElem& AddElement(int32_t type);
    // The type is for content outside of all tags.
    std::string Mark(int32_t type);

    CPDFStructTreeRoot& m_root;
    TTaggedContent& m_content;
    std::vector<CPDFStructElem*> m_open; // null for an artifact, and for all tags inside one
};

} // namespace Corvane
