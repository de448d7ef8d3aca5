#pragma once

#include "core/graphics/rendering_intent.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/resource_list.h"
#include "pdf/rewriting/content_owner.h"

#include <cstddef>
#include <functional>
#include <optional>
#include <set>
#include <span>
#include <unordered_set>
#include <utility>
#include <vector>

struct IFont;

namespace Corvane {

class CPDFCore;
class CPDFPage;
class IPDFColorSpace;

// Leads to all content that a page can show, on whatever layer and in whatever state of its annotations. Unlike the
// interpreter it comes to each form, pattern and glyph once, however many pages draw it.
//
//     for (walk.BeginPage(page); walk.NextContent();)
//         walk.Read(walk.Owner().Decode().Data, [&](const TOperation& operation) { ... });
class CContentWalk
{
public:
    // A form begins with that of the first place where it's drawn.
    struct TState {
        IPDFColorSpace* FillSpace = nullptr; // null for /Pattern and for one that is missing
        IPDFColorSpace* StrokeSpace = nullptr;
        DOCDRV::TRenderingIntent Intent = DOCDRV::TRenderingIntent::RelativeColorimetric;
        IFont* Font = nullptr;
        bool InheritsFont = false;
    };
    struct TOptions {
        bool WithSoftMasks = true;
        // A form that shows text in the font of its surroundings comes once for each such font.
        bool FollowsFonts = false;
    };

    CContentWalk(CPDFCore& core, TOptions options) : m_core(core), m_options(options) {}

    void BeginPage(CPDFPage& page);
    // False when the page has no more.
    bool NextContent();
    const CContentOwner& Owner() const { return m_current->Owner; }
    // Its own, or else those around it.
    const CResourceList& Resources() const { return m_current->Resources; }

    // Visits the operators of the owner's content, and learns from them what comes later. False when operands are left
    // behind the last one.
    bool Read(std::span<const uint8_t> content, const std::function<void(const TOperation&)>& visit);

    // During a visit: the state behind the operator, how many are saved, and the resource that it names or null.
    const TState& State() const { return m_current->State; }
    size_t SavedStates() const { return m_saved.size(); }
    DOCDRV::CBaseResource* NamedResource() const { return m_named; }

private:
    struct TPlace {
        CContentOwner Owner;
        CResourceList Resources;
        TState State;
    };

    void Execute(const TOperation& operation);
    void Follow(DOCDRV::CBaseResource& resource);
    void Add(const CContentOwner& owner, const CResourceList& around, TState state);
    TState FirstState() const;
    bool IsDue(const TPlace& place);

    CPDFCore& m_core;
    const TOptions m_options;
    std::vector<TPlace> m_pending;
    std::optional<TPlace> m_current;
    std::vector<TState> m_saved;
    DOCDRV::CBaseResource* m_named = nullptr;

    using TUse = std::pair<const DOCDRV::CBaseObject*, const IFont*>;
    std::set<TUse> m_followed;
    std::unordered_set<const DOCDRV::CBaseObject*> m_seen;
    std::unordered_set<const DOCDRV::CBaseObject*> m_passingFontOn; // they use or hand on the font that they inherit
};

// The strings that an operator shows, among the numbers between them. Empty for other operators.
std::span<const TOperand> ShownItems(const TOperation& operation);

} // namespace Corvane
