#include "pdf/conformance/font_substitutes.h"

#include "core/objects/as_read.h"
#include "core/text/utf.h"
#include "font/font_aliases.h"
#include "font/truetype/opentype.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/host_fonts.h"
#include "pdf/fonts/imported/ansi_font.h"
#include "pdf/fonts/imported/substitute_fonts.h"
#include "pdf/fonts/std_font_names.h"

#include <algorithm>
#include <memory>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

// A Type 1 program is of no use to a composite font.
CPDFHostFonts::TOrder SearchOrderFor(const TFontInfo& font)
{
    const auto order = SubstituteOrder(font.Type);
    return font.Type == PDF_FONT_KIND_COMPOSITE ? order.first(2) : order;
}

// A simple font finds CFF glyphs by their names. A program that has CIDs instead is of no use to it.
TFontProgram UsableIn(const IFont& font, TFontProgram program)
{
    const CCFF* const cff = program && font.Info().Type != PDF_FONT_KIND_COMPOSITE ? CFFOf(*program) : nullptr;
    return cff && cff->IsCIDKeyed() ? nullptr : program;
}

// An imported font that shows these codes as a standard font does, and can take a program.
std::unique_ptr<CPDFAnsiFont> MakeTwin(CPDFCore& core, const IFont& font, const std::set<uint32_t>& shown)
{
    const TStdFontRecord& record = *StdFontFromName(font.Info().Name);
    TSimpleFontCodes codes{.Widths = {font.Widths().begin(), font.Widths().end()}};
    const bool isWinAnsi = font.CodePage == PDF_CP_1252 && !record.Family.IsSymbolic;
    if (isWinAnsi) {
        codes.BaseEncoding = CPDFEncoding::TBase::WinAnsi;
    } else if (!record.Family.IsSymbolic) {
        for (const uint32_t code : shown) {
            if (const auto glyph = record.FindGlyph(font.Codes()[code]))
                codes.Differences.emplace(code, record.GlyphName(*glyph));
        }
    }

    TKeptArray widths;
    for (const double width : codes.Widths) widths.Items.emplace_back(width);
    auto twin =
        std::make_unique<CPDFAnsiFont>(core, TFontDictInfo{PDF_FONT_KIND_TYPE1, font.Info().Name}, std::move(codes));
    twin->SetEntry("/Type", TKeptName{"/Font"});
    twin->SetEntry("/FirstChar", 0);
    twin->SetEntry("/LastChar", UINT8_MAX);
    twin->SetEntry("/Widths", std::move(widths));
    if (isWinAnsi) twin->SetEntry("/Encoding", TKeptName{"/WinAnsiEncoding"});
    return twin;
}

} // namespace

void CPDFFontSubstitutes::Replace(const IFont& font, const CString& name, int32_t style)
{
    const std::string text = ConvUTF16ToUTF8(name.UTF16());
    const TFontFamily family{text, true, TFontStyle::FromWord(static_cast<uint32_t>(style))};
    TFontProgram program =
        UsableIn(font, m_core.In<CPDFHostFonts>().FindProgram(SearchOrderFor(font.Info()), text, family));
    if (!program) throw CDrvException(Error::FontNotFound);
    m_chosen[&font] = std::move(program);
}

TFontProgram CPDFFontSubstitutes::Find(const IFont& font) const
{
    if (const auto chosen = m_chosen.find(&font); chosen != m_chosen.end()) return chosen->second;
    auto& host = m_core.In<CPDFHostFonts>();
    const auto order = SearchOrderFor(font.Info());
    // The name of a composite font may end with that of its CMap.
    const bool hasOwnName =
        font.Info().Type == PDF_FONT_KIND_COMPOSITE && font.Descriptor() && !font.Descriptor()->FontName.IsEmpty();
    const std::string_view name =
        WithoutSubsetTags<char>(hasOwnName ? std::string_view(font.Descriptor()->FontName.Name()) : font.Info().Name);

    TFontProgram program =
        UsableIn(font, host.FindProgram(order, name, BuildFamilyNameAndStyle(font.Descriptor(), name)));
    if (const TStdFontRecord* const standard = StdFontFromName(name); standard && !program)
        program = host.FindFamilyProgram(order, standard->Family.HostFamily, standard->Style);
    if (const auto alias = FindFontAlias(name); alias && !program)
        program = host.FindFamilyProgram(order, alias->Family, alias->Style);
    return program;
}

void CPDFFontSubstitutes::Embed(IFont& font, const std::set<uint32_t>& codes, const IRasterFont& substitute)
{
    if (substitute.Info().ForbidsEmbedding) throw CDrvException(Error::FontEmbeddingRequired);
    if (auto* const imported = dynamic_cast<CPDFImportedFont*>(&font))
        return imported->PrepareEmbedding(codes, &substitute);

    // Content refers to the standard font, which is written with the dictionary of its twin.
    auto twin = MakeTwin(m_core, font, codes);
    twin->PrepareEmbedding(codes, &substitute);
    font.SetAsRead({TKeptDictionary{twin->KeptEntries()}});
    m_core.In<CPDFFonts>().AddFormFont(std::move(twin));
}

} // namespace Corvane
