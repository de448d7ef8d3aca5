#include "pdf/conformance/font_rules.h"

#include "core/objects/written_value.h"
#include "pdf/conformance/findings.h"
#include "pdf/conformance/font_substitutes.h"
#include "pdf/conformance/shown_codes.h"
#include "pdf/fonts/font_family.h"
#include "pdf/fonts/imported/imported_font.h"
#include "pdf/fonts/own/simple_font.h"
#include "pdf/fonts/std_font.h"
#include "pdf/fonts/std_font_names.h"
#include "pdf/rewriting/content_walk.h"
#include "pdf/rewriting/document_content.h"

#include <algorithm>
#include <string>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

using TCodes = std::set<uint32_t>;

bool HasOwnProgram(const IFont& font)
{
    return font.Info().IsEmbedded && font.Info().Type != PDF_FONT_KIND_TYPE3;
}

// An engine tells of a damaged glyph only in its log, and the document's may be full. So it's loaded once more.
bool IsDamaged(const CPDFImportedFont& font, const TCodes& codes)
{
    if (!font.Program()) return true;
    const CPDFFontFile& file = *font.Descriptor()->FontFile;
    TLockRecord lock;
    CErrorLog log(lock);
    CEmbeddedProgram copy(file.Kind);
    copy.File.Subtype = file.Subtype;
    copy.File.Stream = CComprStream(file.Stream.Decoded());
    const IRasterFont* const engine = copy.Engine(log);
    if (!engine) return true;

    log.Clear();
    for (const uint32_t code : codes) {
        TGlyphOutline outline;
        if (const TProgramGlyph glyph = font.FindGlyph(code); glyph.Program)
            engine->GetGlyphOutline(glyph.Index, {}, outline);
    }
    return log.Count() != 0;
}

// Written anew, it follows the rules of the standard, whoever made it. PDF/A-1 knows no OpenType programs, whose
// outlines then stand alone.
void RewriteProgram(CPDFImportedFont& font, const TCodes& codes)
{
    if (IsDamaged(font, codes)) throw CDrvException(Error::DamagedFont);
    font.PrepareEmbedding(codes);
}

class CFontPass
{
public:
    CFontPass(CFindings& findings, const TFontPassOptions& options)
        : m_findings(findings), m_substitutes(findings.Core.In<CPDFFontSubstitutes>()), m_options(options)
    {}

    // These throw what they find.
    void Treat(IFont& font, const TCodes& codes);
    bool HasLeftOut() const { return m_hasLeftOut; }

private:
    void TreatOwn(CPDFFontBase& font, const TCodes& codes);
    void CheckCMap(const IFont& font) const;
    void EmbedSubstitute(IFont& font, const TCodes& codes);
    TFontProgram AskHost(IFont& font);

    CFindings& m_findings;
    CPDFFontSubstitutes& m_substitutes;
    const TFontPassOptions& m_options;
    bool m_hasLeftOut = false;
};

void CFontPass::Treat(IFont& font, const TCodes& codes)
{
    if (auto* const own = dynamic_cast<CPDFFontBase*>(&font)) return TreatOwn(*own, codes);
    auto* const imported = dynamic_cast<CPDFImportedFont*>(&font);
    if (!font.Info().IsEmbedded)
        EmbedSubstitute(font, codes);
    else if (imported && HasOwnProgram(font))
        RewriteProgram(*imported, codes);
    // From part 2 on, not even a blank may be .notdef.
    const auto isMissing = [&](uint32_t code) { return imported->FindGlyph(code).IsMissing(); };
    if (m_findings.Part > 1 && imported && font.Info().Type == PDF_FONT_KIND_COMPOSITE &&
        std::ranges::any_of(codes, isMissing))
        throw CDrvException(Error::MissingGlyph);
    CheckCMap(font);
}

void CFontPass::TreatOwn(CPDFFontBase& font, const TCodes& codes)
{
    auto* const simple = dynamic_cast<CPDFSimpleFont*>(&font);
    if (!font.Info().IsEmbedded) {
        if (m_options.ToleratesMissingFonts && (!simple || font.Info().ForbidsEmbedding)) {
            m_hasLeftOut = true;
            return;
        }
        if (!simple) throw CDrvException(Error::NonEmbeddedCIDFontFound);
        simple->RequireProgram();
    }
    const auto isMissing = [&](uint32_t code) { return simple ? font.LackingCodes()[code] : code == 0; };
    if (std::ranges::any_of(codes, isMissing)) throw CDrvException(Error::MissingGlyph);
}

