#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"

#include <cstdint>
#include <vector>

namespace Corvane {

// Which glyph each code of a simple font shows: those of a base encoding, apart from the differences.
class CPDFEncoding : public DOCDRV::CBaseObject
{
public:
    enum class TBase : uint8_t { WinAnsi, MacRoman, MacExpert, None }; // None is that of the font itself

    // The glyphs of successive codes, by name.
    struct TRun {
        uint16_t FirstCode;
        std::vector<DOCDRV::TNameValue> Names;
    };

    TBase Base = TBase::None;
    std::vector<TRun> Differences;

    CPDFEncoding() { SetUsed(); }

    // The code page of the base encoding.
    int32_t GetCodePage() const;

    void Write(CPDFWriter& writer) override;
};

// Names the glyph of a code that comes after those of the runs.
void AppendDifference(std::vector<CPDFEncoding::TRun>& runs, uint16_t code, std::string_view name);

// What PDFDocEncoding, which the values of form fields have, differs in from the usual encoding of Latin fonts.
std::vector<CPDFEncoding::TRun> PDFDocDifferences();

} // namespace Corvane
