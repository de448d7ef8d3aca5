#pragma once

#include "pdf/ground/core.h"

namespace Corvane {

// Does a part of some work that can go on without it, and tells whether it was done. Its failure becomes a warning.
template <class Work>
bool TryOrWarn(CPDFCore& core, const Work& work)
{
    try {
        work();
        return true;
    } catch (const CStoppedException&) {
        throw;
    } catch (const CDetailedException& error) {
        core.Warn(error.Code(), error.Details);
    } catch (const CDrvException& error) {
        core.Warn(error.Code());
    }
    return false;
}

} // namespace Corvane
