#include "pdf/actions/actions.h"

#include "pdf/actions/go_to_actions.h"
#include "pdf/document/catalog.h"
#include "pdf/files/files.h"
#include "pdf/navigation/destinations.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <iterator>

namespace Corvane {

using namespace DOCDRV;

namespace {

// By the numbers of PDF_TARGET_...
constexpr struct TLocation {
    bool IsChild, IsInAnnot, IsInOtherFile;
} kLocations[] = {{true, false, false}, {true, true, false},   {true, false, true},
                  {true, true, true},   {false, false, false}, {false, true, false}};

} // namespace

void CPDFActions::RequireChangeable() const
{
    m_core.In<CPDFOutput>().RequireUnwritten();
}

IAction& CPDFActions::Add(std::unique_ptr<IAction> action)
{
    RequireChangeable();
    return *m_actions.emplace_back(std::move(action));
}

void CPDFActions::CreateGoToEmbedded(const TEmbeddedTarget& target, bool newWindow)
{
    const bool isKnown = target.Location >= 0 && target.Location < std::ssize(kLocations);
    const auto [isChild, isInAnnot, isInOtherFile] = isKnown ? kLocations[target.Location] : TLocation{};
    if (target.DestName.IsEmpty() && target.DestPage < 1) throw CDrvException(Error::InvalidValue);
    if (isInAnnot && target.Page < 1) throw CDrvException(Error::InvalidPageNumber);
    if ((isChild && target.TargetName.IsEmpty()) || (isInOtherFile && target.FileName.IsEmpty()))
        throw CDrvException(Error::StringIsNull);

    auto& files = m_core.In<CPDFFiles>();
    auto& destinations = m_core.In<CPDFDestinations>();
    IDestination* destination = nullptr;
    if (target.DestName.IsEmpty())
        destination = &destinations.CreateRemote(target.DestPage);
    else
        destination = &destinations.CreateRemote(target.DestName);
    CPDFFileSpec* const file = isInOtherFile ? &files.CreateSpec(target.FileName) : nullptr;
    CPDFGoToETarget& step = Create<CPDFGoToEAction>(file, destination, newWindow).Target;
    step.IsChild = isChild;
    if (isInAnnot) {
        step.PageIndex = target.Page - 1;
        step.AnnotName = target.TargetName;
    } else if (isKnown) {
        step.AttachmentName = FileNameOf(target.TargetName);
        if (target.Location == PDF_TARGET_ATTACHED) step.Attachments = &files;
    }
}

void CPDFActions::AddToDocument(int32_t event, IAction& action)
{
    // An imported document may open at a destination, which becomes the first action.
    auto& catalog = m_core.In<CPDFCatalog>();
    if (const TKeptValue* const destination = catalog.FindEntry("/OpenAction");
        destination && event == PDF_EVENT_OPEN) {
        OfDocument.Activation = &Create<CPDFGoToAction>(nullptr);
        OfDocument.Activation->SetEntry("/D", *destination);
        catalog.RemoveEntry("/OpenAction");
    }
    if (event == PDF_EVENT_OPEN)
        OfDocument.AddActivation(action);
    else if (event >= PDF_EVENT_WILL_CLOSE)
        OfDocument.SetTriggerAction(event, action);
    else
        throw CDrvException(Error::EventNotDefined);
}

TObjectActions& CPDFActions::OfPage(const CPDFPage& page)
{
    if (page.IsWritten()) throw CDrvException(Error::NotSupported);
    return m_ofPages[&page];
}

const TObjectActions* CPDFActions::FindOfPage(const CPDFPage& page) const
{
    const auto found = m_ofPages.find(&page);
    return found == m_ofPages.end() ? nullptr : &found->second;
}

void CPDFActions::CatchUp() const
{
    if (const auto work = std::exchange(m_postponed, nullptr)) work();
}

void CPDFActions::PreparePage(CPDFPage& page)
{
    CatchUp();
    const TObjectActions* const actions = FindOfPage(page);
    TKeptDictionary triggers = actions ? actions->TriggerDictionary() : TKeptDictionary();
    if (!triggers.Entries.empty()) page.SetEntry("/AA", std::move(triggers));
}

void CPDFActions::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section == TFileSection::NamedDestinations) OfDocument.ForEachChild(visit);
}

void CPDFActions::WriteCatalogEntries(CPDFWriter& writer) const
{
    CEntryWriter entries(writer, m_core.In<CPDFCatalog>());
    OfDocument.Write(entries, "/OpenAction");
}

void CPDFActions::ForEachOwner(const OwnerVisitor& visit)
{
    visit(OfDocument);
    for (auto& [page, actions] : m_ofPages) {
        if (!page->IsWritten()) visit(actions);
    }
    for (const auto& walk : m_otherOwners) walk(visit);
}

void CPDFActions::Unlink(const IAction::Choice& isUnlinked)
{
    for (const auto& action : m_actions) {
        if (!isUnlinked(*action)) action->RemoveFollowers(isUnlinked);
    }
    const auto passOver = [&](IAction*& chain) {
        if (!chain || !isUnlinked(*chain)) return;
        chain->RemoveFollowers(isUnlinked);
        chain = chain->JoinFollowers();
    };
    ForEachOwner([&](TObjectActions& owner) {
        passOver(owner.Activation);
        for (TTrigger& trigger : owner.Triggers) passOver(trigger.Action);
        std::erase_if(owner.Triggers, [](const TTrigger& trigger) { return !trigger.Action; });
    });
}

void CPDFActions::DeleteAutomatic()
{
    const auto& pages = m_core.In<CPDFPages>();
    OfDocument = {.Activation = OfDocument.Activation};
    for (int32_t number = 1; number <= pages.Count(); ++number) {
        LeavePage(pages.Page(number));
        pages.Page(number).RemoveEntry("/AA");
    }
}

void CPDFActions::Free() noexcept
{
    OfDocument = {};
    m_ofPages.clear();
    m_postponed = nullptr;
    m_actions.clear();
}

} // namespace Corvane
