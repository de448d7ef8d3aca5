#include "pdf/conformance/interaction.h"

#include "core/objects/as_read.h"
#include "core/objects/kept_lists.h"
#include "core/objects/written_value.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/go_to_actions.h"
#include "pdf/actions/viewer_actions.h"
#include "pdf/annotations/annotations.h"
#include "pdf/annotations/markup.h"
#include "pdf/conformance/file_objects.h"
#include "pdf/conformance/findings.h"
#include "pdf/document/catalog.h"
#include "pdf/files/files.h"
#include "pdf/files/mime_types.h"
#include "pdf/files/portfolio.h"
#include "pdf/forms/fields.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/forms/flatten.h"
#include "pdf/pages/page.h"
#include "pdf/rewriting/document_content.h"
#include "pdf/scripts/scripts.h"
#include "pdf/structure/struct_tree_root.h"
#include "pdf/structure/structure.h"
#include "pdf/trees/name_trees.h"

#include <algorithm>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::string_view kAllowedActions[] = {"/GoTo", "/GoToR", "/Thread", "/URI", "/Named", "/SubmitForm"};
constexpr std::string_view kAllowedCommands[] = {"/FirstPage", "/LastPage", "/NextPage", "/PrevPage"};
// Those under which a dictionary that the library doesn't interpret may have an action.
constexpr std::string_view kActionKeys[] = {"/A", "/PA", "/NA", "/Next", "/OpenAction"};

constexpr int32_t kForbiddenAnnots[] = {PDF_ANNOT_3D,     PDF_ANNOT_MOVIE, PDF_ANNOT_PROJECTION, PDF_ANNOT_RICH_MEDIA,
                                        PDF_ANNOT_SCREEN, PDF_ANNOT_SOUND, PDF_ANNOT_UNKNOWN};
constexpr int32_t kAnnotsSincePart2[] = {PDF_ANNOT_CARET, PDF_ANNOT_POLYGON, PDF_ANNOT_POLYLINE, PDF_ANNOT_REDACTION,
                                         PDF_ANNOT_WATERMARK};
constexpr int32_t kHidingFlags = PDF_ANNOT_FLAG_HIDDEN | PDF_ANNOT_FLAG_NO_VIEW;
constexpr int32_t kForbiddenFlags = kHidingFlags | PDF_ANNOT_FLAG_INVISIBLE | PDF_ANNOT_FLAG_TOGGLE_NO_VIEW;

bool IsAmong(const auto& value, const auto& list)
{
    return std::ranges::find(list, value) != std::end(list);
}

bool IsAllowedAction(std::string_view type, std::string_view command, int32_t part)
{
    if (type == "/Named") return IsAmong(command, kAllowedCommands);
    return IsAmong(type, kAllowedActions) || (type == "/GoToE" && part > 1);
}

bool IsAllowedAction(const CWrittenValue& action, int32_t part)
{
    const std::string_view type = action["/S"].Name();
    const bool leadsNowhere = type == "/GoTo" && !action["/D"].First();
    return !leadsNowhere && IsAllowedAction(type, action["/N"].Name(), part);
}

bool IsAllowedAction(const IAction& action, int32_t part)
{
    const CWrittenValue imported(action);
    if (imported["/S"]) return IsAllowedAction(imported, part);
    if (const auto* const named = dynamic_cast<const CPDFNamedAction*>(&action))
        return named->Command() >= PDF_NAMED_FIRST_PAGE && named->Command() <= PDF_NAMED_PREVIOUS_PAGE;
    return IsAllowedAction(dynamic_cast<const CPDFGoToEAction*>(&action) ? "/GoToE" : kActionTypes[action.Type()], {},
                           part);
}

