#pragma once

#include "core/text/text_string.h"
#include "pdf/ground/core.h"
#include "pdf/pages/group.h"
#include "pdf/pages/page.h"

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace Corvane {

class CPDFStack;

// Where a template goes, in the host's coordinates. A width or height of 0 keeps its proportions, both its size, and a
// negative one mirrors it.
struct TPlace {
    double X = 0, Y = 0, Width = 0, Height = 0;
};

// The width and height of a template as a viewer shows it, cropped and turned.
std::pair<double, double> ShownSize(const CPDFTemplate& templ);

struct TGroupProperties {
    int32_t ColorSpaceType = PDF_COLOR_SPACE_RGB;
    int32_t ColorSpace = 0; // the handle of one that is no device space
    bool IsIsolated = false;
    bool IsKnockout = false;

    friend auto operator<=>(const TGroupProperties&, const TGroupProperties&) = default;
};

// The templates of the document, known by their handles, and how they're placed on the open object.
class CPDFTemplates : public CPDFArea
{
public:
    explicit CPDFTemplates(CPDFCore& core) : CPDFArea(core) {}

    CPDFTemplate& Template(int32_t handle) const;
    // One of those that the open object uses.
    CPDFTemplate& UsedTemplate(int32_t index) const;
    int32_t Count() const { return static_cast<int32_t>(m_templates.size()); }
    int32_t UsedCount() const { return static_cast<int32_t>(UsedTemplates().size()); }

    CPDFTemplate& Create(const TFloatRect& box);
    // Begin a template above what is open.
    CPDFTemplate& Begin(const TFloatRect& box);
    CPDFTemplate& BeginBox(const TRect& box);
    CPDFTemplate& BeginGroup(const TRect& box, const TGroupProperties& properties);
    // The group that all templates with these properties share.
    CPDFGroup& GroupWith(const TGroupProperties& properties);
    void RequireNotOpen(const CPDFTemplate& templ) const;
    void Edit(CPDFTemplate& templ);
    // The one that is open now. Fails when it's a page or pattern.
    CPDFTemplate& Current() const;
    void End();
    void Clear(CPDFTemplate& templ);

    void Place(int32_t handle, const TPlace& place);
    // Shows only the crop box, and turned as a viewer shows it.
    void PlaceEx(int32_t handle, const TPlace& place);
    void PlaceByMatrix(int32_t handle);

    // Auto templates stand on every new page.
    void AddAutoTemplate(int32_t handle, const TPlace& place);
    void ClearAutoTemplates() { m_autoTemplates.clear(); }
    void PlaceAutoTemplates();

    CPDFPage& AddHiddenPage();
    // Begins a hidden page that scripts show by its name, or opens it again.
    void BeginPageTemplate(const DOCDRV::CString& name, bool useAutoTemplates);

    bool UsesTransparency() const override;
    void PrepareFile() override;
    void Free() noexcept override;

private:
    struct TAutoTemplate {
        CPDFTemplate* Template;
        TPlace Place;
    };
    struct TPart;

    static TPart WholeOf(const CPDFTemplate& templ, int32_t pageCoords);
    std::vector<CPDFTemplate*> UsedTemplates() const;
    void PlacePart(CPDFStack& stack, CPDFTemplate& templ, const TPart& part, TPlace place);

    std::vector<std::unique_ptr<CPDFTemplate>> m_templates;
    std::map<TGroupProperties, CPDFGroup> m_groups;
    std::vector<TAutoTemplate> m_autoTemplates;
    std::vector<std::unique_ptr<CPDFPage>> m_hiddenPages;
};

} // namespace Corvane
