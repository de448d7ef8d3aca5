/*
 * Chooses the font class for a program by its engine first, then a given CMap, then the code page.
 * A program that isn't a CTrueTypeBase returns before the last two are looked at, so CPDFType1
 * checks the code page itself. The source is moved only in a return, which keeps the raw program
 * pointer valid for the tests before it.
 */
#include "pdf/fonts/own/create_font.h"

#include "core/errors/error.h"
#include "font/encodings/wide_code_pages.h"
#include "font/truetype/opentype.h"
#include "pdf/fonts/own/cmap_font.h"
#include "pdf/fonts/own/simple_fonts.h"

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

std::unique_ptr<CPDFFontBase> CreateFont(TFontSource source, const TFontUse& use, const TSettings& settings,
                                         const TCMapPair* cmap)
{
    const int32_t codePage = use.CodePage;
    const IRasterFont* const program = source.Program.get();
    if (!dynamic_cast<const CTrueTypeBase*>(program)) return std::make_unique<CPDFType1>(std::move(source), use);
    if (cmap) return std::make_unique<CPDFCMapFont>(std::move(source), use, settings, *cmap);

    const bool hasOneByte = FindCodePage(codePage) || codePage == PDF_CP_SYMBOL;
    if (!hasOneByte && !NeedsTwoBytes(codePage)) throw CDrvException(Error::CodePageNotSupported);
    const auto* const openType = dynamic_cast<const COpenType*>(program);
    if (hasOneByte && !openType) return std::make_unique<CPDFTrueType>(std::move(source), use);

    // A simple font finds CFF glyphs by their names, which are only relied on for these code pages.
    const bool isWestern = codePage == PDF_CP_1252 || codePage == PDF_CP_MAC_ROMAN || codePage == kCodePagePDFDoc;
    if (isWestern && !openType->CFF().IsCIDKeyed()) return std::make_unique<CPDFOpenType>(std::move(source), use);
    // Left for this class are two-byte code pages, and one-byte ones with an OpenType program that
    // is CID-keyed or asked for a non-western page.
    return std::make_unique<CPDFCompositeFont>(std::move(source), use, settings);
}

} // namespace Corvane
