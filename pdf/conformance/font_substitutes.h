#pragma once

#include "core/text/text_string.h"
#include "font/host/font_programs.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <set>
#include <unordered_map>

namespace Corvane {

// The programs of the host that take the place of those that the document's fonts lack.
class CPDFFontSubstitutes : public CPDFArea
{
public:
    explicit CPDFFontSubstitutes(CPDFCore& core) : CPDFArea(core) {}

    // The host's choice, by a family or a PostScript name. Throws when it has no such font.
    void Replace(const IFont& font, const DOCDRV::CString& name, int32_t style);

    // That choice, or else the font of the same name, or one that is known to have its measures. Null without one.
    DRV_FONT::TFontProgram Find(const IFont& font) const;

    // Gives a standard font or an imported one the glyphs of a substitute for some codes. Throws when the substitute
    // doesn't allow that, lacks a glyph, or has other widths.
    void Embed(IFont& font, const std::set<uint32_t>& codes, const DRV_FONT::IRasterFont& substitute);

    void Free() noexcept override { m_chosen.clear(); }

private:
    std::unordered_map<const IFont*, DRV_FONT::TFontProgram> m_chosen;
};

} // namespace Corvane
