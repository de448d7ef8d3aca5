#include "core/base/saturate.h"
#include "pdf/interface/guard.h"

#include <algorithm>

using namespace Corvane;
using DOCDRV::Saturate;

namespace {

CPDFCore& Core(IPDF* pdf)
{
    return static_cast<CPDFCore&>(*pdf);
}

int32_t ReadMessage(CPDFCore& core, int32_t index, TErrLogRecord* record)
{
    if (!record) return Error::PointerIsNull;
    if (record->StructSize != sizeof(TErrLogRecord)) return Error::StructSizeNotSet;
    const auto lock = core.LogLock.Hold();
    const auto* const message = index < 0 ? nullptr : core.ErrorLog.Find(index);
    if (!message) return Error::InvalidValue;
    record->Message = message->Text.c_str();
    record->ObjectNumber = message->ObjectNumber;
    record->Position = Saturate<int32_t>(message->Position);
    record->SourceFile = message->Source.File;
    record->SourceLine = static_cast<int32_t>(message->Source.Line);
    return 0;
}

} // namespace

int32_t pdfSetOnErrorProc(IPDF* pdf, void* userData, TErrorProc callback)
{
    return Succeeded(pdf, "SetOnErrorProc", [&](CPDFCore& core) {
        core.Settings.OnError = callback;
        core.Settings.OnErrorData = userData;
    });
}

int32_t pdfSetErrorMode(IPDF* pdf, int32_t mode)
{
    return Succeeded(pdf, "SetErrorMode", [&](CPDFCore& core) { core.Settings.ErrorMode = mode; });
}

int32_t pdfGetErrorMode(IPDF* pdf)
{
    return Value(pdf, "GetErrorMode", [](const CPDFCore& core) { return core.Settings.ErrorMode; });
}

const char* pdfGetErrorMessage(IPDF* pdf)
{
    return Value(pdf, "GetErrorMessage", [](const CPDFCore& core) { return core.GetErrorMessage(); });
}

// The log may be read while another thread works, so these don't wait for their turn at the document.
int32_t pdfGetErrLogMessageCount(IPDF* pdf)
{
    return pdf ? Unreported([&] { return static_cast<int32_t>(Core(pdf).ErrorLog.Count()); }) : 0;
}

int32_t pdfGetErrLogMessage(IPDF* pdf, int32_t index, TErrLogRecord* record)
{
    if (!pdf) return 0;
    const int32_t code = Unreported([&] { return ReadMessage(Core(pdf), index, record); });
    // A report could stop the work of the other thread, which may also have cleared the log just now.
    if (code == 0 || Core(pdf).LogLock.IsEnabled()) return code == 0;
    return Succeeded(pdf, "GetErrLogMessage", [&](const CPDFCore&) { throw CDrvException(code); });
}

int32_t pdfClearErrorLog(IPDF* pdf)
{
    return pdf ? Unreported([&] {
        Core(pdf).ErrorLog.Clear();
        return 1;
    })
               : 0;
}

int32_t pdfSetMaxErrLogMsgCount(IPDF* pdf, int32_t count)
{
    return Succeeded(pdf, "SetMaxErrLogMsgCount",
                     [&](CPDFCore& core) { core.ErrorLog.SetMaximum(std::max(count, 0)); });
}
