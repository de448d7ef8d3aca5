#pragma once

#include "pdf/fonts/encoding.h"
#include "pdf/fonts/font_selection.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace Corvane {

// The fonts of the document and the one that new text is set in, the active font.
class CPDFFonts : public CPDFArea
{
public:
    explicit CPDFFonts(CPDFCore& core) : CPDFArea(core) {}

    int32_t Count() const { return static_cast<int32_t>(m_fonts.size()); }
    IFont& Font(int32_t handle) const;
    // -1 when no font is active.
    int32_t ActiveHandle() const;

    // Choose a font for the open page and return its handle. The name must match exactly, or may be any name of the
    // font in any case and with any spaces. The style is the host's word for it.
    int32_t SetFont(const DOCDRV::CString& name, int32_t style, double size, int32_t codePage);
    int32_t SetFontEx(const DOCDRV::CString& name, int32_t style, double size, int32_t codePage);
    // Goes back to a font with the style that it had.
    void ChangeFont(int32_t handle);

    void ChangeFontSize(double size);
    void ChangeFontStyle(int32_t style);
    // Imitates what the font lacks of the style.
    void ChangeFontStyleEx(int32_t style);

    IFont& ActiveFont() const;

    // Selects a font for form fields by its PostScript name, or Helvetica when no standard font has it.
    IFont& SetFormFont(std::string_view name);

    // The font for the bullets of lists, or null.
    IFont* ListFont() const { return m_listFont; }
    void SetListFont(int32_t handle) { m_listFont = &Font(handle); }

    // A font of symbols by its PostScript name, or null when there's none.
    IFont* FindSymbolFont(std::string_view name);

    int32_t EnumDocFonts(void* userData, TDocFontProc callback) const;

    void Free() noexcept override;

private:
    int32_t SelectByName(const DOCDRV::CString& name, DOCDRV::TextMatch match,
                         std::span<const DRV_FONT::TFontSelMode> modes, int32_t style, double size, int32_t codePage);
    int32_t Activate(IFont& font, double size, DOCDRV::TFontStyle style);
    void SetStyle(DOCDRV::TFontStyle style);
    void Imitate();
    IFont* Select(const TFontRequest& request);
    IFont* SelectStdFont(const TFontRequest& request);

    TFontList m_fonts;
    TFontList m_formFonts;
    std::optional<CPDFEncoding> m_formEncoding;
    IFont* m_listFont = nullptr;
};

} // namespace Corvane
