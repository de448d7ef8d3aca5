#pragma once

#include "core/base/bytes.h"
#include "core/objects/filter_chain.h"
#include "image/decode_context.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// The object of a filter's /JBIG2Globals, or null.
CStreamObj* JBIG2GlobalsObject(const TFilterNode& filter);

// Decodes JBIG2 (ITU-T T.88) into a page of the size of the image: rows of whole bytes, 1 for black. A damaged segment
// is logged and ends the work, and the page keeps what has been drawn. Throws when the size is out of bounds or the
// filters of the globals fail.
Bytes DecodeJBIG2Page(std::span<const uint8_t> data, CStreamObj* globals, uint32_t width, uint32_t height,
                      const TDecodeContext& context);

} // namespace DOCDRV
