#pragma once

#include "core/graphics/matrix.h"
#include "core/text/text_string.h"
#include "core/text/text_view.h"
#include "pdf/ground/core.h"

#include <corvane.h>
#include <cstdint>
#include <functional>

namespace Corvane {

class CPDFStack;

// A switch of formatted text beside those of the interface, for what stands in a box of its own: a line takes one
// letter also where none has room.
inline constexpr int32_t kTextInBox = 0x40000000;

// Text on the open page or template, in the active font and with the settings of the graphics state. 8-bit text is in
// the code page of the font.
class CPDFText : public CPDFArea
{
public:
    // Set by the outline, for formatted text that asks for a bookmark to a height of a page.
    std::function<void(DOCDRV::CString title, int32_t page, double top)> AddBookmark;

    explicit CPDFText(CPDFCore& core) : CPDFArea(core) {}

    void WriteText(double x, double y, DOCDRV::TextView text);
    void WriteTextMatrix(const DOCDRV::CMatrix& matrix, DOCDRV::TextView text);
    // Turns the text about (x, y); the other place is one of the turned coordinates.
    void WriteAngleText(DOCDRV::TextView text, double angle, double x, double y, double radius, double yOrigin);
    double GetTextWidth(DOCDRV::TextView text) const;

    // Lines below each other.
    void BeginContinueText(double x, double y);
    void AddContinueText(DOCDRV::TextView text);

    // The frame of formatted text, in bottom-up page coordinates. Without a height it has no lower edge.
    void SetTextRect(double x, double y, double width, double height);
    const TFloatRect& TextRect() const { return m_textRect; }

    // Formatted text goes on from page to page when the frame is full. The other forms have a frame of their own.
    void WriteFText(int32_t alignment, DOCDRV::TextView text);
    void WriteFTextEx(double x, double y, double width, double height, int32_t alignment, DOCDRV::TextView text);
    // The height that the text takes in its frame, or in a column.
    double GetFTextHeight(int32_t alignment, DOCDRV::TextView text);
    double GetFTextHeightEx(double width, int32_t alignment, DOCDRV::TextView text);

    // Tells the host of characters that a font was asked for and doesn't have.
    void ReportMissingGlyphs(IFont& font) const;

    void Free() noexcept override;

private:
    CPDFStack& StackForText();
    double Write(DOCDRV::CMatrix matrix, DOCDRV::TextView text);
    DOCDRV::CMatrix TextPlace(double x, double y) const;
    void SetFrame(double x, double y, double width, double height);

    TFloatRect m_textRect{};
    double m_continueX = 0, m_continueY = 0;
};

} // namespace Corvane
