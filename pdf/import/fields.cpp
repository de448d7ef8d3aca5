#include "pdf/forms/fields.h"

#include "core/parser/pdf_file.h"
#include "core/parser/walk_tree.h"
#include "font/font.h"
#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/text_field.h"
#include "pdf/import/actions.h"
#include "pdf/import/annotation_entries.h"
#include "pdf/import/catalog.h"
#include "pdf/import/choice.h"
#include "pdf/import/field_values.h"
#include "pdf/import/pages.h"
#include "pdf/import/parts.h"
#include "pdf/import/resources.h"
#include "pdf/pages/page.h"

#include <algorithm>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// What is known of the form of one file. Objects of the file are known by their numbers.
struct TForm {
    std::optional<int32_t> Generation; // of the document's form that it was read into
    bool GivesDefaults = false;        // it was the first, whose default appearance and alignment are the document's
    bool NeedsAppearances = false;
    bool HasLostSignature = false;
    std::unordered_map<const CPDFBaseField*, size_t> Fields; // that were made of it, with their places among the kids
    std::unordered_map<int32_t, size_t> Places;
    std::unordered_set<int32_t> Roots;
    std::optional<std::unordered_map<int32_t, int32_t>> Parents; // as the lists of kids tell
    std::unordered_map<int32_t, size_t> CalculationRanks;
    std::map<size_t, CPDFBaseField*> Calculated;
    std::unordered_map<int32_t, bool> HaveOtherValues; // of those whose widgets a page brings
    std::unordered_set<const CPDFBaseField*> Renamed;  // fields, whose new names the file may have for others
};

bool IsWidget(const CFileValue& value)
{
    return value["/Subtype"].Is("/Widget");
}

// A widget that is no field of its own.
bool IsNameless(const CFileValue& value)
{
    return value.IsDictionary() && !value["/T"] && value["/Kids"].Size() == 0;
}

// In a damaged file, /Parent may lead to anything.
bool MayBeField(const CFileValue& value)
{
    const CFileValue type = value["/Type"];
    const bool hasData = value.IsStream() && !value["/Kids"].IsArray();
    return value.IsDictionary() && !hasData && !type.Is("/Page") && !type.Is("/Pages") && !value["/Fields"];
}

bool IsSigned(const CFileValue& value)
{
    return ReadFieldType(value) == PDF_FIELD_SIGNATURE && !Inherited(value, "/V")["/Contents"].String().empty();
}

// A parent of fields with names only groups them, even if it hands a type down.
int32_t TypeOfParent(const CFileValue& value)
{
    const auto kids = value["/Kids"].Items();
    const auto part = std::ranges::find_if(kids, IsNameless);
    if (part == kids.end() && !kids.empty()) return PDF_FIELD_GROUP;
    const int32_t type = ReadFieldType(value);
    return type != PDF_FIELD_GROUP || kids.empty() ? type : ReadFieldType(*part);
}

// With a text or a mark that the library can draw.
bool ShowsValue(int32_t type)
{
    return type >= PDF_FIELD_CHECK_BOX && type <= PDF_FIELD_TEXT;
}

int32_t TypeOfWidget(const CFileValue& value)
{
    const int32_t type = ReadFieldType(value);
    return type == PDF_FIELD_RADIO_GROUP ? PDF_FIELD_CHECK_BOX : type;
}

CPDFMKDict ReadCharacteristics(CImporter& importer, const CFileValue& source)
{
    const int32_t rotation = source["/R"].Int().value_or(0) % 360;
    return {.BackColor = ReadAnnotColor(source["/BG"]),
            .BorderColor = ReadAnnotColor(source["/BC"]),
            .Caption = source["/CA"].Text(),
            .DownCaption = source["/AC"].Text(),
            .RolloverCaption = source["/RC"].Text(),
            .Icon = ImportForm(importer, source["/I"]),
            .DownIcon = ImportForm(importer, source["/IX"]),
            .RolloverIcon = ImportForm(importer, source["/RI"]),
            .Rotation = rotation % 90 == 0 ? rotation : 0,
            .TextPosition = source["/TP"].Int().value_or(0),
            .Kept = importer.KeepEntries(source, {"/BG", "/BC", "/CA", "/AC", "/RC", "/I", "/IX", "/RI", "/R", "/TP"})};
}

