#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"

#include <optional>
#include <vector>

struct IDeviceNAttributes {};

namespace Corvane {

class IPDFColorSpace;
class IPDFFunction;

// What a DeviceN colour space tells about its colorants beyond their names.
class CDeviceNOptions : public DOCDRV::CBaseObject, public IDeviceNAttributes
{
public:
    template <class Value>
    struct TEntry {
        DOCDRV::TNameValue Colorant;
        Value Content{};
    };
    // The colour space of process colours, and the names of its components among the colorants.
    struct TProcess {
        IPDFColorSpace* ColorSpace; // never null
        std::vector<DOCDRV::TNameValue> Components;
    };

    bool IsNChannel = false;
    std::vector<TEntry<IPDFColorSpace*>> Colorants; // the spot colours behind them
    std::optional<TProcess> Process;
    // How the inks mix when they're printed.
    std::vector<TEntry<float>> Solidities;
    std::vector<DOCDRV::TNameValue> PrintingOrder;
    std::vector<TEntry<IPDFFunction*>> DotGain;

    CDeviceNOptions() { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(Corvane::CPDFWriter& writer) override;
};

} // namespace Corvane
