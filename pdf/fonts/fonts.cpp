#include "pdf/fonts/fonts.h"

#include "pdf/content/drawing.h"
#include "pdf/fonts/std_font.h"
#include "pdf/fonts/std_font_names.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;
using DRV_FONT::TFontSelMode;
using DRV_FONT::TStdFontRecord;

namespace {

constexpr double kLeastSize = 0.1;
constexpr int32_t kMostMissingWeight = 200; // that nobody misses

void CheckSelection(double size, int32_t codePage)
{
    if (!(size >= kLeastSize) || std::isinf(size)) throw CDrvException(Error::FontSizeTooSmall);
    const bool isTextCodePage = codePage >= 0 && codePage <= PDF_CP_MAC_ROMAN;
    if (!isTextCodePage && codePage != PDF_CP_GLYPH_INDEX && codePage != PDF_CP_ROMAN8)
        throw CDrvException(Error::CodePageNotSupported);
}

} // namespace

IFont& CPDFFonts::Font(int32_t handle) const
{
    if (handle < 0 || handle >= Count()) throw CDrvException(Error::InvalidHandle);
    return *m_fonts[static_cast<size_t>(handle)];
}

int32_t CPDFFonts::ActiveHandle() const
{
    const IFont* const active = m_core.In<CPDFDrawing>().State().Font.Font;
    const auto found = std::ranges::find(m_fonts, active, &std::unique_ptr<IFont>::get);
    return found == m_fonts.end() ? -1 : static_cast<int32_t>(found - m_fonts.begin());
}

int32_t CPDFFonts::SetFont(const CString& name, int32_t style, double size, int32_t codePage)
{
    const auto mode = static_cast<TFontSelMode>(m_core.Settings.FontSelMode);
    return SelectByName(name, TextMatch::Exact, {&mode, 1}, style, size, codePage);
}

int32_t CPDFFonts::SetFontEx(const CString& name, int32_t style, double size, int32_t codePage)
{
    using enum TFontSelMode;
    constexpr TFontSelMode kFamilyFirst[] = {FamilyName, FullName, PostScriptName};
    constexpr TFontSelMode kFamilyLast[] = {FullName, PostScriptName, FamilyName};
    return SelectByName(name, TextMatch::NoSpacesNoCase, style != 0 ? kFamilyFirst : kFamilyLast, style, size,
                        codePage);
}

int32_t CPDFFonts::SelectByName(const CString& name, TextMatch match, std::span<const TFontSelMode> modes,
                                int32_t style, double size, int32_t codePage)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    if (name.IsEmpty()) {
        drawing.State().Font = {};
        return -1;
    }
    drawing.Stack(); // throws without an open page
    CheckSelection(size, codePage);

    TFontRequest request{TFontKey(name, match), modes.front(), TFontStyle::FromWord(style), codePage};
    for (const TFontSelMode mode : modes) {
        request.Mode = mode;
        if (IFont* const font = Select(request)) return Activate(*font, size, request.Style);
    }
    const bool lacksCodePage = m_core.Settings.UseStdFonts && !CPDFStdFont::HasCodePage(codePage);
    if (lacksCodePage && match == TextMatch::Exact && request.Mode == TFontSelMode::FamilyName && FindStdFont(request))
        throw CDrvException(Error::Type1WithoutUnicode);
    throw CDetailedException(name.IsUTF16() ? Error::NamedFontNotFoundW : Error::NamedFontNotFound, {name.Ansi()});
}

IFont* CPDFFonts::Select(const TFontRequest& request)
{
    const TFontMatch known = FindFont(m_fonts, request);
    IFont* font = known.Exact;
    for (const int32_t source : m_core.Settings.FontSearchOrder) {
        if (!font && source == PDF_FONT_SOURCE_STANDARD) font = SelectStdFont(request);
    }
    if (!font) font = known.Nearest;
    if (font) font->CodePage = request.CodePage;
    return font;
}

