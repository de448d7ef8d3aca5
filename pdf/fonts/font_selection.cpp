/*
 * Resolves a request for a font to an entry of a font list, creating the entry if needed. Find
 * first looks through the list, then asks the sources in their order, and keeps the nearest style
 * of a family as a candidate until an exact one turns up. InStyle splits fonts that share a
 * program but were selected in different styles. SelectFont finally notes the code page and style
 * on the result, which later searches rely on. Failures to load leave their code in m_loadError
 * instead of being thrown.
 */
#include "pdf/fonts/font_selection.h"

#include "font/encodings/wide_code_pages.h"
#include "font/font_match.h"
#include "font/truetype/truetype_base.h"
#include "pdf/fonts/host_fonts.h"
#include "pdf/fonts/own/cmap_font.h"
#include "pdf/fonts/own/create_font.h"
#include "pdf/fonts/own/simple_fonts.h"
#include "pdf/fonts/std_font.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr uint16_t kHeaviestRegular = 600; // of a standard font

// A TrueType or OpenType font of letters only counts as symbolic when it was asked for in that code page.
bool IsSymbolFont(const IFont& font)
{
    // For TrueType and OpenType programs the flag alone isn't enough: the program must have a
    // symbol cmap as well. Other fonts pass by the flag.
    const auto* const own = dynamic_cast<const CPDFFontBase*>(&font);
    const auto* const sfnt = own ? dynamic_cast<const CTrueTypeBase*>(own->Source().Program.get()) : nullptr;
    return font.Info().IsSymbolic && (!sfnt || sfnt->FindCMap(kSymbolCMap));
}

// Whether new text in a code page, or in a CMap, can be set in the font. A symbol font ignores the code page.
bool HasCodePage(const IFont& font, int32_t codePage, const TCMapPair* cmap = nullptr)
{
    const TFontInfo& info = font.Info();
    if (info.IsImported) return false;
    // Must come before the code pages are compared: fonts with different CMaps share one code
    // page, so only the CMap tells them apart.
    if (const auto* const mapped = dynamic_cast<const CPDFCMapFont*>(&font))
        return cmap && mapped->CMap().Codes == cmap->Codes;
    if (font.CodePage == codePage) return true;
    if (!IsSymbolFont(font) || cmap) return false;
    const bool isUnicode = info.EncodingMode == TEncodingMode::Unicode;
    // Two-byte text needs a symbol font in Unicode mode and the Unicode code page itself.
    // Single-byte text also goes with the single-byte mode.
    return NeedsTwoBytes(codePage) ? isUnicode && codePage == PDF_CP_UNICODE
                                   : isUnicode || info.EncodingMode == TEncodingMode::SingleByte;
}

// A font that has just the name is exact, unless that is the name of a family.
bool IsExact(const TFontInfo& info, const TFontRequest& request)
{
    return request.Mode != TFontSelMode::FamilyName || info.Style.IsSameFace(request.Style);
}

// The font of the list that suits best, or null.
IFont* FindFont(const TFontList& fonts, const TFontRequest& request)
{
    // Only a family name can give inexact matches. They compete for the best style until an exact
    // one ends the search.
    CBestFontMatch<IFont> match(request.Style);
    for (const auto& font : fonts) {
        const TFontInfo& info = font->Info();
        if (!info.HasName(request.Mode, request.Name) || !HasCodePage(*font, request.Use.CodePage, request.CMap))
            continue;
        if (IsExact(info, request)) return font.get();
        match.Consider(*font, info);
    }
    return match.Best();
}

