/*
 * Keeps the fonts of a document and makes them active for text. Requests by name go through a
 * CFontSelector over the list of fonts, loading from files or memory adds to it, and both ways end
 * in Activate, which sets up the font and the graphics state. Form fields have a separate list
 * with an encoding of its own, whose fonts have no handles. A handle is the place in its list, so
 * fonts and CMaps are only appended, and removed all at once by Free.
 */
#include "pdf/fonts/fonts.h"

#include "font/encodings/wide_code_pages.h"
#include "font/host/host_files.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/font_record.h"
#include "pdf/fonts/host_fonts.h"
#include "pdf/fonts/own/cmap_font.h"
#include "pdf/fonts/own/cmap_node.h"
#include "pdf/fonts/own/create_font.h"
#include "pdf/fonts/std_font_names.h"
#include "pdf/ground/handles.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr double kLeastSize = 0.1;
// For fonts that are loaded as resources, where the caller gives no size.
constexpr double kLoadedSize = 10;
constexpr int32_t kMostMissingWeight = 200; // that nobody misses

// Used when a style is asked for, since only a search by family heeds the style.
constexpr TFontSelMode kFamilyFirst[] = {TFontSelMode::FamilyName, TFontSelMode::FullName,
                                         TFontSelMode::PostScriptName};
// Used without a style: a name that fits one certain font then goes before a family.
constexpr TFontSelMode kFamilyLast[] = {TFontSelMode::FullName, TFontSelMode::PostScriptName, TFontSelMode::FamilyName};

constexpr TFontUse kFormUse{.CodePage = kCodePagePDFDoc, .IsForForm = true};

void CheckSize(double size)
{
    // The negated comparison also rejects NaN, which would pass a test for being smaller.
    if (!(size >= kLeastSize) || std::isinf(size)) throw CDrvException(Error::FontSizeTooSmall);
}

void CheckCodePage(int32_t codePage)
{
    // Accepts the range from 0 to Mac Roman and two code pages outside of it. The code page of
    // CMaps is refused, as it needs SetCIDFont.
    const bool isTextCodePage = codePage >= 0 && codePage <= PDF_CP_MAC_ROMAN;
    if (!isTextCodePage && codePage != PDF_CP_GLYPH_INDEX && codePage != PDF_CP_ROMAN8)
        throw CDrvException(Error::CodePageNotSupported);
}

} // namespace

IFont& CPDFFonts::Font(int32_t handle) const
{
    return *ItemAt(m_fonts, handle);
}

int32_t CPDFFonts::Add(std::unique_ptr<IFont> font)
{
    m_fonts.push_back(std::move(font));
    return Count() - 1;
}

// The reference stays valid when the list grows, because the list holds pointers.
IFont& CPDFFonts::AddFormFont(std::unique_ptr<IFont> font)
{
    return *m_formFonts.emplace_back(std::move(font));
}

// Gives -1 for a font that isn't in the list, for example one of a form field.
int32_t CPDFFonts::HandleOf(const IFont* font) const
{
    const auto found = std::ranges::find(m_fonts, font, &std::unique_ptr<IFont>::get);
    return found == m_fonts.end() ? -1 : static_cast<int32_t>(found - m_fonts.begin());
}

int32_t CPDFFonts::ActiveHandle() const
{
    return HandleOf(m_core.In<CPDFDrawing>().State().Font.Font);
}

int32_t CPDFFonts::SetFont(const CString& name, int32_t style, double size, int32_t codePage, bool embed)
{
    // Tries only the mode of the settings, with the name as it is. SetFontEx ignores case and
    // spaces and tries all three modes.
    const auto mode = static_cast<TFontSelMode>(m_core.Settings.FontSelMode);
    return SelectByName(name, TextMatch::Exact, {&mode, 1}, style, size, {codePage, embed});
}

int32_t CPDFFonts::SetFontEx(const CString& name, int32_t style, double size, int32_t codePage, bool embed)
{
    return SelectByName(name, TextMatch::NoSpacesNoCase, style != 0 ? kFamilyFirst : kFamilyLast, style, size,
                        {codePage, embed});
}

