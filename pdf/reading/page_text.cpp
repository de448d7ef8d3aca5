#include "pdf/reading/page_text.h"

#include "pdf/content/drawing.h"
#include "pdf/pages/page.h"
#include "pdf/reading/found_texts.h"
#include "pdf/reading/open_page.h"

namespace Corvane {

using namespace DOCDRV;

struct CPDFPageText::TReading {
    TReading(CPDFCore& core, CPDFPage& page) : Page(page), Texts(core, page) {}

    CPDFPage& Page;
    const CFoundTexts Texts;
    size_t NextIndex = 0;
    const TFoundText* Current = nullptr;
};

CPDFPageText::CPDFPageText(CPDFCore& core) : CPDFArea(core)
{}

CPDFPageText::~CPDFPageText() = default;

void CPDFPageText::Begin()
{
    m_reading.reset();
    m_reading = std::make_unique<TReading>(m_core, OpenPageToRead(m_core));
}

CPDFPageText::TReading& CPDFPageText::Reading() const
{
    if (!m_reading || &m_reading->Page != m_core.In<CPDFDrawing>().Page())
        throw CDrvException(Error::StackNotInitialized);
    return *m_reading;
}

TPageTextRecord CPDFPageText::Next()
{
    TReading& reading = Reading();
    const auto texts = reading.Texts.All();
    reading.Current = reading.NextIndex < texts.size() ? &texts[reading.NextIndex++] : nullptr;
    return reading.Current ? reading.Texts.RecordOf(*reading.Current) : TPageTextRecord{};
}

// The page that was read has ended, even if it's the same one that opens now.
void CPDFPageText::BeginContent(CPDFStack& stack)
{
    if (&stack.Object() == m_core.In<CPDFDrawing>().Page()) m_reading.reset();
}

void CPDFPageText::Free() noexcept
{
    m_reading.reset();
}

} // namespace Corvane
