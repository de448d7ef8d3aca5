/*
 * Makes fonts from built-in records of metrics and outlines instead of a font program. The
 * constructor fills m_info, then LoadCodePage picks the codes and flags, then MapCodes finds a
 * glyph and width for each code; both later steps read what the earlier ones stored. Writing needs
 * no font file, and a form font refers to an encoding object that it shares and doesn't own.
 */
#include "pdf/fonts/std_font.h"

#include "core/errors/error.h"
#include "pdf/fonts/font_descriptor.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr char16_t kBullet = 0x2022;
constexpr char16_t kSoftHyphen = 0xAD;

TFontInfo Describe(const TStdFontRecord& font)
{
    TFontInfo info;
    info.Name = font.Name;
    info.FamilyNames.AddName(CString(font.Family.Name));
    info.FullNames.AddName(CString(font.FullName));
    info.Style = font.Style;
    info.Type = PDF_FONT_KIND_TYPE1;
    info.IsFixedPitch = font.Family.IsFixedPitch;
    info.IsSymbolic = font.Family.IsSymbolic;
    info.FirstChar = ' ';
    info.Ascent = font.Family.Ascent;
    info.CapHeight = font.CapHeight;
    info.Descent = font.Family.Descent;
    info.BoundingBox = font.BoundingBox;
    info.ItalicAngle = font.ItalicAngle();
    info.StrikeOutPos = font.StrikeOutPos;
    info.StrikeOutSize = font.kStrikeOutSize;
    info.UnderlinePos = font.kUnderlinePos;
    info.UnderlineSize = font.kUnderlineSize;
    // The first width belongs to glyph 0, the one MapCodes falls back to when nothing else fits.
    info.MissingWidth = font.Widths.front();
    info.Weight = font.Weight();
    return info;
}

} // namespace

bool CPDFStdFont::HasCodePage(int32_t codePage)
{
    constexpr int32_t kCodePages[] = {PDF_CP_1252, PDF_CP_SYMBOL, PDF_CP_MAC_ROMAN, kCodePageStandard, kCodePagePDFDoc};
    return std::ranges::find(kCodePages, codePage) != std::end(kCodePages);
}

CPDFStdFont::CPDFStdFont(const TStdFontRecord& font, int32_t codePage) : m_font(font)
{
    if (!HasCodePage(codePage)) throw CDrvException(Error::Type1WithoutUnicode);
    m_info = Describe(font);
    Style = SelectedStyle = m_info.Style;
    CodePage = codePage;
    LoadCodePage(codePage);
    MapCodes();
}

// Delegates first, so the codes are mapped before the encoding is attached. A symbolic font
// ignores the encoding, as LoadCodePage has given it its own codes. Only the address is kept, so
// the encoding must outlive the font.
CPDFStdFont::CPDFStdFont(const TStdFontRecord& font, CPDFEncoding& pdfDocEncoding) : CPDFStdFont(font, kCodePagePDFDoc)
{
    m_isFormFont = true;
    SetName(std::string(font.ResourceName));
    if (!m_info.IsSymbolic) m_encoding = &pdfDocEncoding;
}

void CPDFStdFont::LoadCodePage(int32_t codePage)
{
    // The codes of a Latin font itself are those of the standard encoding.
    if (m_info.IsSymbolic)
        codePage = PDF_CP_SYMBOL;
    else if (codePage == PDF_CP_SYMBOL)
        codePage = kCodePageStandard;
    // May differ from CodePage, which keeps what was asked for: a symbolic font asked for
    // Windows-1252 has the symbol page here, and a Latin one asked for the symbol page has the
    // standard encoding.
    m_baseCodePage = codePage;
    FillCodeTable(m_codes, codePage);
    // The no-break space, 160 here and 202 in Mac Roman, becomes a plain space, so MapCodes gives
    // it that glyph and width.
    if (codePage == PDF_CP_1252) m_codes[160] = ' ';
    if (codePage == PDF_CP_MAC_ROMAN) m_codes[202] = ' ';

    using Flags = CPDFFontDescriptor::TFlags;
    const bool hasOwnCodes = codePage == PDF_CP_SYMBOL || codePage == kCodePageStandard;
    // The standard encoding counts as the font's own codes too, so a Latin font is flagged
    // Symbolic with it.
    m_info.Flags = hasOwnCodes ? Flags::Symbolic : Flags::Nonsymbolic;
    if (m_info.IsFixedPitch) m_info.Flags |= Flags::FixedPitch;
    if (m_info.ItalicAngle != 0) m_info.Flags |= Flags::Italic;
    if (m_info.Weight > 500) m_info.Flags |= Flags::ForceBold;
}

void CPDFStdFont::MapCodes()
{
    // Windows-1252 shows a bullet for what it doesn't define.
    const uint16_t undefined = m_baseCodePage == PDF_CP_1252 ? m_font.FindGlyph(kBullet).value_or(0) : uint16_t{0};
    m_widths.resize(m_codes.size());
    for (size_t code = 0; code < m_codes.size(); ++code) {
        // ISO 32000-1, D.2, gives the hyphen two codes in Windows-1252.
        const bool isSoftHyphen = m_baseCodePage == PDF_CP_1252 && m_codes[code] == kSoftHyphen;
        // Only the lookup sees a hyphen. Code 173 shows and measures like one, while m_codes still
        // holds the soft hyphen.
        const char16_t character = isSoftHyphen ? u'-' : m_codes[code];
        // A character above the space that the font lacks gets the bullet in Windows-1252 and
        // glyph 0 in other code pages. The space and the control characters never turn into
        // bullets.
        m_glyphs[code] = m_font.FindGlyph(character).value_or(character > ' ' ? undefined : 0);
        // Taken from the glyph that was really chosen, so a code shown as a bullet also has the
        // bullet's width.
        m_widths[code] = m_font.Widths[m_glyphs[code]];
    }
}

void CPDFStdFont::AppendOutline(uint32_t code, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    // Only the low byte of the code counts, so 0x141 would draw the glyph of 0x41.
    m_font.AppendOutline(m_glyphs[static_cast<uint8_t>(code)], matrix, outline);
}

void CPDFStdFont::ForEachChild(const Visitor& visit) const
{
    // The shared encoding is visited from each form font that uses it.
    if (m_encoding) visit(*m_encoding);
    VisitKeptObjects(visit);
}

void CPDFStdFont::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    // No widths or descriptor are written, which PDF allows for the standard 14 fonts because
    // viewers bring their own metrics.
    out.Write("/Type/Font/Subtype/Type1");
    if (m_isFormFont) out.Printf("/Name%n", Name());
    out.Printf("/BaseFont/%s", m_info.Name);
    // The attached encoding goes first. With the symbol page or the standard encoding no entry is
    // written, and viewers use the codes built into the font.
    if (m_encoding)
        writer.WriteReference("/Encoding", m_encoding);
    else if (m_baseCodePage == PDF_CP_1252)
        out.Write("/Encoding/WinAnsiEncoding");
    else if (m_baseCodePage == PDF_CP_MAC_ROMAN)
        out.Write("/Encoding/MacRomanEncoding");
    writer.EndDictionary(*this);
}

} // namespace Corvane
