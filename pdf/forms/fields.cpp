#include "pdf/forms/fields.h"

#include "core/objects/kept_lists.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/form_actions.h"
#include "pdf/annotations/annotations.h"
#include "pdf/annotations/kinds/free_text.h"
#include "pdf/content/drawing.h"
#include "pdf/document/catalog.h"
#include "pdf/forms/fields/button.h"
#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/choice_field.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/forms/fields/text_field.h"
#include "pdf/pages/page.h"
#include "pdf/structure/structure.h"
#include "pdf/trees/name_trees.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <limits>
#include <ranges>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kFirstIndex = 1000;

// With these a form tells viewers that can't show its XFA data to get a newer version.
constexpr std::string_view kXFAScripts[] = {"!ADBE::0100_VersChkStrings", "!ADBE::0100_VersChkVars",
                                            "!ADBE::0200_VersChkCode_XFACheck"};

std::unique_ptr<CPDFBaseField> NewField(CPDFAcroForm& form, int32_t type)
{
    switch (type) {
    case PDF_FIELD_BUTTON: return std::make_unique<CPDFButton>(form);
    case PDF_FIELD_CHECK_BOX:
    case PDF_FIELD_RADIO_GROUP: return std::make_unique<CPDFCheckBox>(form, type);
    case PDF_FIELD_COMBO_BOX:
    case PDF_FIELD_LIST_BOX: return std::make_unique<CPDFChoiceField>(form, type);
    case PDF_FIELD_TEXT: return std::make_unique<CPDFTextField>(form);
    case PDF_FIELD_SIGNATURE: return std::make_unique<CPDFSigField>(form);
    default: return std::make_unique<CPDFBaseField>(form);
    }
}

bool IsDeleted(const CBaseObject* field)
{
    return !field->IsUsed();
}

// Whether an action has lost the last of the fields that it lists. An imported one has them as a kept entry, where
// they may be names.
bool DropDeleted(IAction& action, std::string_view key, std::vector<CBaseObject*>& fields)
{
    const bool hasLost = std::erase_if(fields, IsDeleted) > 0;
    TKeptValue* const kept = EditKeptValue(action, key);
    if (!kept) return hasLost && fields.empty();
    const auto isGone = [](const TKeptValue& item) { return ObjectOf(item) && IsDeleted(ObjectOf(item)); };
    auto* const list = std::get_if<TKeptArray>(kept);
    return list ? std::erase_if(list->Items, isGone) > 0 && list->Items.empty() : isGone(*kept);
}

} // namespace

CPDFFields::CPDFFields(CPDFCore& core) : CPDFArea(core)
{
    core.In<CPDFActions>().AddOwners([this](const CPDFActions::OwnerVisitor& visit) {
        for (const auto& field : m_fields) visit(field->Actions);
    });
}

void CPDFFields::RequireEditable() const
{
    if (m_form->HasXFA()) throw CDrvException(Error::XFAFormNotEditable);
    m_core.In<CPDFOutput>().RequireUnwritten();
}

// Of namesakes the one is found that stands nearest to an end of its list, and then the one in front.
size_t CPDFFields::SearchRank(const CPDFBaseField& field) const
{
    const auto* const kids = field.Parent ? &field.Parent->Kids : nullptr;
    const auto index = static_cast<size_t>(kids ? std::ranges::find(*kids, &field) - kids->begin() : field.Handle);
    return std::min(2 * index, 2 * ((kids ? kids->size() : m_fields.size()) - index) - 1);
}

CPDFBaseField* CPDFFields::FindKid(const CPDFBaseField* parent, std::u16string_view name) const
{
    const auto [first, last] = m_names.equal_range({parent, std::u16string(name)});
    const auto isBefore = [&](const auto& a, const auto& b) { return SearchRank(*a.second) < SearchRank(*b.second); };
    return first == last ? nullptr : std::min_element(first, last, isBefore)->second;
}

