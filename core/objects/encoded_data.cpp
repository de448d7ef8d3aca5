#include "core/objects/encoded_data.h"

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

// No real stream has this many filters, but each can make a thousand times the data of the one before.
constexpr size_t kMaxFilters = 16;

Bytes UndoFilter(const TFilterNode& filter, std::span<const uint8_t> data, uint64_t sizeInFile, bool& isDamaged)
{
    const auto params = std::get_if<TFlateParams>(&filter.Params);
    Bytes decoded;
    switch (filter.Kind) {
    case TFilterKind::ASCII85: return ASCII85Decode(data);
    case TFilterKind::ASCIIHex: return HexToBin(data);
    case TFilterKind::RunLength: return RunLengthDecode(data);
    case TFilterKind::Flate:
        decoded = FlateDecode(data, 0, nullptr, &isDamaged, Limits::kInflatedBytes.For(sizeInFile));
        break;
    case TFilterKind::LZW: decoded = LZWDecode(data, !params || params->EarlyChange); break;
    default: throw CDrvException(Error::UnsupportedFilter);
    }
    if (params) UndoPredictor(decoded, *params);
    return decoded;
}

} // namespace

CEncodedData::CEncodedData(std::span<const uint8_t> borrowed, CFilterChain filters)
    : m_data(borrowed), m_filters(std::move(filters)), m_sizeInFile(borrowed.size())
{}

CEncodedData::CEncodedData(Bytes&& data, CFilterChain filters)
    : m_filters(std::move(filters)), m_sizeInFile(data.size())
{
    Own(std::move(data));
}

Bytes CEncodedData::TakeData()
{
    if (IsBorrowed()) return {m_data.begin(), m_data.end()};
    m_data = {};
    return std::exchange(m_own, {});
}

void CEncodedData::Decode()
{
    while (!m_filters.empty()) UndoFirst();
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

void CEncodedData::UndoFirst()
{
    if (m_filters.size() > kMaxFilters) throw CDrvException(Error::UnsupportedFilter);
    // The data was decrypted before it came here.
    if (m_filters.front().Kind != TFilterKind::Crypt)
        Own(UndoFilter(m_filters.front(), m_data, m_sizeInFile, m_isDamaged));
    m_filters.erase(m_filters.begin());
}

bool CEncodedData::TryUndoFirst()
{
    try {
        UndoFirst();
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
