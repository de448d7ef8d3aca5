#pragma once

#include "core/objects/base_object.h"

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

namespace Corvane {

class CEntryWriter;

// Something that a viewer does, and behind it the chain of what it does next. An action has the same followers for all
// objects that run it. Kinds without a class of their own come with imported files and consist of kept entries.
//
// An imported action may have several followers, each with its own chain, which run one after the other.
class IAction : public DOCDRV::CBaseObject
{
public:
    using Choice = std::function<bool(const IAction&)>;

    // It stood inside the dictionary of its owner, and does so again as long as its kept entries say all of it. Files
    // have many thousands of these.
    bool IsDirect = false;
    bool IsWrittenInOwner = false; // where nothing can follow it any more

    explicit IAction(int32_t type) : m_type(type) { SetUsed(); }

    int32_t Type() const { return m_type; } // PDF_ACTION_...

    bool StandsInOwner() const { return IsDirect && m_followers.empty(); }
    // Whether the file has it. Chains pass over the others.
    virtual bool CanRun() const { return IsUsed(); }

    const std::vector<IAction*>& Followers() const { return m_followers; }
    // Itself and all that runs behind it, in that order and each once.
    std::vector<IAction*> Chain();
    bool LeadsTo(const IAction& other);
    // Appends to the end of the chain. Throws when that would close a loop or can't be written; the action itself is
    // just ignored.
    void AddNext(IAction& action);
    // The same for one more follower, which runs behind the chains of the others.
    void AddFollower(IAction& action);
    // The same for some of which none leads back here.
    void AddFollowers(const std::vector<IAction*>& actions);
    // Takes an action out of the chain behind this one. It keeps its own followers.
    void RemoveNext(const IAction& action);
    // Takes some out of what follows directly. Those behind them come forward.
    void RemoveFollowers(const Choice& isRemoved);
    // Makes one chain of its followers, which can take the place of this action. Null when it has none.
    IAction* JoinFollowers();

    // The host can lengthen a chain, and the page that an action leads to can move, until the document is complete.
    bool IsGrowing() const override { return true; }
    void ForEachChild(const Visitor& visit) const final;
    void Write(CPDFWriter& writer) final;

protected:
    virtual void ForEachOwnChild(const Visitor&) const {}
    virtual std::string_view Subtype() const;
    virtual void WriteEntries(CEntryWriter&) const {}

private:
    const int32_t m_type;
    std::vector<IAction*> m_followers;
};

// The first action of a chain that can run, or null. The followers of those before it are joined into one chain.
IAction* FirstToRun(IAction* chain);

// The type of an imported action that PDF_ACTION_... has no number for.
inline constexpr int32_t kUnknownAction = 17;

// By the numbers of PDF_ACTION_...
inline constexpr std::string_view kActionTypes[] = {"/GoTo",
                                                    "/GoToR",
                                                    "/Hide",
                                                    "/ImportData",
                                                    "/JavaScript",
                                                    "/Launch",
                                                    "/Movie",
                                                    "/Named",
                                                    "/Rendition",
                                                    "/ResetForm",
                                                    "/SetOCGState",
                                                    "/Sound",
                                                    "/SubmitForm",
                                                    "/Thread",
                                                    "/Trans",
                                                    "/URI",
                                                    "/GoTo3DView",
                                                    "",
                                                    "/RichMediaExecute"};

} // namespace Corvane
