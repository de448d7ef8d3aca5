#pragma once

#include "core/base/rare.h"
#include "core/graphics/matrix.h"
#include "core/objects/base_object.h"
#include "core/text/text_string.h"
#include "pdf/actions/object_actions.h"
#include "pdf/annotations/annot_types.h"
#include "pdf/annotations/appearance_dict.h"
#include "pdf/annotations/style.h"

#include <corvane.h>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Corvane {

class CPDFCore;
class CPDFPage;
class CPDFStack;

struct TSize {
    double Width, Height;
};

// Something that lies on a page but is no part of its content: a note, a link, the widget of a form field. Kinds
// without a class of their own come with imported files and have the rest in their kept entries.
//
// An annotation is "changed" when its appearance doesn't show its members any more. Setters say so where it holds, and
// only a new appearance ends it.
class CPDFBaseAnnot : public DOCDRV::CBaseObject
{
public:
    int32_t Handle = 0;
    CPDFPage* Page = nullptr;
    int32_t PageLocalNumber = 0; // orders those of a page

    TFloatRect Rect{}; // its sides may be in either order
    // Written for as long as it gives Rect: the rounded numbers would move it by a trace, which viewers show.
    TRect RectAsRead{};
    int32_t Flags = 0;    // PDF_ANNOT_FLAG_...
    int32_t Rotation = 0; // of the appearance that is built for it
    TAnnotBorder Border;
    DOCDRV::TPackedColor Color = kNoAnnotColor;
    DOCDRV::TPackedColor InteriorColor = kNoAnnotColor;
    DOCDRV::Rare<std::vector<float>> QuadPoints; // the corners of the areas that it marks

    DOCDRV::Rare<DOCDRV::CString> Contents;
    DOCDRV::Rare<DOCDRV::CString> Name;
    DOCDRV::Rare<std::string> ModDate;

    TAppearanceDict Appearances;
    DOCDRV::TNameValue State; // chooses among them
    DOCDRV::CBaseObject* OptionalContent = nullptr;
    TObjectActions Actions;

    explicit CPDFBaseAnnot(int32_t type) : m_type(type) { SetUsed(); }

    int32_t Type() const { return m_type; } // PDF_ANNOT_...
    const TAnnotKind& Kind() const { return kAnnotKinds[m_type]; }

    // Nothing for a colour that its kind doesn't have, and the setters throw then.
    virtual std::optional<DOCDRV::TPackedColor> BackColor() const;
    virtual std::optional<DOCDRV::TPackedColor> BorderColor() const;
    virtual void SetBackColor(DOCDRV::TPackedColor color);
    virtual void SetBorderColor(DOCDRV::TPackedColor color);
    void SetBorder(TAnnotBorder border);
    virtual void SetContents(DOCDRV::CString contents);

    // Throws for an event that it doesn't know.
    virtual void AddAction(int32_t event, IAction& action);

    virtual int32_t GetHighlightMode() const { return 0; }
    // What a pop-up belongs to, a remark answers, or a widget is a part of.
    virtual const CPDFBaseAnnot* GetParent() const { return nullptr; }
    // The font that its dictionary names for viewers, which the document's form must list.
    virtual IFont* DefaultFont() const { return nullptr; }

    // Gives it another rectangle and takes its points along.
    virtual void MoveTo(const TFloatRect& rect);
    // The same for the page that it lies on, which was scaled with its appearance. The lengths that the next one
    // is drawn with follow, too.
    void ScaleWithPage(double x, double y);
    // The sides of the rectangle as a drawing sees them that is turned so far.
    TSize GetRotatedSize(int32_t rotation) const;

    void SetChanged(bool isChanged = true) { m_isChanged = isChanged; }
    // Builds the appearance of one that is changed, if its kind has a way to.
    virtual void UpdateAppearance(CPDFCore& core);
    // Makes a template its normal appearance.
    void SetAppearance(CPDFTemplate& templ);
    virtual void DeleteAppearance();

    // The normal appearance of its present state, or null.
    virtual CPDFTemplate* GetAppearanceTemplate() const { return Appearances.FindNormal(State); }
    // Leads from an appearance, behind its own matrix, into the rectangle. A smaller one stays as large as it is on its
    // page unless it's to be stretched, as viewers do.
    DOCDRV::CMatrix FitBoxToRect(const CPDFTemplate& appearance, bool stretch) const;
    // By its flags or its layer.
    bool IsHiddenForView() const;
    bool IsPrinted() const;
    // Draws the appearance into content, and builds one first where it's missing.
    void DrawAppearance(CPDFCore& core, CPDFStack& target, bool stretch);

    // Adds what its kind has to a record that holds what all have.
    virtual void FillRecord(TAnnotRecordEx&, const CPDFCore&) const {}

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    // Ends with BuildAppearance or SetChanged(false), unless the appearance can't be built.
    virtual void CreateAppearance(CPDFCore&) {}
    // Draws a new normal appearance, which is turned by the rotation. It never draws on a template that came from a
    // file or from the host: others may show that too.
    void BuildAppearance(CPDFCore& core, const TFloatRect& box, int32_t rotation,
                         const std::function<void(CPDFStack&)>& draw);
    // The same from the origin on with the size and the rotation of the annotation.
    void BuildAppearance(CPDFCore& core, const std::function<void(CPDFStack&, TSize)>& draw);

    // Applies a factor to its border and to all other lengths that it's drawn with.
    virtual void ScaleLengths(float factor);
    // Applies to its points what happens to its rectangle.
    virtual void TransformPoints(const DOCDRV::CMatrix& matrix);
    // The normal appearance, unless it was built here.
    const CPDFTemplate* FindOldAppearance() const;
    // Whether the host took one off.
    bool HasLostColor() const { return m_hasLostColor; }
    // Whether an appearance from a file gives way to a new one in another size, which shows as much. Others are
    // stretched.
    virtual bool IsDrawnAnewInSize() const { return false; }
    // Stores a colour in the place of the kept entry of that key.
    void ChangeColor(DOCDRV::TPackedColor& member, std::string_view key, DOCDRV::TPackedColor color);

    virtual bool IsBorderHidden() const;
    virtual void WriteEntries(CEntryWriter& entries) const;

private:
    const int32_t m_type;
    bool m_isChanged = false;
    bool m_hasLostColor = false;
    CPDFTemplate* m_built = nullptr; // the appearance that was built last
    TSize m_scale{1, 1};             // of the page since the appearance was drawn
};

// The entries that hold points of the page.
inline constexpr std::string_view kPointKeys[] = {"/CL", "/InkList", "/L", "/QuadPoints", "/Vertices"};

// For points that are x and y in turn.
void TransformCoords(std::span<float> coords, const DOCDRV::CMatrix& matrix);

} // namespace Corvane
