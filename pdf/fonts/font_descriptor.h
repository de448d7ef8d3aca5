#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"
#include "core/text/text_string.h"
#include "pdf/fonts/font_file.h"

#include <array>
#include <cstdint>

namespace DRV_FONT {
struct TFontInfo;
}

namespace Corvane {

// What a PDF file tells about a font beside its codes. Numbers and texts that are missing are 0 and empty.
class CPDFFontDescriptor : public DOCDRV::CBaseObject
{
public:
    enum TFlags : uint32_t {
        FixedPitch = 0x1,
        Serif = 0x2,
        Symbolic = 0x4,
        Script = 0x8,
        Nonsymbolic = 0x20,
        Italic = 0x40,
        ForceBold = 0x40000,
    };

    DOCDRV::TNameValue FontName;
    DOCDRV::CString FontFamily;
    DOCDRV::TNameValue FontStretch;
    float FontWeight = 0;
    uint32_t Flags = 0;
    std::array<double, 4> FontBBox{}; // left, bottom, right, top
    float Ascent = 0;
    float AvgWidth = 0;
    float CapHeight = 0;
    float Descent = 0;
    float ItalicAngle = 0;
    float Leading = 0;
    float MaxWidth = 0;
    float MissingWidth = 0;
    float StemH = 0;
    float StemV = 0;
    float XHeight = 0;
    DOCDRV::TNameValue Lang;
    DOCDRV::CString CharSet;
    DOCDRV::CStreamObj* CIDSet = nullptr;
    CPDFFontFile* FontFile = nullptr;

    CPDFFontDescriptor() { SetUsed(); }

    // Takes the flags and the measures.
    void CopyMetrics(const DRV_FONT::TFontInfo& font);

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
