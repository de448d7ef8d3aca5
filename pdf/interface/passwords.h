#pragma once

#include "core/parser/unlock.h"
#include "pdf/ground/core.h"

#include <cstdint>

// The passwords that the host hands over, as long as it keeps them. Null is the empty one.
namespace Corvane {

inline DOCDRV::TPassword Password(IPDF* pdf, const char* text)
{
    using TEncoding = DOCDRV::TPassword::TEncoding;
    return {text ? text : "", static_cast<CPDFCore&>(*pdf).Settings.IsUTF8() ? TEncoding::UTF8 : TEncoding::WinAnsi};
}

// The type is one of PDF_PASSWORD_...
inline DOCDRV::TCredentials Credentials(IPDF* pdf, int32_t type, const char* text)
{
    if (type != PDF_PASSWORD_OPEN && type != PDF_PASSWORD_OWNER) throw CDrvException(Error::EnumConstantNotDefined);
    return {Password(pdf, text),
            type == PDF_PASSWORD_OWNER ? DOCDRV::TPasswordKind::Owner : DOCDRV::TPasswordKind::Open,
            static_cast<CPDFCore&>(*pdf).Settings.Document.UseExactPwd};
}

} // namespace Corvane
