/*
 * Makes font objects from the font dictionaries of a file and hands them to the document's
 * CPDFFonts. ImportFont is the entry: it runs under importer.Once, lets MakeFont pick a maker by
 * /Subtype, and registers the result. The makers combine what the readers of font dictionaries
 * return into one object. A simple font that turns out to be a plain standard font becomes a
 * CPDFStdFont instead of an imported one.
 */
#include "pdf/fonts/fonts.h"

#include "pdf/fonts/imported/ansi_font.h"
#include "pdf/fonts/imported/type3_font.h"
#include "pdf/fonts/std_font.h"
#include "pdf/fonts/std_font_names.h"
#include "pdf/import/font_dictionaries.h"
#include "pdf/import/parts.h"
#include "pdf/import/resources.h"

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

// A Latin standard font of which the file tells nothing but a usual encoding is the very font that new text would get.
std::unique_ptr<IFont> MakePlainStdFont(const TFontDictInfo& dict, const TSimpleFontCodes& codes)
{
    const TStdFontRecord* const font = StdFontFromName(dict.BaseFont);
    // The record must bear exactly the name in the file, so a match by some other spelling does
    // not count.
    if (!font || font->Name != dict.BaseFont || font->Family.IsSymbolic) return nullptr;
    if (dict.Descriptor || dict.ToUnicode || !codes.Widths.empty() || !codes.Differences.empty()) return nullptr;
    switch (codes.BaseEncoding) {
    case CPDFEncoding::TBase::WinAnsi: return std::make_unique<CPDFStdFont>(*font, PDF_CP_1252);
    case CPDFEncoding::TBase::MacRoman: return std::make_unique<CPDFStdFont>(*font, PDF_CP_MAC_ROMAN);
    case CPDFEncoding::TBase::None: return std::make_unique<CPDFStdFont>(*font, kCodePageStandard);
    // MacExpert ends here, and the font is then made as a CPDFAnsiFont.
    default: return nullptr;
    }
}

std::unique_ptr<IFont> MakeSimpleFont(CImporter& importer, int32_t type, const CFileValue& value)
{
    TFontDictInfo dict = ReadFontDictInfo(importer, type, value, value["/FontDescriptor"]);
    TSimpleFontCodes codes = ReadSimpleFontCodes(importer, value);
    // This check only looks at both structures, so it has to come before they are moved from.
    if (auto standard = MakePlainStdFont(dict, codes)) return standard;
    return std::make_unique<CPDFAnsiFont>(importer.Core(), std::move(dict), std::move(codes));
}

std::unique_ptr<IFont> MakeType0Font(CImporter& importer, const CFileValue& value)
{
    const CFileValue descendants = value["/DescendantFonts"];
    // Only the first descendant is used; a value that is no array is taken as the descendant
    // itself.
    const CFileValue descendant = descendants.IsArray() ? descendants[size_t{0}] : descendants;
    TFontDictInfo dict = ReadFontDictInfo(importer, PDF_FONT_KIND_COMPOSITE, value, descendant["/FontDescriptor"]);
    dict.DescendantName = ReadFontName(descendant["/BaseFont"]);
    return std::make_unique<CPDFType0>(importer.Core(), std::move(dict), ReadCMapSource(importer, value["/Encoding"]),
                                       ReadCIDFont(importer, descendant));
}

std::unique_ptr<IFont> MakeType3Font(CImporter& importer, const CFileValue& value)
{
    // The default matrix scales a thousand glyph units to one, so a width of 500 becomes 0.5.
    auto font = std::make_unique<CPDFType3>(
        importer.Core(), ReadFontDictInfo(importer, PDF_FONT_KIND_TYPE3, value, value["/FontDescriptor"]),
        ReadSimpleFontCodes(importer, value),
        value["/FontMatrix"].Matrix().value_or(CMatrix{0.001, 0, 0, 0.001, 0, 0}));
    const CFileValue procedures = value["/CharProcs"];
    // The index is wider than a byte because a uint8_t would wrap from 255 to 0 and the loop would
    // not end. The font must exist by now, as it is what tells the procedure name of a code.
    for (size_t i = 0; i <= UINT8_MAX; ++i) {
        const auto code = static_cast<uint8_t>(i);
        const std::string_view name = font->ProcedureName(code);
        if (name.empty()) continue;
        const CFileValue procedure = procedures["/" + std::string(name)];
        if (procedure.IsStream()) font->Procedures.emplace(code, importer.Stream(procedure));
    }
    return font;
}

std::unique_ptr<IFont> MakeFont(CImporter& importer, const CFileValue& value)
{
    const std::string subtype = value["/Subtype"].Name();
    // A descendant is no font by itself.
    if (!value.IsDictionary() || value.IsStream() || subtype.starts_with("/CIDFont")) return nullptr;
    if (subtype == "/Type0") return MakeType0Font(importer, value);
    if (subtype == "/Type3") return MakeType3Font(importer, value);
    if (subtype == "/TrueType") return MakeSimpleFont(importer, PDF_FONT_KIND_TRUETYPE, value);
    if (subtype == "/MMType1") return MakeSimpleFont(importer, PDF_FONT_KIND_MULTIPLE_MASTER, value);
    // A missing or unknown subtype still passes as Type1 if there is a /BaseFont.
    if (subtype != "/Type1" && !value["/BaseFont"]) return nullptr;
    return MakeSimpleFont(importer, PDF_FONT_KIND_TYPE1, value);
}

} // namespace

// Returns null for a value that is no font. Otherwise CPDFFonts owns the font, and the caller gets
// a plain pointer.
IFont* ImportFont(CImporter& importer, const CFileValue& value)
{
    return importer.Once<IFont>(value, [&]() -> IFont* {
        std::unique_ptr<IFont> made = MakeFont(importer, value);
        // Taken before the move below, which leaves made empty.
        IFont* const font = made.get();
        if (!font) return nullptr;
        importer.KeepAsRead(*font, value);
        importer.In<CPDFFonts>().Add(std::move(made));
        // The resources of a Type 3 font may name fonts in turn, even this one, so they are
        // imported by a postponed task and not within this call. The task holds a bare pointer, so
        // the font must still exist when it runs.
        if (auto* const type3 = dynamic_cast<CPDFType3*>(font))
            importer.Later(
                [&importer, type3, value] { type3->Resources = ImportResources(importer, value["/Resources"]); });
        return font;
    });
}

} // namespace Corvane