// Brings fields of a file into the tree of the document, each with the parents that aren't there yet.
class CFormReader
{
public:
    explicit CFormReader(CImporter& importer)
        : m_importer(importer),
          m_fields(importer.In<CPDFFields>()),
          m_form(m_fields.Form()),
          m_state(importer.State<TForm>()),
          m_source(importer.Catalog()["/AcroForm"])
    {
        if (m_state.Generation == m_form.Generation) return;
        m_state = {.Generation = m_form.Generation};
        if (m_source.IsDictionary()) ReadForm();
    }

    CPDFBaseField* AddWidget(const CFileValue& value);
    // The default appearance that an annotation has or inherits.
    TDefaultAppearance TakeLook(const CFileValue& value, const CFileValue& string, CPDFBaseAnnot& annot) const;
    // Those that no page brings.
    void AddUnplacedFields();

private:
    void ReadForm();
    void KeepAppearances();
    TDefaultAppearance ReadLook(const CFileValue& string, const CFileValue& ownFonts = {}) const;
    IFont* FontOfAppearance(const CFileValue& string, const CFileValue& value) const;

    CFileValue ParentOf(const CFileValue& value);
    CPDFBaseField* Known(const CFileValue& value) const;
    CPDFBaseField* AddAncestors(const CFileValue& value);
    CPDFBaseField& AddParent(const CFileValue& value, CPDFBaseField* parent);
    CPDFBaseField* ForeignNamesake(const CFileValue& value, const CPDFBaseField* parent) const;
    CPDFBaseField* FieldToJoin(const CFileValue& value, const CPDFBaseField* parent) const;
    CPDFBaseField& AddDroppedSignature(const CFileValue& value);

    CPDFBaseField& Make(const CFileValue& value, int32_t type, bool isWidget);
    void MakeField(const CFileValue& value, CPDFBaseField& field, CPDFBaseField* parent);
    void MakePart(const CFileValue& value, CPDFBaseField& widget, CPDFBaseField& holder);
    bool HasOtherValue(const CFileValue& field, const CPDFBaseField& holder);
    void KeepOrderOfKids(CPDFBaseField& field) const;
    void AddToCalculation(const CFileValue& value, CPDFBaseField& field);

    CImporter& m_importer;
    CPDFFields& m_fields;
    CPDFAcroForm& m_form;
    TForm& m_state;
    const CFileValue m_source;
};

void CFormReader::ReadForm()
{
    m_form.SourceIDs.push_back(m_importer.File().Trailer()["/ID"][0].String());
    m_form.SigFlags |= m_source["/SigFlags"].Int().value_or(0) & CPDFAcroForm::SignaturesExist;
    m_state.NeedsAppearances = m_source["/NeedAppearances"].Bool().value_or(false);
    bool& isLeftToViewers = m_importer.Core().Settings.Document.NeedAppearance;
    if (m_state.NeedsAppearances && !m_form.HasDrawnFields && !std::exchange(isLeftToViewers, true))
        m_form.IsLeftToViewers = true;
    for (const auto& [name, font] : m_source["/DR"]["/Font"].Entries()) {
        if (m_form.Fonts.contains(name)) continue;
        CBaseObject* object = ImportFont(m_importer, font);
        if (!object) object = m_importer.Object(font);
        if (object) m_form.Fonts.emplace(name, object);
    }
    for (const CFileValue& field : m_source["/Fields"].Items()) m_state.Roots.insert(field.ObjectNumber());
    for (const CFileValue& field : m_source["/CO"].Items())
        m_state.CalculationRanks.emplace(field.ObjectNumber(), m_state.CalculationRanks.size());

    m_state.GivesDefaults = !std::exchange(m_form.HasDefaults, true);
    if (!m_state.GivesDefaults) return;
    m_importer.KeepEntries(m_form, m_source, {"/Fields", "/CO", "/DR", "/NeedAppearances", "/SigFlags", "/XFA"});
    m_form.OtherResources = m_importer.KeepEntries(m_source["/DR"], {"/Font"});
    m_form.TextAlign = m_source["/Q"].Int().value_or(kInheritedAlign);
    if (m_source["/DA"]) m_form.DefaultAppearance = ReadLook(m_source["/DA"]);
}

