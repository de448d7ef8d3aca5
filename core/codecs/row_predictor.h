#pragma once

#include "core/codecs/predictor.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// Undoes a predictor in data that comes row by row. Throws for parameters that describe no rows.
class CRowPredictor
{
public:
    explicit CRowPredictor(const PredictorParams& params);

    // Of the samples of a row.
    uint64_t RowBytes() const { return m_rowBytes; }
    // A byte that names a filter stands before each row.
    bool HasTags() const;
    // The row above is decoded and at least as long; the first has zeros above it. Throws for an unknown filter.
    void Undo(uint8_t tag, std::span<uint8_t> row, const uint8_t* above) const;

private:
    PredictorParams m_params;
    uint64_t m_rowBytes;
};

} // namespace DOCDRV
