#pragma once

#include "core/objects/base_resource.h"
#include "core/text/text_string.h"

#include <corvane.h>
#include <cstdint>
#include <string_view>
#include <vector>

namespace Corvane {

// What decides whether content is shown: a layer, or a rule over several of them.
class CPDFOptionalContent : public DOCDRV::CBaseResource
{
public:
    CPDFOptionalContent() : CBaseResource(DOCDRV::TResourceKind::OptionalContent) {}

    // In the state in which a viewer opens the document.
    virtual bool IsVisible() const = 0;
    // Makes it a part of the file, with the layers that it depends on.
    void Use();
};

// A layer.
class CPDFOCGroup : public CPDFOptionalContent
{
public:
    DOCDRV::CString Title;
    uint32_t Intent = 0; // PDF_LAYER_INTENT_...
    bool IsOn = true;

    bool IsVisible() const override { return IsOn; }
    void Write(CPDFWriter& writer) override;
};

// A membership dictionary. One from a file may have an expression among its kept entries, which then decides.
class CPDFOCMD : public CPDFOptionalContent
{
public:
    // By the numbers of PDF_LAYER_RULE_...
    static constexpr std::string_view kRules[] = {"/AllOff", "/AllOn", "/AnyOff", "/AnyOn"};

    int32_t Rule = PDF_LAYER_RULE_ANY_ON;
    std::vector<CPDFOCGroup*> Groups;

    bool IsVisible() const override;
    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

// Whether content is shown that depends on the object. Null, and whatever is no optional content, hides nothing.
bool IsVisible(const DOCDRV::CBaseObject* optionalContent);

// What the kept entries of a template or image name as its optional content, or null.
const DOCDRV::CBaseObject* LayerOf(const DOCDRV::CBaseObject& object);

} // namespace Corvane
