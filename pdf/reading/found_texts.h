#pragma once

#include "core/base/bytes.h"
#include "pdf/operators/operator_reader.h"

#include <corvane.h>
#include <cstddef>
#include <span>
#include <vector>

namespace Corvane {

class CPDFCore;
class CPDFTemplate;
class CResourceList;

constexpr bool ShowsText(TOperator code)
{
    return code >= TOperator::ShowText && code <= TOperator::ShowSpacedNextLine;
}

// What one operator shows, and where that operator is.
struct TFoundText {
    TPageTextRecord Record; // without the pointer to its runs
    size_t FirstRun;

    CPDFTemplate* Object;           // the page or a form
    const CResourceList* Resources; // what the names mean there
    // Among the object's operators that show text. Its place in bytes would move when the host draws on the page.
    size_t Ordinal;
    // How far the operator moves the position of the text: before its first string, and in all.
    double Lead, Advance;
};

// The texts of a page and of the forms that it shows, in the order in which they are drawn.
class CFoundTexts
{
public:
    CFoundTexts(CPDFCore& core, CPDFTemplate& page);
    CFoundTexts(const CFoundTexts&) = delete;
    CFoundTexts& operator=(const CFoundTexts&) = delete;

    std::span<const TFoundText> All() const { return m_texts; }
    TPageTextRecord RecordOf(const TFoundText& text) const;
    // Those of all its strings.
    std::span<const uint8_t> CodesOf(const TFoundText& text) const;

private:
    class CFinder;

    std::vector<TFoundText> m_texts;
    std::vector<TPageTextRun> m_runs;
    DOCDRV::Bytes m_codes; // of one run after the other
};

} // namespace Corvane