// A viewer that draws the fields of one form draws all, and spoils those that have their own looks. So the library
// draws the former.
void CFormReader::KeepAppearances()
{
    m_form.HasDrawnFields = true;
    if (std::exchange(m_form.IsLeftToViewers, false)) m_importer.Core().Settings.Document.NeedAppearance = false;
}

TDefaultAppearance CFormReader::ReadLook(const CFileValue& string, const CFileValue& ownFonts) const
{
    auto [name, look] = ReadDefaultAppearance(string);
    const auto listed = m_form.Fonts.find(name);
    const CFileValue font = ownFonts[name] ? ownFonts[name] : m_source["/DR"]["/Font"][name];
    // A font that stands in the form's dictionary itself would be made anew for each field.
    if (font.ObjectNumber() != 0 || ownFonts[name])
        look.Font = ImportFont(m_importer, font);
    else if (listed != m_form.Fonts.end())
        look.Font = dynamic_cast<IFont*>(listed->second);
    return look;
}

// Programs that fill forms may bring their font along with what they draw alone, and viewers that draw the field anew
// don't find it there. An embedded one may lack the letters of the next value, which would vanish.
IFont* CFormReader::FontOfAppearance(const CFileValue& string, const CFileValue& value) const
{
    const CFileValue widget = value["/Kids"].Size() > 0 ? value["/Kids"][0] : value;
    const CFileValue font = widget["/AP"]["/N"]["/Resources"]["/Font"][ReadDefaultAppearance(string).FontName];
    const CFileValue descriptor = font["/FontDescriptor"];
    const bool isEmbedded = descriptor["/FontFile"] || descriptor["/FontFile2"] || descriptor["/FontFile3"];
    const bool takesAnyText = (font["/Subtype"].Is("/Type1") || font["/Subtype"].Is("/TrueType")) && !isEmbedded;
    return takesAnyText && font.ObjectNumber() != 0 ? ImportFont(m_importer, font) : nullptr;
}

TDefaultAppearance CFormReader::TakeLook(const CFileValue& value, const CFileValue& string, CPDFBaseAnnot& annot) const
{
    const CFileValue ownFonts = value["/DR"]["/Font"];
    TDefaultAppearance look = ReadLook(string, ownFonts);
    const bool isListed = look.Font;
    if (!isListed) look.Font = FontOfAppearance(string, value);
    // The form will list the font, whose name may be that of another file's.
    if (look.Font && (ownFonts || !m_state.GivesDefaults || !isListed)) {
        annot.RemoveEntry("/DA");
        annot.RemoveEntry("/DR");
    }
    return look;
}

// Some programs list a widget or field among the kids of another, and don't name that as its parent.
CFileValue CFormReader::ParentOf(const CFileValue& value)
{
    if (value["/Parent"] || (!IsNameless(value) && m_state.Roots.contains(value.ObjectNumber())))
        return value["/Parent"];
    if (!m_state.Parents) {
        m_state.Parents.emplace();
        WalkTree(m_source["/Fields"], "/Kids", [&](const CFileValue& field) {
            for (const CFileValue& kid : field["/Kids"].Items())
                m_state.Parents->emplace(kid.ObjectNumber(), field.ObjectNumber());
        });
    }
    const auto found = m_state.Parents->find(value.ObjectNumber());
    if (found == m_state.Parents->end() || found->first == 0 || found->second == 0) return {};
    return {m_importer.File(), found->second};
}

CPDFBaseField* CFormReader::Known(const CFileValue& value) const
{
    auto* const field = m_importer.Find<CPDFBaseField>(value);
    return field && field->IsUsed() ? field : nullptr;
}

