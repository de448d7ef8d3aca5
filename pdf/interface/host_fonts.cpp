/*
 * Exposes the fonts and CMaps of the host system to C: where to search for them, and how to list
 * them. Paths in 8-bit and 16-bit form meet in templates that convert them inside the guarded
 * work. Listing hands each entry to a C callback after FamilyOf(), StyleOf() and LicenceOf() have
 * turned it into plain strings and flags.
 */
#include "pdf/fonts/host_fonts.h"

#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;
using DRV_FONT::THostFontEntry;

namespace {

template <class Char>
int32_t AddFontSearchPath(IPDF* pdf, const Char* path, int32_t recursive)
{
    return Value(pdf, "AddFontSearchPath",
                 [&](CPDFHostFonts& fonts) { return fonts.AddFontSearchPath(Path(path), recursive != 0); });
}

template <class Char>
int32_t SetCMapDir(IPDF* pdf, const Char* path, int32_t flags)
{
    return Value(pdf, "SetCMapDir", [&](CPDFHostFonts& fonts) { return fonts.SetCMapDir(Path(path), flags); });
}

std::u16string FamilyOf(const THostFontEntry& font)
{
    return font.Info.FamilyNames.First().UTF16();
}

// The bold flag is added separately, so a font marked IsBold is listed as bold even when its style
// word lacks that bit.
int32_t StyleOf(const THostFontEntry& font)
{
    return static_cast<int32_t>(font.Info.Style.Word()) | (font.Info.IsBold ? PDF_FONT_STYLE_BOLD : 0);
}

// Gives 2 for Type 1 fonts, whose other flags aren't looked at, 0 when editing is prohibited, 4
// when only embedding is forbidden, and 2 | 4 = 6 otherwise. The order matters: a font with both
// restrictions gives 0, not 4.
int32_t LicenceOf(const THostFontEntry& font)
{
    constexpr int32_t kEmbeddable = 0x2;
    constexpr int32_t kNotOnlyForViewing = 0x4;
    if (font.Kind == DRV_FONT::THostFontKind::Type1) return kEmbeddable;
    if (font.Info.ProhibitsEditing) return 0;
    return font.Info.ForbidsEmbedding ? kNotOnlyForViewing : kEmbeddable | kNotOnlyForViewing;
}

} // namespace

int32_t pdfAddFontSearchPathA(IPDF* pdf, const char* path, int32_t recursive)
{
    return AddFontSearchPath(pdf, path, recursive);
}

int32_t pdfAddFontSearchPathW(IPDF* pdf, const char16_t* path, int32_t recursive)
{
    return AddFontSearchPath(pdf, path, recursive);
}

int32_t pdfClearHostFonts(IPDF* pdf)
{
    return Succeeded(pdf, "ClearHostFonts", [](CPDFHostFonts& fonts) { fonts.ClearHostFonts(); });
}

int32_t pdfEnumHostFonts(IPDF* pdf, void* userData, THostFontProc callback)
{
    return Value(pdf, "EnumHostFonts", [&](const CPDFHostFonts& fonts) {
        return fonts.EnumHostFonts([&](const THostFontEntry& font, const THostFontEntry& first) {
            // True when the callback answers 0 or there is none. The family string is a temporary
            // that dies when the callback returns, so the callback must copy it to keep it.
            return !callback || callback(userData, FamilyOf(first).c_str(), font.Info.Name.c_str(), StyleOf(font)) == 0;
        });
    });
}

int32_t pdfEnumHostFontsEx(IPDF* pdf, void* userData, THostFontExProc callback)
{
    return Value(pdf, "EnumHostFontsEx", [&](const CPDFHostFonts& fonts) {
        return fonts.EnumHostFonts([&](const THostFontEntry& font, const THostFontEntry& first) {
            // The family and the licence come from first, while the name, style, kind and path
            // come from the font itself.
            return !callback || callback(userData, FamilyOf(first).c_str(), font.Info.Name.c_str(), StyleOf(font),
                                         static_cast<int32_t>(font.Kind), LicenceOf(first), font.Path.c_str()) == 0;
        });
    });
}

int32_t pdfSetCMapDirA(IPDF* pdf, const char* path, int32_t flags)
{
    return SetCMapDir(pdf, path, flags);
}

int32_t pdfSetCMapDirW(IPDF* pdf, const char16_t* path, int32_t flags)
{
    return SetCMapDir(pdf, path, flags);
}

int32_t pdfGetCMapCount(IPDF* pdf)
{
    return Value(pdf, "GetCMapCount", [](const CPDFHostFonts& fonts) { return fonts.CMapCount(); });
}

int32_t pdfGetCMap(IPDF* pdf, int32_t index, TCMapRecord* record)
{
    return Succeeded(pdf, "GetCMap", [&](const CPDFHostFonts& fonts) { fonts.GetCMap(index, record); });
}
