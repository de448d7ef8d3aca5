#pragma once

#include "orbitel/coverage/scan_converter.h"
#include "orbitel/coverage/status.h"
#include "orbitel/paint/surface.h"

#include <array>
#include <cstdint>
#include <vector>

namespace ras {

// The pixels of a pattern's cell, which are painted again and again.
class CTile
{
public:
    explicit CTile(const CSurface& layer);
    CTile(int32_t width, int32_t height)
        : m_width(width), m_pixels(static_cast<size_t>(width) * static_cast<size_t>(height))
    {}

    int32_t Width() const { return m_width; }
    int32_t Height() const { return static_cast<int32_t>(m_pixels.size() / static_cast<size_t>(m_width)); }
    const TRgba* Row(int32_t y) const { return &m_pixels[static_cast<size_t>(y) * static_cast<size_t>(m_width)]; }
    TRgba* Row(int32_t y) { return &m_pixels[static_cast<size_t>(y) * static_cast<size_t>(m_width)]; }

private:
    int32_t m_width;
    std::vector<TRgba> m_pixels;
};

// Upright cells along an axis of the device.
struct TCellAxis {
    double First; // where any of them begins
    double Size;
    double Step; // to the next, positive

    bool CellsOverlap() const;
};

// Where tiles of a size go along an axis.
struct TTilePlaces {
    int32_t Size;
    std::vector<int32_t> Begins;
};

// Tiles begin at whole pixels, so the next one may be a pixel closer than the size of a cell, rounded up. Such a cell
// gets a smaller tile, the second kind: if it were covered there, its last row or column would be lost.
std::array<TTilePlaces, 2> PlaceTiles(const TCellAxis& cells, int32_t begin, int32_t end);

// Which tiles lie on which, where they overlap: those of the next row, or of the next column. Within these, the next
// one lies on those before it.
enum class TStacking { None, Rows, Columns };

// Puts copies of a tile on a transparent layer, in the order of the places. Answers how many pixels that took.
uint64_t PaintTiles(const CTile& tile, const TTilePlaces& columns, const TTilePlaces& rows, TStacking stacking,
                    CSurface& layer, const TStatus& status);

// Cuts a cell to its outline and the clip, and puts it on a layer of the same format where it has neighbours. They
// share the pixels along their edges: painted over each other they would leave a light grid, so their opacities are
// added.
void AddAdjoiningCell(const CSurface& cell, const CPath& outline, const TBox& clip, CSurface& layer,
                      CScanConverter& converter);

} // namespace ras
