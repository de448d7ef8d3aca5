#pragma once

#include "core/objects/base_object.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace Corvane {

class CEntryWriter;

// Something that a viewer does, and behind it the chain of what it does next. An action has the same followers for all
// objects that run it. Kinds without a class of their own come with imported files and consist of kept entries.
class IAction : public DOCDRV::CBaseObject
{
public:
    // Of an imported action with several followers those that run before Next, each with its own chain.
    std::vector<IAction*> Branches;
    // It stood inside the dictionary of its owner, and does so again as long as its kept entries say all of it. Files
    // have many thousands of these.
    bool IsDirect = false;
    bool IsWrittenInOwner = false; // where nothing can follow it any more

    explicit IAction(int32_t type) : m_type(type) { SetUsed(); }

    int32_t Type() const { return m_type; } // PDF_ACTION_...

    IAction* Next() const { return m_next; }
    bool StandsInOwner() const { return IsDirect && !m_next && Branches.empty(); }
    // Appends to the end of the chain. Throws when that would close a loop or can't be written; the action itself is
    // just ignored.
    void AddNext(IAction& action);
    // Takes an action out of the chain behind this one. It keeps its own followers.
    void RemoveNext(const IAction& action);

    // The host can lengthen a chain, and the page that an action leads to can move, until the document is complete.
    bool IsGrowing() const override { return true; }
    void ForEachChild(const Visitor& visit) const final;
    void Write(CPDFWriter& writer) final;

protected:
    virtual void ForEachOwnChild(const Visitor&) const {}
    virtual std::string_view Subtype() const;
    virtual void WriteEntries(CEntryWriter&) const {}

private:
    IAction& Last();

    const int32_t m_type;
    IAction* m_next = nullptr;
};

// What the file has of a chain: it passes over the actions that aren't in use.
IAction* FirstInUse(IAction* chain);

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
