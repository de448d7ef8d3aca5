#pragma once

#include "core/graphics/packed_color.h"
#include "pdf/ground/pdf_standard.h"

#include <array>
#include <corvane.h>
#include <cstdint>

namespace Corvane {

// "No colour" where a packed colour may say so.
inline constexpr uint32_t kNoColor = PDF_NO_COLOR;

// Settings of an instance that shape the next document. Freeing a document keeps them, but for those of the second
// group, which go back to their defaults.
struct TSettings {
    int32_t AllocBy = 4096;
    int32_t BidiMode = PDF_BIDI_OFF;
    int32_t BorderStyle = 0;
    int32_t CheckBoxChar = 0;
    int32_t CompressionFilter = PDF_FILTER_JPEG;
    int32_t CompressionLevel = PDF_COMPRESSION_DEFAULT;
    int32_t DefBitsPerPixel = 24;
    std::array<int32_t, 2> EMFFrameDPI{100, 100};
    double EMFPatternDistance = 4.0;
    int32_t ErrorMode = 0;
    DOCDRV::TPackedColor FieldBackColor{kNoColor};
    DOCDRV::TPackedColor FieldBorderColor;
    DOCDRV::TPackedColor FieldTextColor;
    std::array<int32_t, 4> FontSearchOrder{PDF_FONT_SOURCE_TRUETYPE, PDF_FONT_SOURCE_OPENTYPE, PDF_FONT_SOURCE_TYPE1,
                                           PDF_FONT_SOURCE_STANDARD};
    int32_t FontSelMode = PDF_FONT_SELECT_FAMILY_NAME;
    int32_t GStateFlags = 0;
    int32_t ImportFlags = 0x0FFFFFFE;
    int32_t ImportFlags2 = 0;
    double ItalicAngle = 14.0;
    int32_t JPEGQuality = 70;
    int32_t MetaConvFlags = 0;
    int32_t Resolution = 150;
    int32_t TabLen = 3;
    bool UseGlobalImpFiles = false;
    bool UseStdFonts = true;
    bool UseSystemFonts = true;
    bool UseVisibleCoords = false;
    std::array<int32_t, 2> WMFDefExtent{0, 0};
    int32_t WMFPixelPerInch = 2400;

    // The host's callbacks, each with the pointer that it's called with.
    TErrorProc OnError = nullptr;
    void* OnErrorData = nullptr;
    TInitProgressProc OnInitProgress = nullptr;
    TProgressProc OnProgress = nullptr;
    void* OnProgressData = nullptr;
    TPageBreakProc OnPageBreak = nullptr;
    void* OnPageBreakData = nullptr;

    // 8-bit text is UTF-8 instead of Windows-1252.
    bool IsUTF8() const { return (GStateFlags & PDF_GSTATE_UTF8) != 0; }

    // The document is written for one of the PDF/A standards.
    bool IsPDFAMode() const { return IsPDFA(Document.PDFVersion); }

    struct TOfDocument {
        int32_t AnnotFlags = PDF_ANNOT_FLAG_PRINT;
        uint32_t IconColor = 0x99FFFF;
        int32_t LinkHighlightMode = 0;
        bool NeedAppearance = false;
        int32_t PageLayout = PDF_PAGE_LAYOUT_DEFAULT;
        int32_t PageMode = PDF_PAGE_MODE_DEFAULT;
        int32_t PDFVersion = PDF_VERSION_1_4;
        uint32_t TransparentColor = 0xFFFFFF;
        bool SaveNewImageFormat = true;
        bool UseTransparency = true;
        bool UseExactPwd = true;
        bool Trapped = false;
        bool TrappedIsSet = false;
    } Document;
};

} // namespace Corvane
