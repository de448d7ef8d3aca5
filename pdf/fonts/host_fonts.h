#pragma once

#include "font/host/cmap_file_list.h"
#include "font/host/font_programs.h"
#include "font/host/host_font_list.h"
#include "pdf/fonts/font_family.h"
#include "pdf/ground/core.h"

#include <functional>
#include <span>
#include <string_view>

namespace Corvane {

// The font files and CMaps that the host has named. They outlive the documents of the instance.
class CPDFHostFonts : public CPDFArea
{
public:
    // Sources as the interface has them (PDF_FONT_SOURCE_...). Those that are no kind of host font are passed over.
    using TOrder = std::span<const int32_t>;

    explicit CPDFHostFonts(CPDFCore& core) : CPDFArea(core), m_programs(core.ErrorLog) {}

    // These two return how many are known then.
    int32_t AddFontSearchPath(std::string_view path, bool isRecursive);
    int32_t SetCMapDir(std::string_view path, int32_t flags);
    void ClearHostFonts() { m_fonts = {}; }
    size_t Count() const { return m_fonts.Count(); }

    // The visitor gets each font with the first of its family, and returns whether to go on. Returns how many it got.
    using TVisitor = std::function<bool(const DRV_FONT::THostFontEntry& font, const DRV_FONT::THostFontEntry& first)>;
    int32_t EnumHostFonts(const TVisitor& visit) const;

    // Null when the source has no such font.
    const DRV_FONT::THostFontEntry* FindEntry(int32_t source, DRV_FONT::TFontSelMode mode, const DOCDRV::TFontKey& name,
                                              DOCDRV::TFontStyle style) const;
    DRV_FONT::TFontProgram LoadProgram(const std::string& path, uint32_t face) { return m_programs.Load(path, face); }

    // A program to draw a font with that a PDF file doesn't embed, by its names or by a family alone. Case and spaces
    // don't count. Null when the host has none that can be read.
    DRV_FONT::TFontProgram FindProgram(TOrder order, std::string_view postScriptName, const TFontFamily& family);
    DRV_FONT::TFontProgram FindFamilyProgram(TOrder order, std::string_view family, DOCDRV::TFontStyle style,
                                             DRV_FONT::TProgramUse use = DRV_FONT::TProgramUse::Any);

    DRV_FONT::CCMapFileList& CMaps() { return m_cmaps; }
    int32_t CMapCount() const { return static_cast<int32_t>(m_cmaps.Entries().size()); }
    void GetCMap(int32_t index, TCMapRecord* record) const;

private:
    DRV_FONT::TFontProgram FindProgram(TOrder order, DRV_FONT::TFontSelMode mode, std::string_view name,
                                       DOCDRV::TFontStyle style, DRV_FONT::TProgramUse use);

    DRV_FONT::CHostFontList m_fonts;
    DRV_FONT::CCMapFileList m_cmaps;
    DRV_FONT::CFontPrograms m_programs;
};

} // namespace Corvane
