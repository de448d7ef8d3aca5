/*
 * Turns action dictionaries into action objects and attaches them to the document and to other
 * owners. ImportAction creates the object, keeps the entries that it doesn't model, and leaves its
 * /Next in the shared TFollowers state with a job for later. That job, ImportFollowers, walks the
 * chain with a stack of its own and calls ReadFollowers, which leads back to ImportAction for the
 * next ones. ImportActions sorts an owner's triggers by event, and ImportDocumentActions adds what
 * happens when the document is opened.
 */
#include "pdf/import/actions.h"

#include "core/errors/work_limits.h"
#include "core/parser/pdf_file.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/form_actions.h"
#include "pdf/actions/viewer_actions.h"
#include "pdf/document/catalog.h"
#include "pdf/files/file_spec.h"
#include "pdf/ground/dest_views.h"
#include "pdf/import/attachments.h"
#include "pdf/import/choice.h"
#include "pdf/import/destinations.h"
#include "pdf/import/parts.h"
#include "pdf/navigation/destinations.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// /GoToE shares the type of go-to-file actions, so CreateAction has to look at /S again to tell
// them apart. A name without a match in kActionTypes gives kUnknownAction, and such an action
// still becomes a plain IAction with its entries kept.
int32_t ActionTypeOf(const CFileValue& action)
{
    const CFileValue name = action["/S"];
    return name.Is("/GoToE") ? PDF_ACTION_GO_TO_FILE : ReadChoice(name, kActionTypes).value_or(kUnknownAction);
}

// Only one with a page is of use to those who ask.
IDestination* ReadRemoteDestination(CImporter& importer, const CFileValue& array)
{
    // The array counts pages from 0 and CreateRemote gets one more, so [4 /XYZ ...] asks for page
    // 5. INT32_MAX is refused because adding 1 would overflow. On null the action has no
    // destination object, but its /D stays among the kept entries.
    const auto page = array[0].Int();
    if (!page || *page < 0 || *page == INT32_MAX) return nullptr;
    CPDFDest& destination = importer.In<CPDFDestinations>().CreateRemote(*page + 1);
    destination.SetView(DestViewType(array[1].Name()),
                        {array[2].Number().value_or(0), array[3].Number().value_or(0), array[4].Number().value_or(0),
                         array[5].Number().value_or(0)},
                        {});
    return &destination;
}

// The step into a file that this one holds. Once files are merged, its attachment may have another name, and the page
// with its annotation another place.
void ReadTarget(CImporter& importer, const CFileValue& value, CPDFGoToETarget& target)
{
    // Everything is kept first, /P included. Only when a page of this file is found does the link
    // replace the kept /P; otherwise it stays as it was read. The page is the first element of a
    // destination array or else the value itself.
    importer.KeepEntries(target, value, {});
    if (value["/N"].IsString()) FollowAttachment(importer, value["/N"], target);
    const CFileValue place = ResolveDestination(importer, value["/P"]);
    const CFileValue page = PageByNumber(importer, place.IsArray() ? place[0] : place);
    if (!importer.File().Pages().IndexOf(page)) return;
    target.RemoveEntry("/P");
    target.Page = importer.Link(page);
}

// With what the host can ask about or change. The action says all that it says by its kept entries.
IAction& CreateAction(CImporter& importer, const CFileValue& value, int32_t type)
{
    auto& actions = importer.In<CPDFActions>();
    // A lambda, so that a file specification is imported only for the types that have one.
    const auto file = [&] { return ImportFileSpec(importer, value["/F"]); };
    switch (type) {
    case PDF_ACTION_GO_TO: return actions.Create<CPDFGoToAction>(ImportTarget(importer, value["/D"]));
    case PDF_ACTION_GO_TO_FILE:
        // Only a step into a child of this very file, with /C as relation and no /F, gets the
        // class with a target. Other /GoToE actions are made like /GoToR, and their /T stays among
        // the kept entries.
        if (value["/S"].Is("/GoToE") && value["/T"]["/R"].Is("/C") && !value["/F"]) {
            auto& action =
                actions.Create<CPDFGoToEAction>(nullptr, ReadRemoteDestination(importer, value["/D"]), std::nullopt);
            ReadTarget(importer, value["/T"], action.Target);
            return action;
        }
        return actions.Create<CPDFGoToRAction>(file(), ReadRemoteDestination(importer, value["/D"]), std::nullopt);
    case PDF_ACTION_LAUNCH: return actions.Create<CPDFLaunchAction>(file(), std::nullopt);
    case PDF_ACTION_URI: {
        const Bytes uri = value["/URI"].String();
        return actions.Create<CPDFURIAction>(std::string(uri.begin(), uri.end()));
    }
    case PDF_ACTION_HIDE: return actions.Create<CPDFHideAction>(true);
    case PDF_ACTION_RESET_FORM:
    case PDF_ACTION_SUBMIT_FORM: return actions.Create<CPDFFormAction>(type, file(), value["/Flags"].Int().value_or(0));
    case PDF_ACTION_JAVASCRIPT:
        if (const auto* const stream = ImportStream<CStreamObj>(importer, value["/JS"]))
            return actions.Create<CPDFJavaScriptAction>(*stream);
        return actions.Create<CPDFJavaScriptAction>(value["/JS"].Text());
    default: return actions.Create<IAction>(type);
    }
}