// Answers the parent of the value, or null.
CPDFBaseField* CFormReader::AddAncestors(const CFileValue& value)
{
    std::vector<CFileValue> missing;
    std::unordered_set<int32_t> seen{0, value.ObjectNumber()};
    CPDFBaseField* parent = nullptr;
    for (CFileValue above = ParentOf(value); !parent && missing.size() < kMaxFieldDepth; above = ParentOf(above)) {
        if (!MayBeField(above) || !seen.insert(above.ObjectNumber()).second) break;
        parent = Known(above);
        if (!parent) missing.push_back(above);
    }
    size_t depth = missing.size();
    for (const CPDFBaseField* above = parent; above && depth <= kMaxFieldDepth; above = above->Parent) ++depth;
    if (depth > kMaxFieldDepth) {
        m_importer.Log(Error::RecursionTooDeep, value);
        parent = nullptr;
    }
    for (; !missing.empty(); missing.pop_back()) parent = &AddParent(missing.back(), parent);
    return parent;
}

// Namesakes of one file stay as they are.
CPDFBaseField* CFormReader::ForeignNamesake(const CFileValue& value, const CPDFBaseField* parent) const
{
    CPDFBaseField* const field = m_fields.FindKid(parent, value["/T"].Text().UTF16());
    return m_state.Fields.contains(field) && !m_state.Renamed.contains(field) ? nullptr : field;
}

// A field has one value, so only fields with the same one can become one. Browsers let only one button of a radio group
// be on, whatever its value is, so each file keeps its own.
CPDFBaseField* CFormReader::FieldToJoin(const CFileValue& value, const CPDFBaseField* parent) const
{
    if (ReadFieldType(value) == PDF_FIELD_RADIO_GROUP) return nullptr;
    CPDFBaseField* const namesake = ForeignNamesake(value, parent);
    const bool canJoin = namesake && !m_state.Renamed.contains(namesake) && HasSameValue(value, namesake->Holder());
    return canJoin ? namesake : nullptr;
}

CPDFBaseField& CFormReader::AddParent(const CFileValue& value, CPDFBaseField* parent)
{
    const int32_t type = TypeOfParent(value);
    const auto kids = value["/Kids"].Items();
    for (size_t i = 0; i < kids.size(); ++i) m_state.Places.emplace(kids[i].ObjectNumber(), i);

    CPDFBaseField* const namesake = FieldToJoin(value, parent);
    if (namesake && namesake->FieldType() == type && !(namesake->IsGroup() && namesake->IsWidget())) {
        CPDFBaseField& joined = m_fields.MakeHolder(*namesake);
        m_importer.Record(value, joined);
        return joined;
    }
    CPDFBaseField& field = Make(value, type, false);
    MakeField(value, field, parent);
    return field;
}

CPDFBaseField& CFormReader::Make(const CFileValue& value, int32_t type, bool isWidget)
{
    CPDFBaseField& field = m_fields.Add(type, isWidget);
    field.IsImported = true;
    if (!Known(value)) m_importer.Record(value, field);
    const auto place = m_state.Places.find(value.ObjectNumber());
    m_state.Fields.emplace(&field, place != m_state.Places.end() ? place->second : 0);

    if (isWidget) {
        ReadAnnotation(m_importer, value, field, {"/Parent", "/Kids"});
        field.MK = ReadCharacteristics(m_importer, value["/MK"]);
        field.HighlightMode = ReadChoice(value["/H"], kHighlightModes).value_or(-1);
        const bool canBeDrawn = ShowsValue(type) || (type == PDF_FIELD_BUTTON && !value["/AP"]);
        field.IsDrawnByViewer = m_state.NeedsAppearances && canBeDrawn && !value["/PMD"];
        const CFileValue owner = IsNameless(value) ? ParentOf(value) : value;
        field.HasFormatScript = value["/AA"]["/F"] || owner["/AA"]["/F"];
        if (!m_state.NeedsAppearances) KeepAppearances();
    } else {
        m_importer.KeepEntries(field, value, {"/Parent", "/Kids", "/A", "/AA"});
        ImportActions(m_importer, value, field.Actions);
    }
    field.PartialName = value["/T"].Text();
    field.MapName = value["/TM"].Text();
    field.ToolTip = value["/TU"].Text();
    field.FieldFlags = static_cast<uint32_t>(value["/Ff"].Int().value_or(0)) & INT32_MAX;
    field.TextAlign = Inherited(value, "/Q")
                          .Int()
                          .value_or(m_state.GivesDefaults ? kInheritedAlign : m_source["/Q"].Int().value_or(0));

    const CFileValue look = value["/DA"] || m_state.GivesDefaults || IsNameless(value) ? value["/DA"]
                            : Inherited(value, "/DA")                                  ? Inherited(value, "/DA")
                                                                                       : m_source["/DA"];
    if (look) field.DefaultAppearance = TakeLook(value, look, field);
    AddToCalculation(value, field);
    return field;
}