int32_t CPDFFonts::SelectByName(const CString& name, TextMatch match, std::span<const TFontSelMode> modes,
                                int32_t style, double size, const TFontUse& use)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    // An empty name takes the active font away. This comes before the checks, so size and code
    // page don't matter then.
    if (name.IsEmpty()) {
        drawing.State().Font = {};
        return -1;
    }
    drawing.Stack(); // throws without an open page
    CheckSize(size);
    CheckCodePage(use.CodePage);

    // One selector serves all modes, so that an error from an earlier mode is still known after
    // the loop.
    CFontSelector selector = Selector();
    for (const TFontSelMode mode : modes) {
        const TFontRequest request{TFontKey(name, match), mode, TFontStyle::FromWord(style), use};
        if (IFont* const font = selector.SelectFont(request))
            return Activate(*font, size, mode, request.Style, use.Embed);
    }
    // Only the exact search tells why loading failed. The tolerant one reports the name as not
    // found.
    if (match == TextMatch::Exact && selector.LoadError() != 0) throw CDrvException(selector.LoadError());
    throw CDetailedException(name.IsUTF16() ? Error::NamedFontNotFoundW : Error::NamedFontNotFound, {name.Ansi()});
}

int32_t CPDFFonts::SetCIDFont(int32_t cmap, const CString& name, int32_t style, double size, bool embed)
{
    if (cmap < 0 || static_cast<size_t>(cmap) >= m_cmaps.size()) throw CDrvException(Error::InvalidHandle);
    CheckSize(size);
    if (name.IsEmpty()) throw CDrvException(Error::StringIsNull);
    // The request points into the list of CMaps, which must not grow while the request is in use.
    const TFontRequest request{TFontKey(name, TextMatch::Exact),
                               static_cast<TFontSelMode>(m_core.Settings.FontSelMode),
                               TFontStyle::FromWord(style),
                               {kCodePageCMap, embed},
                               &m_cmaps[static_cast<size_t>(cmap)]};
    CFontSelector selector = Selector();
    IFont* const font = selector.SelectFont(request);
    // A font that was found but couldn't be loaded is told apart from one that doesn't exist.
    if (!font) throw CDrvException(selector.LoadError() != 0 ? selector.LoadError() : Error::FontNotFound);
    return Activate(*font, size, request.Mode, request.Style, embed);
}

int32_t CPDFFonts::LoadFont(std::span<const uint8_t> file, uint32_t face, int32_t style, double size,
                            const TFontUse& use)
{
    // The program owns a copy of the bytes, so the caller may release the buffer afterwards. The
    // list isn't searched: the same data loaded twice gives two fonts.
    const TFontProgram program =
        LoadFontProgram(std::make_shared<const Bytes>(file.begin(), file.end()), face, m_core.ErrorLog);
    return ActivateLoaded(Font(Add(CreateFont({program, {}, face}, use, m_core.Settings))), style, size, use);
}

int32_t CPDFFonts::LoadFontEx(std::string_view given, uint32_t face, int32_t style, double size, const TFontUse& use)
{
    constexpr uint32_t kLastFace = 256;
    m_core.In<CPDFOutput>().RequireOpen();
    if (given.empty() || given.size() > kLongestPath) throw CDrvException(Error::CannotOpenFile);
    if (face > kLastFace) face = 0;
    // Paths are compared as text, so the separators have to be uniform before the search in the
    // list.
    const std::string path = NormalizePathSeparators(given);
    IFont* font = FindFontByFile(m_fonts, path, face, use.CodePage);
    if (!font)
        font = &Font(
            Add(CreateFont({m_core.In<CPDFHostFonts>().LoadProgram(path, face), path, face}, use, m_core.Settings)));
    return ActivateLoaded(*font, style, size, use);
}

