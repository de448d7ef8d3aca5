#include "pdf/annotations/kinds/free_text.h"

#include "font/encodings/text_code_pages.h"
#include "font/font_text.h"
#include "pdf/annotations/painting.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"
#include "pdf/pages/template.h"
#include "pdf/text/text.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// For text without a size of its own.
constexpr double kSizePerHeight = 0.8;
constexpr double kLargestSize = 12;

constexpr double kLeastShare = 0.5; // of its size, to which text is shrunk
constexpr double kTolerance = 0.01; // for boxes that are just as high as their text
constexpr double kSameSize = 0.01;

double SizeOf(const TDefaultAppearance& text, double height)
{
    return text.FontSize > 0 ? text.FontSize : std::min(kSizePerHeight * height, kLargestSize);
}

bool IsBlank(std::u16string_view text)
{
    return text.find_first_not_of(u" \t\r\n\u00A0") == text.npos;
}

// An embedded composite font takes no new text, but the host may have the one that it was made of.
IFont& FontForNewText(CPDFCore& core, IFont& font, std::u16string_view text)
{
    const CString name(WithoutSubsetTags<char>(font.Info().Name));
    IFont* original = nullptr;
    if (font.Info().IsEmbedded && !name.IsEmpty() && !font.PrepareForNewText())
        original = core.In<CPDFFonts>().SelectFontWithFallback(name, font.Info().Style, {PDF_CP_UNICODE});
    return FontForText(core, original ? original : &font, text);
}

// Chinese and Japanese lines break behind any character.
double LongestWord(IFont& font, std::u16string_view text)
{
    constexpr char16_t kFirstIdeograph = 0x2E80;
    double longest = 0;
    for (size_t begin = 0, i = 0; i <= text.size(); ++i) {
        if (i < text.size() && text[i] > ' ' && text[i] != '-' && text[i] < kFirstIdeograph) continue;
        longest = std::max(longest, DRV_FONT::GetTextWidth(font, text.substr(begin, i - begin)));
        begin = i + 1;
    }
    return longest;
}

// A text in the codes of a font that the host has chosen with another code page than the usual one: the first
// characters of UTF-16 text are taken for codes there. Empty where that isn't so, and for symbols, which are given so.
std::string CodesOf(const IFont& font, std::u16string_view text)
{
    if (font.CodePage == PDF_CP_1252 || font.CodePage == PDF_CP_SYMBOL) return {};
    std::string codes = UTF16ToCodePage(text, font.Codes());
    std::ranges::replace(codes, '\0', '?'); // what the code page lacks
    return codes;
}

struct TFitting {
    double Size;
    double Rise = 0; // that shows what reaches below the last line
};

// How a text is set so that it has room, which may have been set in another font before, or more tightly. Nothing when
// it would be hard to read.
std::optional<TFitting> FitText(CPDFCore& core, TTextFont font, std::u16string_view text, TSize room)
{
    std::optional<TFitting> fitting;
    if (IsBlank(text) || !(room.Width > 0 && room.Height > 0)) return fitting;
    CPDFTemplate scratch(0);
    core.In<CPDFDrawing>().DrawPlain(scratch, [&](CPDFStack& stack) {
        const auto excess = [&](double size) {
            stack.State.Font = {font.Font, size};
            return core.In<CPDFText>().GetFTextHeightEx(room.Width, PDF_FTEXT_NO_COMMANDS | kTextInBox, text) -
                   room.Height;
        };
        const double least = font.Size * kLeastShare;
        double size = font.Size;
        // A word that is much wider was broken before, too.
        const double wordSize = size * room.Width / LongestWord(font.Get(), text);
        if (wordSize >= least) size = std::min(size, wordSize);
        if (excess(size) > kTolerance) {
            double tooLarge = std::exchange(size, least);
            if (excess(size) > kTolerance) return;
            constexpr int kSteps = 8;
            for (int i = 0; i < kSteps; ++i) {
                const double middle = (size + tooLarge) / 2;
                (excess(middle) > kTolerance ? tooLarge : size) = middle;
            }
        }
        const double below = excess(size), descent = std::max(Descent(*font.Font), 0.0);
        fitting = {size, std::clamp(below + descent, 0.0, descent)};
    });
    return fitting;
}

} // namespace

void CPDFFreeTextAnnot::SetBorderColor(TPackedColor color)
{
    if (color == kNoAnnotColor) {
        TAnnotBorder none = Border;
        none.Width = 0;
        return SetBorder(std::move(none));
    }
    if (RemoveEntry("/DS")) SetChanged(); // which may tell another one
    ChangeColor(Text.TextColor, "/DA", color);
}

void CPDFFreeTextAnnot::SetContents(CString contents)
{
    if (ReadOldAppearance()) TakeUntoldLook(); // while it's there
    CPDFMarkupAnnot::SetContents(std::move(contents));
    DeleteAppearance();
    m_hasNewText = true;
}

void CPDFFreeTextAnnot::TakeUntoldLook()
{
    const TOldDrawing& old = OldDrawing();
    if (Border.IsUntold && !old.Lines) Border.Width = 0;
    // Viewers take the colour from the default style, where there is one.
    const bool hasOneColor = !old.HasStyledText && old.TextColor != kNoAnnotColor;
    if (FindEntry("/DS") && hasOneColor) Text.TextColor = old.TextColor;
}

void CPDFFreeTextAnnot::ScaleLengths(float factor)
{
    CPDFMarkupAnnot::ScaleLengths(factor);
    Text.FontSize *= factor;
    if (Text.Font) RemoveEntry("/DA");
}

