#pragma once

#include "core/base/bytes.h"
#include "pdf/pages/resource_list.h"
#include "pdf/rewriting/content_owner.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string>

namespace Corvane {

// Changes some operators of a page, form, pattern or glyph, and copies the bytes of all others. The object stays as it
// is until the new content and its resources are complete.
//
//     CContentRewriter rewriter(form, page.Resources);
//     rewriter.Replace(operation.Begin, operation.End, BytesOf("0 g"));
//     rewriter.Commit(compressionLevel);
class CContentRewriter
{
public:
    // The resources around it count for an object that has none of its own. Throws when the object is in the file
    // already, or when its content can't be decoded to its end.
    explicit CContentRewriter(CContentOwner owner, const CResourceList& around = {});

    // The old content, which the places of operations refer to.
    std::span<const uint8_t> Content() const { return m_content; }
    // What the names of the old and the new content mean.
    const CResourceList& Resources() const { return m_resources; }

    // Puts operators in the place of some. Places come in any order and don't overlap; of two that begin alike the
    // later one counts.
    void Replace(size_t begin, size_t end, std::span<const uint8_t> operators);
    // The name by which the new operators refer to a resource.
    std::string Use(DOCDRV::CBaseResource& resource);

    DOCDRV::Bytes NewContent() const;
    // Gives the object one new stream, if anything was replaced. Parts that other pages share are left to them.
    void Commit(int32_t compressionLevel);

private:
    struct TChange {
        size_t End;
        DOCDRV::Bytes Operators;
    };

    CContentOwner m_owner;
    DOCDRV::Bytes m_content;
    CResourceList m_resources;
    bool m_hasNewResources = false;
    std::map<size_t, TChange> m_changes; // by where they begin
};

} // namespace Corvane
