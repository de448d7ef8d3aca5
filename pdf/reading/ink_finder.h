#pragma once

#include "pdf/interpreter/base_adaptor.h"

#include <optional>
#include <unordered_map>
#include <vector>

namespace Corvane {

class CPDFCore;
class CPDFPage;

// Finds what leaves a mark on a page, without painting it. Marks and clips are only known by their boxes, in the page's
// default coordinates; soft masks and what covers a mark count for nothing.
class CInkFinder : public CBaseAdaptor
{
public:
    explicit CInkFinder(CPDFCore& core) : m_core(core) {}

    // Goes through the content and the annotations, until a derived class stops the interpreter.
    void Search(CPDFPage& page);

protected:
    ~CInkFinder() = default;

    // Whether it's worth finding out where an ink is used.
    virtual bool CaresFor(const CInk&) { return true; }
    // Each comes with the part of its box that the clip leaves, which isn't empty. Stencils are shapes.
    virtual void SeeShape(const ras::TBox& box, const CInk& ink, const TContentState& state) = 0;
    virtual void SeeImage(const ras::TBox& box, const CPDFImage& image, bool isInline, const TContentState& state) = 0;
    virtual void SeeShading(const ras::TBox& box, CPDFShading& shading, const TContentState& state) = 0;
    // Something that leaves a mark in other viewers and can't be drawn here: for lack of a font, for one.
    virtual void SeeUnknown() {}

    // Around what an image marks, also beyond the clip. One that can't be read counts as a whole.
    ras::TBox ContentOf(const CPDFImage& image, bool isInline, const TContentState& state);

    // Goes through one cell of a pattern, whose boxes are then in the pattern's own space.
    void SearchCell(CPDFPattern& pattern);

    CPDFCore& m_core;

private:
    struct TClip {
        ras::TBox Box;
        std::optional<ras::TBox> Text; // of the glyphs that will clip when their text object ends
    };

    void SaveGraphicState() final { m_clips.push_back({m_clips.back().Box}); }
    void RestoreGraphicState() final { m_clips.pop_back(); }
    void PaintPath(const ras::CPath& path, const TPathPainting& painting, const TContentState& state) final;
    void ClipPath(const ras::CPath& path, ras::TFillRule) final;
    void PaintShading(CPDFShading& shading, const TContentState& state) final;
    void DrawImage(CPDFImage& image, bool isInline, const TContentState& state) final;
    void ShowText(const CTextRun& run, const TContentState& state) final;
    void EndText() final;
    bool BeginTemplate(CPDFTemplate& form, const TContentState& state) final;

    bool Counts(const CInk& ink, const TContentState& state);
    static bool IsMissing(const IFont& font, uint32_t code);
    void AddShape(const ras::TBox& box, const CInk& ink, const TContentState& state);
    ras::TBox Clipped(const ras::TBox& box) const { return Intersection(m_clips.back().Box, box); }

    std::vector<TClip> m_clips;                                 // the one in effect last
    std::unordered_map<const CPDFImage*, ras::TBox> m_contents; // in the unit square
};

} // namespace Corvane
