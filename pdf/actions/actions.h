#pragma once

#include "core/text/text_string.h"
#include "pdf/actions/action.h"
#include "pdf/actions/object_actions.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Corvane {

// Where a document lies that is embedded in another one or embeds this one, and the place in it.
struct TEmbeddedTarget {
    int32_t Location = 0; // PDF_TARGET_...
    DOCDRV::CString FileName;
    int32_t Page = 0;
    DOCDRV::CString TargetName;
    DOCDRV::CString DestName;
    int32_t DestPage = 0;
};

// All actions of the document, known by their handles, and which of them the document itself and its pages run. An
// action stays as long as the document, also when nothing runs it any more.
class CPDFActions : public CPDFArea
{
public:
    TObjectActions OfDocument;

    using OwnerVisitor = std::function<void(TObjectActions&)>;

    explicit CPDFActions(CPDFCore& core) : CPDFArea(core) {}

    // Visits the actions of the document and its pages, as far as these aren't in the file, and of all that other areas
    // have: each of them adds a walk over its own.
    void ForEachOwner(const OwnerVisitor& visit);
    void AddOwners(std::function<void(const OwnerVisitor&)> walk) { m_otherOwners.push_back(std::move(walk)); }
    // Takes actions out of all chains and triggers, where their followers take their places. They keep their handles.
    void Unlink(const IAction::Choice& isUnlinked);
    // Drops what the document and its pages run by themselves at their events.
    void DeleteAutomatic();

    int32_t Count() const { return static_cast<int32_t>(m_actions.size()); }
    std::span<const std::unique_ptr<IAction>> All() const { return m_actions; }
    // Throws the error for a handle that leads to none, or to one of another class.
    template <class Action = IAction>
    Action& Get(int32_t handle, int32_t error = Error::InvalidHandle) const
    {
        auto* const action = handle >= 0 && handle < Count() ? dynamic_cast<Action*>(All()[handle].get()) : nullptr;
        if (!action) throw CDrvException(error);
        return *action;
    }
    // The same for changing it.
    template <class Action = IAction>
    Action& Edit(int32_t handle, int32_t error)
    {
        RequireChangeable();
        return Get<Action>(handle, error);
    }

    // The new action has the last handle.
    template <class Action, class... Args>
    Action& Create(Args&&... args)
    {
        return static_cast<Action&>(Add(std::make_unique<Action>(std::forward<Args>(args)...)));
    }
    IAction& Add(std::unique_ptr<IAction> action);
    void CreateGoToEmbedded(const TEmbeddedTarget& target, bool newWindow);
    // Throws once the document is written.
    void RequireChangeable() const;

    void AddToDocument(int32_t event, IAction& action);
    // For changing them, which fails when the page is in the file already.
    TObjectActions& OfPage(const CPDFPage& page);
    // Null for a page that never had any.
    const TObjectActions* FindOfPage(const CPDFPage& page) const;

    // Work on the chains that is done once for many changes, before anybody looks at them. It replaces what waits.
    void Postpone(std::function<void()> work) { m_postponed = std::move(work); }
    void CatchUp() const;

    void PreparePage(CPDFPage& page) override;
    void LeavePage(const CPDFPage& page) override { m_ofPages.erase(&page); }
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override;

private:
    std::vector<std::unique_ptr<IAction>> m_actions;
    std::unordered_map<const CPDFPage*, TObjectActions> m_ofPages;
    mutable std::function<void()> m_postponed;
    std::vector<std::function<void(const OwnerVisitor&)>> m_otherOwners;
};

} // namespace Corvane
