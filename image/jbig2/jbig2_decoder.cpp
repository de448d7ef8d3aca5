/*
 * Turns JBIG2 data into the bits of one page. Shared globals are decoded first, by a decoder of
 * their own with an empty page, and what they leave is a store of results by segment number. A
 * second decoder then walks the image's own stream, looks up references in both stores, and for
 * each segment either keeps a result or draws on the page. Work is charged to a budget along the
 * way. A damaged segment ends the walk, but what was drawn or kept before it stays.
 */
#include "image/jbig2/jbig2_decoder.h"

#include "core/errors/work_limits.h"
#include "image/jbig2/generic_region.h"
#include "image/jbig2/globals.h"
#include "image/jbig2/halftone.h"
#include "image/jbig2/segment_header.h"
#include "image/jbig2/symbol_dictionary.h"
#include "image/jbig2/text_region.h"

#include <algorithm>
#include <utility>

namespace DOCDRV {

namespace {

using enum TJB2SegmentType;

// T.88, 7.4.6.
void ReadGenericRegionSegment(CJB2Bitmap& region, TJB2Segment& segment)
{
    const uint32_t flags = segment.In.U8();
    const bool isMMR = JB2Flags(flags, 0), hasExtendedTemplate = JB2Flags(flags, 4);
    if (isMMR) {
        const TJB2MMREnd end = DecodeMMRBitmap(region, segment.In.Rest(), segment.Work);
        // A missing end mark is only logged, and the region stays as decoded.
        if (segment.HasOpenEnd && !end.HasEndOfBlock) segment.Work.Log("Missing EOB!", 1891);
        return;
    }
    if (hasExtendedTemplate) throw CDrvException(Error::UnsupportedImageFormat);
    // Flags of 0x0C, for example, give template 2 with bit 3 set.
    TJB2GenericParams params{TJB2Template(JB2Flags(flags, 1, 2)), JB2Flags(flags, 3) != 0};
    // The adaptive pixels must be read before NewDecoder, which starts at the reader's current
    // position.
    params.Template.ReadAdaptivePixels(segment.In);
    CMQDecoder decoder = segment.NewDecoder();
    TMQContexts contexts = params.Template.NewContexts(segment.Work);
    DecodeGenericBitmap(region, params, decoder, contexts, segment.Work);
}

// 7.4.7.
void ReadRefinementRegionSegment(CJB2Bitmap& region, TJB2Segment& segment, const CJB2Bitmap& reference)
{
    const uint32_t flags = segment.In.U8();
    // The constructor reads adaptive pixels from the segment, so it too must come before
    // NewDecoder.
    CJB2Refiner refiner(JB2Flags(flags, 0), segment.In, JB2Flags(flags, 1));
    CMQDecoder decoder = segment.NewDecoder();
    segment.Work.SpendMemory(region.Stride() * static_cast<uint64_t>(region.Height())); // it takes twice the time
    refiner.Decode(region, reference, 0, 0, decoder, segment.Work);
}

// Goes through the segments of one stream, draws its regions on the page and keeps what later segments refer to.
class CJB2Decoder
{
public:
    CJB2Decoder(CJB2Bitmap& page, std::span<const uint8_t> stream, const TJB2Store* globals,
                const TDecodeContext& context)
        : m_page(page),
          m_stream(stream),
          m_globals(globals),
          m_work(context, page.Stride() * static_cast<uint64_t>(page.Height()), stream.size())
    {}

    TJB2Store DecodeSegments() &&;

private:
    void DecodeSegment(const TJB2SegmentHeader& header);
    void ReadRegion(const TJB2SegmentHeader& header, TJB2Segment& segment);
    void ReadPageInfo(ByteReader& in);
    const TJB2Result* Find(uint32_t number) const;
    void Keep(uint32_t number, TJB2Result&& result) { m_store.Results.insert_or_assign(number, std::move(result)); }

