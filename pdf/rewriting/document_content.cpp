#include "pdf/rewriting/document_content.h"

#include "pdf/annotations/annotations.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/imported/type3_font.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/images/images.h"
#include "pdf/pages/pages.h"
#include "pdf/paint/pattern.h"
#include "pdf/paint/soft_mask.h"
#include "pdf/trees/name_trees.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

std::vector<CContentOwner> GlyphsOf(CBaseObject* anyFont)
{
    std::vector<CContentOwner> glyphs;
    if (auto* const font = dynamic_cast<CPDFType3*>(anyFont)) {
        for (const auto& [code, procedure] : font->Procedures) glyphs.emplace_back(*font, code);
    }
    return glyphs;
}

} // namespace

void RequireRewritable(CPDFCore& core)
{
    core.In<CPDFPages>().RequireUnwritten(1);
    core.In<CPDFDrawing>().RequireClosed();
    if (core.IsShared()) throw CDrvException(Error::NotSupported); // a callback, in the middle of other work
}

void RequireUnwrittenImages(CPDFCore& core)
{
    const auto& images = core.In<CPDFImages>();
    for (int32_t handle = 0; handle < images.Count(); ++handle) {
        if (images.Image(handle).IsWritten()) throw CDrvException(Error::NotSupported);
    }
}

std::vector<CPDFPage*> AllPages(CPDFCore& core)
{
    std::vector<CPDFPage*> all;
    const auto& pages = core.In<CPDFPages>();
    for (int32_t number = 1; number <= pages.Count(); ++number) all.push_back(&pages.Page(number));
    const CPDFNameTree* const hidden = core.In<CPDFNameTrees>().Find("/Templates");
    for (size_t i = 0; hidden && i < hidden->Count(); ++i) {
        if (auto* const page = dynamic_cast<CPDFPage*>(hidden->At(i).Object)) all.push_back(page);
    }
    return all;
}

std::vector<CPDFBaseAnnot*> UsedAnnots(const CPDFPage& page)
{
    std::vector<CPDFBaseAnnot*> annots = CPDFAnnotations::OfPage(page);
    std::erase_if(annots, [](const CPDFBaseAnnot* annot) { return !annot->IsUsed(); });
    return annots;
}

std::vector<CPDFTemplate*> AppearancesOf(CPDFCore& core, const CPDFPage& page)
{
    std::vector<CPDFTemplate*> appearances;
    const auto add = [&](CBaseObject& object) {
        if (auto* const appearance = dynamic_cast<CPDFTemplate*>(&object)) appearances.push_back(appearance);
    };
    for (CPDFBaseAnnot* const annot : UsedAnnots(page)) {
        annot->UpdateAppearance(core);
        annot->Appearances.ForEachChild(add);
        if (const auto* const widget = dynamic_cast<const CPDFBaseField*>(annot)) widget->MK.ForEachChild(add);
        // What the host drew for a signature becomes a part of the appearance only then.
        const auto* const field = dynamic_cast<const CPDFSigField*>(annot);
        if (field && field->TextLayer()) add(*field->TextLayer());
    }
    return appearances;
}

std::vector<CContentOwner> ContentOf(CBaseObject& resource, bool withSoftMasks)
{
    if (const auto* const state = dynamic_cast<const CPDFExtGState*>(&resource)) {
        std::vector<CContentOwner> owners = GlyphsOf(state->Settings.Font);
        if (withSoftMasks && state->Settings.SoftMask) owners.emplace_back(state->Settings.SoftMask->Template);
        return owners;
    }
    const auto* const pattern = dynamic_cast<const CPDFPattern*>(&resource);
    if (pattern && pattern->Type == TPatternType::Shading)
        return pattern->ExtGState ? ContentOf(*pattern->ExtGState, withSoftMasks) : std::vector<CContentOwner>();
    if (auto* const drawing = dynamic_cast<CPDFTemplate*>(&resource)) return {*drawing};
    return GlyphsOf(&resource);
}

} // namespace Corvane
