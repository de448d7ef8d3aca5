#include "pdf/rewriting/optimize.h"

#include "core/syntax/scanner.h"
#include "pdf/color/color_space.h"
#include "pdf/forms/fields.h"
#include "pdf/pages/pages.h"
#include "pdf/rewriting/document_content.h"
#include "pdf/rewriting/resource_names.h"
#include "pdf/writer/output.h"

#include <algorithm>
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
    const auto text = content.subspan(operation.BeginOfTaken, operation.End - operation.BeginOfTaken);
    const size_t syntax =
        operation.Image ? static_cast<size_t>(operation.Image->Data.data() - text.data()) : text.size();
    WriteWithoutComments(text.first(syntax), out);
    out.Write(text.subspan(syntax));
    out.Put('\n');
}

// The default resources of a form are for the text of fields, but some producers give it those of all pages.
void DropFormDrawings(CPDFCore& core)
{
    std::erase_if(core.In<CPDFFields>().Form().OtherResources, [](const TKeptEntry& entry) {
        return entry.Key == "/XObject" || entry.Key == "/Pattern" || entry.Key == "/Shading";
    });
}

// A colour space can't take the place of a device one whose colours have another number of components.
bool IsUselessDefault(const CBaseResource& resource, std::string_view name)
{
    const auto found = std::ranges::find(kDefaultSpaceNames, name);
    if (found == std::end(kDefaultSpaceNames)) return false;
    const auto* const space = dynamic_cast<const IPDFColorSpace*>(&resource);
    const auto model = static_cast<ColorModel>(found - std::begin(kDefaultSpaceNames));
    return space && space->Components() != ComponentsOf(model);
}

class CContentTidier
{
public:
    explicit CContentTidier(CPDFCore& core) : m_core(core) {}

    void TidyPage(CPDFPage& page);
    // The fonts that the form lists, which no page need show.
    void TidyFormFonts();
    const std::vector<int32_t>& Faults() const { return m_faults; }

private:
    static constexpr int kDeepestNesting = 64;

    // What an object with content leaves to the content around it: viewers look there for the names that it lacks.
    const TNeeds& Tidy(CBaseObject& resource, int depth);
    // What the content itself asks for.
    TNeeds TidyOperators(const CContentOwner& owner);
    // Drops the resources that neither the needs nor the other resources ask for, and returns what isn't there.
    TNeeds DropOthers(const CContentOwner& owner, TNeeds needs, int depth);

    int32_t Read(std::span<const uint8_t> content, const CResourceList& resources, TNeeds& needs, CStream& tidied);

    CPDFCore& m_core;
    std::unordered_map<const CBaseObject*, TNeeds> m_done;
    std::vector<int32_t> m_faults;
};

void CContentTidier::TidyPage(CPDFPage& page)
{
    TNeeds needs;
    for (CPDFTemplate* const appearance : AppearancesOf(m_core, page)) needs.Add(Tidy(*appearance, 1));
    needs.Add(TidyOperators(page));
    DropOthers(page, std::move(needs), 0);
}

void CContentTidier::TidyFormFonts()
{
    for (const auto& [name, font] : m_core.In<CPDFFields>().Form().Fonts) Tidy(*font, 1);
}

const TNeeds& CContentTidier::Tidy(CBaseObject& resource, int depth)
{
    // Until it's done, which content that draws itself doesn't wait for.
    const auto [entry, isNew] = m_done.try_emplace(&resource, TNeeds{.IsUnknown = true});
    TNeeds& result = entry->second;
    if (!isNew || depth > kDeepestNesting) return result;

    TNeeds left, own; // the glyphs of a font share its resources
    const std::vector<CContentOwner> owners = ContentOf(resource);
    for (const CContentOwner& owner : owners) {
        if (&owner.Object() == &resource)
            own.Add(TidyOperators(owner));
        else
            left.Add(Tidy(owner.Object(), depth + 1));
    }
    if (!owners.empty() && &owners.front().Object() == &resource)
        left.Add(DropOthers(owners.front(), std::move(own), depth));
    return result = std::move(left);
}

TNeeds CContentTidier::TidyOperators(const CContentOwner& owner)
{
    TNeeds needs;
    auto [content, fault] = owner.Read();
    CStream tidied;
    if (const int32_t syntaxFault = Read(content, owner.Resources(), needs, tidied); fault == 0) fault = syntaxFault;
    if (fault != 0) m_faults.push_back(fault);
    needs.IsUnknown = fault != 0;
    if (fault == 0 && owner.Template()) owner.SetContent(tidied.TakeData(), m_core.Settings.CompressionLevel);
    return needs;
}

TNeeds CContentTidier::DropOthers(const CContentOwner& owner, TNeeds needs, int depth)
{
    const CResourceList& resources = owner.Resources();
    CResourceList used;
    TNeeds left;
    for (const std::string_view name : kDefaultSpaceNames) needs.Names.emplace(TResourceKind::ColorSpace, name);
    for (std::vector pending(needs.Names.rbegin(), needs.Names.rend()); !pending.empty();) {
        const auto [kind, name] = std::move(pending.back());
        pending.pop_back();
        CBaseResource* const resource = resources.FindAny(kind, name);
        if (resource && IsUselessDefault(*resource, name)) continue;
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
    if (!needs.IsUnknown && !resources.IsEmpty()) {
        owner.Resources() = std::move(used);
        owner.Edit();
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
        if (!operation->HasItsOperands) note(Error::WrongOperandCount);
        if (const auto name = ResourceNameOf(*operation, resources)) needs.Names.emplace(name->Kind, name->Name);
        if (fault == 0) WriteOperation(*operation, content, tidied);
    }
    if (reader.HasOperandsLeft()) note(Error::UnconsumedOperands);
    return fault;
}

} // namespace

std::vector<int32_t> TidyContent(CPDFCore& core)
{
    DropFormDrawings(core);
    CContentTidier tidier(core);
    for (CPDFPage* const page : AllPages(core)) tidier.TidyPage(*page);
    tidier.TidyFormFonts();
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
