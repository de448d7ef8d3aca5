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
    explicit CPDFPageText(CPDFCore& core);
    ~CPDFPageText() override;

    // Goes to the beginning of the page, and forgets the replacements.
    void Begin();
    // An empty record at the end.
    TPageTextRecord Next();

    void BeginContent(CPDFStack& stack) override;
    void Free() noexcept override;

private:
    struct TReading;

    // Throws unless it's that of the open page.
    TReading& Reading() const;

    std::unique_ptr<TReading> m_reading;
};

} // namespace Corvane