// PDF/A-1 knows no predefined CMaps but those of identity, and the other parts none that only leads to CIDs.
void CFontPass::CheckCMap(const IFont& font) const
{
    if (font.Info().Type != PDF_FONT_KIND_COMPOSITE) return;
    const CWrittenValue encoding = CWrittenValue(font)["/Encoding"];
    const std::string_view name = (encoding.IsStream() ? encoding["/UseCMap"] : encoding).Name();
    const bool isIdentity = name.empty() || name == "/Identity-H" || name == "/Identity-V";
    if (m_findings.Part == 1 ? !isIdentity : name.starts_with("/Adobe-")) throw CDrvException(Error::CMapNotEmbedded);
}

void CFontPass::EmbedSubstitute(IFont& font, const TCodes& codes)
{
    const bool isComposite = font.Info().Type == PDF_FONT_KIND_COMPOSITE;
    const bool isTolerant = m_options.ToleratesMissingFonts;
    const bool staysAlone = isTolerant && (isComposite || dynamic_cast<const CPDFStdFont*>(&font));
    TFontProgram substitute = staysAlone ? nullptr : m_substitutes.Find(font);
    if (isTolerant && (!substitute || substitute->Info().ForbidsEmbedding)) {
        m_hasLeftOut = true;
        return;
    }
    if (!substitute && !isComposite && m_options.OnFontNotFound) substitute = AskHost(font);
    if (!substitute) throw CDrvException(isComposite ? Error::NonEmbeddedCIDFontFound : Error::NonEmbeddedFontFound);
    m_substitutes.Embed(font, codes, *substitute);
}

TFontProgram CFontPass::AskHost(IFont& font)
{
    CPDFCore& core = m_findings.Core;
    const TFontInfo& info = font.Info();
    const TStdFontRecord* const standard = StdFontFromName(info.Name);
    const std::string name(standard ? standard->Name : BuildFamilyNameAndStyle(font.Descriptor(), info.Name).Name);
    const int32_t answer = m_options.OnFontNotFound(
        m_options.UserData, &font, name.c_str(), static_cast<int32_t>((standard ? standard->Style : info.Style).Word()),
        standard ? static_cast<int32_t>(standard - kStdFonts.data()) : -1,
        standard ? standard->Family.IsSymbolic : info.IsSymbolic);
    if (core.IsGone()) throw CStoppedException(core.LastError());
    TFontProgram substitute = m_substitutes.Find(font);
    if (answer == -1) throw CDrvException(Error::OperationCanceled);
    if (answer < 0 && substitute) throw CDrvException(std::max(answer, -INT32_MAX));
    return substitute;
}

CShownCodes FindShownCodes(CPDFCore& core)
{
    CShownCodes shown;
    CContentWalk walk(core, {.FollowsFonts = true});
    for (CPDFPage* const page : AllPages(core)) {
        for (walk.BeginPage(*page); walk.NextContent();)
            walk.Read(walk.Owner().Read().Data, [&](const TOperation& operation) { shown.See(walk, operation); });
    }
    return shown;
}

bool Repair(CPDFFontSubstitutes& substitutes, IFont& font, const TCodes& codes)
{
    const TFontProgram substitute = substitutes.Find(font);
    try {
        if (substitute) substitutes.Embed(font, codes, *substitute);
        return substitute != nullptr;
    } catch (const CDrvException& error) {
        if (error.Code() == Error::OutOfMemory) throw;
        return false;
    }
}

} // namespace

bool WalkDocFonts(CFindings& findings, const CShownCodes& shown, const TFontPassOptions& options)
{
    CFontPass pass(findings, options);
    for (IFont* const font : shown.Fonts()) {
        try {
            pass.Treat(*font, shown.Of(*font));
        } catch (const CStoppedException&) {
            throw;
        } catch (const CDrvException& error) {
            if (error.Code() == Error::OperationCanceled) throw CDrvException(MadeFatal(error.Code()));
            findings.Add(error.Code(), font->Info().Name);
        }
    }
    return !pass.HasLeftOut();
}

int32_t CheckAndRepairFonts(CPDFCore& core)
{
    RequireRewritable(core);
    const CShownCodes shown = FindShownCodes(core);
    int32_t replaced = 0;
    std::vector<std::string> left;
    for (IFont* const font : shown.Fonts()) {
        const auto* const imported = dynamic_cast<const CPDFImportedFont*>(font);
        if (!imported || !HasOwnProgram(*font) || !IsDamaged(*imported, shown.Of(*font))) continue;
        if (Repair(core.In<CPDFFontSubstitutes>(), *font, shown.Of(*font)))
            ++replaced;
        else
            left.push_back(font->Info().Name);
    }
    for (const std::string& name : left) {
        core.ClearLastError(); // or only the first would be told
        core.Warn(Error::CannotReplaceDamagedFont, {name});
    }
    if (!left.empty()) throw CDrvException(Error::DamagedFont);
    return replaced;
}

} // namespace Corvane