// For keys that some programs wrote and no viewer knows.
void MendKey(IAction& action, std::string_view wrong, std::string_view right)
{
    // The entry is renamed only if the right key is absent. If both are there, the right one
    // counts and the wrong one stays beside it.
    const auto entry = std::ranges::find(action.KeptEntries(), wrong, &TKeptEntry::Key);
    if (entry != action.KeptEntries().end() && !action.FindEntry(right)) entry->Key = right;
}

// ImportAction fills Pending and ImportFollowers takes each entry out as it enters the action, so
// an action gets its followers once, however many chains lead to it.
struct TFollowers {
    std::unordered_map<const IAction*, CFileValue> Pending; // the /Next of those that haven't got their followers yet
    // The followers in each array that is an object. An action that stands in one directly would be made anew whenever
    // another one leads there, and may do so itself.
    std::unordered_map<int32_t, std::vector<IAction*>> OfArrays;
};

// Gives the followers in the order of the file, leaving out values that make no action. Lists are
// remembered by object number; direct values have number 0, which is never stored, so they're read
// each time.
std::vector<IAction*> ReadFollowers(CImporter& importer, const CFileValue& next)
{
    auto& known = importer.State<TFollowers>().OfArrays;
    if (const auto found = known.find(next.ObjectNumber()); found != known.end()) {
        // Handing out a remembered list copies it, which has to be paid for: 1,000 actions that
        // share an array of 1,000 followers would make a million items. When the importer refuses,
        // the action gets no followers.
        const bool isAffordable = importer.MayMake(found->second.size() * Limits::kPriceOfItem, next);
        return isAffordable ? found->second : std::vector<IAction*>();
    }
    std::vector<IAction*> followers;
    for (const CFileValue& value : next.OneOrMany()) {
        if (IAction* const follower = ImportAction(importer, value)) followers.push_back(follower);
    }
    if (next.IsArray() && next.ObjectNumber() != 0) known.emplace(next.ObjectNumber(), followers);
    return followers;
}

// Goes depth first, so an action gets its followers when these have theirs. One that leads back to where the way came
// from closes a circle, and so does an array with such an action.
void ImportFollowers(CImporter& importer, IAction& first)
{
    // Found is what /Next led to, Visited counts how many of those were looked at, and Followers
    // are those accepted so far.
    struct TStep {
        IAction* Action;
        CFileValue Next;
        std::vector<IAction*> Found, Followers;
        size_t Visited = 0;
    };
    std::vector<TStep> way;
    std::unordered_set<const IAction*> actions; // on the way
    std::unordered_set<int32_t> arrays;
    const auto tellOfCircle = [&](const CFileValue& next) {
        importer.Log("Actions follow each other in a circle!", next);
    };
    const auto enter = [&](IAction& action) {
        // Taking the entry out also ends the matter for actions without /Next and for those that
        // have been entered before. The node lives until the lambda ends, so the reference to its
        // value stays valid.
        const auto entry = importer.State<TFollowers>().Pending.extract(&action);
        if (!entry) return;
        const CFileValue& next = entry.mapped();
        // Suppose A and B both have array 7 as /Next, and 7 holds B. A puts 7 on the way, B is
        // accepted as its follower, and then 7 is met again. B is left without followers, which
        // ends the circle.
        if (next.ObjectNumber() != 0 && !arrays.insert(next.ObjectNumber()).second) return tellOfCircle(next);
        actions.insert(&action);
        way.push_back({&action, next, ReadFollowers(importer, next)});
    };

    enter(first);
    while (!way.empty()) {
        TStep& step = way.back();
        if (step.Visited == step.Found.size()) {
            // The step is done, as its followers have theirs. Its action and array leave the way,
            // so that two branches may meet: when A leads to B and C, and both lead to D, that's
            // no circle.
            step.Action->AddFollowers(step.Followers);
            actions.erase(step.Action);
            arrays.erase(step.Next.ObjectNumber());
            way.pop_back();
            continue;
        }
        // Entering may grow the vector and move its elements, so the step mustn't be used after
        // that call. This is why the follower is noted before it's entered.
        IAction& follower = *step.Found[step.Visited++];
        if (actions.contains(&follower)) {
            tellOfCircle(step.Next);
        } else {
            step.Followers.push_back(&follower);
            enter(follower);
        }
    }
}

