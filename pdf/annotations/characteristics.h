#pragma once

#include "core/objects/base_object.h"
#include "core/text/text_string.h"
#include "pdf/annotations/style.h"

#include <cstdint>
#include <vector>

namespace Corvane {

class CPDFTemplate;

// What a viewer needs to draw a form field anew: the value of /MK.
struct CPDFMKDict {
    DOCDRV::TPackedColor BackColor = kNoAnnotColor;
    DOCDRV::TPackedColor BorderColor = kNoAnnotColor;
    DOCDRV::CString Caption, DownCaption, RolloverCaption;
    CPDFTemplate *Icon = nullptr, *DownIcon = nullptr, *RolloverIcon = nullptr;
    int32_t Rotation = 0;
    int32_t TextPosition = 0;
    std::vector<DOCDRV::TKeptEntry> Kept; // other entries of an imported one, such as how the icon is fitted

    void ForEachChild(const DOCDRV::CBaseObject::Visitor& visit) const;
    void Write(CEntryWriter& entries, float borderWidth) const;
};

} // namespace Corvane
