#pragma once

#include "core/base/rare.h"
#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"

#include <array>
#include <vector>

namespace Corvane {

class CEntryWriter;
class CPDFTemplate;

// When an appearance is shown: as a rule, under the pressed mouse button, under the pointer.
enum class TAppearanceKind { Normal, Down, Rollover };

struct TAppearance {
    CPDFTemplate* Template = nullptr;
    DOCDRV::TNameValue State; // empty for the only one of its kind
};

// The drawings of an annotation, which are templates of the document.
class TAppearanceDict
{
public:
    // By TAppearanceKind.
    static constexpr std::string_view kKeys[] = {"/N", "/D", "/R"};

    std::vector<TAppearance>& operator[](TAppearanceKind kind) { return m_lists.Edit()[static_cast<size_t>(kind)]; }
    const std::vector<TAppearance>& operator[](TAppearanceKind kind) const
    {
        return (*m_lists)[static_cast<size_t>(kind)];
    }
    bool IsEmpty() const;

    // That of a state, or without one the first. An appearance without a state serves for all.
    CPDFTemplate* FindNormal(const DOCDRV::TNameValue& state) const;
    // Replaces the one that would be found in that way, or adds one for the state.
    void Set(CPDFTemplate& templ, TAppearanceKind kind = TAppearanceKind::Normal, const DOCDRV::TNameValue& state = {});

    // The state of a check box that isn't "Off". Empty when there is none.
    DOCDRV::TNameValue OnState() const;
    void SetOnState(const DOCDRV::TNameValue& name);

    void ForEachChild(const DOCDRV::CBaseObject::Visitor& visit) const;
    // Nothing when it's empty.
    void Write(CEntryWriter& entries) const;

private:
    DOCDRV::Rare<std::array<std::vector<TAppearance>, 3>> m_lists;
};

} // namespace Corvane