CPDFBaseField* CPDFFields::Find(std::u16string_view fullName) const
{
    if (fullName.empty()) throw CDrvException(Error::StringIsNull);
    CPDFBaseField* field = nullptr;
    for (const auto part : std::views::split(fullName, u'.')) {
        field = FindKid(field, {part.begin(), part.end()});
        if (!field) break;
    }
    if (field) return field;
    // Some programs give a field its full name in place of a parent.
    CPDFBaseField* const flat = FindKid(nullptr, fullName);
    return flat && flat->IsImported ? flat : nullptr;
}

CString CPDFFields::FreeName(const CPDFBaseField* parent, const CString& name) const
{
    std::u16string free = name.UTF16();
    for (int32_t i = Count(); FindKid(parent, free); ++i) free = name.UTF16() + CString(Format("_%d", i)).UTF16();
    return CString::FromPdf(CString(free).ShortestPdfBytes()); // the host looks for plain names in 8-bit text
}

int32_t CPDFFields::CheckNames() const
{
    for (const auto& field : m_fields) {
        if (!field->IsUsed()) continue;
        const auto [first, last] = m_names.equal_range({field->Parent, field->PartialName.UTF16()});
        int32_t lowest = Count();
        for (const auto& [key, other] : std::ranges::subrange(first, last)) {
            if (other != field.get()) lowest = std::min(lowest, other->Handle);
        }
        if (lowest < Count()) return lowest;
    }
    return -1;
}

void CPDFFields::AddName(CPDFBaseField& field)
{
    if (field.IsUsed() && !field.PartialName.IsEmpty())
        m_names.insert({{field.Parent, field.PartialName.UTF16()}, &field});
}

void CPDFFields::RemoveName(const CPDFBaseField& field)
{
    const auto [first, last] = m_names.equal_range({field.Parent, field.PartialName.UTF16()});
    const auto found = std::find_if(first, last, [&](const auto& entry) { return entry.second == &field; });
    if (found != last) m_names.erase(found);
}

void CPDFFields::Rename(CPDFBaseField& field, CString name)
{
    RemoveName(field);
    field.Change(field.PartialName, std::move(name), "/T");
    AddName(field);
}

CPDFBaseField& CPDFFields::Add(int32_t type, bool isWidget)
{
    using enum CPDFBaseField::TRole;
    CPDFBaseField& field = *m_fields.emplace_back(NewField(*m_form, type));
    field.Role = isWidget ? Lone : field.IsGroup() ? Group : Holder;
    field.Handle = Count() - 1;
    field.PageLocalNumber = kFirstIndex + field.Handle;
    return field;
}

void CPDFFields::Attach(CPDFBaseField& field, CPDFBaseField* parent)
{
    field.Parent = parent;
    if (parent) parent->Kids.push_back(&field);
    AddName(field);
}

void CPDFFields::AttachPart(CPDFBaseField& widget, CPDFBaseField& holder)
{
    widget.Role = CPDFBaseField::TRole::Part;
    Attach(widget, &holder);
}

CPDFBaseField& CPDFFields::MakeHolder(CPDFBaseField& field)
{
    if (field.Role != CPDFBaseField::TRole::Lone) return field.Holder();
    CPDFBaseField& holder = Add(field.FieldType(), false);
    RemoveName(field);
    field.MovePropertiesTo(holder);
    holder.Parent = field.Parent;
    if (holder.Parent) std::ranges::replace(holder.Parent->Kids, &field, &holder);
    AddName(holder);
    AttachPart(field, holder);
    return holder;
}

void CPDFFields::ExchangeHandles(CPDFBaseField& first, CPDFBaseField& second)
{
    std::swap(m_fields[static_cast<size_t>(first.Handle)], m_fields[static_cast<size_t>(second.Handle)]);
    std::swap(first.Handle, second.Handle);
}

