#pragma once

#include <algorithm>
#include <corvane.h>
#include <cstdint>
#include <iterator>
#include <string_view>

namespace Corvane {

// How a destination shows its page, by the numbers of PDF_DEST_...
inline constexpr struct TDestView {
    std::string_view Name;
    std::string_view Coords; // x, y and the zoom factor, in their order
} kDestViews[] = {{"/XYZ", "xyz"},   {"/Fit", ""},  {"/FitH", "y"},  {"/FitV", "x"},
                  {"/FitR", "xyxy"}, {"/FitB", ""}, {"/FitBH", "y"}, {"/FitBV", "x"}};

// A name that is none of them shows the whole page.
constexpr int32_t DestViewType(std::string_view name)
{
    const auto view = std::ranges::find(kDestViews, name, &TDestView::Name);
    return view == std::end(kDestViews) ? PDF_DEST_FIT_PAGE : static_cast<int32_t>(view - kDestViews);
}

} // namespace Corvane
