#pragma once

#include "pdf/annotations/annotation.h"
#include "pdf/annotations/characteristics.h"
#include "pdf/forms/fields/acro_form.h"

#include <corvane.h>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the host program holds of a field.
struct IField {};

namespace Corvane {

// The flags of /Ff that tell types of fields apart.
inline constexpr uint32_t kRadioFlag = 0x8000, kPushButtonFlag = 0x10000, kComboFlag = 0x20000;

// A node in the tree of the form; as it stands, a group of other fields. Its role tells which members count.
//
// An imported field keeps its entries, which are written in place of the members. Setters drop those that they outdate.
class CPDFBaseField : public CPDFBaseAnnot, public IField
{
public:
    enum class TRole : uint8_t {
        Group,  // only its name and its kids
        Holder, // the name, the flags and the value, but no place or look: its kids that are parts show it
        Part,   // a place and a look, perhaps flags and a font of its own; the rest is its parent's, the holder
        Lone,   // everything, as it's the one widget of its field; an imported one may have no known type
    };

    CPDFAcroForm& Form;
    CPDFBaseField* Parent = nullptr;
    std::vector<CPDFBaseField*> Kids;
    TRole Role = TRole::Group;
    bool IsImported = false;
    bool IsDrawnByViewer = false; // its file asks for that, so its appearances needn't show the value
    bool HasFormatScript = false; // which shows its value in another way
    bool LacksLetters = false;    // its appearance has question marks, and viewers can do better

    DOCDRV::CString PartialName, MapName, ToolTip;
    uint32_t FieldFlags = 0; // as /Ff has them
    std::optional<TDefaultAppearance> DefaultAppearance;
    int32_t TextAlign = kInheritedAlign;
    int32_t HighlightMode = -1;
    CPDFMKDict MK;

    explicit CPDFBaseField(CPDFAcroForm& form, int32_t fieldType = PDF_FIELD_GROUP)
        : CPDFBaseAnnot(PDF_ANNOT_WIDGET), Form(form), m_fieldType(fieldType)
    {}

    int32_t FieldType() const { return m_fieldType; } // PDF_FIELD_...
    // The type of the widgets that can be its parts.
    int32_t PartType() const { return m_fieldType == PDF_FIELD_RADIO_GROUP ? PDF_FIELD_CHECK_BOX : m_fieldType; }
    bool IsGroup() const { return m_fieldType == PDF_FIELD_GROUP; }
    bool IsPart() const { return Role == TRole::Part; }
    bool IsWidget() const { return Role == TRole::Part || Role == TRole::Lone; }
    // PDF_FIELD_GROUP for every field that isn't a widget itself.
    int32_t GroupType() const { return IsWidget() ? m_fieldType : PDF_FIELD_GROUP; }
    CPDFBaseField& Holder() { return IsPart() ? *Parent : *this; }
    const CPDFBaseField& Holder() const { return IsPart() ? *Parent : *this; }
    // Itself and all fields below it, parents first.
    std::vector<CPDFBaseField*> Subtree();
    // What shows the field on pages: itself, or all its parts, or of a group the widgets in it. Whatever changes how it
    // looks goes through them.
    std::vector<CPDFBaseField*> Widgets();
    // The widget whose look stands for the field's: itself, or the first of its parts.
    const CPDFBaseField& Face() const;
    // The kids as the records hand them out.
    IField* const* KidsForHost() const;

    // PDF_FIELD_FLAG_..., which has the flags of the widget among those of the field.
    uint32_t GetEffectiveFlags() const;
    void SetFieldFlags(uint32_t flags, bool replace);
    // All of /Ff, also what the interface has no names for.
    void ReplaceFieldFlags(uint32_t flags);
    void SetMapName(DOCDRV::CString name);
    void SetToolTip(DOCDRV::CString text);

    // Its own or that of an ancestor, and without one that of the form. Null when there is none.
    const TDefaultAppearance* GetOwnDefaultAppearance() const;
    const TDefaultAppearance* GetDefaultAppearance() const;
    // Changes that of its holder, unless it has one of its own, and those of the fields below.
    void ChangeDefaultAppearance(const std::function<void(TDefaultAppearance&)>& change);
    virtual int32_t GetTextAlign() const;
    void SetTextAlign(int32_t align);

