/*
 * Builds JBIG2 streams from scans, piece by piece. Words and Joined make the raw bytes, CMQEncoder
 * turns pixels and integers into arithmetic codes, and GenericRegion, SymbolDictionary and
 * TextRegion put these behind the fields that describe them. Their results are the data of a
 * segment, which Segment completes with a header. The encoder takes its probability states from
 * the decoder's own table, so both adapt alike, provided that the calls come in the order in which
 * the decoder reads.
 */
#pragma once

#include "image/jbig2/mq_decoder.h"
#include "tests/image/scan.h"

#include <bit>
#include <initializer_list>
#include <map>
#include <optional>
#include <utility>

// As much of an encoder of JBIG2 (T.88) as the tests and benchmarks need.

inline DOCDRV::Bytes Joined(std::initializer_list<DOCDRV::Bytes> parts)
{
    DOCDRV::Bytes all;
    for (const auto& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

// Writes the low 32 bits of each word, highest byte first. The wide parameter takes negative and
// large unsigned values alike: -1 and 0xFFFFFFFF both become four bytes of 0xFF.
inline DOCDRV::Bytes Words(std::initializer_list<int64_t> words)
{
    DOCDRV::Bytes bytes;
    for (const int64_t word : words) {
        for (int shift = 24; shift >= 0; shift -= 8) bytes.push_back(static_cast<uint8_t>(word >> shift));
    }
    return bytes;
}

// The number of references goes into the upper three bits, so one reference gives 0x20. This short
// form holds up to four. Each takes one byte, which is right as long as the segment's own number
// is small, as it is in a uint8_t. The page is always 1.
inline DOCDRV::Bytes Segment(uint8_t number, uint8_t type, const DOCDRV::Bytes& data,
                             const DOCDRV::Bytes& references = {})
{
    return Joined({Words({number}),
                   {type, static_cast<uint8_t>(references.size() << 5)},
                   references,
                   {1},
                   Words({static_cast<int64_t>(data.size())}),
                   data});
}

inline DOCDRV::Bytes PageInformation(const TScan& page)
{
    // The 0x40 lets regions use operators other than the page's own. The resolution is left as
    // unknown, and the page has no stripes.
    return Segment(10, 48, Joined({Words({page.Width, page.Height, 0, 0}), {0x40, 0, 0}}));
}

inline DOCDRV::Bytes RegionInformation(const TScan& region, int x = 0, int y = 0, uint8_t how = 0)
{
    // Positions may be negative and are then written as two's complement.
    return Joined({Words({region.Width, region.Height, x, y}), {how}});
}

using TOffsets = std::vector<std::pair<int, int>>;

// The pixels of a generic region's context in reading order; the adaptive ones are in their nominal places.
inline TOffsets TemplatePixels(int number)
{
    // The first and last x, both included, in the rows at -2, -1 and 0. The range from 0 to -1 is
    // empty, as template 3 doesn't look two rows up. This gives 16, 13, 10 and 10 pixels.
    constexpr int kFromTo[4][3][2] = {{{-2, 2}, {-3, 3}, {-4, -1}},
                                      {{-1, 2}, {-2, 3}, {-3, -1}},
                                      {{-1, 1}, {-2, 2}, {-2, -1}},
                                      {{0, -1}, {-3, 2}, {-4, -1}}};
    TOffsets pixels;
    for (int row = 0; row < 3; ++row) {
        for (int x = kFromTo[number][row][0]; x <= kFromTo[number][row][1]; ++x) pixels.emplace_back(x, row - 2);
    }
    return pixels;
}

// Pairs of signed bytes, x before y: (3, -1), (-3, -1), (2, -2) and (-2, -2).
inline const DOCDRV::Bytes kNominalPixels = {3, 0xFF, 0xFD, 0xFF, 2, 0xFE, 0xFE, 0xFE};

// Annex E.2. Sets of contexts are known by any names.
class CMQEncoder
{
public:
    // Contexts live on between calls, so several bitmaps coded by one encoder share their
    // statistics, as symbols and bit planes need. With a typicalRowContext, rows equal to the one
    // above are left out.
    void Generic(const TScan& scan, const TOffsets& pixels = TemplatePixels(0), int typicalRowContext = -1)
    {
        auto& contexts = Contexts("GB");
        bool wasTypical = false;
        for (int y = 0; y < scan.Height; ++y) {
            if (typicalRowContext >= 0) {
                bool isTypical = true;
                for (int x = 0; x < scan.Width; ++x) isTypical &= scan.At(x, y) == scan.At(x, y - 1);
                // What is coded is whether the state changes, not the state itself: rows that are
                // new, equal, equal, new give 0, 1, 0, 1. The exchange also leaves the state of
                // this row in wasTypical for the loop below.
                Encode(contexts[typicalRowContext], isTypical != std::exchange(wasTypical, isTypical));
            }
            for (int x = 0; x < scan.Width && !wasTypical; ++x)
                Encode(contexts[Gather(scan, x, y, pixels)], scan.At(x, y));
        }
    }

    // Template 0 has more pixels of the reference; the adaptive ones are in their nominal places.
    void Refinement(const TScan& scan, const TScan& reference, int dx = 0, int dy = 0, int number = 1)
    {
        // The order of the pixels is free here. All contexts start alike, so it only matters that
        // different surroundings get different numbers. The pixel at (x, y) belongs to (x - dx, y
        // - dy) in the reference.
        const TOffsets own = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}};
        TOffsets other = {{0, -1}, {-1, 0}, {0, 0}, {1, 0}, {0, 1}, {1, 1}};
        if (number == 0) other.insert(other.end(), {{-1, -1}, {1, -1}, {-1, 1}});
        auto& contexts = Contexts("GR");
        for (int y = 0; y < scan.Height; ++y) {
            for (int x = 0; x < scan.Width; ++x)
                Encode(contexts[Gather(scan, x, y, own) << other.size() | Gather(reference, x - dx, y - dy, other)],
                       scan.At(x, y));
        }
    }

    // Nothing is the out-of-band value.
    void Integer(std::string_view name, std::optional<int> value)
    {
        // The smallest value of each range and the bits for the rest. The sign comes first, then a
        // 1 for each range passed and a 0, which the last range doesn't need. So -5 is 1, 1 0,
        // 0001: negative, second range, 5 - 4.
        constexpr std::pair<int, int> kRanges[] = {{0, 2}, {4, 4}, {20, 6}, {84, 8}, {340, 12}, {4436, 32}};
        auto& contexts = Contexts(name);
        int history = 1;
        const auto put = [&](int bit) {
            Encode(contexts[history], bit);
            // The context is the bits so far behind a leading 1. From nine bits on, only the last
            // eight are kept and the 1 stays in front, so it never exceeds 511.
            history = history < 256 ? history << 1 | bit : ((history << 1 | bit) & 511) | 256;
        };
        // The out-of-band value is coded as a negative zero, which no number uses.
        put(!value || *value < 0);
        const int size = std::abs(value.value_or(0));
        int range = 0;
        for (; range < 5 && size >= kRanges[range + 1].first; ++range) put(1);
        if (range < 5) put(0);
        for (int bit = kRanges[range].second; bit-- > 0;) put((size - kRanges[range].first) >> bit & 1);
    }

    void SymbolID(int id, int bits)
    {
        // The context is a 1 followed by the bits already coded. For ID 2 in two bits, 1 is coded
        // in context 1 and then 0 in context 3. With 0 bits, as for a single symbol, nothing is
        // written.
        for (int bit = bits; bit-- > 0;) Encode(Contexts("ID")[(id | 1 << bits) >> (bit + 1)], id >> bit & 1);
    }

    // Chooses a value inside the final interval that ends in as many ones as possible, pushes it
    // out and adds the end marker 0xFF 0xAC, sharing a last 0xFF. Call it once and last, as the
    // registers are spent afterwards.
    DOCDRV::Bytes Finish()
    {
        const uint32_t end = m_c + m_a;
        m_c |= 0xFFFF;
        if (m_c >= end) m_c -= 0x8000;
        for (int i = 0; i < 2; ++i) {
            m_c <<= m_room;
            WriteByte();
        }
        if (m_out.back() != 0xFF) m_out.push_back(0xFF);
        m_out.push_back(0xAC);
        return {m_out.begin() + 1, m_out.end()};
    }

private:
    struct TContext {
        uint8_t State = 0;
        uint8_t Probable = 0;
    };

    std::vector<TContext>& Contexts(std::string_view name)
    {
        // 2^16 contexts are enough for the 16 pixels of template 0. The key is only a view, so
        // names must outlive the encoder, as literals do.
        return m_contexts.try_emplace(name, 1 << 16).first->second;
    }

    static int Gather(const TScan& scan, int x, int y, const TOffsets& pixels)
    {
        int context = 0;
        // The first pixel ends up in the highest bit.
        for (const auto& [dx, dy] : pixels) context = context << 1 | scan.At(x + dx, y + dy);
        return context;
    }

    void Encode(TContext& context, int bit)
    {
        const auto& state = DOCDRV::CMQDecoder::kStates[context.State];
        const bool isProbable = bit == context.Probable;
        m_a -= state.Qe;
        // The probable bit normally gets the larger part above Qe. If what is left is smaller than
        // Qe, the parts are exchanged: with 0x8000 and a Qe of 0x5601 only 0x29FF is left, so the
        // probable bit takes Qe.
        if (isProbable == (m_a >= state.Qe))
            m_c += state.Qe;
        else
            m_a = state.Qe;
        // States change only when the interval has to be widened, and the decoder does it at the
        // same moments.
        if (m_a >= 0x8000) return;
        context.State = isProbable ? state.AfterProbable : state.AfterImprobable;
        if (!isProbable) context.Probable ^= state.Switches;
        while (m_a < 0x8000) {
            m_a <<= 1;
            m_c <<= 1;
            if (--m_room == 0) WriteByte();
        }
    }

    void WriteByte()
    {
        // A carry goes into the last byte, which can turn it into 0xFF. After an 0xFF, a byte
        // takes only seven new bits, and its top bit catches the carry instead, so it can't run
        // further back.
        if (m_out.back() != 0xFF && m_c >= 0x8000000) {
            ++m_out.back();
            m_c &= 0x7FFFFFF;
        }
        m_room = m_out.back() == 0xFF ? 7 : 8;
        m_out.push_back(static_cast<uint8_t>(m_c >> (27 - m_room)));
        m_c &= (1u << (27 - m_room)) - 1;
    }

    std::map<std::string_view, std::vector<TContext>> m_contexts;
    // The leading zero gives WriteByte a last byte to look at, and Finish drops it. It never gets
    // a carry: the interval ends at 0x8000 at first, and twelve shifts take that just to the carry
    // bit.
    DOCDRV::Bytes m_out{0};
    uint32_t m_a = 0x8000;
    uint32_t m_c = 0;
    int m_room = 12;
};

