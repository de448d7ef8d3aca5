#include "pdf/conformance/device_colors.h"

#include "core/base/bytes.h"
#include "core/objects/kept_lists.h"
#include "pdf/annotations/annotation.h"
#include "pdf/color/colors.h"
#include "pdf/color/icc_color_space.h"
#include "pdf/conformance/file_objects.h"
#include "pdf/conformance/findings.h"
#include "pdf/conformance/pdfa_limits.h"
#include "pdf/document/output_intents.h"
#include "pdf/fonts/imported/type3_font.h"
#include "pdf/pages/template.h"
#include "pdf/paint/pattern.h"
#include "pdf/rewriting/resource_names.h"

#include <algorithm>
#include <memory>
#include <optional>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Only the profile of a printer or a monitor can be an output intent.
bool IsOfOutputDevice(const CICCProfStream& profile)
{
    constexpr size_t kClassOffset = 12;
    if (!profile.Open() || profile.Info().ColorSpace == TColorSpaceType::Lab) return false;
    const Bytes data = profile.Stream.Decoded();
    const std::string_view deviceClass = TextOf(data).substr(kClassOffset, 4);
    return deviceClass == "prtr" || deviceClass == "mntr";
}

CResourceList* OwnResourcesOf(CBaseObject& object)
{
    if (auto* const drawing = dynamic_cast<CPDFTemplate*>(&object)) return &drawing->Resources;
    auto* const font = dynamic_cast<CPDFType3*>(&object);
    return font ? &font->Resources : nullptr;
}

// Not every reader looks for a default colour space where a shading is a pattern. A damaged one stays as it was read.
void SetSpaceOfShadings(const CResourceList& resources, ColorModel model, IPDFColorSpace& space, CErrorLog& log)
{
    for (const CResourceList::TEntry& entry : resources.Entries(TResourceKind::Pattern)) {
        const auto* const pattern = dynamic_cast<const CPDFPattern*>(entry.Resource);
        CPDFShading* const shading = pattern ? pattern->Shading : nullptr;
        if (shading && shading->ColorSpace && shading->ColorSpace->IsDevice() &&
            shading->ColorSpace->DeviceModel() == model &&
            shading->CheckShading(log, model, TRenderingIntent::RelativeColorimetric))
            shading->Change(shading->ColorSpace, &space, "/ColorSpace");
    }
}

// Whether nothing shows the colours in the dictionary of an annotation. A pop-up has those of its parent.
bool HasHiddenColors(const CPDFBaseAnnot& annot)
{
    if (annot.Type() == PDF_ANNOT_POPUP) return annot.GetParent() != nullptr;
    if (annot.Kind().Subtype == "/Link") return !(annot.Border.Width > 0);
    return annot.GetAppearanceTemplate() != nullptr;
}

class CDeviceColors
{
public:
    CDeviceColors(CFindings& findings, const TDeviceColorUse& use, void* userData, TProfileNeededProc onProfileNeeded)
        : m_findings(findings),
          m_core(findings.Core),
          m_use(use),
          m_userData(userData),
          m_onProfileNeeded(onProfileNeeded)
    {}

    void Define();

private:
    // Null when the document has none, and the host gives none.
    CICCBasedColorSpace* SetDefaultRGB() { return DefaultSpace(ColorModel::RGB); }
    CICCBasedColorSpace* SetDefaultCMYK() { return DefaultSpace(ColorModel::CMYK); }
    CICCBasedColorSpace* DefaultSpace(ColorModel model);
    CICCBasedColorSpace* FindSpace(ColorModel model) const;
    CICCBasedColorSpace* AskHost(ColorModel model);

    CICCProfStream* ChooseIntent();
    void SetIntent(CICCProfStream& profile);
    std::vector<CResourceList*> ListsWithoutDefault(ColorModel model) const;
    void DropHiddenColors();
    bool HasColoredAnnots() const;
    void OverprintAllInks();

