/*
 * Draws instances of symbols into a bitmap, strip by strip. ReadTextRegionSegment turns the header
 * of a segment into parameters and a reader of values, then hands over to DecodeTextRegionBitmap,
 * which symbol dictionaries also call for a symbol made of others. That loop knows only
 * IJB2Values, so both codings share it, and the order of its reads is the order of the data.
 * Positions are sums of coded steps, checked by Moved as they grow.
 */
#include "image/jbig2/text_region.h"

#include <cstdlib>
#include <optional>

namespace DOCDRV {

namespace {

using enum TJB2Field;

// Coordinates are sums of any number of steps. No region is this large, and no step makes such a one overflow.
int64_t Moved(int64_t coordinate, int64_t step)
{
    // The old coordinate is checked, so a sum may pass the limit once and fails at the next step.
    if (std::abs(coordinate) > int64_t{1} << 48) FailJBIG2();
    return coordinate + step;
}

// T.88, 6.4.11.
CJB2Bitmap ReadRefinedSymbol(const CJB2Bitmap& symbol, CJB2Refiner& refiner, IJB2Values& values, CJB2Work& work)
{
    const int64_t wider = values.Read(RefinedWidth);
    const int64_t higher = values.Read(RefinedHeight);
    const int64_t dx = values.Read(RefinedX);
    const int64_t dy = values.Read(RefinedY);
    CJB2Bitmap refined = work.NewBitmap(symbol.Width() + wider, symbol.Height() + higher);
    // The shift rounds down for negative changes too: 3 gives 1 and -3 gives -2.
    values.ReadRefinement(refiner, refined, symbol, (wider >> 1) + dx, (higher >> 1) + dy);
    return refined;
}

// S runs along a strip and T across it. Answers the S of the symbol's far edge.
int64_t Place(CJB2Bitmap& region, const CJB2Bitmap& symbol, int64_t s, int64_t t, const TJB2TextParams& params,
              CJB2Work& work)
{
    // Transposed, S counts rows and T columns. Otherwise a symbol 10 wide at an s of 5 covers
    // columns 5 to 14, and the answer is 14.
    if (params.IsTransposed) {
        work.CombineBitmap(region, symbol, params.IsAtRight ? t - (symbol.Width() - 1) : t, s, params.Operator);
        return Moved(s, symbol.Height() - 1);
    }
    work.CombineBitmap(region, symbol, s, params.IsAtTop ? t : t - (symbol.Height() - 1), params.Operator);
    return Moved(s, symbol.Width() - 1);
}

} // namespace

void DecodeTextRegionBitmap(CJB2Bitmap& region, const TJB2TextParams& params, const TJB2Symbols& symbols,
                            IJB2Values& values, CJB2Work& work)
{
    const int64_t stripSize = int64_t{1} << params.LogStripSize;
    // The first value is negated: with strips of 4, values of 1 and then 3 put the first strip at
    // -4 + 12 = 8.
    int64_t stripT = -values.Read(DeltaT) * stripSize;
    int64_t firstS = 0;
    for (uint64_t left = params.Instances; left > 0;) {
        stripT = Moved(stripT, values.Read(DeltaT) * stripSize);
        // Counts from the start of the strip before, not from its last symbol.
        firstS = Moved(firstS, values.Read(FirstS));
        for (int64_t s = firstS; left > 0;) {
            work.SpendStep();
            const int64_t t = stripT + (stripSize > 1 ? values.ReadPlain(InstanceT, params.LogStripSize) : 0);
            const uint64_t id = values.ReadSymbolID();
            // Checked before drawing, since an ID from beyond the data means nothing.
            if (values.IsExhausted()) return;
            // An unknown ID draws nothing and leaves s alone, but counts as an instance.
            if (id < symbols.size()) {
                const CJB2Bitmap& symbol = *symbols[static_cast<size_t>(id)];
                if (params.Refiner && values.ReadPlain(IsRefined, 1) != 0)
                    s = Place(region, ReadRefinedSymbol(symbol, *params.Refiner, values, work), s, t, params, work);
                else
                    s = Place(region, symbol, s, t, params, work);
            }
            --left;
            // Read after the last instance too: the out-of-band value that closes the strip must
            // be gone before a dictionary reads what follows.
            const auto gap = values.ReadInList(DeltaS);
            if (!gap) break;
            s = Moved(s, *gap + params.DeltaSOffset);
        }
    }
}

void ChooseTextTables(CJB2HuffmanValues& values, uint32_t flags)
{
    values.ChooseTable(FirstS, {6, 7}, JB2Flags(flags, 0, 2));
    values.ChooseTable(DeltaS, {8, 9, 10}, JB2Flags(flags, 2, 2));
    values.ChooseTable(DeltaT, {11, 12, 13}, JB2Flags(flags, 4, 2));
    values.ChooseTable(RefinedWidth, {14, 15}, JB2Flags(flags, 6, 2));
    values.ChooseTable(RefinedHeight, {14, 15}, JB2Flags(flags, 8, 2));
    values.ChooseTable(RefinedX, {14, 15}, JB2Flags(flags, 10, 2));
    values.ChooseTable(RefinedY, {14, 15}, JB2Flags(flags, 12, 2));
    values.ChooseTable(RefinedSize, {1}, JB2Flags(flags, 14));
}

void ReadTextRegionSegment(CJB2Bitmap& region, TJB2Segment& segment)
{
    const uint32_t flags = segment.In.U16();
    const bool isHuffman = JB2Flags(flags, 0);
    const uint32_t tableFlags = isHuffman ? segment.In.U16() : 0;
    std::optional<CJB2Refiner> refiner;
    if (JB2Flags(flags, 1)) refiner.emplace(JB2Flags(flags, 15), segment.In);
    // Five bits with a sign: 15 stays 15, 16 becomes -16 and 31 becomes -1.
    const auto offset = static_cast<int32_t>(JB2Flags(flags, 10, 5));
    const TJB2TextParams params{
        .Instances = segment.In.U32(),
        .LogStripSize = static_cast<int>(JB2Flags(flags, 2, 2)),
        .IsAtTop = JB2Flags(flags, 4) != 0,
        .IsAtRight = JB2Flags(flags, 5) != 0,
        .IsTransposed = JB2Flags(flags, 6) != 0,
        .Operator = static_cast<TJB2Operator>(JB2Flags(flags, 7, 2)),
        .DeltaSOffset = offset < 16 ? offset : offset - 32,
        .Refiner = refiner ? &*refiner : nullptr,
    };
    if (JB2Flags(flags, 9)) region.Fill(true);

    const TJB2Symbols symbols = segment.ReferredSymbols();
    if (isHuffman) {
        const auto customTables = segment.ReferredTo<CJB2CodeTable>();
        CJB2HuffmanValues values(segment.In.Rest(), customTables, symbols.size(), segment.Work);
        ChooseTextTables(values, tableFlags);
        // The table of symbol codes comes before the instances. Without this call, as in
        // dictionaries, IDs have a fixed length.
        values.ReadSymbolTable();
        DecodeTextRegionBitmap(region, params, symbols, values, segment.Work);
    } else {
        CJB2ArithmeticValues values(segment.NewDecoder(), symbols.size(), segment.Work);
        DecodeTextRegionBitmap(region, params, symbols, values, segment.Work);
    }
}

} // namespace DOCDRV
