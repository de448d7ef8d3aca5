#include "pdf/interface/arguments.h"

#include "core/utf.h"
#include "pdf/document/core.h"

namespace Corvane {

using DOCDRV::CString;

CString Text(IPDF* pdf, const char* text)
{
    if (!text) return {};
    auto& core = static_cast<CPDFCore&>(*pdf);
    if (!core.Settings.IsUTF8()) return CString(text);

    bool illegal = false;
    const CString converted(DOCDRV::ConvUTF8ToUTF16(text, &illegal));
    if (illegal) core.ErrorLog.Add("font/drv_unicode", "Illegal UTF-8 sequence!");
    return converted.IsAnsiCompatible() ? CString(converted.Ansi()) : converted;
}

CString Text(IPDF*, const char16_t* text)
{
    return text ? CString(text) : CString();
}

std::string Path(const char* path)
{
    return path ? path : "";
}

std::string Path(const char16_t* path)
{
    return path ? DOCDRV::ConvUTF16ToUTF8(path) : "";
}

} // namespace Corvane
