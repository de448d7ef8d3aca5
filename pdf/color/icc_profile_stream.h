#pragma once

#include "core/objects/stream_obj.h"
#include "icc/color_profile.h"
#include "icc/icc_header.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace Corvane {

class IPDFColorSpace;

// An ICC profile in the file, which ICC-based colour spaces and output intents refer to.
class CICCProfStream : public DOCDRV::CStreamObj
{
public:
    size_t Components = 0;
    IPDFColorSpace* Alternate = nullptr; // for who can't use the profile, or null
    std::vector<float> Range;            // the least and the greatest value of each component, or empty
    DOCDRV::CStreamObj* Metadata = nullptr;

    CICCProfStream() { SetUsed(); }

    void SetProfile(DOCDRV::Bytes profile);

    // What the profile says of itself, as far as it can be read.
    const DOCDRV::CLR::TICCProfileInfo& Info() const;
    // Null when the profile is damaged or has another number of components than the file says.
    DOCDRV::CLR::TProfilePtr Open() const;

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    mutable std::optional<DOCDRV::CLR::TICCProfileInfo> m_info;
};

} // namespace Corvane
