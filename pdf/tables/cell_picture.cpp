/*
 * Measures a picture for a table cell and draws it there. GetWidth, GetHeight and Draw all go
 * through Size, which combines the sides that were given, the room and the proportions. GetHeight
 * stores the size of a foreground for Draw to use again; a background asks for no room and is
 * measured when it's drawn. The image and template classes add the natural size, the vertical
 * position and the placing itself.
 */
#include "pdf/tables/cell_picture.h"

#include "image/decoders/image_file.h"
#include "pdf/images/images.h"
#include "pdf/pages/templates.h"
#include "pdf/tables/table_canvas.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

double GivenSide(double side)
{
    return side >= 1 ? side : 0;
}

// The aspect is the height for each unit of width.
TCellSize ByWidth(double width, double aspect)
{
    return {width, width * aspect};
}

TCellSize ByHeight(double height, double aspect)
{
    return {height / aspect, height};
}

TCellSize ForegroundSize(TCellSize given, double aspect, const TCellState& state, TCellSize room)
{
    // Two given sides are taken as they are, even if they distort the picture or exceed the cell.
    if (given.Width > 0 && given.Height > 0) return given;
    if (given.Height > 0) {
        const TCellSize size = ByHeight(given.Height, aspect);
        // A height of 100 with an aspect of 0.5 asks for a width of 200; in a column of 150 the
        // picture becomes 150 by 75.
        return size.Width > room.Width ? ByWidth(room.Width, aspect) : size;
    }
    TCellSize size = ByWidth(given.Width, aspect);
    if (given.Width == 0) size = state.IsSideways() ? ByHeight(room.Height, aspect) : ByWidth(room.Width, aspect);
    if (!(state.Flags & PDF_CELL_FLAG_FIT)) return size;
    // A given width of 100 with an aspect of 2 makes a height of 200; in a row of 120 the picture
    // shrinks to 60 by 120.
    if (room.Height > 0 && size.Height > room.Height) return ByHeight(room.Height, aspect);
    // Only a sideways picture without given sides gets here too wide, as it was sized by the
    // height of the row.
    if (given.Width == 0 && room.Width > 0 && size.Width > room.Width) return ByWidth(room.Width, aspect);
    return size;
}

} // namespace

CCellPicture::CCellPicture(uint32_t kindBit, const TPictureRequest& request)
    : ICellContent(kindBit, request.IsForeground, request.Alignment),
      m_given{GivenSide(request.Size.Width), GivenSide(request.Size.Height)}
{}

// 0 for a picture that can't be had, which is reported once.
double CCellPicture::Aspect(CTableCanvas& canvas, const TCellState& state)
{
    if (!m_natural) {
        // Zeros are stored first, so if reading throws, later calls find them and return 0 without
        // trying again.
        m_natural.emplace();
        m_natural = ReadNaturalSize(canvas);
    }
    const auto [width, height] = *m_natural;
    if (!(width > 0 && height > 0)) return 0;
    // A picture of 200 by 100 has an aspect of 0.5 upright and 2 when it lies on its side.
    return state.IsSideways() ? width / height : height / width;
}

// Nothing for a picture without room.
TCellSize CCellPicture::Size(CTableCanvas& canvas, const TCellState& state, TCellSize room)
{
    // An empty size isn't final: it's worked out again with the room of this call.
    if (m_size && m_size->Width > 0) return *m_size;
    const double aspect = Aspect(canvas, state);
    // Has to come before the sizes, since a height is turned into a width by dividing by the
    // aspect.
    if (aspect == 0) return {};

    TCellSize size = OneSideOf(m_given);
    if (IsForeground())
        size = ForegroundSize(m_given, aspect, state, room);
    else
        size =
            size.Height > 0 ? ByHeight(size.Height, aspect) : ByWidth(size.Width > 0 ? size.Width : room.Width, aspect);
    return size.Width > 0 && size.Height > 0 ? size : TCellSize();
}

double CCellPicture::GetWidth(CTableCanvas& canvas, const TCellState& state, TCellSize room)
{
    if (!IsForeground()) return 0;
    // Its column may still become wider.
    const double width = Size(canvas, state, room).Width;
    // While the column leaves less than one unit, the font size stands in for its width, so that
    // the picture still claims some space.
    return width >= 1 ? width
                      : Size(canvas, state, {state.FontSize, room.Height}).Width; // the least that text asks for
}