// A page is closed under the key by which a field is calculated.
std::optional<int32_t> EventOf(std::string_view key, bool isPage)
{
    // One key stands for two events in kEventKeys. Without a page it means calculation; for a page
    // the search takes the first match, so the page's event must come before calculation in that
    // table.
    if (key == kEventKeys[PDF_EVENT_CALCULATE] && !isPage) return PDF_EVENT_CALCULATE;
    const auto found = std::ranges::find(kEventKeys, key);
    return found == std::end(kEventKeys) ? std::nullopt : std::optional(static_cast<int32_t>(found - kEventKeys));
}

} // namespace

// What is still a string or a name after resolving becomes a reference by that name; the rest is
// imported as an explicit destination.
IDestination* ImportTarget(CImporter& importer, const CFileValue& value)
{
    const CFileValue target = ResolveDestination(importer, value);
    if (!target.IsString() && !target.IsName()) return ImportDestination(importer, target);
    CPDFNamedDest& reference = importer.In<CPDFDestinations>().CreateReference(target.Text());
    // Marks the reference as one by a name object, which differs from a string with the same
    // characters.
    if (target.IsName()) reference.Name = TNameValue(target.Name());
    return &reference;
}

IAction* ImportAction(CImporter& importer, const CFileValue& value)
{
    return importer.Once<IAction>(value, [&]() -> IAction* {
        if (!value.IsDictionary() || value.IsStream()) return nullptr;
        const int32_t type = ActionTypeOf(value);
        IAction& action = CreateAction(importer, value, type);
        const bool hasTarget = dynamic_cast<const CPDFGoToEAction*>(&action) != nullptr;
        const auto* const withFile = dynamic_cast<const CPDFFileAction*>(&action);
        // /F is left out only if a file object was made of it, and /T only if the action has a
        // target of its own. Otherwise the entries as read are the only record of them.
        importer.KeepEntries(action, value, {"/Next", withFile && withFile->File ? "/F" : "", hasTarget ? "/T" : ""});
        if (type == PDF_ACTION_HIDE) MendKey(action, "/Hide", "/H");
        if (type == PDF_ACTION_RICH_MEDIA) MendKey(action, "/RI", "/TI");
        action.IsDirect = value.ObjectNumber() == 0 && (type == PDF_ACTION_GO_TO || type == PDF_ACTION_URI);
        if (const CFileValue next = value["/Next"]) {
            // Reading the followers here would recurse as deep as the chain is long. The job holds
            // a reference to the action and the map its address, so the action mustn't move or go
            // before the job has run.
            importer.State<TFollowers>().Pending.emplace(&action, next);
            importer.Later([&importer, &action] { ImportFollowers(importer, action); });
        }
        return &action;
    });
}

// Actions that the owner has already win over those of the file, and for a page /A isn't read at
// all. Triggers with an unknown key, or with a value that gives no action, are kept as raw values
// under their key.
void ImportActions(CImporter& importer, const CFileValue& owner, TObjectActions& actions, bool isPage)
{
    if (!actions.Activation && !isPage) actions.Activation = ImportAction(importer, owner["/A"]);
    for (const auto& [key, value] : owner["/AA"].Entries()) {
        const auto event = EventOf(key, isPage);
        if (event && actions.FindTriggerAction(*event)) continue;
        if (IAction* const action = event ? ImportAction(importer, value) : nullptr)
            actions.Triggers.push_back({*event, action});
        else
            actions.KeptTriggers.push_back({key, importer.Keep(value)});
    }
}

void ImportDocumentActions(CImporter& importer)
{
    TObjectActions& actions = importer.In<CPDFActions>().OfDocument;
    auto& catalog = importer.In<CPDFCatalog>();
    // Passing true keeps /A of the catalog from being taken for the activation, which comes from
    // /OpenAction instead.
    ImportActions(importer, importer.Catalog(), actions, true);
    if (actions.Activation || catalog.FindEntry("/OpenAction")) return;

    const CFileValue opening = importer.Catalog()["/OpenAction"];
    // A dictionary is an action. Any other value is taken for a destination and goes back into the
    // catalog as an entry, without an action around it.
    if (opening.IsDictionary())
        actions.Activation = ImportAction(importer, opening);
    else if (opening)
        catalog.SetEntry("/OpenAction", KeepDestination(importer, opening));
}

} // namespace Corvane
