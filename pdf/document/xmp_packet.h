#pragma once

#include "core/syntax/stream.h"
#include "pdf/ground/settings.h"

#include <cstdint>
#include <span>

namespace Corvane {

class CPDFDocInfo;

// Writes the document information as an XMP packet, with the standard that the file follows and the identifier that
// tells it from others.
void WriteXMPPacket(DOCDRV::CStream& out, const CPDFDocInfo& info, const TSettings::TOfDocument& settings,
                    std::span<const uint8_t> fileID);

} // namespace Corvane