// The standard font that is asked for, or null. It may still lack the code page.
const TStdFontRecord* FindStdFont(const TFontRequest& request)
{
    const int32_t codePage = request.Use.CodePage;
    if (codePage == PDF_CP_GLYPH_INDEX || request.CMap) return nullptr;
    const bool isLatin = codePage == PDF_CP_1252 || codePage == PDF_CP_MAC_ROMAN || codePage == kCodePagePDFDoc;
    // Standard fonts come in two weights here: a request for 600 still gets the regular face, 700
    // or 900 the bold one.
    TFontStyle face{.Italic = request.Style.Italic};
    if (request.Style.Weight > kHeaviestRegular) face.Weight = 700;
    const auto isWanted = [&](const TStdFontRecord& font) {
        // A family matches whatever the code page is, so the caller has to test that. By its own
        // name a font of letters matches in Latin code pages only. Symbolic families ignore the
        // style.
        if (request.Mode == TFontSelMode::FamilyName)
            return request.Name.IsOf(font.Family.Name) && (font.Family.IsSymbolic || font.Style.IsSameFace(face));
        const std::string_view name = request.Mode == TFontSelMode::FullName ? font.FullName : font.Name;
        return request.Name.IsOf(name) && (font.Family.IsSymbolic || isLatin);
    };
    const auto found = std::ranges::find_if(kStdFonts, isWanted);
    return found == kStdFonts.end() ? nullptr : &*found;
}

IFont* FindFontByFile(const TFontList& fonts, std::string_view path, uint32_t face, int32_t codePage,
                      const TCMapPair* cmap)
{
    // The face counts too, as a collection has several fonts in one file. Fonts loaded from memory
    // have an empty path and so don't match a file.
    const auto found = std::ranges::find_if(fonts, [&](const auto& font) {
        const auto* const own = dynamic_cast<const CPDFFontBase*>(font.get());
        return own && own->Source().Face == face && CompareStr(own->Source().Path, path, TextMatch::NoCase) == 0 &&
               HasCodePage(*own, codePage, cmap);
    });
    return found == fonts.end() ? nullptr : found->get();
}

} // namespace

IFont* FindFontByFile(const TFontList& fonts, std::string_view path, uint32_t face, int32_t codePage)
{
    return FindFontByFile(fonts, path, face, codePage, nullptr);
}

IFont* CFontSelector::SelectFont(const TFontRequest& request)
{
    IFont* const font = Find(request);
    if (!font) return nullptr;
    // A symbol font may have been found under another code page. It takes the requested one, by
    // which the next search finds it directly.
    font->CodePage = request.Use.CodePage;
    // InStyle compares this style later. Other modes don't ask for a style and leave the earlier
    // one.
    if (request.Mode == TFontSelMode::FamilyName) font->SelectedStyle = request.Style;
    return font;
}

IFont* CFontSelector::Find(const TFontRequest& request)
{
    // An inexact match is kept as a fallback, in case no source has anything nearer.
    IFont* const known = FindFont(m_fonts, request);
    if (known && IsExact(known->Info(), request)) return InStyle(*known, request);

    const THostFontEntry* candidate = nullptr;
    for (const int32_t source : m_order) {
        // A standard font ends the search at once, even if an earlier source gave a candidate.
        if (IFont* const font = source == PDF_FONT_SOURCE_STANDARD ? SelectStdFont(request) : nullptr) return font;
        if (request.CMap && source == PDF_FONT_SOURCE_TYPE1) continue;
        const auto* const entry =
            m_core.In<CPDFHostFonts>().FindEntry(source, request.Mode, request.Name, request.Style);
        if (!entry) continue;
        // The error is kept, but later sources still get their chance.
        if (source == PDF_FONT_SOURCE_TYPE1 && !CPDFType1::HasCodePage(request.Use.CodePage)) {
            m_loadError = Error::Type1WithoutUnicode;
            continue;
        }
        // An exact entry decides the search, also when loading it fails and the result is null.
        if (IsExact(entry->Info, request)) return CreateHostFont(*entry, request);
        // The earlier source wins ties.
        if (!candidate || !ReplacesCandidate(candidate->Info.Style, entry->Info.Style, request.Style))
            candidate = entry;
    }
    // A font that is already in the list is replaced only by a nearer one. If the candidate can't
    // be loaded, the known font serves after all.
    const bool isNearer = candidate && (!known || IsNearer(candidate->Info.Style, known->Info().Style, request.Style));
    IFont* const created = isNearer ? CreateHostFont(*candidate, request) : nullptr;
    return created || !known ? created : InStyle(*known, request);
}

