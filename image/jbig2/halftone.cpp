/*
 * Draws halftones by placing small patterns on a grid. The dictionary is decoded as one wide
 * bitmap and cut into its patterns. A region then decodes a bitmap of grid size for each bit of
 * the cells' values, puts the bits of each cell together and draws the pattern with that number at
 * the cell's place. Cells that miss the region may be left out, which must be settled before the
 * planes are decoded because their pixels aren't in the data.
 */
#include "image/jbig2/halftone.h"

#include "image/jbig2/generic_region.h"
#include "image/jbig2/values.h"

namespace DOCDRV {

namespace {

// The places of the patterns: a lattice that may be turned, in 256ths of a pixel.
struct TGrid {
    int64_t Columns;
    int64_t Rows;
    int64_t X;
    int64_t Y;
    int64_t StepX;
    int64_t StepY;

    // Calls a function with the column, the row and the pixel of each cell.
    template <class Visit>
    void ForEachCell(Visit visit) const
    {
        // With X = 512, StepX = 2048 and StepY = 0, column 1 lies at (512 + 2048) >> 8 = 10. The
        // shift rounds down, so places left of or above the region stay negative. The sums need 64
        // bits, since a row times a step can exceed 32.
        for (int32_t row = 0; row < Rows; ++row) {
            for (int32_t column = 0; column < Columns; ++column)
                visit(column, row, (X + row * StepY + column * StepX) >> 8, (Y + row * StepX - column * StepY) >> 8);
        }
    }
};

// Black for the cells whose pattern misses the region (T.88, 6.6.5.1).
CJB2Bitmap CellsOutside(const TGrid& grid, const CJB2Bitmap& region, const CJB2Bitmap& pattern, CJB2Work& work)
{
    CJB2Bitmap outside = work.NewBitmap(grid.Columns, grid.Rows);
    grid.ForEachCell([&](int32_t column, int32_t row, int64_t x, int64_t y) {
        // A pattern 8 pixels wide misses the region at x = -8, but shows one column at x = -7.
        if (x + pattern.Width() <= 0 || x >= region.Width() || y + pattern.Height() <= 0 || y >= region.Height())
            outside.SetBlack(column, row);
    });
    return outside;
}

// The bits of the cells' values, the most significant first. They are coded as their differences (C.5).
std::vector<CJB2Bitmap> ReadBitPlanes(TJB2Segment& segment, const TGrid& grid, int count, bool isMMR,
                                      const TJB2GenericParams& params)
{
    CJB2Work& work = segment.Work;
    CMQDecoder decoder = segment.NewDecoder();
    // Decoder and contexts are made once, as each plane goes on with the state that the one before
    // has left.
    TMQContexts contexts = params.Template.NewContexts(work);
    std::vector<CJB2Bitmap> planes;
    for (int i = 0; i < count; ++i) {
        CJB2Bitmap plane = work.NewBitmap(grid.Columns, grid.Rows);
        if (isMMR) {
            const TJB2MMREnd end = DecodeMMRBitmap(plane, segment.In.Rest(), work);
            // A plane without its end code is still used, and the next one begins after the bytes
            // that were read for it.
            if (!end.HasEndOfBlock) work.Log("Missing EOB!", 1891);
            segment.In.Skip(end.BytesRead);
        } else {
            DecodeGenericBitmap(plane, params, decoder, contexts, work);
        }
        // The plane before is already decoded itself, so the order matters: coded bits 1, 1, 1
        // become 1, 1 ^ 1 = 0 and 1 ^ 0 = 1, which is the value 5.
        if (i > 0) plane.Combine(planes.back(), 0, 0, TJB2Operator::Xor);
        planes.push_back(std::move(plane));
    }
    return planes;
}

} // namespace

TJB2PatternDictionary ReadPatternDictionarySegment(TJB2Segment& segment)
{
    CJB2Work& work = segment.Work;
    const uint32_t flags = segment.In.U8();
    const int32_t width = segment.In.U8();
    const int32_t height = segment.In.U8();
    // The data holds the highest number, not the count. In 64 bits the addition can't wrap to 0,
    // so a dictionary has at least one pattern.
    const int64_t count = int64_t{segment.In.U32()} + 1;
    if (width == 0 || height == 0) FailJBIG2();

    CJB2Bitmap all = work.NewBitmap(count * width, height);
    const bool isMMR = JB2Flags(flags, 0);
    if (isMMR) {
        DecodeMMRBitmap(all, segment.In.Rest(), work);
    } else {
        TJB2GenericParams params{TJB2Template(JB2Flags(flags, 1, 2))};
        // The first adaptive pixel is the one at the same place in the pattern to the left, as all
        // patterns stand side by side.
        params.Template.Adaptive[0] = {-width, 0};
        CMQDecoder decoder = segment.NewDecoder();
        TMQContexts contexts = params.Template.NewContexts(work);
        DecodeGenericBitmap(all, params, decoder, contexts, work);
    }

    TJB2PatternDictionary dictionary;
    for (int64_t i = 0; i < count; ++i)
        dictionary.Patterns.push_back(work.ExtractBitmap(all, i * width, 0, width, height));
    return dictionary;
}

void ReadHalftoneRegionSegment(CJB2Bitmap& region, TJB2Segment& segment)
{
    CJB2Work& work = segment.Work;
    ByteReader& in = segment.In;
    const uint32_t flags = in.U8();
    const bool isMMR = JB2Flags(flags, 0), skipsCells = JB2Flags(flags, 3);
    const auto how = static_cast<TJB2Operator>(JB2Flags(flags, 4, 3));
    const TGrid grid{in.U32(), in.U32(), in.I32(), in.I32(), in.U16(), in.U16()};
    const auto& patterns = segment.OnlyReference<TJB2PatternDictionary>().Patterns;
    if (region.Width() == 0 || region.Height() == 0 || grid.Columns == 0 || grid.Rows == 0) FailJBIG2();

    // It has to outlive the parameters, which point to it. Where no cells are skipped it is all
    // white, so the test before drawing lets each cell through.
    const CJB2Bitmap skipped =
        skipsCells ? CellsOutside(grid, region, patterns.front(), work) : work.NewBitmap(grid.Columns, grid.Rows);
    const TJB2GenericParams params{.Template = TJB2Template(JB2Flags(flags, 1, 2)),
                                   .Skip = skipsCells ? &skipped : nullptr};
    const auto planes = ReadBitPlanes(segment, grid, JB2CodeLength(patterns.size()), isMMR, params);

    // This sets the background and overwrites the whole region, so it must come before the first
    // pattern.
    region.Fill(JB2Flags(flags, 7));
    grid.ForEachCell([&](int32_t column, int32_t row, int64_t x, int64_t y) {
        if (skipped.Pixel(column, row)) return;
        size_t value = 0;
        for (const CJB2Bitmap& plane : planes) value = value << 1 | plane.Pixel(column, row);
        // The bits can hold more than there are patterns: five patterns need three bits, which
        // reach up to 7.
        if (value >= patterns.size()) FailJBIG2();
        work.CombineBitmap(region, patterns[value], x, y, how);
    });
}

} // namespace DOCDRV