inline DOCDRV::Bytes GenericRegion(const TScan& scan, int x = 0, int y = 0, uint8_t how = 0)
{
    CMQEncoder encoder;
    encoder.Generic(scan);
    return Joined({RegionInformation(scan, x, y, how), {0}, kNominalPixels, encoder.Finish()});
}

// Each symbol is a class of its own, so they go by height.
inline DOCDRV::Bytes SymbolDictionary(const std::vector<TScan>& symbols)
{
    CMQEncoder encoder;
    int height = 0;
    for (const TScan& symbol : symbols) {
        // Heights are coded as differences from the class before, while the width starts from 0
        // again in each class.
        encoder.Integer("DH", symbol.Height - std::exchange(height, symbol.Height));
        encoder.Integer("DW", symbol.Width);
        encoder.Generic(symbol);
        encoder.Integer("DW", std::nullopt);
    }
    const auto count = static_cast<int>(symbols.size());
    // The first run counts symbols that aren't exported, so it has to be there even when it is 0.
    encoder.Integer("EX", 0);
    encoder.Integer("EX", count);
    return Joined({{0, 0}, kNominalPixels, Words({count, count}), encoder.Finish()});
}

struct TInstance {
    int Symbol, X, Y;
};

// Of the size of the page, on which it draws the symbols too. Each instance is a strip of its own.
inline DOCDRV::Bytes TextRegion(TScan& page, const std::vector<TScan>& symbols, const std::vector<TInstance>& instances)
{
    // Positions are coded as differences from the last instance. For (-4, 3), (20, 55) and (7, 9),
    // DT is 3, 52, -46 and FS is -4, 24, -13. There must be at least one symbol, or the width of
    // the IDs would come from a count of -1. The 0x10 makes the top left corner the point of
    // reference, as it is for Draw.
    CMQEncoder encoder;
    encoder.Integer("DT", 0);
    TInstance last{};
    for (const TInstance& instance : instances) {
        encoder.Integer("DT", instance.Y - last.Y);
        encoder.Integer("FS", instance.X - last.X);
        encoder.SymbolID(instance.Symbol, static_cast<int>(std::bit_width(symbols.size() - 1)));
        encoder.Integer("DS", std::nullopt);
        page.Draw(symbols[instance.Symbol], instance.X, instance.Y);
        last = instance;
    }
    return Joined(
        {RegionInformation(page), {0, 0x10}, Words({static_cast<int64_t>(instances.size())}), encoder.Finish()});
}
