/*
 * Collects replacements by their place in the old content and joins them with the untouched bytes
 * when the new content is asked for. The constructor reads the content and copies the resources,
 * Replace and Use note changes beside or in these copies, and just Commit touches the object. A
 * caller that gives up before Commit therefore leaves it as it was.
 */
#include "pdf/rewriting/content_rewriter.h"

#include "core/errors/error.h"
#include "core/syntax/stream.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

CContentRewriter::CContentRewriter(CContentOwner owner, const CResourceList& around)
    : m_owner(owner), m_resources(owner.ResourcesWithin(around))
{
    if (owner.Object().IsWritten()) throw CDrvException(Error::NotSupported);
    auto [data, damage] = owner.Read();
    if (damage != 0) throw CDrvException(damage);
    m_content = std::move(data);
}

void CContentRewriter::Replace(size_t begin, size_t end, std::span<const uint8_t> operators)
{
    if (begin > end || end > m_content.size()) throw CDrvException(Error::InvalidValue);
    m_changes[begin] = {end, Bytes(operators.begin(), operators.end())};
}

std::string CContentRewriter::Use(CBaseResource& resource)
{
    m_hasNewResources |= !m_resources.Has(resource);
    return m_resources.Use(resource);
}

Bytes CContentRewriter::NewContent() const
{
    CStream out;
    // The old operator may have begun or ended with a delimiter where the new one doesn't.
    const auto append = [&](std::span<const uint8_t> bytes) {
        if (bytes.empty()) return;
        if (!out.Data().empty() && out.Data().back() > ' ' && bytes.front() > ' ') out.Put(' ');
        out.Write(bytes);
    };
    size_t copied = 0;
    for (const auto& [begin, change] : m_changes) {
        // A place that begins inside an earlier one copies nothing twice: with 0 to 10 and 4 to 6
        // replaced, the second finds copied at 10, takes 10 - 10 = 0 bytes and leaves copied at
        // 10.
        append(Content().subspan(copied, std::max(begin, copied) - copied));
        append(change.Operators);
        copied = std::max(change.End, copied);
    }
    append(Content().subspan(copied));
    return out.TakeData();
}

void CContentRewriter::Commit(int32_t compressionLevel)
{
    if (m_changes.empty()) return;
    m_owner.SetContent(NewContent(), compressionLevel);
    if (m_hasNewResources) m_owner.Resources() = m_resources;
}

} // namespace Corvane
