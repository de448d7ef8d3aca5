#include "pdf/fonts/imported/imported_font.h"

#include "core/objects/as_read.h"
#include "core/text/utf.h"
#include "font/cmap/cmap_parser.h"
#include "pdf/fonts/font_family.h"
#include "pdf/fonts/host_fonts.h"
#include "pdf/fonts/imported/new_program.h"
#include "pdf/fonts/std_font_names.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

int32_t FileTypeOf(const TFontDictInfo& dict)
{
    if (!dict.Program) return kFileTypeOther;
    const CPDFFontFile& file = dict.Program->File;
    const bool isComposite = dict.Type == PDF_FONT_KIND_COMPOSITE;
    if (file.Subtype == CPDFFontFile::TSubtype::OpenType) return kFileTypeOpenType;
    if (file.Kind == CPDFFontFile::TKind::Other) return isComposite ? kFileTypeCompositeCFF : kFileTypeCFF;
    return file.Kind == CPDFFontFile::TKind::TrueType && isComposite ? kFileTypeCompositeTrueType : kFileTypeOther;
}

bool IsBlank(char32_t character)
{
    return character == ' ' || character == U'\u00A0' || character == U'\u3000' ||
           (character >= U'\u2000' && character <= U'\u200A');
}

} // namespace

CPDFImportedFont::CPDFImportedFont(CPDFCore& core, TFontDictInfo dict) : m_core(core), m_dict(std::move(dict))
{
    const TFontFamily family = BuildFamilyNameAndStyle(m_dict.Descriptor.get(), m_dict.BaseFont);
    m_info.Name = m_dict.BaseFont;
    m_info.FamilyNames.AddName(CString(family.Name));
    Style = m_info.Style = family.Style;
    m_info.Type = m_dict.Type;
    m_info.FileType = FileTypeOf(m_dict);
    m_info.IsEmbedded = m_dict.Program != nullptr;
    m_info.IsImported = true;
    CopyDescriptorMetrics();
}

CPDFImportedFont::~CPDFImportedFont() = default;

void CPDFImportedFont::CopyDescriptorMetrics()
{
    if (const CPDFFontDescriptor* const descriptor = m_dict.Descriptor.get()) {
        m_info.Flags = descriptor->Flags;
        m_info.Ascent = Saturate<int16_t>(descriptor->Ascent);
        m_info.CapHeight = Saturate<int16_t>(descriptor->CapHeight);
        m_info.Descent = Saturate<int16_t>(descriptor->Descent);
        std::ranges::transform(descriptor->FontBBox, m_info.BoundingBox.begin(), Saturate<int16_t>);
        m_info.ItalicAngle = descriptor->ItalicAngle;
        m_info.StemV = Saturate<int16_t>(descriptor->StemV);
        m_info.MissingWidth = Saturate<uint16_t>(descriptor->MissingWidth);
        m_info.XHeight = Saturate<uint16_t>(descriptor->XHeight);
        if (descriptor->FontWeight != 0) m_info.Weight = Saturate<uint16_t>(descriptor->FontWeight);
    } else if (const TStdFontRecord* const standard = StdFontFromName(m_info.Name)) {
        m_info.Ascent = standard->Family.Ascent;
        m_info.CapHeight = standard->CapHeight;
        m_info.Descent = standard->Family.Descent;
        m_info.BoundingBox = standard->BoundingBox;
    }
    m_info.IsFixedPitch = HasFlag(CPDFFontDescriptor::FixedPitch);
    m_info.IsSymbolic = HasFlag(CPDFFontDescriptor::Symbolic);
    m_info.StrikeOutPos = m_info.CapHeight / 2;
    m_info.StrikeOutSize = TStdFontRecord::kStrikeOutSize;
    m_info.UnderlinePos = TStdFontRecord::kUnderlinePos;
    m_info.UnderlineSize = TStdFontRecord::kUnderlineSize;
}

const IRasterFont* CPDFImportedFont::Program() const
{
    if (!m_dict.Program) return nullptr;
    return m_dict.Program->Engine(m_core.ErrorLog, m_dict.Type == PDF_FONT_KIND_COMPOSITE);
}

void CPDFImportedFont::AppendOutline(uint32_t code, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    const TProgramGlyph glyph = FindGlyph(code);
    if (!glyph.Program) return;
    // The text was set in another font than the one that stands in, which may be wider.
    const double share = glyph.Program != Program() && glyph.Width() != 0 ? WidthOf(code) / glyph.Width() : 1;
    const bool fits = share <= 0 || share >= 1;
    glyph.Program->GetGlyphOutline(glyph.Index, fits ? matrix : matrix.Stretched(TGlyphMatrix::Fixed(share)), outline);
}

