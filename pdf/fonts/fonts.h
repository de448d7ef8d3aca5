#pragma once

#include "pdf/fonts/encoding.h"
#include "pdf/fonts/font_selection.h"
#include "pdf/fonts/own/cmap_pair.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace Corvane {

// How far a font reaches below the baseline at its size.
inline double Descent(const IFont& font)
{
    return -font.Info().Descent * font.Scale();
}

// The fonts of the document and the one that new text is set in, the active font.
class CPDFFonts : public CPDFArea
{
public:
    explicit CPDFFonts(CPDFCore& core) : CPDFArea(core) {}

    int32_t Count() const { return static_cast<int32_t>(m_fonts.size()); }
    IFont& Font(int32_t handle) const;
    // Take a font that was made elsewhere, such as an imported one. The first returns its handle.
    int32_t Add(std::unique_ptr<IFont> font);
    IFont& AddFormFont(std::unique_ptr<IFont> font);
    // -1 when no font is active.
    int32_t ActiveHandle() const;

    // Choose a font for the open page and return its handle. The name must match exactly, or may be any name of the
    // font in any case and with any spaces. The style is the host's word for it.
    int32_t SetFont(const DOCDRV::CString& name, int32_t style, double size, int32_t codePage, bool embed = true);
    int32_t SetFontEx(const DOCDRV::CString& name, int32_t style, double size, int32_t codePage, bool embed = true);

    // The same for a font whose text is in the codes of a CMap, and for one of a file or of memory. They need no open
    // page.
    int32_t SetCIDFont(int32_t cmap, const DOCDRV::CString& name, int32_t style, double size, bool embed);
    int32_t LoadFont(std::span<const uint8_t> file, uint32_t face, int32_t style, double size, const TFontUse& use);
    int32_t LoadFontEx(std::string_view path, uint32_t face, int32_t style, double size, const TFontUse& use);
    // These make the font a resource of the open page or template too. The second finds a file of the host by any name
    // of its font. Null when there is none that can be loaded.
    IFont* LoadFontFromBuffer(std::span<const uint8_t> file, const TFontUse& use);
    IFont* LoadFontFileResource(const DOCDRV::CString& name, const TFontUse& use);
    // Returns the handle of a CMap of the host.
    int32_t LoadCMap(std::string_view name, bool embed);

    // Goes back to a font with the style that it had.
    void ChangeFont(int32_t handle);

    void ChangeFontSize(double size);
    void ChangeFontStyle(int32_t style);
    // Imitates what the font lacks of the style.
    void ChangeFontStyleEx(int32_t style);

    IFont& ActiveFont() const;

    // A font for form fields, which has all codes of PDFDocEncoding: by its PostScript name, or Helvetica when none has
    // that; or one with the program of another font.
    IFont& SetFormFont(std::string_view name);
    IFont& SetFormFont(const IFont& font);
    // A font for text that the library sets itself, by any of its names in any case. Null when there's none.
    IFont* SelectFontWithFallback(const DOCDRV::CString& name, DOCDRV::TFontStyle style, const TFontUse& use);

    // The font for the bullets of lists, or null.
    IFont* ListFont() const { return m_listFont; }
    void SetListFont(int32_t handle) { m_listFont = &Font(handle); }

    // A font of symbols by its PostScript name, or null when there's none.
    IFont* FindSymbolFont(std::string_view name);

    int32_t EnumDocFonts(void* userData, TDocFontProc callback) const;

    void Free() noexcept override;

private:
    int32_t SelectByName(const DOCDRV::CString& name, DOCDRV::TextMatch match,
                         std::span<const DRV_FONT::TFontSelMode> modes, int32_t style, double size,
                         const TFontUse& use);
    // The mode is that in which the font was found.
    int32_t Activate(IFont& font, double size, DRV_FONT::TFontSelMode mode, DOCDRV::TFontStyle style, bool embed);
    IFont* LoadResource(const std::function<int32_t()>& load);
    int32_t ActivateLoaded(IFont& font, int32_t style, double size, const TFontUse& use);
    void SetStyle(DOCDRV::TFontStyle style);
    void Imitate();
    int32_t HandleOf(const IFont* font) const;
    CFontSelector Selector() { return {m_core, m_fonts, m_core.Settings.FontSearchOrder}; }
    IFont* SelectFormFont(std::string_view name, DRV_FONT::TFontSelMode mode);
    void WarnOfLicence(IFont& font, int32_t code);

    std::vector<TCMapPair> m_cmaps;
    TFontList m_fonts;
    TFontList m_formFonts;
    std::optional<CPDFEncoding> m_formEncoding;
    IFont* m_listFont = nullptr;
};

} // namespace Corvane