    CFindings& m_findings;
    CPDFCore& m_core;
    const TDeviceColorUse& m_use;
    void* const m_userData;
    const TProfileNeededProc m_onProfileNeeded;
    std::array<std::optional<CICCBasedColorSpace*>, 2> m_defaults;
};

void CDeviceColors::Define()
{
    CICCProfStream* const intent = ChooseIntent();
    if (!intent) return m_findings.Add(Error::ProfileRequired);
    SetIntent(*intent);
    // No default colour space reaches the colours in the dictionaries of annotations.
    if (m_findings.Part == 1 && intent->Components != ComponentsOf(ColorModel::RGB)) {
        DropHiddenColors();
        if (HasColoredAnnots()) m_findings.Add(Error::MultipleDeviceColorSpaces);
    }

    for (const ColorModel model : {ColorModel::RGB, ColorModel::CMYK}) {
        if (intent->Components == ComponentsOf(model) || ListsWithoutDefault(model).empty()) continue;
        CICCBasedColorSpace* const space = DefaultSpace(model);
        if (!space) {
            m_findings.Add(Error::MultipleDeviceColorSpaces);
            continue;
        }
        space->SetUsed();
        for (CResourceList* const resources : ListsWithoutDefault(model)) { // anew, as the host had its turn
            resources->Add(*space, std::string(kDefaultSpaceNames[static_cast<size_t>(model)]));
            SetSpaceOfShadings(*resources, model, *space, m_core.ErrorLog);
        }
    }
    if (m_findings.Part > 1 && intent->Components != ComponentsOf(ColorModel::CMYK)) OverprintAllInks();
}

CICCProfStream* CDeviceColors::ChooseIntent()
{
    const auto& intents = m_core.In<CPDFOutputIntents>();
    for (int32_t i = 0; i < intents.Count(); ++i) {
        CICCProfStream* const profile = intents.Intent(i).Profile;
        if (profile && IsOfOutputDevice(*profile)) return profile;
    }
    // Gray does with either, and must have one.
    const bool needsCMYK = !ListsWithoutDefault(ColorModel::CMYK).empty();
    const bool needsRGB =
        !needsCMYK || !ListsWithoutDefault(ColorModel::RGB).empty() || (m_findings.Part == 1 && HasColoredAnnots());
    CICCBasedColorSpace* space = needsRGB ? SetDefaultRGB() : nullptr;
    if (!space && needsCMYK) space = SetDefaultCMYK();
    return space && IsOfOutputDevice(space->Stream()) ? &space->Stream() : nullptr;
}

// All output intents must have the same profile, and one of them must be that of PDF/A.
void CDeviceColors::SetIntent(CICCProfStream& profile)
{
    constexpr std::string_view kSubType = "GTS_PDFA1";
    auto& intents = m_core.In<CPDFOutputIntents>();
    bool hasOwn = false;
    for (int32_t i = intents.Count() - 1; i >= 0; --i) {
        const CPDFOutputIntent& intent = intents.Intent(i);
        const bool isOwn = intent.SubType.IsEmpty() || intent.SubType.Is(kSubType);
        if (intent.Profile != &profile && (intent.Profile || isOwn))
            intents.Delete(i);
        else
            hasOwn |= isOwn;
    }
    if (hasOwn) return;
    CPDFOutputIntent& intent = intents.Add();
    intent.Profile = &profile;
    intent.SubType = TNameValue(kSubType);
    intent.OutputCondition = profile.Info().Description;
    intent.OutputConditionID = CString("Custom");
}

CICCBasedColorSpace* CDeviceColors::DefaultSpace(ColorModel model)
{
    auto& space = m_defaults[static_cast<size_t>(model)];
    if (space) return *space;
    space = FindSpace(model);
    if (!*space && m_onProfileNeeded) space = AskHost(model);
    return *space;
}