std::shared_ptr<const CCMap> CPDFImportedFont::FindPredefinedCMap(std::string_view name) const
{
    try {
        return m_core.In<CPDFHostFonts>().CMaps().Find(name);
    } catch (const CDrvException&) {
        return nullptr;
    }
}

bool CPDFImportedFont::Shows(uint32_t code, char32_t character) const
{
    if (!Program()) return true; // the viewer's font has it

    // Many subsets keep all their glyphs, and empty those that aren't used.
    TGlyphOutline outline;
    AppendOutline(code, {}, outline);
    return IsBlank(character) ? outline.empty() : !outline.empty() && !FindGlyph(code).IsMissing();
}

const CCMap* CPDFImportedFont::ToUnicode() const
{
    if (!m_dict.ToUnicode) return nullptr;
    if (!m_toUnicode) {
        TCMapOptions options;
        options.LoadBase = [this](std::string_view name) { return FindPredefinedCMap(name); };
        options.IsTolerant = true;
        try {
            m_toUnicode = ParseCMap(m_dict.ToUnicode->Decoded(), options);
        } catch (const CDrvException& error) {
            m_toUnicode = nullptr;
            m_core.ErrorLog.Add("pdf_font", LogText(error.Code()));
        }
    }
    return m_toUnicode->get();
}

std::optional<uint32_t> CPDFImportedFont::FindSpace() const
{
    const CCMap* const toUnicode = ToUnicode();
    return toUnicode ? toUnicode->FindSpaceCode() : std::nullopt;
}

double CPDFImportedFont::GetSpaceWidth()
{
    constexpr double kFixedWidth = 600, kUsualWidth = 250;
    const auto space = FindSpace();
    const float width = space ? WidthOf(*space) : 0;
    return width != 0 ? width : m_info.IsFixedPitch ? kFixedWidth : kUsualWidth;
}

bool CPDFImportedFont::AppendToUnicode(uint32_t code, std::u16string& text) const
{
    const CCMap* const toUnicode = ToUnicode();
    const size_t start = text.size();
    if (!toUnicode || !toUnicode->MapCodeToUnicode(code, text)) return false;
    if (text.back() != 0 && text.back() != kReplacementCharacter) return true;
    text.resize(start);
    return false;
}

void CPDFImportedFont::PrepareEmbedding(const std::set<uint32_t>& usedCodes, const IRasterFont* substitute)
{
    if (!substitute && !m_info.IsEmbedded) throw CDrvException(Error::NonEmbeddedFontFound);
    if (m_info.Type == PDF_FONT_KIND_TYPE3) return;
    const IRasterFont* const source = substitute ? substitute : Program();
    if (!source) throw CDrvException(Error::ErrorReadingFont);
    Embed(*source, usedCodes);
}

void CPDFImportedFont::BeginChange()
{
    if (!AsRead()) return;
    if (const auto* const dictionary = std::get_if<TKeptDictionary>(&AsRead()->Value))
        KeptEntries() = dictionary->Entries;
    DropAsRead();
}

CPDFFontDescriptor& CPDFImportedFont::TakeProgram(TNewProgram made, const TFontInfo& source, bool isSymbolic)
{
    using enum CPDFFontDescriptor::TFlags;
    if (!m_dict.Descriptor) {
        m_dict.Descriptor = std::make_unique<CPDFFontDescriptor>();
        m_dict.Descriptor->CopyMetrics(source);
    }
    CPDFFontDescriptor& descriptor = *m_dict.Descriptor;
    descriptor.FontName = TNameValue(made.FontName);
    descriptor.Flags = (descriptor.Flags & ~(Symbolic | Nonsymbolic)) | (isSymbolic ? Symbolic : Nonsymbolic);
    descriptor.CharSet = CString(made.CharSet);
    descriptor.FontFile = &made.Program->File;
    SetEntry("/BaseFont", TKeptName{descriptor.FontName.Text()});

    m_dict.Program = std::move(made.Program);
    m_info.Name = made.FontName;
    m_info.Type = m_dict.Type;
    m_info.FileType = FileTypeOf(m_dict);
    m_info.IsEmbedded = true;
    CopyDescriptorMetrics();
    GlyphCache = {};
    return descriptor;
}

CStreamObj& CPDFImportedFont::AddStream(Bytes data)
{
    auto& object = AddPart<CStreamObj>();
    object.Stream = CComprStream(std::move(data));
    object.SetUsed();
    return object;
}

void CPDFImportedFont::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.EndDictionary(*this);
}

} // namespace Corvane
