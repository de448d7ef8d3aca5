#pragma once

#include "pdf/ground/core.h"

#include <corvane.h>
#include <memory>
#include <string_view>

namespace Corvane {

// Hands the texts of the open page to the host one by one, and collects what it wants in their place.
class CPDFPageText : public CPDFArea
{
public:
    enum class TFonts {
        OwnOfOneByte, // the font of the old text, whose codes must have one byte
        OwnOrActive,
    };

    explicit CPDFPageText(CPDFCore& core);
    ~CPDFPageText() override;

    // Goes to the beginning of the page, and forgets the replacements.
    void Begin();
    // An empty record at the end.
    TPageTextRecord Next();

    // Notes what is to stand in the place of the text that was handed out last.
    void Replace(std::u16string_view text, TFonts fonts);
    // Makes all the replacements or none, and ends the reading.
    void Flush();

    void BeginContent(CPDFStack& stack) override;
    void Free() noexcept override;

private:
    struct TReading;

    // Throws unless it's that of the open page.
    TReading& Reading() const;

    std::unique_ptr<TReading> m_reading;
};

} // namespace Corvane
