#pragma once

#include <corvane.h>
#include <cstdint>
#include <string_view>

namespace Corvane {

// The version of PDF itself that a file begins with.
constexpr std::string_view VersionNumber(int32_t version)
{
    constexpr std::string_view numbers[] = {"1.0", "1.1", "1.2", "1.3", "1.4", "1.5", "1.6", "1.7",
                                            "2.0", "1.4", "1.3", "1.3", "1.3", "1.3", "1.4", "1.6",
                                            "1.4", "1.7", "1.7", "1.7", "1.7", "1.7", "1.7"};
    return numbers[version];
}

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

constexpr bool IsPDFA(int32_t version)
{
    return PDFAName(version).Part != 0;
}

} // namespace Corvane