void CFormReader::MakeField(const CFileValue& value, CPDFBaseField& field, CPDFBaseField* parent)
{
    if (!field.IsGroup())
        field.FieldFlags = static_cast<uint32_t>(Inherited(value, "/Ff").Int().value_or(0)) & INT32_MAX;
    ReadFieldValue(value, field);
    if (ForeignNamesake(value, parent)) {
        field.PartialName = m_fields.FreeName(parent, field.PartialName);
        field.RemoveEntry("/T");
        m_state.Renamed.insert(&field);
        // The fields that its script names are those of another form now. So it keeps its value.
        std::erase_if(field.Actions.Triggers, [](const auto& trigger) { return trigger.Event == PDF_EVENT_CALCULATE; });
    }
    m_fields.Attach(field, parent);
    KeepOrderOfKids(field);
}

void CFormReader::MakePart(const CFileValue& value, CPDFBaseField& widget, CPDFBaseField& holder)
{
    const bool joins = !m_state.Fields.contains(&holder) || value["/T"];
    if (joins) widget.DropFieldEntries();
    m_fields.AttachPart(widget, holder);
    auto* const button = dynamic_cast<CPDFCheckBox*>(&widget);
    if (button) ReadButtonState(value, *button, m_state.Fields[&widget]);
    if (button && (joins || button->IsSwitched())) button->FollowOtherParts();
    if (HasOtherValue(IsNameless(value) && ParentOf(value) ? ParentOf(value) : value, holder))
        widget.DeleteAppearance();
    if (!joins) return KeepOrderOfKids(widget);

    holder.IsImported = true;
    holder.PartsChanged();
    if (button) button->Default = CPDFCheckBox::TState::NotSet;
}

// The host may have changed the value since an earlier page brought it. A long one with many widgets is compared once
// for each page.
bool CFormReader::HasOtherValue(const CFileValue& field, const CPDFBaseField& holder)
{
    auto& known = m_state.HaveOtherValues;
    if (known.empty()) m_importer.Later([&known] { known.clear(); });
    const auto [found, isNew] = known.try_emplace(field.ObjectNumber());
    if (isNew || field.ObjectNumber() == 0) {
        const CFileValue value = Inherited(field, "/V");
        const auto* const text = dynamic_cast<const CPDFTextField*>(&holder);
        const auto* const choice = dynamic_cast<const CPDFChoiceField*>(&holder);
        found->second =
            (text && text->Value != ReadFieldText(value)) || (choice && choice->Values != ReadFieldTexts(value));
    }
    return found->second;
}

// Kids come in the order of their pages, but the export values of buttons go by the order of the kids.
void CFormReader::KeepOrderOfKids(CPDFBaseField& field) const
{
    if (!field.Parent) return;
    auto& kids = field.Parent->Kids;
    const auto comesLater = [&](const CPDFBaseField* other) {
        const auto found = m_state.Fields.find(other);
        return found != m_state.Fields.end() && found->second > m_state.Fields.at(&field);
    };
    for (size_t i = kids.size() - 1; i > 0 && comesLater(kids[i - 1]); --i) std::swap(kids[i], kids[i - 1]);
}

void CFormReader::AddToCalculation(const CFileValue& value, CPDFBaseField& field)
{
    const auto rank = m_state.CalculationRanks.find(value.ObjectNumber());
    if (rank == m_state.CalculationRanks.end()) return;
    auto& order = m_form.CalculationOrder;
    const auto next = m_state.Calculated.upper_bound(rank->second);
    order.insert(next == m_state.Calculated.end() ? order.end() : std::ranges::find(order, next->second), &field);
    m_state.Calculated.emplace(rank->second, &field);
}

