#include "pdf/forms/fields/button.h"

#include "pdf/annotations/fitted_image.h"
#include "pdf/content/drawing.h"
#include "pdf/forms/appearance/field_painter.h"
#include "pdf/pages/templates.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kCaptionOverIcon = 6; // of /TP

} // namespace

void CPDFButton::SetFace(CPDFCore& core, int32_t state, CString caption, const std::string& imagePath)
{
    const TSize size = WidgetSize();
    CPDFTemplate& icon =
        core.In<CPDFTemplates>().Create({0, 0, static_cast<float>(size.Width), static_cast<float>(size.Height)});
    core.In<CPDFDrawing>().DrawPlain(icon, [&](CPDFStack&) { FitImage(core, imagePath, size, 0); });
    icon.SetUsed();

    for (CPDFBaseField* const widget : Subtree()) {
        CPDFMKDict& look = widget->MK;
        if (state == PDF_BUTTON_NORMAL) look.Caption = caption;
        if (state == PDF_BUTTON_DOWN) look.DownCaption = caption;
        if (state == PDF_BUTTON_ROLLOVER) look.RolloverCaption = caption;
        (state == PDF_BUTTON_DOWN       ? look.DownIcon
         : state == PDF_BUTTON_ROLLOVER ? look.RolloverIcon
                                        : look.Icon) = &icon;
        look.TextPosition = kCaptionOverIcon;
        widget->RemoveEntry("/MK");
    }
    DeleteAppearance();
}

void CPDFButton::CreateAppearance(CPDFCore& core)
{
    if (!IsWidget() || !TextToDraw(core)) return;
    SetAppearance(DrawFace(core, MK.Caption, MK.Icon, false));
    if (MK.DownIcon)
        Appearances.Set(DrawFace(core, MK.DownCaption, MK.DownIcon, true), TAppearanceKind::Down);
    else if (HighlightMode >= PDF_HIGHLIGHT_OUTLINE && HighlightMode <= PDF_HIGHLIGHT_TOGGLE)
        Appearances.Set(DrawFace(core, MK.Caption, MK.Icon, true), TAppearanceKind::Down);
    if (MK.RolloverIcon)
        Appearances.Set(DrawFace(core, MK.RolloverCaption, MK.RolloverIcon, false), TAppearanceKind::Rollover);
}

// What a pressed button shows moves down and to the right.
CPDFTemplate& CPDFButton::DrawFace(CPDFCore& core, const CString& caption, CPDFTemplate* icon, bool isDown)
{
    return DrawWidget(core, *this, [&](CFieldPainter& painter) {
        painter.DrawFrame({.IsDown = isDown, .SinksIn = isDown && !icon});
        double shift = isDown ? 1 : 0;
        if (icon) {
            const double margin = (Border.Width < 0.5 ? 2 : 2 * Border.Width) * (HasBevel() ? 2 : 1);
            shift *= margin / 2;
            painter.DrawIcon(*icon, margin, shift);
        }
        painter.DrawText(caption.UTF16(), {.Shift = shift});
    });
}

} // namespace Corvane
