/*
 * Sets up simple fonts for TrueType, OpenType with CFF, and Type 1 programs. Their constructors
 * map the codes, decide on embedding and end with Describe, in that order, as each step reads what
 * the one before has set. Embed runs later, from CPDFSimpleFont::Write, and hands over either a
 * subset for the used glyphs or, for Type 1, the whole program.
 */
#include "pdf/fonts/own/simple_fonts.h"

#include "core/errors/error.h"
#include "font/cff/cff_subset.h"
#include "font/truetype/opentype.h"
#include "font/truetype/truetype_subset.h"
#include "font/type1/type1.h"

#include <corvane.h>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

CPDFSimpleSfntFont::CPDFSimpleSfntFont(TFontSource source, const TFontUse& use) : CPDFSimpleFont(std::move(source), use)
{
    const CSfntEncoding encoding = Program<CTrueTypeBase>().EncodingFor(use.CodePage, false);
    // A cmap with a symbol base overrides the requested code page, so from here on the font counts
    // as a symbol font.
    int32_t codePage = encoding.SymbolBase() ? PDF_CP_SYMBOL : use.CodePage;
    if (encoding.HasPlainSymbolCMap()) {
        if (codePage == PDF_CP_SYMBOL) throw CDrvException(Error::FontDoesNotSupportSymbolEncoding);
        if (m_info.FamilyNames.HasKey({"Zapf Dingbats", TextMatch::NoSpacesNoCase})) codePage = PDF_CP_ZAPF_DINGBATS;
    }
    MapCodes(codePage, encoding.SymbolBase().value_or(0),
             [&](char16_t character) { return encoding.Glyph(character); });
    // Another font could only stand in for it where the codes tell the characters.
    m_info.IsEmbedded = (use.Embed || !HasNamedEncoding()) && !m_info.ForbidsEmbedding;
}

CPDFTrueType::CPDFTrueType(TFontSource source, const TFontUse& use) : CPDFSimpleSfntFont(std::move(source), use)
{
    m_info.Type = PDF_FONT_KIND_TRUETYPE;
    // Such a subset is written with symbol codes, which don't tell the characters, so text
    // extraction depends on the CMap.
    m_hasToUnicode = m_info.IsEmbedded && !HasNamedEncoding();
    // An embedded font for code page 1250 has the Symbolic flag though m_info.IsSymbolic is false.
    // This matches Embed, which writes symbol codes for it.
    Describe(CPDFFontFile::TKind::TrueType, m_info.IsEmbedded ? !HasNamedEncoding() : m_info.IsSymbolic);
}

void CPDFTrueType::Embed(TGlyphs glyphs)
{
    const TSubsetCodes named = BaseCodePage() == PDF_CP_1252 ? TSubsetCodes::WinAnsi : TSubsetCodes::MacRoman;
    SetProgramFile(WriteFontSubset(Program<CTrueType>(), glyphs, HasNamedEncoding() ? named : TSubsetCodes::Symbol));
}

CPDFOpenType::CPDFOpenType(TFontSource source, const TFontUse& use) : CPDFSimpleSfntFont(std::move(source), use)
{
    m_info.Type = PDF_FONT_KIND_TYPE1;
    // Has to be set before the font can be embedded later, as RequireProgram tells CFF from Type 1
    // by it.
    m_info.FileType = kFileTypeCFF;
    // Symbol fonts have other signs in the place of letters. Only their names tell which.
    m_mayHaveOtherNames = Program().GlyphName(Program().FindGlyph('a')) == "a";
    Describe(CPDFFontFile::TKind::Other, m_info.IsSymbolic);
}

void CPDFOpenType::Embed(TGlyphs glyphs)
{
    const std::string fontName = BaseFont().Text().substr(1);
    TCFFSubset subset = WriteCFFSubset(Program<COpenType>().CFF(), glyphs, fontName, TCFFSubsetForm::Simple);
    CStream names;
    for (const std::string_view name : subset.GlyphNames) names.Printf("/%n", name);
    m_descriptor->CharSet = CString(names.Text());
    m_file->Subtype = CPDFFontFile::TSubtype::Type1C;
    SetProgramFile(std::move(subset.Program));
}

bool CPDFType1::HasCodePage(int32_t codePage)
{
    return (codePage >= 0 && codePage < PDF_CP_UNICODE) || codePage == PDF_CP_MAC_ROMAN ||
           codePage == kCodePageStandard || codePage == kCodePagePDFDoc;
}

CPDFType1::CPDFType1(TFontSource source, const TFontUse& use) : CPDFSimpleFont(std::move(source), use)
{
    if (!HasCodePage(use.CodePage)) throw CDrvException(Error::Type1WithoutUnicode);
    // This check has to come before MapCodes, which overwrites m_info.IsSymbolic with whether the
    // mapped code page is the symbol one.
    if (use.CodePage == PDF_CP_SYMBOL && !m_info.IsSymbolic)
        throw CDrvException(Error::FontDoesNotSupportSymbolEncoding);
    const std::string_view name = WithoutSubsetTags<char>(m_info.Name);
    // Dingbats fonts use their own codes whichever accepted code page was asked for, so a request
    // for Windows-1252 also ends up with FindGlyphByCode.
    const int32_t codePage = name == "ZapfDingbats" || name == "Dingbats" ? PDF_CP_SYMBOL : use.CodePage;
    MapCodes(codePage, 0, [&](char16_t character) {
        return codePage == PDF_CP_SYMBOL ? Program().FindGlyphByCode(static_cast<uint8_t>(character))
                                         : Program().FindGlyph(character);
    });
    m_info.Type = PDF_FONT_KIND_TYPE1;
    m_info.FirstChar = ' ';
    m_info.LastChar = 255;
    m_info.IsEmbedded = use.Embed || codePage != PDF_CP_1252;
    Describe(CPDFFontFile::TKind::Type1, codePage == PDF_CP_SYMBOL || codePage == kCodePageStandard);
}

bool CPDFType1::NeedsDifferences() const
{
    // The program's own info is asked, because MapCodes has replaced the flag in m_info. A
    // Windows-1252 font needs the dictionary only if some used glyph isn't found by its usual
    // name.
    return BaseCodePage() != PDF_CP_1252 || Program().Info().IsSymbolic || !Differences().empty();
}

void CPDFType1::Embed(TGlyphs)
{
    TType1FontFile file = Program<CType1>().WriteFontProgram();
    SetProgramFile(std::move(file.Data));
    // SetProgramFile has put the size of the whole program into Length1, so the lengths of the
    // parts must be set after it.
    m_file->Length1 = static_cast<int32_t>(file.Length1);
    m_file->Length2 = static_cast<int32_t>(file.Length2);
}

} // namespace Corvane
