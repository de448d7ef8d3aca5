#pragma once

#include <corvane.h>
#include <cstdint>
#include <string_view>

namespace Corvane {

// How a PDF/X file names the standard that it follows; empty for other files.
struct TPDFXName {
    std::string_view Version;
    std::string_view Conformance;
};

constexpr TPDFXName PDFXName(int32_t version)
{
    switch (version) {
    case PDF_VERSION_X1A_2001: return {"PDF/X-1:2001", "PDF/X-1a:2001"};
    case PDF_VERSION_X1A_2003: return {"PDF/X-1:2003", "PDF/X-1a:2003"};
    case PDF_VERSION_X3_2002: return {"PDF/X-3:2002", {}};
    case PDF_VERSION_X3_2003: return {"PDF/X-3:2003", {}};
    case PDF_VERSION_X4: return {"PDF/X-4", {}};
    default: return {};
    }
}

// The part of the PDF/A standard that a file follows, and how closely; part 0 for other files.
struct TPDFAName {
    int32_t Part = 0;
    std::string_view Conformance;
};

constexpr TPDFAName PDFAName(int32_t version)
{
    switch (version) {
    case PDF_VERSION_A1A: return {1, "A"};
    case PDF_VERSION_A1B: return {1, "B"};
    case PDF_VERSION_A2A: return {2, "A"};
    case PDF_VERSION_A2B: return {2, "B"};
    case PDF_VERSION_A2U: return {2, "U"};
    case PDF_VERSION_A3A: return {3, "A"};
    case PDF_VERSION_A3B: return {3, "B"};
    case PDF_VERSION_A3U: return {3, "U"};
    default: return {};
    }
}

} // namespace Corvane
