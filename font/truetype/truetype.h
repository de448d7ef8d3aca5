#pragma once

#include "font/truetype/truetype_base.h"

#include <cstdint>
#include <optional>
#include <span>

namespace DRV_FONT {

// The engine of fonts whose outlines stand in a glyf table.
class CTrueType : public CTrueTypeBase
{
public:
    static constexpr const char* kLogSource = "font/drv_truetype";

    CTrueType(std::span<const uint8_t> program, DOCDRV::CErrorLog& log, const TSfntOptions& options = {});

    void GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const override;

    // The bytes of a glyph, which are none for a space. Nothing when it isn't there or loca leads astray.
    std::optional<std::span<const uint8_t>> GlyphData(uint16_t glyph) const;

    DOCDRV::CErrorLog& Log() const { return m_log; }

private:
    uint64_t GlyphOffset(size_t glyph) const;

    std::span<const uint8_t> m_loca;
    std::span<const uint8_t> m_glyf;
    std::function<void(std::span<const uint8_t>)> m_fetchGlyph;
    bool m_hasShortOffsets;
};

} // namespace DRV_FONT
