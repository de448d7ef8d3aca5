#pragma once

#include <cstdint>
#include <string_view>

namespace Corvane {

// What the colour /C of an annotation is for.
enum class TColorUse : uint8_t {
    Background,
    Border,
    BorderAroundInterior, // the background is /IC
};

// What all annotations of a type have in common.
struct TAnnotKind {
    std::string_view Subtype;
    bool IsMarkup; // a remark, with an author and a window for its text
    TColorUse ColorUse;
    bool HasBorderStyle = false;
};

// By the numbers of PDF_ANNOT_...
inline constexpr TAnnotKind kAnnotKinds[] = {
    {"/Caret", true, TColorUse::Background},
    {"/Circle", true, TColorUse::BorderAroundInterior, true},
    {"/Link", false, TColorUse::Border, true},
    {"/FreeText", true, TColorUse::Background, true},
    {"/Highlight", true, TColorUse::Background},
    {"/Ink", true, TColorUse::Border, true},
    {"/Line", true, TColorUse::BorderAroundInterior, true},
    {"/Link", false, TColorUse::Border, true},
    {"/Polygon", true, TColorUse::BorderAroundInterior, true},
    {"/PolyLine", true, TColorUse::BorderAroundInterior, true},
    {"/Popup", false, TColorUse::Border},
    {"/Square", true, TColorUse::BorderAroundInterior, true},
    {"/Squiggly", true, TColorUse::Background},
    {"/Stamp", true, TColorUse::Border},
    {"/StrikeOut", true, TColorUse::Background},
    {"/Text", true, TColorUse::Background},
    {"/Underline", true, TColorUse::Background},
    {"/Link", false, TColorUse::Border, true},
    {"/Widget", false, TColorUse::Border, true},
    {"/3D", false, TColorUse::Border},
    {"/Sound", true, TColorUse::Background},
    {"/FileAttachment", true, TColorUse::Background},
    {"/Redact", true, TColorUse::BorderAroundInterior},
    {"/Watermark", false, TColorUse::Border},
    {"", false, TColorUse::Border},
    {"/Movie", false, TColorUse::Border},
    {"/PrinterMark", false, TColorUse::Border},
    {"/Projection", true, TColorUse::Border},
    {"/RichMedia", false, TColorUse::Border},
    {"/Screen", false, TColorUse::Border},
    {"/TrapNet", false, TColorUse::Border},
};

} // namespace Corvane