    CJB2Bitmap& m_page;
    const std::span<const uint8_t> m_stream;
    const TJB2Store* m_globals;
    TJB2Store m_store;
    CJB2Work m_work;
};

// Callable on an rvalue only, because it moves the store out and leaves the decoder spent. Both
// handlers stand outside the loop, so the first failure ends the stream while the earlier results
// are still returned.
TJB2Store CJB2Decoder::DecodeSegments() &&
{
    try {
        CJB2SegmentReader segments(m_stream);
        while (const auto header = segments.Next()) {
            if (header->Type == EndOfPage || header->Type == EndOfFile) break;
            DecodeSegment(*header);
        }
    } catch (const CDrvException& error) {
        m_work.Log(LogText(error.Code()), 1189);
    } catch (const TJB2Stopped&) {
        // The owner knows.
    }
    // Set after a failure as well, so that the cache can count a partial store.
    m_store.Bytes = m_work.SpentMemory();
    return std::move(m_store);
}

void CJB2Decoder::DecodeSegment(const TJB2SegmentHeader& header)
{
    // What any segment may need for its tables and contexts.
    constexpr uint64_t kSetUpBytes = 4096;
    m_work.SpendStep(kSetUpBytes);
    TJB2Segment segment{ByteReader(header.Data), header.IsCut, {}, m_work, header.RowCount.has_value()};
    // Find gives null for an unknown number, which ReferredTo passes over. The pointers stay valid
    // while the segment is read, since a map doesn't move its entries and the new result is kept
    // only afterwards.
    for (const uint32_t number : header.References) segment.References.push_back(Find(number));

    switch (header.Type) {
    case SymbolDictionary: return Keep(header.Number, ReadSymbolDictionarySegment(segment));
    case PatternDictionary: return Keep(header.Number, ReadPatternDictionarySegment(segment));
    case Tables:
        // Charged before the table is built: at two bits a line, 10 bytes may hold 40 lines.
        m_work.SpendMemory(header.Data.size() * CJB2CodeTable::kMostMemoryOfByte);
        return Keep(header.Number, CJB2CodeTable::Read(header.Data));
    case IntermediateText:
    case ImmediateText:
    case LosslessText:
    case IntermediateHalftone:
    case ImmediateHalftone:
    case LosslessHalftone:
    case IntermediateGeneric:
    case ImmediateGeneric:
    case LosslessGeneric:
    case IntermediateRefinement:
    case ImmediateRefinement:
    case LosslessRefinement: return ReadRegion(header, segment);
    case PageInformation: return ReadPageInfo(segment.In);
    case EndOfStripe:
    case Profiles: return;
    case Extension:
        if (const bool isNecessary = JB2Flags(segment.In.U32(), 31); isNecessary)
            m_work.Log("JBIG2 image depends on an unknown extension! Output maybe incomplete.", 1978);
        return;
    default: return m_work.Log("Unknown JBIG2 segment type!", 1182);
    }
}

// The two lowest bits of a region's type tell whether it's kept or drawn, the others how it's coded.
void CJB2Decoder::ReadRegion(const TJB2SegmentHeader& header, TJB2Segment& segment)
{
    // Clearing the two bits maps 36, 38 and 39 all to 36, and 42 and 43 to 40. Only the
    // intermediate types equal their own coding, which is the test at the end for keeping a
    // region.
    const auto coding = static_cast<TJB2SegmentType>(static_cast<uint8_t>(header.Type) & ~3);
    const uint32_t width = segment.In.U32();
    // A row count found behind the data can only lower the height: 1000 rows announced and 600
    // counted give 600.
    const uint32_t height = std::min(segment.In.U32(), header.RowCount.value_or(UINT32_MAX));
    const int32_t x = segment.In.I32();
    const int32_t y = segment.In.I32();
    auto how = static_cast<TJB2Operator>(JB2Flags(segment.In.U8(), 0, 3));

    CJB2Bitmap region = m_work.NewBitmap(width, height);
    if (coding == IntermediateText) {
        ReadTextRegionSegment(region, segment);
    } else if (coding == IntermediateHalftone) {
        ReadHalftoneRegionSegment(region, segment);
    } else if (coding == IntermediateGeneric) {
        ReadGenericRegionSegment(region, segment);
    } else if (header.References.empty()) {
        // Without a reference the page itself is refined. The decoder reads from a copy of that
        // area, and the outcome replaces the area, whatever operator the segment named.
        ReadRefinementRegionSegment(region, segment, m_work.ExtractBitmap(m_page, x, y, width, height));
        how = TJB2Operator::Replace;
    } else {
        ReadRefinementRegionSegment(region, segment, segment.OnlyReference<CJB2Bitmap>());
        // The refined region is used up. It may go only after decoding, which reads it in place;
        // one from the globals stays, as only this stream's store is changed.
        m_store.Results.erase(header.References.front());
    }

    if (header.Type == coding)
        Keep(header.Number, std::move(region));
    else
        m_work.CombineBitmap(m_page, region, x, y, how);
}

// The size of the page is that of the image, so little is left to learn here (7.4.8).
void CJB2Decoder::ReadPageInfo(ByteReader& in)
{
    if (in.I32() < 1) FailJBIG2();
    in.Skip(3 * sizeof(uint32_t)); // the height and the resolutions
    // Charged each time, because a stream may repeat this segment and each one fills the whole
    // page.
    m_work.SpendStep(m_page.Stride() * static_cast<uint64_t>(m_page.Height()));
    // Bit 2 is the colour of the empty page. Filling wipes out regions drawn earlier.
    m_page.Fill(JB2Flags(in.U8(), 2));
}

// The globals are searched first, so their result wins when both stores have the number. While the
// globals themselves are decoded, m_globals is null.
const TJB2Result* CJB2Decoder::Find(uint32_t number) const
{
    for (const TJB2Store* store : {m_globals, &m_store}) {
        if (!store) continue;
        if (const auto found = store->Results.find(number); found != store->Results.end()) return &found->second;
    }
    return nullptr;
}

std::shared_ptr<const TJB2Store> DecodeGlobals(CStreamObj& object, const TDecodeContext& context)
{
    // Only a CJBIG2Globals can remember its store; for another object the cast gives null and the
    // globals are decoded on each call.
    auto* const keeper = dynamic_cast<CJBIG2Globals*>(&object);
    if (auto known = keeper ? keeper->Decoded.lock() : nullptr) return known;
    CJB2Bitmap noPage(0, 0);
    const Bytes stream = object.Stream.Decoded();
    auto store = std::make_shared<const TJB2Store>(CJB2Decoder(noPage, stream, nullptr, context).DecodeSegments());
    // An aborted decoding may have left a partial store, which later images must not reuse.
    if (keeper && !context.IsAborted()) {
        keeper->Decoded = store;
        keeper->Cache->Keep(store);
    }
    return store;
}

} // namespace

// Drops the oldest stores until the total fits. With a limit of 100, adding 50 to a kept 60 drops
// the 60. A store above the limit goes at once, but the caller's pointer keeps it alive for the
// current image.
void CJB2Cache::Keep(std::shared_ptr<const TJB2Store> store)
{
    m_bytes += store->Bytes;
    m_stores.push_back(std::move(store));
    for (; m_bytes > Limits::kJBIG2KeptGlobalBytes; m_stores.pop_front()) m_bytes -= m_stores.front()->Bytes;
}

CStreamObj* JBIG2GlobalsObject(const TFilterNode& filter)
{
    const auto* const params = std::get_if<TJBIG2Params>(&filter.Params);
    return params ? params->Globals : nullptr;
}

Bytes DecodeJBIG2Page(std::span<const uint8_t> data, CStreamObj* globals, uint32_t width, uint32_t height,
                      const TDecodeContext& context)
{
    // Rows are rounded up to whole bytes: 10 pixels by 3 rows take 2 * 3 = 6 bytes. The product
    // can't overflow in 64 bits, and it's 0 if either side is 0.
    const uint64_t pageBytes = (uint64_t{width} + 7) / 8 * height;
    if (pageBytes == 0 || pageBytes > Limits::kJBIG2PageBytes || width > INT32_MAX) FailJBIG2();
    // This pointer must outlive the decoder below, which holds only a raw one; the cache may drop
    // the store meanwhile.
    const auto shared = globals ? DecodeGlobals(*globals, context) : nullptr;
    CJB2Bitmap page(static_cast<int32_t>(width), static_cast<int32_t>(height));
    // The returned store is discarded, since the page holds all that is wanted.
    CJB2Decoder(page, data, shared.get(), context).DecodeSegments();
    return std::move(page).TakeData();
}

} // namespace DOCDRV