// Runs a load function and enters its font in the resources of the object being drawn. Since the
// load ends in Activate, the font also becomes the active one. Errors other than fatal ones give
// null, so the host can go on without the font.
IFont* CPDFFonts::LoadResource(const std::function<int32_t()>& load)
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack(); // throws without an open page
    try {
        IFont& font = Font(load());
        stack.Object().Resources.Use(font);
        return &font;
    } catch (const CDrvException& error) {
        if (IsOfClass(error.Code(), ErrorClass::Fatal)) throw;
        return nullptr;
    }
}

IFont* CPDFFonts::LoadFontFromBuffer(std::span<const uint8_t> file, const TFontUse& use)
{
    return LoadResource([&] { return LoadFont(file, 0, 0, kLoadedSize, use); });
}

IFont* CPDFFonts::LoadFontFileResource(const CString& name, const TFontUse& use)
{
    const TFontKey key(name, TextMatch::NoSpacesNoCase);
    // The mode counts more than the source: all sources are asked for a full name before any is
    // asked for a family. The first entry decides, even if it can't be loaded.
    for (const TFontSelMode mode : kFamilyLast) {
        for (const int32_t source : m_core.Settings.FontSearchOrder) {
            if (const auto* const entry = m_core.In<CPDFHostFonts>().FindEntry(source, mode, key, {}))
                return LoadResource([&] { return LoadFontEx(entry->Path, entry->Face, 0, kLoadedSize, use); });
        }
    }
    return nullptr;
}

int32_t CPDFFonts::ActivateLoaded(IFont& font, int32_t style, double size, const TFontUse& use)
{
    // A size that is 0, negative, NaN or infinite leaves the font at the size it has. The mode
    // makes Activate keep the weight and slant of the program.
    const bool isSize = size > 0 && !std::isinf(size);
    return Activate(font, isSize ? size : font.Size(), TFontSelMode::PostScriptName, TFontStyle::FromWord(style),
                    use.Embed);
}

int32_t CPDFFonts::LoadCMap(std::string_view name, bool embed)
{
    if (name.empty()) throw CDrvException(Error::StringIsNull);
    CCMapFileList& files = m_core.In<CPDFHostFonts>().CMaps();
    const auto codes = files.Find(name);
    if (!codes) throw CDrvException(Error::CMapFileNotFound);
    // A CMap is kept once by name, so a second call returns the first handle, and its wish to
    // embed has no effect.
    auto known = std::ranges::find(m_cmaps, codes->Info().Name, [](auto& cmap) { return cmap.Codes->Info().Name; });
    if (known == m_cmaps.end()) {
        // Text must be convertible to Unicode. An identity ordering needs no file for that, while
        // others need the UCS2 CMap of their collection. Without it nothing is added.
        const auto toUnicode =
            codes->IsIdentityOrdering() ? CCMap::Identity() : files.Find(codes->Info().Collection.GetUCS2CMapName());
        if (!toUnicode) throw CDrvException(Error::CannotLoadCIDToUnicodeCMap);
        // The search ended at the end of the list, so this appends and earlier handles stay right.
        known = m_cmaps.insert(known, {codes, toUnicode, embed ? std::make_shared<CCMapNode>(codes) : nullptr});
    }
    return static_cast<int32_t>(known - m_cmaps.begin());
}

// Final step of the ways to select a font. The font itself is always set up, but without an open
// page there is no graphics state to change, and only the handle is returned.
int32_t CPDFFonts::Activate(IFont& font, double size, TFontSelMode mode, TFontStyle style, bool embed)
{
    font.SetSize(size);
    font.Style = style;
    // The font keeps its own weight and slant, the rest of the style stays as asked. The graphics
    // state below still gets the full request, from which Imitate works.
    if (mode != TFontSelMode::FamilyName) { // whoever names one certain font comes back to its own face
        font.Style.Weight = font.Info().Style.Weight;
        font.Style.Italic = font.Info().Style.Italic;
    }
    auto& drawing = m_core.In<CPDFDrawing>();
    const int32_t handle = HandleOf(&font);
    if (!drawing.IsOpen()) return handle;

    TTextFont& active = drawing.State().Font;
    active = {&font, size, style};
    Imitate();
    // Depends on the mode in the settings and not on the one that found the font. Italics are
    // still imitated.
    if (m_core.Settings.FontSelMode != PDF_FONT_SELECT_FAMILY_NAME) active.ImitatesBold = false;

    if (embed && font.Info().ForbidsEmbedding) WarnOfLicence(font, Error::FontDoesNotAllowEmbedding);
    return handle;
}

