#pragma once

#include "pdf/tables/cell_state.h"

#include <cstdint>

namespace Corvane {

class CTableCanvas;

struct TCellSize {
    double Width = 0, Height = 0;
};

// The numbers are the host's, and differ by the kind of content.
struct TCellAlignment {
    int32_t Horizontal = 0, Vertical = 0;

    int32_t LowBitsOfHorizontal() const { return Horizontal & 3; }
};

// Something that a cell shows. It's asked for its width while the columns are laid out and for its height afterwards,
// and remembers its size until the table is edited.
class ICellContent
{
public:
    // What tblClearContent selects it by: one bit for its kind and one for its layer.
    const uint32_t ClearBits;

    virtual ~ICellContent() = default;

    bool IsForeground() const { return (ClearBits & PDF_TABLE_CLEAR_FOREGROUND) != 0; }
    bool IsSelectedBy(uint32_t clearFlags) const { return (ClearBits & clearFlags) == ClearBits; }

    // The room is the width that the column leaves, and the height that the row has at least.
    virtual double GetWidth(CTableCanvas& canvas, const TCellState& state, TCellSize room) = 0;
    virtual double GetHeight(CTableCanvas& canvas, const TCellState& state, TCellSize room) = 0;
    virtual void Draw(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect) = 0;
    void DropSize() { m_size.reset(); }
    // Whether a part of it couldn't be measured.
    virtual bool IsIncomplete() const { return false; }

    static constexpr uint32_t LayerBit(bool isForeground)
    {
        return isForeground ? PDF_TABLE_CLEAR_FOREGROUND : PDF_TABLE_CLEAR_BACKGROUND;
    }

protected:
    ICellContent(uint32_t kindBit, bool isForeground, TCellAlignment alignment)
        : ClearBits(kindBit | LayerBit(isForeground)), m_alignment(alignment)
    {}

    const TCellAlignment m_alignment;
    std::optional<TCellSize> m_size; // on the page, whichever way the content is turned
};

} // namespace Corvane
