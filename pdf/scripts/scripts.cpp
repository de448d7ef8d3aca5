/*
 * Keeps the document's scripts as actions in one name tree. The tree is looked up anew on each
 * call, since it may not exist before Add and is gone after Delete. An index is a place in that
 * tree, and TreeWith checks it for the methods that take one.
 */
#include "pdf/scripts/scripts.h"

#include "pdf/actions/actions.h"
#include "pdf/actions/viewer_actions.h"
#include "pdf/trees/name_trees.h"

#include <string_view>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::string_view kTree = "/JavaScript";

bool IsScript(const IAction& action)
{
    return action.Type() == PDF_ACTION_JAVASCRIPT;
}

} // namespace

int32_t CPDFScripts::Count() const
{
    const CPDFNameTree* const tree = m_core.In<CPDFNameTrees>().Find(kTree);
    return tree ? static_cast<int32_t>(tree->Count()) : 0;
}

CPDFNameTree& CPDFScripts::TreeWith(int32_t index) const
{
    if (index < 0 || index >= Count()) throw CDrvException(Error::InvalidHandle);
    // Can't be null here: without a tree Count is 0, and any index has thrown.
    return *m_core.In<CPDFNameTrees>().Find(kTree);
}

CPDFJavaScriptAction& CPDFScripts::Script(int32_t index) const
{
    auto* const script = dynamic_cast<CPDFJavaScriptAction*>(TreeWith(index).At(static_cast<size_t>(index)).Object);
    if (!script) throw CDrvException(Error::NotAJavaScriptAction); // a file may list anything
    return *script;
}

const CString& CPDFScripts::Name(int32_t index) const
{
    return TreeWith(index).At(static_cast<size_t>(index)).Name;
}

int32_t CPDFScripts::Find(const CString& name) const
{
    // Having no scripts is no error for a search, but TreeWith(0) would throw.
    const auto place = Count() > 0 ? TreeWith(0).Find(name) : std::nullopt;
    return place ? static_cast<int32_t>(*place) : -1;
}

int32_t CPDFScripts::Add(CString name, CString script)
{
    // Tested before the action is created, so that a refused name leaves no action behind.
    if (Find(name) >= 0) throw CDrvException(Error::DuplicateJavaScriptName);
    IAction& action = m_core.In<CPDFActions>().Create<CPDFJavaScriptAction>(std::move(script));
    m_core.In<CPDFNameTrees>().Get(kTree).Add(std::move(name), action);
    return Count() - 1;
}

void CPDFScripts::Rename(int32_t index, CString name)
{
    TreeWith(index).Rename(static_cast<size_t>(index), std::move(name));
}

void CPDFScripts::Delete()
{
    m_core.In<CPDFNameTrees>().Delete(kTree);
}

void CPDFScripts::DeleteActions()
{
    auto& actions = m_core.In<CPDFActions>();
    actions.DeleteAutomatic();
    actions.ForEachOwner([](TObjectActions& owner) {
        // The assignment resets the whole owner to its defaults. Just an activation that isn't a
        // script is carried over.
        owner = {.Activation = owner.Activation && !IsScript(*owner.Activation) ? owner.Activation : nullptr};
    });
    actions.Unlink(IsScript); // those that follow another action

    // A page that is in the file goes on running its actions, which are written at the end.
    for (const auto& action : actions.All()) {
        auto* const script = dynamic_cast<CPDFJavaScriptAction*>(action.get());
        if (script && script->IsNumbered()) script->SetScript({});
    }
}

} // namespace Corvane