// Actions that came with objects without a class, and the triggers of such objects.
void DeleteKeptActions(CFindings& findings, std::vector<TKeptEntry>& entries)
{
    const auto count = std::erase_if(entries, [&](const TKeptEntry& entry) {
        const CWrittenValue value(entry.Value);
        if (entry.Key == "/AA") return value.IsDictionary() && !value.IsStream();
        if (!IsAmong(entry.Key, kActionKeys)) return false;
        const CWrittenValue action = value.First();
        const std::string_view type = action["/S"].Name();
        return !type.empty() && IsAmong(type, kActionTypes) && !IsAllowedAction(action, findings.Part);
    });
    findings.Mended(Error::ActionsDeleted, static_cast<int32_t>(count));
}

void MendActions(CFindings& findings)
{
    CPDFCore& core = findings.Core;
    core.In<CPDFActions>().CatchUp();
    const auto countDeleted = [&](IAction* action) {
        if (!action || !action->IsUsed()) return;
        findings.Mended(action->Type() == PDF_ACTION_JAVASCRIPT ? Error::JavaScriptsDeleted : Error::ActionsDeleted);
    };
    auto& scripts = core.In<CPDFScripts>();
    findings.Mended(Error::JavaScriptsDeleted, scripts.Count());
    scripts.Delete();

    const auto deleteTriggers = [&](TObjectActions& owner) {
        for (const TTrigger& trigger : owner.Triggers) countDeleted(trigger.Action);
        findings.Mended(Error::ActionsDeleted, static_cast<int32_t>(owner.KeptTriggers.size()));
        owner = {.Activation = owner.Activation};
    };
    auto& actions = core.In<CPDFActions>();
    actions.ForEachOwner(deleteTriggers);
    for (const CPDFPage* const page : AllPages(core)) actions.LeavePage(*page);
    for (const auto& field : core.In<CPDFFields>().All())
        countDeleted(std::exchange(field->Actions.Activation, nullptr));

    const auto isForbidden = [&](const IAction& action) { return !IsAllowedAction(action, findings.Part); };
    for (IAction* const action : ObjectsOfFile<IAction>(core)) {
        if (isForbidden(*action)) countDeleted(action);
    }
    for (const auto& action : actions.All()) {
        if (isForbidden(*action)) action->SetUsed(false);
    }
    for (CBaseObject* const object : ObjectsOfFile(core))
        ForEachDictionary(*object, [&](auto& entries) { DeleteKeptActions(findings, entries); });
}

void MendForm(CFindings& findings)
{
    CPDFCore& core = findings.Core;
    auto& fields = core.In<CPDFFields>();
    if (fields.Form().HasXFA()) return findings.Add(Error::XFAFormFound);
    for (const auto& field : fields.All()) {
        const auto* const signature = dynamic_cast<const CPDFSigField*>(field.get());
        if (signature && signature->ImportedSignature) findings.Mended(Error::OneOrMoreDigitalSignaturesDeleted);
        // Flattening only draws those that print.
        if (!field->IsUsed() || !field->IsWidget() || (field->Flags & (kHidingFlags | PDF_ANNOT_FLAG_PRINT))) continue;
        field->Flags |= PDF_ANNOT_FLAG_PRINT;
        findings.Mended(Error::PrintFlagsChanged);
    }
    FlattenForm(core, true);
    fields.Form().NeedsAppearances = core.Settings.Document.NeedAppearance = false;
    fields.Form().RemoveEntry("/NeedAppearances");
}

bool NeedsAppearance(const CPDFBaseAnnot& annot, int32_t part)
{
    const bool isPoint = annot.Rect.Left == annot.Rect.Right && annot.Rect.Bottom == annot.Rect.Top;
    if (isPoint || annot.Type() == PDF_ANNOT_POPUP || annot.Kind().Subtype == "/Link") return false;
    return part > 1 || annot.Type() == PDF_ANNOT_WIDGET;
}

