/*
 * Decodes a JBIG2 symbol dictionary segment into a list of shared bitmaps. The constructor takes
 * the header from segment.In field by field and sets up one reader of values, Huffman or
 * arithmetic; Read then adds symbols height class by height class until the announced number is
 * there, and the export runs pick those to hand out. The list of symbols starts with those of the
 * referred dictionaries and grows in coding order, so a new symbol can be built from earlier ones.
 * A reader serves for one Read, which may move its contexts away.
 */
#include "image/jbig2/symbol_dictionary.h"

#include "image/jbig2/text_region.h"
#include "image/jbig2/values.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

namespace DOCDRV {

namespace {

using enum TJB2Field;

// T.88, table 17, as the Huffman flags of a text region: B.15 for the four values of a refinement.
constexpr uint32_t kTablesOfAggregates = 0b0'01'01'01'01'00'00'00;

// Heights and widths are coded as the steps between them. They may begin with 0, but not return to it.
int64_t ChangedSize(int64_t size, int64_t step)
{
    // A size of 0 with a step of 0 stays 0, while 5 with a step of -5 fails and with -4 gives 1.
    // So the result is never negative.
    if ((step < 0 && size + step <= 0) || size + step > std::numeric_limits<int32_t>::max()) FailJBIG2();
    return size + step;
}

class CDictionaryReader
{
public:
    explicit CDictionaryReader(TJB2Segment& segment);
    TJB2SymbolDictionary Read();

private:
    void BeginHuffman();
    void BeginArithmetic();
    void ReadHeightClass(int64_t height);
    CJB2Bitmap ReadSymbol(int64_t width, int64_t height);
    void ReadRefinedSymbol(CJB2Bitmap& symbol);
    void ReadCollectiveBitmap(std::span<const int64_t> widths, int64_t height);
    TJB2Symbols Export();

    IJB2Values& Values() { return m_huffman ? static_cast<IJB2Values&>(*m_huffman) : *m_arithmetic; }
    void Add(CJB2Bitmap&& symbol) { m_symbols.push_back(std::make_shared<const CJB2Bitmap>(std::move(symbol))); }
    void NextValue()
    {
        m_work.SpendStep();
        if (Values().IsExhausted()) FailJBIG2();
    }

