#pragma once

#include "core/objects/base_object.h"
#include "core/objects/unknown_obj.h"
#include "core/text/text_string.h"

#include <cstdint>
#include <string_view>
#include <variant>
#include <vector>

namespace Corvane {

class CPDFStructElem;
class CPDFTemplate;
struct TTaggedContent;

// What a part of the structure consists of.
struct TMarkedSequence {
    int32_t MCID;
};
struct TTaggedAnnot {
    DOCDRV::CBaseObject* Annot;
};
struct TPlacedTemplate { // stands for the elements at the top of the template, until the file is written
    TTaggedContent* Content;
    const TTaggedContent* Target; // where it's placed
};
using TStructKid = std::variant<TMarkedSequence, TTaggedAnnot, TPlacedTemplate, CPDFStructElem*>;

// A page or template whose content is tagged.
struct TTaggedContent {
    CPDFTemplate* Object = nullptr;
    DOCDRV::CUnknownObj Parents;         // an array with the element of each marked sequence
    std::vector<TStructKid> Top;         // of a template: what stands outside of all its tags
    DOCDRV::CBaseObject* Page = nullptr; // the page itself, or the first one that shows the template
    bool HasTabOrder = false;            // the page got the order of its structure for the tab key

    std::vector<DOCDRV::TKeptValue>& Sequences() { return std::get<DOCDRV::TKeptArray>(Parents.Value).Items; }
};

// The name of a structure type (PDF_TAG_...), with its "/".
std::string_view TagName(int32_t tag);

// A part of the document's structure, such as a paragraph. All that it holds itself lies in one content.
class CPDFStructElem : public DOCDRV::CBaseObject
{
public:
    int32_t Tag;
    DOCDRV::CString Language, AltText, Expansion;
    std::vector<TStructKid> Kids;
    DOCDRV::CBaseObject* Parent = nullptr;
    const TTaggedContent& Content;

    CPDFStructElem(int32_t tag, const TTaggedContent& content) : Tag(tag), Content(content) {}

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    void WriteKid(CPDFWriter& writer, const TStructKid& kid) const;
};

} // namespace Corvane
