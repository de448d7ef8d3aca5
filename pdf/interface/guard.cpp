/*
 * Turns the exception being handled into an error code and reports it on the document. Both entry
 * points rethrow it with a bare throw, so they may only be called from within a catch block;
 * elsewhere the program would terminate.
 */
#include "pdf/interface/guard.h"

#include <new>
#include <stdexcept>

namespace Corvane {

namespace {

int32_t Report(CPDFCore& core, int32_t code, const std::vector<std::string>& details = {}) noexcept
{
    try {
        return core.SetError(code, details);
    } catch (...) { // an error callback written in C++ has thrown
        return code;
    }
}

} // namespace

int32_t Border::CodeOfException() noexcept
{
    try {
        throw;
    } catch (const CDrvException& error) {
        return error.Code();
    } catch (const std::bad_alloc&) {
        return Error::OutOfMemory;
    } catch (const std::length_error&) {
        return Error::OutOfMemory;
    } catch (...) {
        return Error::UnknownError;
    }
}

int32_t Border::ReportException(CPDFCore& core) noexcept
{
    try {
        throw;
    } catch (const CStoppedException& error) {
        // Only the code is passed back here; SetError() isn't called for this type.
        return error.Code();
    } catch (const CDetailedException& error) {
        return Report(core, error.Code(), error.Details);
    } catch (...) {
        return Report(core, CodeOfException());
    }
}

} // namespace Corvane
