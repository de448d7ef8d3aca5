#pragma once

#include "pdf/fonts/own/cmap_pair.h"
#include "pdf/fonts/own/composite_font.h"

namespace Corvane {

// A font whose new text is in the codes of a CMap. Unless the font is embedded, the file gets those codes and the CMap.
//
// The codes of an Identity CMap would be glyphs that the host doesn't know, so text for it is Unicode.
class CPDFCMapFont : public CPDFCompositeFont
{
public:
    // Throws when the CIDs of the program are those of another collection.
    CPDFCMapFont(TFontSource source, const TFontUse& use, const TSettings& settings, TCMapPair cmap);

    const TCMapPair& CMap() const { return m_cmap; }

    DRV_FONT::TFontChar EncodeNext(DOCDRV::TextView& text, DRV_FONT::TTextUse use) override;
    DRV_FONT::TRawCode ReadCode(std::span<const uint8_t> text) const override;

    void ForEachChild(const Visitor& visit) const override;

private:
    bool WritesOwnCodes() const { return !m_info.IsEmbedded && m_info.EncodingMode == DRV_FONT::TEncodingMode::CMap; }
    uint16_t CIDOfCode(uint32_t code) const override;
    DRV_FONT::TCIDSystemInfo Collection() const override;
    void WriteEncoding(CPDFWriter& writer) const override;

    TCMapPair m_cmap;
    bool m_hasCIDs = false; // the program finds its glyphs by them
};

} // namespace Corvane