// From both ends of the list towards its middle.
CICCBasedColorSpace* CDeviceColors::FindSpace(ColorModel model) const
{
    auto& colors = m_core.In<CPDFColors>();
    for (int32_t i = 0; i < colors.Count(); ++i) {
        auto* const space =
            dynamic_cast<CICCBasedColorSpace*>(&colors.Space(i % 2 == 0 ? i / 2 : colors.Count() - 1 - i / 2));
        if (space && space->Components() == ComponentsOf(model) && space->Base() == &colors.Device(model) &&
            FaultOfProfile(space->Stream(), m_findings.Part) == 0 && IsOfOutputDevice(space->Stream()))
            return space;
    }
    return nullptr;
}

CICCBasedColorSpace* CDeviceColors::AskHost(ColorModel model)
{
    auto& colors = m_core.In<CPDFColors>();
    CICCProfStream& profile = colors.Add(std::make_unique<CICCProfStream>());
    profile.Components = ComponentsOf(model);
    profile.Alternate = &colors.Device(model);
    CICCBasedColorSpace& space = colors.Add(std::make_unique<CICCBasedColorSpace>(colors.Context(), profile));

    m_onProfileNeeded(m_userData, model == ColorModel::RGB ? 1 : 2, colors.Count() - 1);
    if (m_core.IsGone()) throw CStoppedException(m_core.LastError());
    return profile.Stream.IsEmpty() ? nullptr : &space;
}

std::vector<CResourceList*> CDeviceColors::ListsWithoutDefault(ColorModel model) const
{
    const auto index = static_cast<size_t>(model);
    std::vector<CResourceList*> lists;
    if (m_use[index].empty()) return lists;
    for (CBaseObject* const object : ObjectsOfFile(m_core)) {
        CResourceList* const resources = m_use[index].contains(object) ? OwnResourcesOf(*object) : nullptr;
        if (resources && !resources->FindAny(TResourceKind::ColorSpace, kDefaultSpaceNames[index]))
            lists.push_back(resources);
    }
    return lists;
}

void CDeviceColors::DropHiddenColors()
{
    for (CPDFBaseAnnot* const annot : ObjectsOfFile<CPDFBaseAnnot>(m_core)) {
        // An empty array leaves a border without colour, and is forbidden all the same.
        if (annot->Color == kNoAnnotColor && EditKeptValue(*annot, "/C") && annot->Kind().Subtype == "/Link")
            annot->SetBorder({.Width = 0});
        if (annot->Color == kNoAnnotColor) annot->RemoveEntry("/C");
        if (annot->InteriorColor == kNoAnnotColor) annot->RemoveEntry("/IC");
        if (!HasHiddenColors(*annot)) continue;
        annot->Change(annot->Color, kNoAnnotColor, "/C");
        annot->Change(annot->InteriorColor, kNoAnnotColor, "/IC");
    }
}

bool CDeviceColors::HasColoredAnnots() const
{
    return std::ranges::any_of(ObjectsOfFile<CPDFBaseAnnot>(m_core), [](const CPDFBaseAnnot* annot) {
        return annot->Color != kNoAnnotColor || annot->InteriorColor != kNoAnnotColor;
    });
}

// ISO 19005-2, 6.2.4.2: an ICC-based CMYK colour, as all are beside such an intent, has no single inks to overprint.
// A CMYK profile as output intent would keep them, but some viewers then show RGB as dull as it would be printed.
void CDeviceColors::OverprintAllInks()
{
    for (CPDFExtGState* const state : ObjectsOfFile<CPDFExtGState>(m_core)) {
        if (state->Settings.OverprintMode.value_or(0) != 0) state->Change(state->Settings.OverprintMode, 0, "/OPM");
    }
}

} // namespace

void DefineDeviceColors(CFindings& findings, const TDeviceColorUse& use, void* userData,
                        TProfileNeededProc onProfileNeeded)
{
    CDeviceColors(findings, use, userData, onProfileNeeded).Define();
}

} // namespace Corvane