double CCellPicture::GetHeight(CTableCanvas& canvas, const TCellState& state, TCellSize room)
{
    return IsForeground() ? m_size.emplace(Size(canvas, state, room)).Height : 0;
}

void CCellPicture::Draw(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect)
{
    const TCellSize size = Size(canvas, state, {rect.Width, rect.Height});
    if (size.Width == 0) return;
    double x = rect.X;
    if (m_alignment.LowBitsOfHorizontal() == PDF_CELL_OBJECT_RIGHT) x += rect.Width - size.Width;
    if (m_alignment.LowBitsOfHorizontal() == PDF_CELL_OBJECT_CENTER) x += (rect.Width - size.Width) / 2;
    const double y = rect.Bottom() + Lift(rect.Height - size.Height);

    canvas.WithSavedState([&] {
        // The clip is set inside the saved state, so it ends with this picture.
        if (size.Width > rect.Width + kFitTolerance || size.Height > rect.Height + kFitTolerance) {
            canvas.Rectangle(rect, PDF_PAINT_CLOSE);
            canvas.Stack().ClipPath(false, PDF_PAINT_NONE);
        }
        PlaceTurned(canvas, state, x, y, size);
    });
}

// It covers the same place whichever way it's turned.
void CCellPicture::PlaceTurned(CTableCanvas& canvas, const TCellState& state, double x, double y, TCellSize size) const
{
    if (state.Orientation == 0) return Place(canvas, state, x, y, size);
    // The origin moves to the corner from which the turned picture covers its place again. At 90
    // degrees, a picture 40 wide and 60 high at (10, 20) starts from (50, 20) and is placed as 60
    // by 40.
    if (state.Orientation <= 180) x += size.Width;
    if (state.Orientation >= 180) y += size.Height;
    canvas.Turn(state.Orientation, x, y);
    Place(canvas, state, 0, 0, state.IsSideways() ? TCellSize{size.Height, size.Width} : size);
}

TCellSize CCellImage::ReadNaturalSize(CTableCanvas&) const
{
    const auto* const path = std::get_if<std::string>(&m_source);
    const TImageHeader header =
        path ? CImageFile(*path).ReadHeader() : CreateImageDecoder(std::get<Bytes>(m_source))->ReadHeader();
    return {static_cast<double>(header.Width), static_cast<double>(header.Height)};
}

double CCellImage::Lift(double free) const
{
    // An image higher than its cell stands on the bottom edge and loses its top, whatever its
    // alignment.
    free = std::max(free, 0.0);
    if (m_alignment.Vertical == PDF_CELL_IMAGE_TOP) return free;
    return m_alignment.Vertical == PDF_CELL_IMAGE_MIDDLE ? free / 2 : 0;
}

void CCellImage::Place(CTableCanvas& canvas, const TCellState& state, double x, double y, TCellSize size) const
{
    canvas.SetFill(state.Colors[PDF_CELL_COLOR_IMAGE]);
    auto& images = canvas.Core().In<CPDFImages>();
    const TImagePlace place{x, y, size.Width, size.Height};
    if (const auto* const path = std::get_if<std::string>(&m_source))
        images.InsertFile(*path, place, m_index);
    else
        images.InsertBuffer(std::get<Bytes>(m_source), place, m_index);
}

TCellSize CCellTemplate::ReadNaturalSize(CTableCanvas& canvas) const
{
    const auto [width, height] = ShownSize(canvas.Core().In<CPDFTemplates>().Template(m_handle));
    return {width, height};
}

double CCellTemplate::Lift(double free) const
{
    // Unlike for images, a negative value passes: a template of 80 in a cell of 50 starts 30 below
    // it when aligned to the top, so its lower part is cut off.
    if (m_alignment.Vertical == PDF_CELL_TEMPLATE_TOP) return free;
    return m_alignment.Vertical == PDF_CELL_TEMPLATE_MIDDLE ? free / 2 : 0;
}

void CCellTemplate::Place(CTableCanvas& canvas, const TCellState&, double x, double y, TCellSize size) const
{
    // Placing takes a smaller side for one that isn't given.
    if (size.Width >= 1 && size.Height >= 1)
        canvas.Core().In<CPDFTemplates>().PlaceEx(m_handle, {x, y, size.Width, size.Height});
}

} // namespace Corvane