// A style that a program lacks is imitated. Each of these has a font of its own, so that its handle leads back to it.
IFont* CFontSelector::InStyle(IFont& known, const TFontRequest& request)
{
    const auto hasStyle = [&](const IFont& font) {
        return request.Mode != TFontSelMode::FamilyName || font.SelectedStyle.IsSameFace(request.Style);
    };
    const auto* const own = dynamic_cast<const CPDFFontBase*>(&known);
    // Fonts without a program of their own, such as standard ones, are returned as they are.
    if (!own || hasStyle(known)) return &known;
    for (const auto& font : m_fonts) {
        const auto* const other = dynamic_cast<const CPDFFontBase*>(font.get());
        // Compares the pointers to the program: say a regular program was selected as regular and
        // is now wanted in bold. A second font on the same program is used if there is one, or
        // else added below.
        if (other && other->Source().Program == own->Source().Program && hasStyle(*font) &&
            HasCodePage(*font, request.Use.CodePage, request.CMap))
            return font.get();
    }
    return m_fonts.emplace_back(CreateFont(own->Source(), request.Use, m_core.Settings, request.CMap)).get();
}

IFont* CFontSelector::SelectStdFont(const TFontRequest& request)
{
    const int32_t codePage = request.Use.CodePage;
    // Form fields may have standard fonts even when the settings turn them off for text.
    const TStdFontRecord* const record = m_core.Settings.UseStdFonts || m_formEncoding ? FindStdFont(request) : nullptr;
    if (!record) return nullptr;
    // Null sends Find on to the next source, with the error kept for the case that none has the
    // font.
    if (!CPDFStdFont::HasCodePage(codePage)) {
        m_loadError = Error::Type1WithoutUnicode;
        return nullptr;
    }
    const auto known = std::ranges::find_if(m_fonts, [&](const auto& font) {
        return font->Info().Name == record->Name && font->SelectedStyle.IsSameFace(request.Style) &&
               HasCodePage(*font, codePage);
    });
    if (known != m_fonts.end()) return known->get();
    // All standard fonts of form fields are made with the one encoding object that the selector
    // was given.
    if (m_formEncoding) return m_fonts.emplace_back(std::make_unique<CPDFStdFont>(*record, *m_formEncoding)).get();
    return m_fonts.emplace_back(std::make_unique<CPDFStdFont>(*record, codePage)).get();
}

IFont* CFontSelector::CreateHostFont(const THostFontEntry& entry, const TFontRequest& request)
{
    // The file may be in the list already, for example under another of its names. Then its
    // program isn't loaded again.
    if (IFont* const known = FindFontByFile(m_fonts, entry.Path, entry.Face, request.Use.CodePage, request.CMap))
        return InStyle(*known, request);
    try {
        // The font joins the list only after loading and creation have succeeded, so an error
        // leaves the list as it was.
        TFontSource source{m_core.In<CPDFHostFonts>().LoadProgram(entry.Path, entry.Face), entry.Path, entry.Face};
        return m_fonts.emplace_back(CreateFont(std::move(source), request.Use, m_core.Settings, request.CMap)).get();
    } catch (const CDrvException& error) {
        // A Type 1 font that is listed but whose file can't be opened gets an error code of its
        // own.
        const bool isGoneType1 = entry.Kind == THostFontKind::Type1 && error.Code() == Error::CannotOpenFile;
        m_loadError = isGoneType1 ? Error::CannotOpenFontFile : error.Code();
        return nullptr;
    }
}

} // namespace Corvane
