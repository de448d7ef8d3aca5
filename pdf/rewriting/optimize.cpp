#include "pdf/rewriting/optimize.h"

#include "core/syntax/scanner.h"
#include "pdf/pages/pages.h"
#include "pdf/rewriting/document_content.h"
#include "pdf/rewriting/resource_names.h"
#include "pdf/writer/output.h"

#include <set>
#include <string>
#include <unordered_map>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The resources that content asks for.
struct TNeeds {
    std::set<std::pair<TResourceKind, std::string>> Names;
    bool IsUnknown = false; // so that it may be any

    void Add(const TNeeds& other)
    {
        Names.insert(other.Names.begin(), other.Names.end());
        IsUnknown |= other.IsUnknown;
    }
};

void WriteWithoutComments(std::span<const uint8_t> text, CStream& out)
{
    Scanner in(text);
    while (!in.AtEnd()) {
        const size_t begin = in.Position();
        if (in.Peek() == '%') {
            in.SkipSpacesAndComments();
            out.Put(' ');
            continue;
        }
        if (in.Peek() == '(') in.SkipValue();
        if (in.Position() == begin) in.Skip(1);
        while (!in.AtEnd() && in.Peek() != '%' && in.Peek() != '(') in.Skip(1);
        out.Write(text.subspan(begin, in.Position() - begin));
    }
}

void WriteOperation(const TOperation& operation, std::span<const uint8_t> content, CStream& out)
{
    const auto text = content.subspan(operation.Begin, operation.End - operation.Begin);
    const size_t syntax =
        operation.Image ? static_cast<size_t>(operation.Image->Data.data() - text.data()) : text.size();
    WriteWithoutComments(text.first(syntax), out);
    out.Write(text.subspan(syntax));
    out.Put('\n');
}

class CContentTidier
{
public:
    explicit CContentTidier(CPDFCore& core) : m_core(core) {}

    void TidyPage(CPDFPage& page);
    const std::vector<int32_t>& Faults() const { return m_faults; }

private:
    static constexpr int kDeepestNesting = 64;

    // These return what is left to the content around: viewers look there for the names that an object lacks.
    const TNeeds& Tidy(CBaseObject& resource, int depth);
    TNeeds Tidy(const CContentOwner& owner, TNeeds needs, int depth);

    int32_t Read(std::span<const uint8_t> content, const CResourceList& resources, TNeeds& needs, CStream& tidied);

    CPDFCore& m_core;
    std::unordered_map<const CBaseObject*, TNeeds> m_done;
    std::vector<int32_t> m_faults;
};

void CContentTidier::TidyPage(CPDFPage& page)
{
    TNeeds needs;
    for (CPDFTemplate* const appearance : AppearancesOf(m_core, page)) needs.Add(Tidy(*appearance, 1));
    Tidy(page, std::move(needs), 0);
}

const TNeeds& CContentTidier::Tidy(CBaseObject& resource, int depth)
{
    // Until it's done, which content that draws itself doesn't wait for.
    const auto [entry, isNew] = m_done.try_emplace(&resource, TNeeds{.IsUnknown = true});
    TNeeds& result = entry->second;
    if (!isNew || depth > kDeepestNesting) return result;

    TNeeds left;
    for (const CContentOwner& owner : ContentOf(resource))
        left.Add(&owner.Object() == &resource ? Tidy(owner, {}, depth) : Tidy(owner.Object(), depth + 1));
    return result = std::move(left);
}

TNeeds CContentTidier::Tidy(const CContentOwner& owner, TNeeds needs, int depth)
{
    const CResourceList& resources = owner.Resources();
    auto [content, fault] = owner.Decode();
    CStream tidied;
    if (const int32_t syntaxFault = Read(content, resources, needs, tidied); fault == 0) fault = syntaxFault;
    if (fault != 0) m_faults.push_back(fault);
    needs.IsUnknown |= fault != 0;

    CResourceList used;
    TNeeds left;
    for (const std::string_view name : kDefaultSpaceNames) needs.Names.emplace(TResourceKind::ColorSpace, name);
    for (std::vector pending(needs.Names.rbegin(), needs.Names.rend()); !pending.empty();) {
        const auto [kind, name] = std::move(pending.back());
        pending.pop_back();
        CBaseResource* const resource = FindAnyResource(resources, {kind, name});
        if (!resource) {
            left.Names.emplace(kind, name);
            continue;
        }
        used.Add(kind, *resource, name);
        const TNeeds& inner = Tidy(*resource, depth + 1);
        needs.IsUnknown |= inner.IsUnknown;
        for (const auto& innerName : inner.Names) {
            if (needs.Names.insert(innerName).second) pending.push_back(innerName);
        }
    }
    left.IsUnknown = needs.IsUnknown && resources.IsEmpty();

    if (fault == 0 && owner.Template()) {
        owner.SetContent(tidied.TakeData(), m_core.Settings.CompressionLevel);
        if (!needs.IsUnknown) owner.Resources() = std::move(used);
    }
    return left;
}

// Returns the code of the first fault, or 0.
int32_t CContentTidier::Read(std::span<const uint8_t> content, const CResourceList& resources, TNeeds& needs,
                             CStream& tidied)
{
    int32_t fault = 0;
    const auto note = [&](int32_t code) { fault = fault != 0 ? fault : code; };
    int64_t compatibleDepth = 0;
    COperatorReader reader(content, resources);
    while (const TOperation* const operation = reader.Next()) {
        const TOperator code = operation->Operator;
        compatibleDepth += (code == TOperator::BeginCompatible) - (code == TOperator::EndCompatible);
        if (code == TOperator::Unknown && compatibleDepth <= 0) note(Error::UndefinedContentOperators);
        if (code == TOperator::InlineImage && !operation->Image) note(Error::InvalidInlineImage);
        if (!operation->HasItsOperands || operation->HadTooMany) note(Error::WrongOperandCount);
        if (const auto name = ResourceNameOf(*operation, resources)) needs.Names.emplace(name->Kind, name->Name);
        if (fault == 0) WriteOperation(*operation, content, tidied);
    }
    if (reader.HasOperandsLeft()) note(Error::UnconsumedOperands);
    return fault;
}

} // namespace

std::vector<int32_t> TidyContent(CPDFCore& core)
{
    CContentTidier tidier(core);
    for (CPDFPage* const page : AllPages(core)) tidier.TidyPage(*page);
    return tidier.Faults();
}

void Optimize(CPDFCore& core)
{
    auto& output = core.In<CPDFOutput>();
    auto& pages = core.In<CPDFPages>();
    if (!output.IsOpen() || pages.Count() == 0) return;
    RequireRewritable(core);
    for (const int32_t fault : TidyContent(core)) core.Warn(InClass(ErrorClass::Warning, fault));
    if (output.IsFile()) pages.Flush(0);
}

} // namespace Corvane
