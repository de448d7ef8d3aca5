#pragma once

#include <cstddef>
#include <string>

// What another program prints, with its errors.
std::string OutputOf(const std::string& command);

// A file that a test writes and other PDF programs read. It's removed at the end.
class PdfFile
{
public:
    PdfFile();
    ~PdfFile();
    PdfFile(const PdfFile&) = delete;
    PdfFile& operator=(const PdfFile&) = delete;

    const char* Path() const { return m_path.c_str(); }
    std::string Bytes() const;
    void Write(const void* bytes, size_t count) const;

    // Everything that qpdf finds wrong with the file, empty when it's sound.
    std::string Faults(const std::string& password = {}) const;
    std::string Info(const std::string& options = {}) const { return OutputOf("pdfinfo " + options + " " + m_path); }
    std::string Text(const std::string& options = {}) const
    {
        return OutputOf("pdftotext " + options + " " + m_path + " -");
    }
    // An object on one line, by its path from the catalog, such as "Outlines/First".
    std::string Object(const std::string& path) const
    {
        return OutputOf("mutool show -g " + m_path + " trailer/Root/" + path);
    }

private:
    std::string m_path;
};
