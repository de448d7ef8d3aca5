#include "pdf/pages/separations.h"

#include "pdf/ground/handles.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

void CPDFSeparationInfo::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.Out().Printf("/DeviceColorant%n/Pages[", Colorant.Text());
    for (const CPDFPage* const page : Pages) writer.WriteReference({}, page);
    writer.Out().Put(']');
    writer.EndDictionary(*this);
}

CPDFSeparationInfo& CPDFSeparations::Separation(int32_t handle) const
{
    return *ItemAt(m_separations, handle);
}

void CPDFSeparations::DeleteAll()
{
    // Pages that are written already keep theirs.
    const auto& pages = m_core.In<CPDFPages>();
    for (int32_t number = 1; number <= pages.Count(); ++number) {
        if (!pages.Page(number).IsWritten()) pages.Page(number).Separation = nullptr;
    }
    std::erase_if(m_separations, [](const auto& separation) { return !separation->IsNumbered(); });
}

void CPDFSeparations::PrepareFile()
{
    const auto& pages = m_core.In<CPDFPages>();
    for (int32_t number = 1; number <= pages.Count(); ++number) {
        const CPDFPage& page = pages.Page(number);
        if (page.Separation) page.Separation->Pages.push_back(&page);
    }
}

} // namespace Corvane
