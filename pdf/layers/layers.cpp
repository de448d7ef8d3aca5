/*
 * Keeps the document's layers and membership rules, hands out handles for them, and writes them as
 * the catalog's optional content. A handle is an index into one of two lists, with a bit that
 * tells which. The default configuration holds the initial states, the display tree and the locks,
 * and is made when first needed. Before the file is written, PrepareFile decides whether there are
 * layers to write at all.
 */
#include "pdf/layers/layers.h"

#include "pdf/content/drawing.h"
#include "pdf/writer/write_references.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Layers have plain indices as handles. The first membership gets 0x10000000 and the third
// 0x10000002, so the two kinds can't be mixed up.
constexpr uint32_t kMembershipMark = 0x10000000; // in a handle

template <class Object>
Object& At(const std::vector<std::unique_ptr<Object>>& objects, uint32_t index)
{
    if (index >= objects.size()) throw CDrvException(Error::InvalidHandle);
    return *objects[index];
}

} // namespace

// Each group is allocated by itself, so the pointers that memberships and configurations keep stay
// valid when the list grows.
CPDFOCGroup& CPDFLayers::AddGroup()
{
    int32_t& version = m_core.Settings.Document.PDFVersion;
    // Optional content came with PDF 1.5; a higher version stays as it is.
    version = std::max<int32_t>(version, PDF_VERSION_1_5);
    return *m_groups.emplace_back(std::make_unique<CPDFOCGroup>());
}

CPDFOCMD& CPDFLayers::AddMembership()
{
    return *m_memberships.emplace_back(std::make_unique<CPDFOCMD>());
}

int32_t CPDFLayers::CreateGroup(CString name, bool isDisplayed, bool isOn, uint32_t intent)
{
    // Checked before AddGroup, so that a refused call leaves neither a group nor a raised version
    // behind.
    if (name.IsEmpty()) throw CDrvException(Error::StringIsNull);
    CPDFOCGroup& group = AddGroup();
    group.Title = std::move(name);
    group.Intent = intent;
    group.IsOn = isOn;
    DefaultConfig().AddState(group, isOn);
    if (isDisplayed) DefaultConfig().Order().Items.emplace_back(&group);
    return static_cast<int32_t>(m_groups.size() - 1);
}

int32_t CPDFLayers::CreateMembership(int32_t rule, std::span<const int32_t> groups)
{
    if (groups.empty()) throw CDrvException(Error::InvalidValue);
    std::vector<CPDFOCGroup*> members;
    // All handles are resolved before the membership is added, so an invalid one throws without
    // leaving a half-made entry.
    for (const int32_t handle : groups) members.push_back(&Group(handle));
    CPDFOCMD& membership = AddMembership();
    membership.Rule = rule;
    membership.Groups = std::move(members);
    return static_cast<int32_t>((m_memberships.size() - 1) | kMembershipMark);
}

CPDFOCGroup& CPDFLayers::Group(int32_t handle) const
{
    // A negative handle becomes a huge index, -1 for instance 4294967295, and At refuses it.
    return At(m_groups, static_cast<uint32_t>(handle));
}

CPDFOptionalContent& CPDFLayers::Content(int32_t handle) const
{
    const auto bits = static_cast<uint32_t>(handle);
    if (bits & kMembershipMark) return At(m_memberships, bits & ~kMembershipMark);
    return Group(handle);
}

CPDFOCConfig& CPDFLayers::DefaultConfig()
{
    if (!m_defaultConfig) m_defaultConfig = std::make_unique<CPDFOCConfig>();
    return *m_defaultConfig;
}

ILayerNode& CPDFLayers::AddToDisplayTree(ILayerNode* parent, int32_t group, CString title)
{
    CPDFOCConfig& config = DefaultConfig();
    const bool hasParent = parent && config.HasOrder();
    // The parent is a pointer from the caller, so it's looked up in the configuration before
    // anything is read through it.
    if (hasParent && !config.HasList(parent)) throw CDrvException(Error::InvalidHandle);
    ILayerNode* list = hasParent ? parent : &config.Order();
    // A group of -1 fails this test as well. It then makes a new list under the parent, or without
    // a parent just gives back the top list.
    if (static_cast<uint32_t>(group) < m_groups.size()) {
        Group(group).Use();
        list->Items.emplace_back(&Group(group));
    } else if (hasParent) {
        if (parent->IsEmpty() && title.IsEmpty()) throw CDrvException(Error::ParentNodeCannotEmpty);
        list = &config.AddList(*parent);
    }
    // The title goes to the list that's returned, which is the parent or the top list when a layer
    // was added.
    if (!title.IsEmpty()) list->Title = std::move(title);
    return *list;
}

void CPDFLayers::Lock(int32_t group)
{
    // Looked up first, so a bad handle throws before a configuration is made for it.
    CPDFOCGroup& locked = Group(group);
    DefaultConfig().Locked.push_back(&locked);
}

void CPDFLayers::Unlock(int32_t group)
{
    const CPDFOCGroup& unlocked = Group(group);
    auto& locked = DefaultConfig().Locked;
    // Unlocking a layer that isn't locked does nothing.
    if (const auto found = std::ranges::find(locked, &unlocked); found != locked.end()) locked.erase(found);
}

void CPDFLayers::Begin(int32_t handle)
{
    Begin(m_core.In<CPDFDrawing>().Stack(), Content(handle));
}

void CPDFLayers::Begin(CPDFStack& stack, CPDFOptionalContent& content)
{
    content.Use();
    // The name comes from the resources of the object being drawn, so it's valid only in that
    // object's content.
    stack.BeginSection(Format("/OC%n BDC\n", stack.Object().Resources.Use(content)));
}

void CPDFLayers::End()
{
    if (!m_core.In<CPDFDrawing>().Stack().EndSection()) throw CDrvException(Error::NoOpenLayerInMemory);
}

bool CPDFLayers::HasUsedGroups() const
{
    return std::ranges::any_of(m_groups, &CPDFOCGroup::IsUsed);
}

void CPDFLayers::ForEachChild(const Visitor& visit) const
{
    // Memberships are left out, as /OCProperties refers to layers and configurations only.
    for (const auto& group : m_groups) visit(*group);
    visit(*m_defaultConfig);
    VisitKeptObjects(visit);
}

void CPDFLayers::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.WriteReference("/D", m_defaultConfig.get());
    WriteReferences(writer.Out(), "/OCGs", m_groups);
    writer.EndDictionary(*this);
}

void CPDFLayers::PrepareFile()
{
    SetUsed(HasUsedGroups());
    // ForEachChild dereferences the default configuration, and groups from AddGroup alone don't
    // create one, so it must exist before the children are visited.
    if (IsUsed()) DefaultConfig();
}

void CPDFLayers::ForEachRoot(TFileSection section, const Visitor& visit)
{
    if (section == TFileSection::OptionalContent) visit(*this);
}

void CPDFLayers::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/OCProperties", this);
}

void CPDFLayers::Free() noexcept
{
    Reset();
    // The configuration and the memberships point to groups, so the groups go last.
    m_defaultConfig.reset();
    m_memberships.clear();
    m_groups.clear();
}

} // namespace Corvane
