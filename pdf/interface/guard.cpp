#include "pdf/interface/guard.h"

#include <new>
#include <stdexcept>

namespace Corvane {

int32_t NotImplemented(IPDF* pdf, const char* method) noexcept
{
    return Value(pdf, method, [](CPDFCore&) -> int32_t { throw CDrvException(Error::NotImplemented); });
}

int32_t Border::ReportException(CPDFCore& core) noexcept
{
    int32_t code = Error::UnknownError;
    std::vector<std::string> details;
    try {
        throw;
    } catch (const CStoppedException& error) {
        return error.Code();
    } catch (CDetailedException& error) {
        code = error.Code();
        details.swap(error.Details);
    } catch (const CDrvException& error) {
        code = error.Code();
    } catch (const std::bad_alloc&) {
        code = Error::OutOfMemory;
    } catch (const std::length_error&) {
        code = Error::OutOfMemory;
    } catch (...) {
    }

    try {
        return core.SetError(code, details);
    } catch (...) { // an error callback written in C++ has thrown
        return code;
    }
}

} // namespace Corvane
