#pragma once

#include "core/base/bytes.h"

#include <cstdint>

namespace DOCDRV {

// The entries of /DecodeParms that describe a predictor, with the defaults of absent ones.
struct PredictorParams {
    int32_t Predictor = 1;
    int32_t BitsPerComponent = 8;
    int32_t Colors = 1;
    int32_t Columns = 1;

    bool operator==(const PredictorParams&) const = default;
};

// Turns the differences that a predictor left in Flate or LZW data back into samples, in place.
void UndoPredictor(Bytes& data, const PredictorParams& params);

} // namespace DOCDRV
