#pragma once

#include "orbitel/coverage/scan_converter.h"
#include "orbitel/coverage/status.h"
#include "orbitel/paint/surface.h"

namespace ras {

// Upright cells on the device.
struct TLattice {
    TPoint Corner; // the upper left one of any cell
    TPoint Steps;  // to the next cell along x and along y, positive
    bool CellsOverlap = false;
};

// Fills a transparent layer with copies of a tile of the same format, whose box begins at (0, 0).
// Answers how many pixels that took.
uint64_t PaintPatternTiles(const CSurface& tile, const TLattice& lattice, CSurface& layer, const TStatus& status);

// Cuts a cell to its outline and the clip, and puts it on a layer of the same format where it has neighbours. They
// share the pixels along their edges: painted over each other they would leave a light grid, so their opacities are
// added.
void AddAdjoiningCell(const CSurface& cell, const CPath& outline, const TBox& clip, CSurface& layer,
                      CScanConverter& converter);

} // namespace ras