    std::optional<DOCDRV::TPackedColor> BackColor() const override { return Face().MK.BackColor; }
    std::optional<DOCDRV::TPackedColor> BorderColor() const override { return Face().MK.BorderColor; }
    void SetBackColor(DOCDRV::TPackedColor color) override;
    void SetBorderColor(DOCDRV::TPackedColor color) override;
    bool HasBevel() const
    {
        return Border.Style == PDF_BORDER_BEVELED || Border.Style == PDF_BORDER_INSET ||
               Border.Style == PDF_BORDER_USER;
    }
    void SetBorderStyle(int32_t style);
    void SetBorderWidth(float width);
    // As its appearance sees it.
    TSize WidgetSize() const;
    void SetBBox(const TFloatRect& rect);
    // Turns it about the corner that the host's coordinates place it by.
    void SetOrientation(int32_t degrees, int32_t pageCoords);
    int32_t GetHighlightMode() const override { return Face().HighlightMode; }
    void SetHighlightMode(int32_t mode);

    void AddAction(int32_t event, IAction& action) override;
    const CPDFBaseAnnot* GetParent() const override { return Parent; }
    IFont* DefaultFont() const override;
    // The text that an appearance has to show.
    virtual std::u16string ShownValue() const { return {}; }
    void UpdateAppearance(CPDFCore& core) override;
    // Drops an appearance that says something else, as after a script that set the value alone.
    void DropOtherText();
    // Drops an appearance that lacks letters. Viewers draw a field without one, with fonts of their own.
    void LeaveToViewers();
    // Also those of the fields below it.
    void DeleteAppearance() override;

    // Hands what belongs to the field rather than to its widget to a new holder of the same class.
    virtual void MovePropertiesTo(CPDFBaseField& holder);
    // For an imported widget that becomes a part of another field.
    void DropFieldEntries();
    // A part has come or gone.
    virtual void PartsChanged() {}
    // Brings the members into the form in which they are written, before the appearances are built.
    virtual void Complete() {}

    // The host can set a value or add a part until the document is complete.
    bool IsGrowing() const override { return true; }
    void ForEachChild(const Visitor& visit) const override;

protected:
    void ScaleLengths(float factor) override;
    // Whether the text can be drawn with all its letters.
    virtual bool HasLetters(CPDFCore& core, std::u16string_view text) const;
    // Comes first where an appearance with text is drawn. Nothing when the one from its file stays, as only that has
    // all letters.
    std::optional<std::u16string> TextToDraw(CPDFCore& core);
    // The value is the same, but has another look. Fields with text keep their appearances until they're drawn anew.
    void LookChanged();
    // Drops kept entries of its holder and of all the parts of that.
    void Outdate(std::initializer_list<std::string_view> keys);
    // The value has changed, which all parts show.
    void ValueChanged();
    // The host has set the value that it had, so what says that stays.
    void SameValueSet();
    // Whether a reader would find a value for the key above it.
    bool Inherits(std::string_view key) const;

    bool IsBorderHidden() const override;
    void WriteEntries(CEntryWriter& entries) const override;

private:
    void ChangeFieldFlags(const std::function<uint32_t(uint32_t)>& change);
    void ChangeColors(DOCDRV::TPackedColor CPDFMKDict::*member, DOCDRV::TPackedColor color);
    void ChangeBorder(const std::function<void(TAnnotBorder&)>& change);
    void Turn(int32_t degrees, int32_t pageCoords);
    void WriteWidget(CEntryWriter& entries) const;

    const int32_t m_fieldType;
    bool m_isTurnedTopDown = false;
    bool m_isTakenOver = false; // from viewers, which drew it so far
    mutable std::vector<IField*> m_kidsForHost;
};

// The class of a type of field, whose parts are of the same class.
template <class Field>
class TFieldWithParts : public CPDFBaseField
{
public:
    using CPDFBaseField::CPDFBaseField;

    Field& Holder() { return static_cast<Field&>(CPDFBaseField::Holder()); }
    const Field& Holder() const { return static_cast<const Field&>(CPDFBaseField::Holder()); }
};

} // namespace Corvane