void CPDFFields::Delete(std::vector<CPDFBaseField*> fields)
{
    m_core.In<CPDFOutput>().RequireUnwritten();
    for (CPDFBaseField* const field : fields) {
        if (std::ranges::any_of(field->Subtree(), &CBaseObject::IsNumbered)) throw CDrvException(Error::NotSupported);
    }
    if (!std::ranges::all_of(fields, IsDeleted)) m_core.In<CPDFStructure>().Delete();
    Detach(std::move(fields));
}

void CPDFFields::Detach(std::vector<CPDFBaseField*> fields)
{
    // In rounds, so that a parent goes through its kids once for all that it loses.
    while (!fields.empty()) {
        std::unordered_set<CPDFBaseField*> parents;
        for (CPDFBaseField* const top : fields) {
            if (top->Parent) parents.insert(top->Parent);
            for (CPDFBaseField* const field : top->Subtree()) {
                RemoveName(*field);
                field->CPDFBaseAnnot::DeleteAppearance(); // that of a dropped signature would be flattened
                field->SetUsed(false);
                field->Parent = nullptr;
                if (field->IsPart()) field->Role = CPDFBaseField::TRole::Lone;
                field->Kids.clear();
            }
        }
        fields.clear();
        for (CPDFBaseField* const parent : parents) {
            if (std::erase_if(parent->Kids, IsDeleted) > 0) parent->PartsChanged();
            if (parent->IsUsed() && parent->Kids.empty()) fields.push_back(parent);
        }
    }
    auto& actions = m_core.In<CPDFActions>();
    actions.Postpone([this, count = actions.All().size()] { DropFromActions(count); });
}

// An action that lists no fields works on all of them.
void CPDFFields::DropFromActions(size_t count)
{
    std::unordered_set<const IAction*> emptied;
    for (const auto& action : m_core.In<CPDFActions>().All().first(count)) {
        if (action->Type() == PDF_ACTION_JAVASCRIPT) continue; // forms have many of them
        if (auto* const hide = dynamic_cast<CPDFHideAction*>(action.get())) {
            if (DropDeleted(*hide, "/T", hide->Fields)) emptied.insert(hide);
        } else if (auto* const form = dynamic_cast<CPDFFormAction*>(action.get())) {
            if (!DropDeleted(*form, "/Fields", form->Fields) || (form->Flags & PDF_SUBMIT_EXCLUDE_FIELDS)) continue;
            form->SetEntry("/Fields", TKeptArray()); // a page that is written may still run it
            emptied.insert(form);
        }
    }
    if (!emptied.empty())
        m_core.In<CPDFActions>().Unlink([&](const IAction& action) { return emptied.contains(&action); });
}

void CPDFFields::DeleteForm()
{
    std::vector<CPDFBaseField*> tops;
    std::unordered_set<CPDFPage*> pages;
    for (const auto& field : m_fields) {
        if (!field->Parent) tops.push_back(field.get());
        if (field->Page) pages.insert(field->Page);
    }
    Delete(std::move(tops));
    for (CPDFPage* const page : pages)
        std::erase_if(page->Annots, [](const CBaseObject* annot) { return dynamic_cast<const CPDFBaseField*>(annot); });
    for (auto& field : std::exchange(m_fields, {})) m_retired.emplace_back(std::move(field))->Page = nullptr;

    DeleteXFA();
    auto fonts = FontsOfImportedTexts();
    m_form->Clear();
    m_form->Fonts = std::move(fonts);
    m_core.Settings.Document.NeedAppearance = false;
}

void CPDFFields::DeleteXFA()
{
    m_core.In<CPDFOutput>().RequireUnwritten();
    if (!m_form->RemoveEntry("/XFA")) return;
    m_core.In<CPDFCatalog>().RemoveEntry("/NeedsRendering");
    auto& trees = m_core.In<CPDFNameTrees>();
    if (CPDFNameTree* const scripts = trees.Find("/JavaScript")) {
        for (const std::string_view name : kXFAScripts) {
            if (const auto place = scripts->Find(CString(name))) scripts->Remove(*place);
        }
        if (scripts->Count() == 0) trees.Delete("/JavaScript");
    }
    // Such forms have no drawing for a box that is off.
    for (const auto& field : m_fields) {
        if (field->FieldType() == PDF_FIELD_CHECK_BOX) field->DeleteAppearance();
    }
}