// Any new file breaks a signature. The field stays out of use, for the records and for flattening.
CPDFBaseField& CFormReader::AddDroppedSignature(const CFileValue& value)
{
    if (!std::exchange(m_state.HasLostSignature, true))
        m_importer.Core().Warn(Error::OneOrMoreDigitalSignaturesDeleted);
    CPDFBaseField& widget = Make(value, PDF_FIELD_SIGNATURE, true);
    widget.PartialName = Inherited(value, "/T").Text();
    ReadFieldValue(value, widget);
    widget.RemoveEntry("/V");
    widget.SetUsed(false);
    return widget;
}

CPDFBaseField* CFormReader::AddWidget(const CFileValue& value)
{
    if (IsSigned(value)) return &AddDroppedSignature(value);
    // One that several pages list becomes a further widget of its field on each.
    CPDFBaseField* const listed = Known(value);
    if (listed && listed->IsGroup()) return nullptr;
    // Some programs make a widget the parent of others. It stays their field, and gets one more widget for itself.
    if (listed && !listed->IsWidget()) {
        for (const std::string_view key : {"/Type", "/Subtype", "/Rect", "/P", "/AP"}) listed->RemoveEntry(key);
    }
    CPDFBaseField* const parent = listed ? nullptr : AddAncestors(value);
    CPDFBaseField* holder = listed ? listed : IsNameless(value) ? parent : FieldToJoin(value, parent);
    const int32_t type = TypeOfWidget(value);
    const bool takesAnyType = type == PDF_FIELD_GROUP && IsNameless(value);
    if (holder && (holder->IsGroup() || (holder->PartType() != type && !takesAnyType))) holder = nullptr;
    if (holder) holder = &m_fields.MakeHolder(*holder);

    CPDFBaseField& widget = Make(value, holder ? holder->PartType() : type, true);
    if (holder) {
        MakePart(value, widget, *holder);
    } else {
        MakeField(value, widget, parent);
        if (auto* const button = dynamic_cast<CPDFCheckBox*>(&widget)) ReadButtonState(value, *button, 0);
    }
    return &widget;
}

// A widget is known to be on no page only when all pages are there.
void CFormReader::AddUnplacedFields()
{
    bool hasAllPages = true;
    for (size_t index = 0; index < m_importer.File().Pages().Count() && hasAllPages; ++index)
        hasAllPages = WasImportedOntoPage(m_importer, index);
    WalkTree(m_source["/Fields"], "/Kids", [&](const CFileValue& value) {
        const bool isLeaf = value["/Kids"].Size() == 0 && (value["/T"] || IsWidget(value));
        if (!isLeaf || m_importer.Find(value) || (value.ObjectNumber() == 0 && IsWidget(value))) return;
        if (!IsWidget(value) && !IsSigned(value))
            AddParent(value, AddAncestors(value));
        else if (hasAllPages)
            AddWidget(value);
    });
}

} // namespace

TDefaultAppearance ImportDefaultAppearance(CImporter& importer, const CFileValue& value, CPDFBaseAnnot& annot)
{
    return CFormReader(importer).TakeLook(value, value["/DA"], annot);
}

CBaseObject* ImportWidget(CImporter& importer, const CFileValue& value, const TImportedPage& page)
{
    CPDFBaseField* const widget = CFormReader(importer).AddWidget(value);
    if (!widget) return nullptr;
    widget->Page = &page.Page;
    if (page.ScaleX != 1 || page.ScaleY != 1) widget->ScaleWithPage(page.ScaleX, page.ScaleY);
    return widget;
}

void ImportInteractiveForm(CImporter& importer)
{
    CFormReader(importer).AddUnplacedFields();
    const CFileValue xfa = importer.Catalog()["/AcroForm"]["/XFA"];
    if (!xfa.IsStream() && xfa.Size() == 0) return;
    CPDFAcroForm& form = importer.In<CPDFFields>().Form();
    if (form.HasXFA()) return importer.Core().Warn(InClass(ErrorClass::Warning, Error::XFAFormsCannotMerged));
    form.SetEntry("/XFA", importer.Keep(xfa));
    KeepInCatalog(importer, "/NeedsRendering");
}

} // namespace Corvane
