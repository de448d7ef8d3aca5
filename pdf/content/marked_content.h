#pragma once

#include "core/objects/base_resource.h"
#include "core/syntax/stream.h"

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

namespace Corvane {

// Ties what is drawn on one page or template to the structure of the document.
class ITagger
{
public:
    virtual ~ITagger() = default;

    virtual bool HasOpenTag() const = 0;
    // Content from elsewhere has given its sequences the numbers below this one.
    virtual void ContinueAt(int32_t number) = 0;
    // The operator that begins a sequence for what is drawn next, or nothing when that stays unmarked. Text and images
    // outside of all tags get an element of their own.
    virtual std::string MarkText() = 0;
    virtual std::string MarkGraphics() = 0;
    virtual std::string MarkXObject(DOCDRV::CBaseResource& xObject) = 0;
};

// The marked content that is open in a content stream: sections, such as layers, and the sequence of a tag.
//
// Tags may cross sections, other tags and saved graphics states, which the operators can't. So the sequence of a tag is
// always the innermost mark: it begins when something is drawn, and ends before anything else begins or ends.
class CMarkedContent
{
public:
    std::unique_ptr<ITagger> Tagger; // of content that is tagged

    void BeginSection(DOCDRV::CStream& out, std::string_view operation);
    void EndSection(DOCDRV::CStream& out);
    bool HasSection() const { return m_sectionCount > 0; }

    // Before something is drawn.
    void MarkText(DOCDRV::CStream& out);
    void MarkGraphics(DOCDRV::CStream& out);
    void MarkXObject(DOCDRV::CStream& out, DOCDRV::CBaseResource& xObject);
    // After it: what stands outside of all tags has a sequence to itself.
    void EndDrawing(DOCDRV::CStream& out);

    bool HasSequence() const { return m_hasSequence; }
    void EndSequence(DOCDRV::CStream& out);

    // The content is gone, and the marks with it. Tags stay open for what is drawn next.
    void Forget();

private:
    void BeginSequence(DOCDRV::CStream& out, std::string_view operation);

    size_t m_sectionCount = 0;
    bool m_hasSequence = false;
};

} // namespace Corvane
