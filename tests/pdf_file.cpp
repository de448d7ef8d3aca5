#include "tests/pdf_file.h"

#include <array>
#include <cstdio>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <unistd.h>

std::string OutputOf(const std::string& command)
{
    std::string output;
    FILE* const pipe = popen(("{ " + command + "; } 2>&1").c_str(), "r");
    for (std::array<char, 4096> part; const size_t count = fread(part.data(), 1, part.size(), pipe);)
        output.append(part.data(), count);
    pclose(pipe);
    return output;
}

PdfFile::PdfFile()
{
    static int count = 0;
    m_path = testing::TempDir() + "corvane_" + std::to_string(getpid()) + "_" + std::to_string(++count) + ".pdf";
}

PdfFile::~PdfFile()
{
    std::remove(Path());
}

std::string PdfFile::Bytes() const
{
    std::ifstream file(m_path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void PdfFile::Write(const void* bytes, size_t count) const
{
    std::ofstream(m_path, std::ios::binary).write(static_cast<const char*>(bytes), static_cast<std::streamsize>(count));
}

std::string PdfFile::Faults(const std::string& password) const
{
    const std::string report = OutputOf("qpdf --check --password='" + password + "' " + m_path + "; echo $?");
    return report.ends_with("\n0\n") && report.find("WARNING") == report.npos ? "" : report;
}