    TJB2Segment& m_segment;
    CJB2Work& m_work;
    // Members are initialised in the order of declaration, and m_generic takes its template number
    // from these flags.
    const uint32_t m_flags;
    // The Huffman reader keeps a span of this vector, so it has to live as long.
    const std::vector<const CJB2CodeTable*> m_customTables;
    TJB2GenericParams m_generic;
    TMQContexts m_genericContexts;
    std::optional<CJB2Refiner> m_refiner;
    std::optional<CJB2HuffmanValues> m_huffman;
    std::optional<CJB2ArithmeticValues> m_arithmetic;
    TJB2Symbols m_symbols; // those of other dictionaries, and the new ones so far
    size_t m_symbolCount = 0;
    size_t m_exportCount = 0;
};

CDictionaryReader::CDictionaryReader(TJB2Segment& segment)
    : m_segment(segment),
      m_work(segment.Work),
      m_flags(segment.In.U16()),
      m_customTables(segment.ReferredTo<CJB2CodeTable>()),
      m_generic{TJB2Template(JB2Flags(m_flags, 10, 2))},
      m_symbols(segment.ReferredSymbols())
{
    const bool isHuffman = JB2Flags(m_flags, 0);
    if (!isHuffman) m_generic.Template.ReadAdaptivePixels(segment.In);
    if (JB2Flags(m_flags, 1)) m_refiner.emplace(JB2Flags(m_flags, 12), segment.In);
    m_exportCount = segment.In.U32();
    const uint32_t newCount = segment.In.U32();
    // Four fields in BeginHuffman can ask for a custom table, so more than 4 have no use.
    if (newCount > TJB2Segment::kMostSymbols - m_symbols.size() || m_customTables.size() > 4) FailJBIG2();
    m_symbolCount = m_symbols.size() + newCount;
    m_work.SpendStep(m_symbolCount);

    isHuffman ? BeginHuffman() : BeginArithmetic();

    const auto others = segment.ReferredTo<TJB2SymbolDictionary>();
    const bool usesRetainedContexts = JB2Flags(m_flags, 8);
    if (!usesRetainedContexts || others.empty()) return;
    const TJB2SymbolDictionary& last = *others.back();
    // A context number stands for a pattern of the template's pixels, so contexts are continued
    // only under the same template. This replaces the fresh ones of BeginArithmetic and has to
    // come after it.
    if (!last.GenericContexts.empty() && last.Template == m_generic.Template.Number)
        m_genericContexts = last.GenericContexts;
    if (m_refiner && last.Refiner) m_refiner->Continue(*last.Refiner);
}

void CDictionaryReader::BeginHuffman()
{
    CJB2HuffmanValues& values = m_huffman.emplace(m_segment.In.Rest(), m_customTables, m_symbolCount, m_work);
    // Each choice beyond the listed tables takes the next custom one, so the order of these calls
    // is part of the format: if height and width both choose 3, height gets the first custom
    // table.
    values.ChooseTable(DeltaHeight, {4, 5}, JB2Flags(m_flags, 2, 2));
    values.ChooseTable(DeltaWidth, {2, 3}, JB2Flags(m_flags, 4, 2));
    values.ChooseTable(BitmapSize, {1}, JB2Flags(m_flags, 6));
    values.ChooseTable(AggregateCount, {1}, JB2Flags(m_flags, 7));
    values.ChooseTable(ExportRun, {1});
    if (m_refiner) ChooseTextTables(values, kTablesOfAggregates);
}

void CDictionaryReader::BeginArithmetic()
{
    m_arithmetic.emplace(m_segment.NewDecoder(), m_symbolCount, m_work);
    m_genericContexts = m_generic.Template.NewContexts(m_work);
}

TJB2SymbolDictionary CDictionaryReader::Read()
{
    for (int64_t height = 0; m_symbols.size() < m_symbolCount;) {
        NextValue();
        height = ChangedSize(height, Values().Read(DeltaHeight));
        ReadHeightClass(height);
    }

    TJB2SymbolDictionary dictionary{Export(), m_generic.Template.Number};
    const bool retainsContexts = JB2Flags(m_flags, 9);
    if (retainsContexts) {
        m_work.SpendMemory(m_genericContexts.size() + (m_refiner ? CJB2Refiner::kContexts : 0));
        dictionary.GenericContexts = std::move(m_genericContexts);
        dictionary.Refiner = std::move(m_refiner);
    }
    return dictionary;
}

void CDictionaryReader::ReadHeightClass(int64_t height)
{
    // Then the symbols follow their widths, side by side in one bitmap.
    const bool isCollective = m_huffman && !m_refiner;
    std::vector<int64_t> widths;
    int64_t width = 0;
    while (const auto step = Values().ReadInList(DeltaWidth)) {
        NextValue();
        // Widths of a collective bitmap aren't symbols yet, so both are counted. The class still
        // has to end with its out-of-band value after the last symbol.
        if (m_symbols.size() + widths.size() == m_symbolCount) FailJBIG2();
        width = ChangedSize(width, *step);
        isCollective ? widths.push_back(width) : Add(ReadSymbol(width, height));
    }
    if (isCollective) ReadCollectiveBitmap(widths, height);
}

CJB2Bitmap CDictionaryReader::ReadSymbol(int64_t width, int64_t height)
{
    CJB2Bitmap symbol = m_work.NewBitmap(width, height);
    // Huffman data without refinement never gets here, so without a refiner m_arithmetic is set.
    if (m_refiner)
        ReadRefinedSymbol(symbol);
    else
        DecodeGenericBitmap(symbol, m_generic, m_arithmetic->Decoder, m_genericContexts, m_work);
    return symbol;
}

// 6.5.8.2.
void CDictionaryReader::ReadRefinedSymbol(CJB2Bitmap& symbol)
{
    IJB2Values& values = Values();
    const int64_t instances = values.Read(AggregateCount);
    if (instances < 0) FailJBIG2();
    // Any number but 1 is drawn as a small text region; 0 leaves the symbol white.
    if (instances != 1) {
        const TJB2TextParams params{.Instances = static_cast<uint64_t>(instances), .Refiner = &*m_refiner};
        return DecodeTextRegionBitmap(symbol, params, m_symbols, values, m_work);
    }
    const uint64_t id = values.ReadSymbolID();
    const int64_t dx = values.Read(RefinedX);
    const int64_t dy = values.Read(RefinedY);
    // IDs are coded for the final count, so one can name a symbol that isn't there yet: with 7 in
    // all they have 3 bits, and while 5 exist, 5 to 7 fail.
    if (id >= m_symbols.size()) FailJBIG2();
    values.ReadRefinement(*m_refiner, symbol, *m_symbols[static_cast<size_t>(id)], dx, dy);
}

// 6.5.9.
void CDictionaryReader::ReadCollectiveBitmap(std::span<const int64_t> widths, int64_t height)
{
    const int64_t size = Values().Read(BitmapSize);
    if (size < 0) FailJBIG2();
    CJB2Bitmap all = m_work.NewBitmap(std::accumulate(widths.begin(), widths.end(), int64_t{0}), height);
    ByteReader in(m_huffman->Bits.Rest());
    if (size > 0) {
        DecodeMMRBitmap(all, in.Take(static_cast<uint64_t>(size)), m_work);
    } else {
        if (in.Left() < all.Stride() * static_cast<uint64_t>(height)) FailJBIG2();
        for (int32_t y = 0; y < height; ++y) std::ranges::copy(in.Take(all.Stride()), all.Row(y).begin());
    }
    // The local reader has a position of its own, so Bits has to be moved past what it took.
    m_huffman->Bits.SkipBytes(in.Position());

    // Widths of 10, 12 and 9 are cut out at an x of 0, 10 and 22.
    int64_t x = 0;
    for (const int64_t width : widths) {
        Add(m_work.ExtractBitmap(all, x, 0, width, height));
        x += width;
    }
}

// Runs of symbols that are left out and of those that are exported take turns (6.5.10).
TJB2Symbols CDictionaryReader::Export()
{
    TJB2Symbols exported;
    bool isExported = false;
    for (auto next = m_symbols.begin(); next != m_symbols.end(); isExported = !isExported) {
        // With 5 symbols, runs of 2 and 3 export the last three, and runs of 0 and 5 export all.
        NextValue();
        const int64_t run = Values().Read(ExportRun);
        if (run < 0 || run > m_symbols.end() - next) FailJBIG2();
        const auto end = next + static_cast<std::ptrdiff_t>(run);
        if (isExported) exported.insert(exported.end(), next, end);
        next = end;
    }
    if (exported.size() != m_exportCount) FailJBIG2();
    m_work.SpendMemory(exported.size() * sizeof(TJB2Symbols::value_type));
    return exported;
}

} // namespace

TJB2SymbolDictionary ReadSymbolDictionarySegment(TJB2Segment& segment)
{
    return CDictionaryReader(segment).Read();
}

} // namespace DOCDRV