IFont* CPDFFonts::SelectStdFont(const TFontRequest& request)
{
    const TStdFontRecord* const record = m_core.Settings.UseStdFonts ? FindStdFont(request) : nullptr;
    if (!record || !CPDFStdFont::HasCodePage(request.CodePage)) return nullptr;
    // A style that it lacks is imitated. Each of these has a font of its own, so that its handle leads back to it.
    const auto isWanted = [&](const auto& font) {
        return font->Info().Name == record->Name && font->Style.IsSameFace(request.Style) &&
               HasCodePage(*font, request.CodePage);
    };
    const auto known = std::ranges::find_if(m_fonts, isWanted);
    if (known != m_fonts.end()) return known->get();
    return m_fonts.emplace_back(std::make_unique<CPDFStdFont>(*record, request.CodePage)).get();
}

int32_t CPDFFonts::Activate(IFont& font, double size, TFontStyle style)
{
    TTextFont& active = m_core.In<CPDFDrawing>().State().Font;
    active = {&font, size};
    SetStyle(style);
    Imitate();
    // Whoever names one certain font wants its own weight.
    if (m_core.Settings.FontSelMode != PDF_FONT_SELECT_FAMILY_NAME) active.ImitatesBold = false;
    return ActiveHandle();
}

void CPDFFonts::ChangeFont(int32_t handle)
{
    const TTextFont& active = m_core.In<CPDFDrawing>().Stack().State.Font;
    IFont& font = Font(handle);
    Activate(font, active.Font ? active.Size : font.Size(), font.Style);
}

void CPDFFonts::ChangeFontSize(double size)
{
    ActiveFont();
    if (!(size > 0) || std::isinf(size)) throw CDrvException(Error::InvalidValue);
    m_core.In<CPDFDrawing>().State().Font.Size = size;
}

void CPDFFonts::ChangeFontStyle(int32_t style)
{
    SetStyle(TFontStyle::FromWord(style));
}

void CPDFFonts::ChangeFontStyleEx(int32_t style)
{
    SetStyle(TFontStyle::FromWord(style));
    Imitate();
}

void CPDFFonts::SetStyle(TFontStyle style)
{
    ActiveFont().Style = style;
    m_core.In<CPDFDrawing>().State().Font.Style = style;
}

void CPDFFonts::Imitate()
{
    TGraphicsState& state = m_core.In<CPDFDrawing>().State();
    TTextFont& text = state.Font;
    const TFontStyle& own = text.Font->Info().Style;
    text.ImitatesBold = text.Style.Weight > own.Weight + kMostMissingWeight && text.Style.Weight < state.FontWeight;
    text.ImitatesItalic = text.Style.Italic && !own.Italic;
}

IFont& CPDFFonts::ActiveFont() const
{
    return m_core.In<CPDFDrawing>().State().Font.Get();
}

IFont& CPDFFonts::SetFormFont(std::string_view name)
{
    const TStdFontRecord* record = StdFontFromName(name);
    if (!record) record = StdFontFromName("Helvetica");
    const auto known = std::ranges::find(m_formFonts, record->Name, [](const auto& font) { return font->Info().Name; });
    if (known != m_formFonts.end()) return **known;

    if (!m_formEncoding) m_formEncoding.emplace().Differences = PDFDocDifferences();
    return *m_formFonts.emplace_back(std::make_unique<CPDFStdFont>(*record, *m_formEncoding));
}

IFont* CPDFFonts::FindSymbolFont(std::string_view name)
{
    return Select({TFontKey(name, TextMatch::Exact), TFontSelMode::PostScriptName, {}, PDF_CP_SYMBOL});
}

int32_t CPDFFonts::EnumDocFonts(void* userData, TDocFontProc callback) const
{
    int32_t count = 0;
    for (const TFontList* const fonts : {&m_fonts, &m_formFonts}) {
        for (size_t i = 0; i < fonts->size(); ++i) { // the callback may add fonts
            IFont& font = *(*fonts)[i];
            if (!font.IsUsed()) continue;
            ++count;
            const DRV_FONT::TFontInfo& info = font.Info();
            if (callback && callback(userData, &font, info.Type, info.Name.c_str(), info.Name.c_str(), info.IsEmbedded,
                                     fonts == &m_formFonts, static_cast<int32_t>(info.Flags)) != 0)
                return count;
        }
    }
    return count;
}

void CPDFFonts::Free() noexcept
{
    m_listFont = nullptr;
    m_fonts.clear();
    m_formFonts.clear();
    m_formEncoding.reset();
}

} // namespace Corvane
