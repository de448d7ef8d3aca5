#pragma once

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <string>
#include <unistd.h>

// What another program prints, with its errors.
inline std::string OutputOf(const std::string& command)
{
    std::string output;
    FILE* const pipe = popen(("{ " + command + "; } 2>&1").c_str(), "r");
    for (std::array<char, 4096> part; const size_t count = fread(part.data(), 1, part.size(), pipe);)
        output.append(part.data(), count);
    pclose(pipe);
    return output;
}

// A file that a test writes and other PDF programs read. It's removed at the end.
class PdfFile
{
public:
    PdfFile()
    {
        static int count = 0;
        m_path = std::filesystem::path(testing::TempDir()) /
                 ("corvane_" + std::to_string(getpid()) + "_" + std::to_string(++count) + ".pdf");
    }
    ~PdfFile() { std::filesystem::remove(m_path); }
    PdfFile(const PdfFile&) = delete;
    PdfFile& operator=(const PdfFile&) = delete;

    const char* Path() const { return m_path.c_str(); }
    std::string Bytes() const
    {
        std::ifstream file(m_path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void Write(const void* bytes, size_t count) const
    {
        std::ofstream(m_path, std::ios::binary).write(static_cast<const char*>(bytes), static_cast<long>(count));
    }

    // Everything that qpdf finds wrong with the file, empty when it's sound.
    std::string Faults(const std::string& password = {}) const
    {
        const std::string report = OutputOf("qpdf --check --password='" + password + "' " + Path() + "; echo $?");
        return report.ends_with("\n0\n") && report.find("WARNING") == report.npos ? "" : report;
    }
    std::string Info(const std::string& options = {}) const { return OutputOf("pdfinfo " + options + " " + Path()); }
    std::string Text(const std::string& options = {}) const
    {
        return OutputOf("pdftotext " + options + " " + Path() + " -");
    }

private:
    std::filesystem::path m_path;
};