std::vector<CPDFBaseField*> CPDFFields::OfPage(const CPDFPage& page)
{
    std::vector<CPDFBaseField*> widgets;
    for (CBaseObject* const annot : page.Annots) {
        if (auto* const widget = dynamic_cast<CPDFBaseField*>(annot)) widgets.push_back(widget);
    }
    return widgets;
}

void CPDFFields::SortByIndex()
{
    std::ranges::stable_sort(m_core.In<CPDFDrawing>().OpenPage().Annots, {}, [](const CBaseObject* object) {
        const auto* const annot = dynamic_cast<const CPDFBaseAnnot*>(object);
        return annot ? annot->PageLocalNumber : std::numeric_limits<int32_t>::max();
    });
}

void CPDFFields::LeavePage(const CPDFPage& page)
{
    const auto widgets = OfPage(page);
    if (widgets.empty()) return;
    for (CPDFBaseField* const widget : widgets) widget->Page = nullptr;
    Detach(widgets);
}

// Those of the default resources that free texts from a file know by their names.
std::map<std::string, CBaseObject*> CPDFFields::FontsOfImportedTexts() const
{
    std::map<std::string, CBaseObject*> fonts;
    for (const auto& annot : m_core.In<CPDFAnnotations>().All()) {
        const auto* const text = dynamic_cast<const CPDFFreeTextAnnot*>(annot.get());
        if (!text || !text->IsUsed()) continue;
        std::ranges::copy_if(m_form->Fonts, std::inserter(fonts, fonts.end()),
                             [&](const auto& listed) { return listed.second == text->Text.Font; });
    }
    return fonts;
}

// Answers whether an annotation needs the form for its font.
bool CPDFFields::ListFonts()
{
    for (const auto& field : m_fields) {
        if (IFont* const font = field->IsUsed() ? field->DefaultFont() : nullptr) m_form->AddFont(*font);
    }
    bool isNeeded = !FontsOfImportedTexts().empty();
    for (const auto& annot : m_core.In<CPDFAnnotations>().All()) {
        IFont* const font = annot->IsUsed() && annot->Page ? annot->DefaultFont() : nullptr;
        if (font) m_form->AddFont(*font);
        isNeeded |= font != nullptr;
    }
    return isNeeded;
}

void CPDFFields::PrepareFile()
{
    std::vector<CPDFBaseField*> emptyGroups;
    for (const auto& field : m_fields) {
        if (field->IsUsed() && field->IsGroup() && field->Kids.empty() && !field->IsImported)
            emptyGroups.push_back(field.get());
    }
    if (!emptyGroups.empty()) Detach(std::move(emptyGroups));
    m_core.In<CPDFActions>().CatchUp();

    auto used = m_fields | std::views::filter(&CBaseObject::IsUsed);
    for (const auto& field : used) field->Complete();
    for (const auto& field : used) {
        field->UpdateAppearance(m_core);
        if (!m_core.Settings.IsPDFAMode()) field->LeaveToViewers();
        if (!field->Parent) m_form->TopFields.push_back(field.get());
    }
    m_form->CompleteCalculationOrder();
    m_form->NeedsAppearances = m_core.Settings.Document.NeedAppearance;
    m_form->SetUsed(ListFonts() || !m_form->TopFields.empty() || m_form->HasXFA() || !m_form->SourceIDs.empty());
}

void CPDFFields::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section == TFileSection::Form) visit(*m_form);
}

void CPDFFields::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/AcroForm", m_form.get());
}

void CPDFFields::Free() noexcept
{
    m_names.clear();
    m_fields.clear();
    m_retired.clear();
    m_form->Clear();
}

} // namespace Corvane