bool CPDFFreeTextAnnot::IsLeftToViewers(CPDFCore& core)
{
    if (IsNew || m_hasNewText || !Appearances.IsEmpty()) return false;
    const std::u16string text = Contents->UTF16();
    IFont& font = Text.Font ? *Text.Font : core.In<CPDFFonts>().SetFormFont("Helvetica");
    if (ShowsText(FontForNewText(core, font, text), text)) return false;
    Text.Font = &font; // which its default appearance has to name
    return true;
}

// Where the text is set otherwise than the entries tell, the appearance alone has that.
bool CPDFFreeTextAnnot::IsDrawnAnewInSize() const
{
    const CPDFTemplate& shown = *GetAppearanceTemplate();
    if (FindEntry("/DS") || FindEntry("/RC") || FindEntry("/RD") || (shown.Matrix && Rotation == 0)) return false;
    if (!Text.Font || !Text.Font->PrepareForNewText() || !ShowsText(*Text.Font, Contents->UTF16())) return false;
    const TOldDrawing old = ReadOldDrawing(shown, Contents->UTF16());
    const auto [left, bottom, right, top] = shown.BBox;
    return old.TextFont == Text.Font && std::abs(old.TextSize - SizeOf(Text, top - bottom)) < kSameSize &&
           old.TextColor != kNoAnnotColor && !old.HasTurnedText;
}

// Whether a new appearance shows as much of a text without room as the present one, which is set alike.
bool CPDFFreeTextAnnot::LosesNoText(CPDFCore& core, TTextFont font, std::u16string_view text) const
{
    const TOldDrawing& old = OldDrawing();
    if (IsBlank(text)) return !old.Text && (old.Areas || old.Lines);
    const CPDFTemplate* const shown = GetAppearanceTemplate();
    if (!shown || old.TextFont != Text.Font || std::abs(old.TextSize - font.Size) > kSameSize) return false;
    const auto [left, bottom, right, top] = shown->BBox;
    return !FitText(core, font, text, {right - left, top - bottom});
}

void CPDFFreeTextAnnot::CreateAppearance(CPDFCore& core)
{
    if (!Text.Font) Text.Font = &core.In<CPDFFonts>().SetFormFont("Helvetica"); // for /DA, whatever is drawn
    if (KeepsOldDrawing(true)) return SetChanged(false);
    if (FindOldAppearance()) {
        const TOldDrawing& old = OldDrawing();
        if (old.HasStyledText || old.HasOtherLetters || FindEntry("/CL")) return SetChanged(false);
        TakeUntoldLook();
    }
    const std::u16string text = Contents->UTF16();
    IFont& font = IsNew ? *Text.Font : FontForNewText(core, *Text.Font, text);
    // The old appearance is better than one that lacks characters.
    const bool hasOldAppearance = !IsNew && !Appearances.IsEmpty();
    if (hasOldAppearance && !ShowsText(font, text)) return SetChanged(false);
    if (Flags & PDF_ANNOT_FLAG_NO_ROTATE) Rotation = 0;

    const double margin = Border.Width;
    const TSize size = GetRotatedSize(Rotation);
    const TSize room{size.Width - 2 * margin, size.Height - 2 * margin};
    TFitting fitting{SizeOf(Text, size.Height)};
    if (!IsNew && !m_hasNewText) {
        const auto whole = FitText(core, {&font, fitting.Size}, text, room);
        if (hasOldAppearance && !whole && !LosesNoText(core, {&font, fitting.Size}, text)) return SetChanged(false);
        fitting = whole.value_or(fitting);
    }

    RemoveEntry("/DA");
    BuildAppearance(core, [&](CPDFStack& stack, TSize) {
        const TPaintMixing ground = OldDrawing().AreaMixing(), ink = OldDrawing().TextMixing();
        SetMixing(core, stack, ground, ink);
        PaintBorderAndBackground(stack, *this, size);
        if (text.empty() || !(room.Width > 0 && size.Height > 0)) return;
        if (ink != ground) {
            const TBlendMode blendMode = ink.Multiplies ? TBlendMode::Multiply : TBlendMode::Normal;
            SetExtGState(core, stack, {.BlendModes = {blendMode}, .FillAlpha = ink.Opacity});
        }
        stack.State.Font = {&font, fitting.Size};
        SetFill(stack, Text.TextColor);
        const int32_t alignment =
            Alignment >= PDF_FTEXT_LEFT && Alignment <= PDF_FTEXT_JUSTIFY ? Alignment : PDF_FTEXT_LEFT;
        // Symbols, and what the host has set in 8 bits since then, are in the codes of the font that it has chosen.
        const bool hasCodes =
            m_hasNewText ? font.CodePage != DRV_FONT::kCodePagePDFDoc : font.CodePage == PDF_CP_SYMBOL;
        const bool isInCodes = hasCodes && !Contents->IsUTF16() && !core.Settings.IsUTF8();
        std::string codes;
        if (IsNew && font.Info().EncodingMode == DRV_FONT::TEncodingMode::SingleByte)
            codes = isInCodes ? Contents->Ansi() : CodesOf(font, text);
        core.In<CPDFText>().WriteFTextEx(margin, size.Height - margin + fitting.Rise, room.Width, -1,
                                         alignment | PDF_FTEXT_NO_COMMANDS | kTextInBox,
                                         codes.empty() ? TextView(text) : TextView(codes));
    });
}

void CPDFFreeTextAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFMarkupAnnot::WriteEntries(entries);
    Text.Write(entries);
    entries.Integer("/Q", Alignment);
    if (Rotation != 0) entries.Integer("/Rotate", Rotation);
}

} // namespace Corvane