// Only the normal one may stay, which buttons, and nothing else, have by states. False when one is needed and missing.
bool MendAppearance(CPDFCore& core, CPDFBaseAnnot& annot, int32_t part)
{
    const bool isNeeded = NeedsAppearance(annot, part);
    // PDF/A-1 wants one even of a field without a size, which may get it only when it's written.
    const bool isWanted = isNeeded || (part == 1 && annot.Type() == PDF_ANNOT_WIDGET);
    if (isWanted && annot.Appearances.IsEmpty()) annot.SetChanged();
    annot.UpdateAppearance(core);

    const auto* const widget = dynamic_cast<const CPDFBaseField*>(&annot);
    const int32_t type = widget ? widget->PartType() : PDF_FIELD_GROUP;
    if (type == PDF_FIELD_BUTTON && annot.State.IsEmpty()) annot.State = TNameValue("Off");
    CPDFTemplate* const shown = annot.GetAppearanceTemplate();
    TAppearanceDict normal;
    if (type == PDF_FIELD_CHECK_BOX)
        normal[TAppearanceKind::Normal] = annot.Appearances[TAppearanceKind::Normal];
    else if (shown)
        normal.Set(*shown, TAppearanceKind::Normal, type == PDF_FIELD_BUTTON ? annot.State : TNameValue());
    annot.Appearances = std::move(normal);
    annot.RemoveEntry("/AP");
    return !isNeeded || !annot.Appearances.IsEmpty();
}

// The warning with which it has to go, or 0.
int32_t MendAnnot(CFindings& findings, CPDFBaseAnnot& annot)
{
    const int32_t type = annot.Type();
    if (type == PDF_ANNOT_FILE_ATTACHMENT && findings.Part < 3) return Error::ProhibitedEmbeddedFilesDeleted;
    if (IsAmong(type, kForbiddenAnnots) || (findings.Part == 1 && IsAmong(type, kAnnotsSincePart2)))
        return Error::ProhibitedAnnotationsDeleted;

    // To show a hidden one would change the page.
    const auto* const widget = dynamic_cast<const CPDFBaseField*>(&annot);
    const bool isSignature = widget && widget->FieldType() == PDF_FIELD_SIGNATURE;
    const bool isHidden = (annot.Flags & kHidingFlags) != 0;
    if ((isHidden && !isSignature && type != PDF_ANNOT_POPUP) || !MendAppearance(findings.Core, annot, findings.Part))
        return Error::DamagedOrProhibitedAnnotationsDeleted;

    const int32_t flags = (annot.Flags & ~kForbiddenFlags) | PDF_ANNOT_FLAG_PRINT;
    if (std::exchange(annot.Flags, flags) != flags)
        findings.Mended(isSignature && isHidden ? Error::HiddenSignaturesShown : Error::PrintFlagsChanged);
    // Viewers treat notes so anyway.
    if (type == PDF_ANNOT_TEXT) annot.Flags |= PDF_ANNOT_FLAG_NO_ZOOM | PDF_ANNOT_FLAG_NO_ROTATE;
    annot.RemoveEntry("/F");

    const auto* const remark = dynamic_cast<const CPDFMarkupAnnot*>(&annot);
    if (findings.Part == 1 && remark && remark->Opacity < 1) findings.Add(Error::FileContainsTransparentObjects);
    if (!remark) annot.RemoveEntry("/CA"); // which only remarks have
    return 0;
}

void MendAnnots(CFindings& findings)
{
    CPDFCore& core = findings.Core;
    std::vector<CPDFBaseField*> widgets; // to delete
    for (const CPDFPage* const page : AllPages(core)) {
        for (CPDFBaseAnnot* const annot : UsedAnnots(*page)) {
            const int32_t warning = annot->IsUsed() ? MendAnnot(findings, *annot) : 0; // a pop-up goes with its parent
            if (warning == 0) continue;
            findings.Mended(warning);
            if (auto* const widget = dynamic_cast<CPDFBaseField*>(annot)) {
                widgets.push_back(widget);
                continue;
            }
            core.In<CPDFStructure>().ForgetAnnotation(*annot);
            core.In<CPDFAnnotations>().Delete(*annot);
        }
    }
    if (!widgets.empty() && !core.In<CPDFFields>().Form().HasXFA()) core.In<CPDFFields>().Delete(std::move(widgets));
}

