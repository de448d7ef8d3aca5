#pragma once

#include "core/objects/stream_obj.h"

#include <cstdint>

namespace Corvane {

// The kinds of programs as TFontRecord has them.
inline constexpr int32_t kFileTypeCFF = 0;
inline constexpr int32_t kFileTypeCompositeCFF = 1;
inline constexpr int32_t kFileTypeOpenType = 3;
inline constexpr int32_t kFileTypeCompositeTrueType = 4;
inline constexpr int32_t kFileTypeOther = 9;

// The program of an embedded font.
class CPDFFontFile : public DOCDRV::CStreamObj
{
public:
    // By the entry of the font descriptor that refers to it.
    enum class TKind : uint8_t { Type1, TrueType, Other };
    // What the last kind holds.
    enum class TSubtype : uint8_t { None, Type1C, CIDFontType0C, OpenType };

    const TKind Kind;
    TSubtype Subtype = TSubtype::None;
    // Of the parts of a Type 1 program; a TrueType program is one part.
    int32_t Length1 = 0;
    int32_t Length2 = 0;
    int32_t Length3 = 0;
    DOCDRV::CStreamObj* Metadata = nullptr;

    explicit CPDFFontFile(TKind kind) : Kind(kind) { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
