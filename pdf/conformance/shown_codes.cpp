/*
 * Gathers codes font by font: See registers the walk's current font through Add, then splits the
 * shown strings with that font's own reader.
 */
#include "pdf/conformance/shown_codes.h"

#include "core/base/bytes.h"
#include "font/font.h"
#include "pdf/rewriting/content_walk.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void CShownCodes::See(const CContentWalk& walk, const TOperation& operation)
{
    IFont* const font = walk.State().Font;
    const auto items = ShownItems(operation);
    if (!font || (items.empty() && !walk.NamedResource())) return;
    Add(*font);
    std::set<uint32_t>& codes = m_codes[font];
    for (const TOperand& item : items) {
        if (!item.Is(TOperand::TKind::String)) continue;
        for (auto text = BytesOf(item.Text); !text.empty();) {
            const DRV_FONT::TRawCode code = font->ReadCode(text);
            // A code without length would leave the text as it is and the loop endless.
            if (code.Length == 0) break;
            codes.insert(code.Code);
            text = text.subspan(std::min<size_t>(code.Length, text.size()));
        }
    }
}

void CShownCodes::Add(IFont& font)
{
    // Both members grow together, so a font is listed once.
    if (m_codes.try_emplace(&font).second) m_fonts.push_back(&font);
}

} // namespace Corvane