void CPDFFonts::ChangeFont(int32_t handle)
{
    const TTextFont& active = m_core.In<CPDFDrawing>().Stack().State.Font;
    IFont& font = Font(handle);
    // Tested before anything changes, so the active font survives a failure.
    if (!font.PrepareForNewText()) throw CDrvException(Error::FontNotFound);
    // The family mode makes Activate keep the style that the font has. The size goes on from the
    // active font, if there is one.
    Activate(font, active.Font ? active.Size : font.Size(), TFontSelMode::FamilyName, font.Style, false);
}

void CPDFFonts::ChangeFontSize(double size)
{
    IFont& font = ActiveFont();
    // Sizes below the limit of CheckSize are accepted here, such as 0.05.
    if (!(size > 0) || std::isinf(size)) throw CDrvException(Error::InvalidValue);
    font.SetSize(size);
    m_core.In<CPDFDrawing>().State().Font.Size = size;
}

void CPDFFonts::ChangeFontStyle(int32_t style)
{
    // The flags for imitation stay as they were. ChangeFontStyleEx works them out anew.
    SetStyle(TFontStyle::FromWord(style));
}

void CPDFFonts::ChangeFontStyleEx(int32_t style)
{
    SetStyle(TFontStyle::FromWord(style));
    Imitate();
}

void CPDFFonts::SetStyle(TFontStyle style)
{
    // The style is kept twice, in the font and in the graphics state. Both must agree.
    ActiveFont().Style = style;
    m_core.In<CPDFDrawing>().State().Font.Style = style;
}

// Needs an active font, as it reads the style of its program.
void CPDFFonts::Imitate()
{
    TGraphicsState& state = m_core.In<CPDFDrawing>().State();
    TTextFont& text = state.Font;
    const TFontStyle& own = text.Font->Info().Style;
    // With a program of weight 400, a request for 600 is close enough, while 700 is imitated as
    // long as it's below the weight in the graphics state.
    text.ImitatesBold = text.Style.Weight > own.Weight + kMostMissingWeight && text.Style.Weight < state.FontWeight;
    text.ImitatesItalic = text.Style.Italic && !own.Italic;
}

IFont& CPDFFonts::ActiveFont() const
{
    return m_core.In<CPDFDrawing>().State().Font.Get();
}

IFont* CPDFFonts::SelectFormFont(std::string_view name, TFontSelMode mode)
{
    constexpr int32_t kOrder[] = {PDF_FONT_SOURCE_STANDARD, PDF_FONT_SOURCE_TRUETYPE, PDF_FONT_SOURCE_OPENTYPE,
                                  PDF_FONT_SOURCE_TYPE1};
    // Made at the first use and then shared by the standard fonts of all form fields.
    if (!m_formEncoding) m_formEncoding.emplace().Differences = PDFDocDifferences();
    return CFontSelector(m_core, m_formFonts, kOrder, &*m_formEncoding)
        .SelectFont({TFontKey(name, TextMatch::Exact), mode, {}, kFormUse});
}

// Looks for a form font in steps: the exact name, then for PDF/A-1b Arial when no standard font is
// similar, and at last the similar standard font or Helvetica. Standard fonts are open to this
// last step whatever the settings say, because the selector has the form encoding.
IFont& CPDFFonts::SetFormFont(std::string_view name)
{
    IFont* font = SelectFormFont(name, TFontSelMode::PostScriptName);
    const TStdFontRecord* const similar = StdFontFromName(name);
    // PDF/A wants a font that can be embedded.
    if (!font && !similar && m_core.Settings.Document.PDFVersion == PDF_VERSION_A1B)
        font = SelectFormFont("Arial", TFontSelMode::FamilyName);
    if (!font) font = SelectFormFont(similar ? similar->Name : "Helvetica", TFontSelMode::PostScriptName);
    if (font->Info().ProhibitsEditing) WarnOfLicence(*font, Error::FontProhibitsEditing);
    return *font;
}

