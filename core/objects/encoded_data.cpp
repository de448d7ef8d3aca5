#include "core/objects/encoded_data.h"

#include "core/base/saturate.h"
#include "core/bytes/hex.h"
#include "core/codecs/ascii_codecs.h"
#include "core/codecs/flate.h"
#include "core/codecs/lzw.h"
#include "core/codecs/run_length.h"
#include "core/errors/error.h"
#include "core/errors/work_limits.h"

#include <algorithm>
#include <utility>

namespace DOCDRV {

namespace {

Bytes UndoFilter(const TFilterNode& filter, std::span<const uint8_t> data, WorkBudget& bytesLeft, size_t expectedSize,
                 bool& isDamaged)
{
    const auto params = std::get_if<TFlateParams>(&filter.Params);
    Bytes decoded;
    switch (filter.Kind) {
    case TFilterKind::ASCII85: return ASCII85Decode(data, bytesLeft);
    case TFilterKind::ASCIIHex: return HexToBin(data);
    case TFilterKind::RunLength: return RunLengthDecode(data, bytesLeft);
    case TFilterKind::Flate: decoded = FlateDecode(data, bytesLeft, expectedSize, nullptr, &isDamaged); break;
    case TFilterKind::LZW: decoded = LZWDecode(data, !params || params->EarlyChange, bytesLeft); break;
    default: throw CDrvException(Error::UnsupportedFilter);
    }
    if (params) UndoPredictor(decoded, *params);
    return decoded;
}

} // namespace

WorkBudget DecodedBytesFor(uint64_t encodedSize)
{
    return WorkBudget(std::min<uint64_t>(Limits::kDecodedBytes.For(encodedSize), Limits::kMostDecodedBytes));
}

CEncodedData::CEncodedData(std::span<const uint8_t> borrowed, CFilterChain filters)
    : m_data(borrowed), m_filters(std::move(filters)), m_bytesLeft(DecodedBytesFor(borrowed.size()))
{}

CEncodedData::CEncodedData(Bytes&& data, CFilterChain filters)
    : m_filters(std::move(filters)), m_bytesLeft(DecodedBytesFor(data.size()))
{
    Own(std::move(data));
}

Bytes CEncodedData::TakeData()
{
    if (IsBorrowed()) return {m_data.begin(), m_data.end()};
    m_data = {};
    return std::exchange(m_own, {});
}

void CEncodedData::Decode(WorkBudget& bytesLeft)
{
    while (!m_filters.empty()) UndoFirst(bytesLeft);
}

void CEncodedData::UndoFirstOfImage(uint64_t pixelBytes)
{
    WorkBudget needed(std::min(Limits::kImageDataBytes.For(pixelBytes), m_bytesLeft.Left() + Limits::kBlankImageBytes));
    UndoFirst(needed, Saturate<size_t>(pixelBytes));
}

void CEncodedData::DecodeLeading()
{
    while (!m_filters.empty() && TryUndoFirst()) {
    }
}

void CEncodedData::Pack(int level, TFlateMemory* memory)
{
    // Data that was encoded for transport and compressed after that loses both: plain data compresses better.
    const auto isForTransport = [&](size_t i) { return i < m_filters.size() && IsTransport(m_filters[i].Kind); };
    while (isForTransport(0) || isForTransport(1)) {
        if (!TryUndoFirst()) break;
    }

    // Run lengths compress so little that Flate on top of them still pays.
    const auto isRunLength = [](const TFilterNode& filter) { return filter.Kind == TFilterKind::RunLength; };
    if (level == 0 || m_data.empty() || !std::ranges::all_of(m_filters, isRunLength)) return;
    Own(FlateEncode(m_data, level, memory));
    m_filters.insert(m_filters.begin(), {TFilterKind::Flate, {}, {}});
}

void CEncodedData::UndoFirst(WorkBudget& bytesLeft, size_t expectedSize)
{
    if (m_filters.size() > kMostFilters) throw CDrvException(Error::UnsupportedFilter);
    // The data was decrypted before it came here.
    if (m_filters.front().Kind == TFilterKind::Crypt) return PassFirst();
    Bytes decoded = UndoFilter(m_filters.front(), m_data, bytesLeft, expectedSize, m_isDamaged);
    if (bytesLeft.Left() == 0 && expectedSize == 0) throw CDrvException(Error::CannotDecompressStream);
    ReplaceFirst(std::move(decoded));
}

void CEncodedData::ReplaceFirst(Bytes&& decoded)
{
    Own(std::move(decoded));
    PassFirst();
}

bool CEncodedData::TryUndoFirst()
{
    try {
        UndoFirst(m_bytesLeft);
        return true;
    } catch (const CDrvException&) {
        return false;
    }
}

void CEncodedData::Own(Bytes&& data)
{
    m_own = std::move(data);
    m_data = m_own;
}

} // namespace DOCDRV
