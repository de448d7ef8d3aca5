/*
 * Holds what the fonts made from a program share: their info, descriptor and font file object. A
 * derived constructor first settles m_info.IsEmbedded and then calls Describe, because both the
 * subset tag and the file object depend on it. The program's bytes come much later, through
 * SetProgramFile, when the glyphs in use are known.
 */
#include "pdf/fonts/own/font_base.h"

#include "core/bytes/random.h"
#include "font/truetype/truetype_base.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr uint16_t kHeaviestRegular = 500;

uint32_t ComputeDescriptorFlags(const IRasterFont& program, bool isSymbolic)
{
    using enum CPDFFontDescriptor::TFlags;
    const TFontInfo& info = program.Info();
    uint32_t flags = isSymbolic ? Symbolic : Nonsymbolic;
    if (info.IsFixedPitch) flags |= FixedPitch;
    if (info.ItalicAngle != 0) flags |= Italic;
    if (info.Weight > kHeaviestRegular) flags |= ForceBold;
    if (const auto* const sfnt = dynamic_cast<const CTrueTypeBase*>(&program)) {
        if (sfnt->IsScriptFamily()) flags |= Serif;
        if (sfnt->IsDecorativeFamily()) flags |= Script;
    }
    return flags;
}

// Viewers look for TrueType fonts by their family and style (ISO 32000-1, 9.6.3).
std::string FamilyAndStyle(const TFontInfo& info)
{
    CString family = info.FamilyNames.First();
    family.RemoveSpaces();
    const std::string style =
        std::string(info.Style.Weight > kHeaviestRegular ? "Bold" : "") + (info.Style.Italic ? "Italic" : "");
    return ConvUTF16ToUTF8(family.UTF16()) + (style.empty() ? "" : ",") + style;
}

} // namespace

CPDFFontBase::CPDFFontBase(TFontSource source, const TFontUse& use)
    : m_source(std::move(source)), m_isForForm(use.IsForForm)
{
    m_info = Program().Info();
    // The copied info brings the program's file type along. It goes back to the default, so that
    // it differs only where a derived constructor sets it, as CPDFOpenType does.
    m_info.FileType = TFontInfo().FileType;
    Style = SelectedStyle = m_info.Style;
    CodePage = use.CodePage;
}

std::string CPDFFontBase::NameInFile(CPDFFontFile::TKind fileKind) const
{
    const std::string name = fileKind == CPDFFontFile::TKind::TrueType ? FamilyAndStyle(m_info) : m_info.Name;
    // Type 1 programs are embedded whole and form fonts keep all their codes, so neither gets a
    // tag.
    const bool isSubset = m_info.IsEmbedded && !m_isForForm && fileKind != CPDFFontFile::TKind::Type1;
    return isSubset ? NameGenerator().Capitals() + "+" + name : name;
}

// Can run twice: CPDFSimpleFont::RequireProgram calls it again after switching embedding on, which
// makes the file object and builds the name anew.
void CPDFFontBase::Describe(CPDFFontFile::TKind fileKind, bool hasSymbolicFlag)
{
    if (m_info.IsEmbedded) m_file = std::make_unique<CPDFFontFile>(fileKind);
    m_info.Flags = ComputeDescriptorFlags(Program(), hasSymbolicFlag);
    m_info.MissingWidth = Program().GetGlyphWidth(0);

    CPDFFontDescriptor& descriptor = *m_descriptor;
    descriptor.FontName = TNameValue(NameInFile(fileKind));
    const CString family = m_info.FamilyNames.First();
    if (std::ranges::all_of(family.UTF16(), [](char16_t unit) { return unit < 128; }))
        descriptor.FontFamily = CString(family.Ansi());
    descriptor.CopyMetrics(m_info);
    descriptor.FontFile = m_file.get();
    if (m_isForForm) SetName(descriptor.FontName.Text());
}

void CPDFFontBase::SetProgramFile(Bytes program)
{
    // The size has to be read before the bytes are moved away. m_file exists only for an embedded
    // font, once Describe has run.
    m_file->Length1 = static_cast<int32_t>(program.size());
    m_file->Stream = CComprStream(std::move(program));
}

} // namespace Corvane
