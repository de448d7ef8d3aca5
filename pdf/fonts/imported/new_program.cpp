/*
 * Makes the font program that replaces an imported font's own one or a missing one, together with
 * the name and the character list that go with it. GlyphWithWidth turns a glyph that was found
 * into an entry for the list of glyphs, or throws. MakeNewProgram takes such a list, picks a
 * writer by the class of the source and lets AddFile wrap the bytes. The codes decide between a
 * simple and a composite form, and a source that fits neither ends in an exception.
 */
#include "pdf/fonts/imported/new_program.h"

#include "core/bytes/hex.h"
#include "core/bytes/random.h"
#include "core/text/utf.h"
#include "font/cff/cff_subset.h"
#include "font/truetype/opentype.h"
#include "font/truetype/truetype_subset.h"
#include "font/type1/type1.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr int kMostSurplusWidth = 150;

// The reference points into made.Program, so it holds only as long as that does.
CPDFFontFile& AddFile(TNewProgram& made, CPDFFontFile::TKind kind, Bytes data)
{
    made.Program = std::make_shared<CEmbeddedProgram>(kind);
    CPDFFontFile& file = made.Program->File;
    // The size has to be read before the data is moved into the stream.
    file.Length1 = static_cast<int32_t>(data.size());
    file.Stream = CComprStream(std::move(data));
    return file;
}

// Old Chinese and Korean files have names in other encodings than UTF-8, which PDF/A forbids.
std::string SpellOutForeignBytes(std::string_view name)
{
    // Only the flag matters here. One invalid sequence makes every byte above 0x7F turn into two
    // hex digits, while ASCII stays: the bytes 41 CB become "A" and two digits.
    bool isForeign = false;
    ConvUTF8ToUTF16(name, &isForeign);
    std::string text;
    for (const uint8_t byte : BytesOf(name)) {
        if (isForeign && byte > 0x7F)
            text += BinToHex({&byte, 1});
        else
            text += static_cast<char>(byte);
    }
    return text;
}

std::string CharSetOf(const auto& names)
{
    CStream text;
    for (const std::string_view name : names) {
        if (!name.empty()) text.Printf("/%n", name);
    }
    return std::string(text.Text());
}

void AddType1(TNewProgram& made, const CType1& source, std::span<const TSubsetGlyph> glyphs)
{
    TType1FontFile written = source.WriteFontProgram(glyphs);
    CPDFFontFile& file = AddFile(made, CPDFFontFile::TKind::Type1, std::move(written.Data));
    // These replace the size of the whole file that AddFile has put into Length1.
    file.Length1 = static_cast<int32_t>(written.Length1);
    file.Length2 = static_cast<int32_t>(written.Length2);
    std::vector<std::string_view> names;
    // Glyph 0 is .notdef, which a character list leaves out. The names are those of the whole
    // source, since a Type 1 program isn't cut down.
    for (size_t glyph = 1; glyph < source.GlyphCount(); ++glyph)
        names.push_back(source.GlyphName(static_cast<uint16_t>(glyph)));
    if (std::ranges::find(glyphs, kBlankGlyph, &TSubsetGlyph::Glyph) != glyphs.end()) names.push_back("space");
    made.CharSet = CharSetOf(names);
}

} // namespace

TNewProgram MakeNewProgram(const IRasterFont& source, std::span<const TSubsetGlyph> glyphs, TProgramCodes codes,
                           std::string_view fontName)
{
    const bool isComposite = codes == TProgramCodes::CIDs;
    // An old subset tag goes first, so that the name ends up with just the new one.
    TNewProgram made{nullptr, NameGenerator().Capitals() + "+" + SpellOutForeignBytes(WithoutSubsetTags(fontName)), {}};
    if (const auto* const trueType = dynamic_cast<const CTrueType*>(&source)) {
        using enum TSubsetCodes;
        // Indexed by the value of TProgramCodes, so both must keep the same order: Own is 2 and
        // gives Symbol, CIDs is 3 and gives GlyphIndex.
        constexpr TSubsetCodes kCodes[] = {WinAnsi, MacRoman, Symbol, GlyphIndex};
        AddFile(made, CPDFFontFile::TKind::TrueType,
                WriteFontSubset(*trueType, glyphs, kCodes[static_cast<size_t>(codes)]));
    } else if (const CCFF* const cff = CFFOf(source)) {
        const auto form = isComposite ? TCFFSubsetForm::ByCode : TCFFSubsetForm::Simple;
        TCFFSubset subset = WriteCFFSubset(*cff, glyphs, made.FontName, form);
        AddFile(made, CPDFFontFile::TKind::Other, std::move(subset.Program)).Subtype =
            isComposite ? CPDFFontFile::TSubtype::CIDFontType0C : CPDFFontFile::TSubtype::Type1C;
        if (!isComposite) made.CharSet = CharSetOf(subset.GlyphNames);
    } else if (const auto* const type1 = dynamic_cast<const CType1*>(&source); type1 && !isComposite) {
        // This program stays whole, so the new tag is dropped again.
        made.FontName = SpellOutForeignBytes(fontName);
        AddType1(made, *type1, glyphs);
    } else {
        throw CDrvException(isComposite ? Error::NonEmbeddedCIDFontFound : Error::NonEmbeddedFontFound);
    }
    return made;
}

TSubsetGlyph GlyphWithWidth(TProgramGlyph glyph, uint16_t code, float width, bool isSubstitute)
{
    if (glyph.IsMissing()) throw CDrvException(Error::MissingGlyph);
    const auto wanted = Saturate<uint16_t>(std::fabs(width));
    // Only a surplus counts: for a wanted width of 600, a substitute of 750 passes and one of 751
    // throws. A wanted width of 0 isn't compared.
    if (isSubstitute && wanted != 0 && glyph.Width() - wanted > kMostSurplusWidth &&
        glyph.Program->Info().Name != "Symbol")
        throw CDrvException(Error::GlyphMetricsIncompatible);
    return {glyph.Index, code, 0, wanted};
}

bool HasEmptyNotdef(const IRasterFont& program)
{
    TGlyphOutline outline;
    program.GetGlyphOutline(0, {}, outline);
    return outline.empty();
}

} // namespace Corvane
