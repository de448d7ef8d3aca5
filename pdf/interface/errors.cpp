#include "core/base/saturate.h"
#include "pdf/interface/guard.h"

#include <algorithm>

using namespace Corvane;
using DOCDRV::Saturate;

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
    return Value(pdf, "GetErrorMode", [](CPDFCore& core) { return core.Settings.ErrorMode; });
}

const char* pdfGetErrorMessage(IPDF* pdf)
{
    return Value(pdf, "GetErrorMessage", [](CPDFCore& core) { return core.GetErrorMessage(); });
}

int32_t pdfGetErrLogMessageCount(IPDF* pdf)
{
    return Value(pdf, "GetErrLogMessageCount",
                 [](CPDFCore& core) { return static_cast<int32_t>(core.ErrorLog.Count()); });
}

int32_t pdfGetErrLogMessage(IPDF* pdf, int32_t index, TErrLogRecord* record)
{
    return Succeeded(pdf, "GetErrLogMessage", [&](CPDFCore& core) {
        if (!record) throw CDrvException(Error::PointerIsNull);
        if (record->StructSize != sizeof(TErrLogRecord)) throw CDrvException(Error::StructSizeNotSet);
        const auto* const message = index < 0 ? nullptr : core.ErrorLog.Find(index);
        if (!message) throw CDrvException(Error::InvalidValue);
        record->Message = message->Text.c_str();
        record->ObjectNumber = message->ObjectNumber;
        record->Position = Saturate<int32_t>(message->Position);
        record->SourceFile = message->Source.File;
        record->SourceLine = static_cast<int32_t>(message->Source.Line);
    });
}

int32_t pdfClearErrorLog(IPDF* pdf)
{
    return Succeeded(pdf, "ClearErrorLog", [](CPDFCore& core) { core.ErrorLog.Clear(); });
}

int32_t pdfSetMaxErrLogMsgCount(IPDF* pdf, int32_t count)
{
    return Succeeded(pdf, "SetMaxErrLogMsgCount",
                     [&](CPDFCore& core) { core.ErrorLog.SetMaximum(std::max(count, 0)); });
}
