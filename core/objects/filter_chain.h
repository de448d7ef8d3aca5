#pragma once

#include "core/codecs/predictor.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace DOCDRV {

class CBaseObject;
class CStream;
class CStreamObj;

enum class TFilterKind : uint8_t {
    ASCII85 = 1,
    ASCIIHex,
    CCITTFax,
    DCT,
    Flate,
    JBIG2,
    JPX,
    LZW,
    RunLength,
    Crypt,
    Other, // known by its name only
};

// The entries of /DecodeParms, by filter, with the defaults of absent ones.
struct TFlateParams : PredictorParams { // LZW has the same
    bool EarlyChange = true;

    bool operator==(const TFlateParams&) const = default;
};
struct TCCITTParams {
    int32_t K = 0;
    int32_t Columns = 1728;
    int32_t Rows = 0;
    int32_t DamagedRowsBeforeError = 0;
    bool BlackIs1 = false;
    bool EncodedByteAlign = false;
    bool EndOfBlock = true;
    bool EndOfLine = false;

    bool operator==(const TCCITTParams&) const = default;
};
struct TDCTParams {
    int32_t ColorTransform = 1;

    bool operator==(const TDCTParams&) const = default;
};
struct TJBIG2Params {
    CStreamObj* Globals = nullptr;

    bool operator==(const TJBIG2Params&) const = default;
};
// Without it, a Crypt filter stands for data that isn't encrypted.
struct TCryptParams {
    std::string Name; // of the crypt filter, with its "/"

    bool operator==(const TCryptParams&) const = default;
};

// Those of a filter that the library doesn't know.
struct TOtherParams {
    CBaseObject* Dictionary = nullptr;

    bool operator==(const TOtherParams&) const = default;
};

struct TFilterNode {
    TFilterKind Kind;
    std::variant<std::monostate, TFlateParams, TCCITTParams, TDCTParams, TJBIG2Params, TCryptParams, TOtherParams>
        Params;
    std::string Name; // of a filter of the kind Other, with its "/"

    bool operator==(const TFilterNode&) const = default;
};

// The filters of a stream in the order in which a reader undoes them, which is that of /Filter.
using CFilterChain = std::vector<TFilterNode>;
// No real stream has more of them, but each can make a thousand times the data of the one before.
inline constexpr size_t kMostFilters = 16;

// The filter with a name of a file, or with the short name of an inline image.
TFilterNode FilterByName(std::string_view name);

// Whether an encoding only brings the data safely through a file, which is no reason to keep it.
constexpr bool IsTransport(TFilterKind kind)
{
    return kind == TFilterKind::ASCII85 || kind == TFilterKind::ASCIIHex || kind == TFilterKind::Crypt;
}

bool HasFilter(const CFilterChain& filters, TFilterKind kind);

// Whether the data is encoded in another way than for transport.
bool IsCompressed(const CFilterChain& filters);

// Visits the objects that the parameters refer to.
void VisitFilterObjects(const CFilterChain& filters, const std::function<void(CBaseObject&)>& visit);

// Writes /Filter and /DecodeParms, one entry for each filter, or nothing when there is none.
void WriteFilterDict(const CFilterChain& filters, CStream& out);

} // namespace DOCDRV