void DeleteKeptFiles(CFindings& findings, std::vector<TKeptEntry>& entries)
{
    const auto holdsFiles = [](const TKeptEntry& entry) {
        return entry.Key == "/EF" && CWrittenValue(entry.Value).IsDictionary() &&
               !CWrittenValue(entry.Value).IsStream();
    };
    if (std::erase_if(entries, holdsFiles) != 0) findings.Mended(Error::ProhibitedEmbeddedFilesDeleted);
}

void DeleteAttachments(CFindings& findings)
{
    CPDFCore& core = findings.Core;
    findings.Mended(Error::ProhibitedEmbeddedFilesDeleted, core.In<CPDFFiles>().Count());
    core.In<CPDFNameTrees>().Delete(CPDFFiles::kTree);
    core.In<CPDFPortfolio>().Free();
    for (CBaseObject* const object : ObjectsOfFile(core)) {
        auto* const spec = dynamic_cast<CPDFFileSpec*>(object);
        if (spec && std::exchange(spec->File, nullptr)) findings.Mended(Error::ProhibitedEmbeddedFilesDeleted);
        object->RemoveEntry("/AF");
        ForEachDictionary(*object, [&](auto& entries) { DeleteKeptFiles(findings, entries); });
    }
}

void SetMimeType(CPDFEmbFile& file, std::string_view fileName)
{
    if (!file.MimeType.IsEmpty()) return;
    file.MimeType = TNameValue(LookupMimeType(fileName));
    if (!file.AsRead()) return;
    auto& entries = std::get<TKeptDictionary>(file.AsRead()->Value).Entries;
    std::erase_if(entries, [](const TKeptEntry& entry) { return entry.Key == "/Subtype"; });
    entries.push_back({"/Subtype", TKeptName{file.MimeType.Text()}});
}

// ISO 19005-3, annex E: each file tells its type, what it belongs to, and how.
void DescribeAttachments(CFindings& findings)
{
    CPDFCore& core = findings.Core;
    std::unordered_set<const CBaseObject*> associated;
    for (CBaseObject* const object : ObjectsOfFile(core)) {
        if (const TKeptValue* const files = object->FindEntry("/AF"))
            VisitObjects(*files, [&](CBaseObject& file) { associated.insert(&file); });
        if (!dynamic_cast<CPDFFileSpec*>(object))
            ForEachDictionary(*object, [&](auto& entries) { DeleteKeptFiles(findings, entries); });
    }
    for (CPDFFileSpec* const spec : ObjectsOfFile<CPDFFileSpec>(core)) {
        if (!spec->File) continue;
        SetMimeType(*spec->File, spec->FileName());
        if (spec->UnicodeName.IsEmpty()) spec->UnicodeName = CString(spec->FileName());
        if (!spec->FindEntry("/AFRelationship")) spec->SetEntry("/AFRelationship", TKeptName{"/Unspecified"});
        if (!associated.contains(spec)) AddToKeptList(core.In<CPDFCatalog>(), "/AF", *spec);
    }
}

} // namespace

void MendInteraction(CFindings& findings)
{
    const CPDFStructTreeRoot* const tags = findings.Core.In<CPDFStructure>().Root();
    const bool hasTags = tags && !tags->IsEmpty();
    MendActions(findings);
    MendForm(findings);
    MendAnnots(findings);
    if (hasTags && !tags->IsUsed()) findings.Mended(InClass(ErrorClass::Warning, Error::TaggingDisabled));
    if (findings.Part < 3)
        DeleteAttachments(findings);
    else
        DescribeAttachments(findings);
}

} // namespace Corvane
