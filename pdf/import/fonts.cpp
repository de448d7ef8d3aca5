#include "pdf/import/parts.h"

namespace Corvane {

using namespace DOCDRV;

// Fonts are carried as they were read.
IFont* ImportFont(CImporter&, const CFileValue&)
{
    return nullptr;
}

} // namespace Corvane