IFont& CPDFFonts::SetFormFont(const IFont& font)
{
    const auto* const own = dynamic_cast<const CPDFFontBase*>(&font);
    // A font that has no source to copy is looked up by its name instead.
    if (!own) return SetFormFont(font.Info().Name);
    const auto* const mapped = dynamic_cast<const CPDFCMapFont*>(own);
    // A font with a CMap keeps the CMap and its choice of embedding. Others switch to the encoding
    // of form fields.
    const TFontUse use = mapped ? TFontUse{kCodePageCMap, font.Info().IsEmbedded} : kFormUse;
    const TFontRequest request{TFontKey(font.Info().Name, TextMatch::Exact),
                               TFontSelMode::PostScriptName,
                               {},
                               use,
                               mapped ? &mapped->CMap() : nullptr};
    // Without sources the selector searches the form fonts alone. This finds an earlier copy, or
    // else one is made from the source of the given font.
    IFont* copy = CFontSelector(m_core, m_formFonts, {}).SelectFont(request);
    if (!copy) copy = &AddFormFont(CreateFont(own->Source(), use, m_core.Settings, request.CMap));
    if (copy->Info().ProhibitsEditing) WarnOfLicence(*copy, Error::FontProhibitsEditing);
    return *copy;
}

void CPDFFonts::WarnOfLicence(IFont& font, int32_t code)
{
    auto* const own = dynamic_cast<CPDFFontBase*>(&font);
    // One flag serves both kinds of warning, so a font causes a single warning however often it's
    // selected.
    if (own && !std::exchange(own->IsLicenceWarningGiven, true)) m_core.Warn(code, {font.Info().Name});
}

// Unlike SetFontEx this neither activates the font nor throws when no mode finds it.
IFont* CPDFFonts::SelectFontWithFallback(const CString& name, TFontStyle style, const TFontUse& use)
{
    for (const TFontSelMode mode : kFamilyFirst) {
        if (IFont* const font = Selector().SelectFont({TFontKey(name, TextMatch::NoSpacesNoCase), mode, style, use}))
            return font;
    }
    return nullptr;
}

IFont* CPDFFonts::FindSymbolFont(std::string_view name)
{
    return Selector().SelectFont({TFontKey(name, TextMatch::Exact), TFontSelMode::PostScriptName, {}, {PDF_CP_SYMBOL}});
}

int32_t CPDFFonts::EnumDocFonts(void* userData, TDocFontProc callback) const
{
    int32_t count = 0;
    for (const TFontList* const fonts : {&m_fonts, &m_formFonts}) {
        for (size_t i = 0; i < fonts->size(); ++i) { // the callback may add fonts
            // The reference outlasts additions by the callback, since the fonts themselves don't
            // move.
            IFont& font = *(*fonts)[i];
            if (!font.IsUsed()) continue;
            ++count;
            const DRV_FONT::TFontInfo& info = font.Info();
            // A result other than 0 stops the enumeration, and the font just shown is counted.
            // Without a callback the fonts are only counted.
            if (callback && callback(userData, &font, info.Type, info.Name.c_str(), FontNameOf(font), info.IsEmbedded,
                                     fonts == &m_formFonts, static_cast<int32_t>(info.Flags)) != 0)
                return count;
        }
    }
    return count;
}

void CPDFFonts::Free() noexcept
{
    // The fonts go before the encoding and the CMaps that they were made with.
    m_listFont = nullptr;
    m_fonts.clear();
    m_formFonts.clear();
    m_formEncoding.reset();
    m_cmaps.clear();
}

} // namespace Corvane
