#pragma once

#include "pdf/pages/template.h"

#include <vector>

namespace Corvane {

class CPDFSeparationInfo;

// A page of the document, or one that is hidden until a script shows it by its name.
class CPDFPage : public CPDFTemplate
{
public:
    std::vector<DOCDRV::CBaseObject*> Annots;
    std::vector<DOCDRV::CBaseObject*> Articles; // areas of texts that viewers follow
    CPDFSeparationInfo* Separation = nullptr;

    explicit CPDFPage(int32_t number) : CPDFTemplate(number) { SetUsed(); }

    // Gives the page its place in the page tree and its content the form in which it's written.
    void Finish(DOCDRV::CBaseObject& parent, int32_t compressionLevel);
    // Until then nothing of the page is written, even if objects in the file refer to it already.
    bool IsGrowing() const override { return !m_parent; }

    // Frees what it holds and the file has now.
    void Clear();

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    // Of its content when that is written, what came from another file: later pages may share it, and tags name it.
    std::vector<CContentStreams::TPart> m_writtenParts;
    DOCDRV::CBaseObject* m_parent = nullptr; // a node of the page tree; hidden pages have none
};

} // namespace Corvane
