#pragma once

#include <string>
#include <string_view>
#include <vector>

// The parts of PDF files that tests write by hand.

inline std::string StreamOf(std::string_view data, const std::string& entries = {})
{
    return "<<" + entries + "/Length " + std::to_string(data.size()) + ">>stream\n" + std::string(data) + "\nendstream";
}

// A file of these objects, numbered from 1 on. The first is its catalog.
inline std::string FileOf(const std::vector<std::string>& objects, const std::string& trailer = {})
{
    std::string file = "%PDF-1.4\n";
    std::string table = "xref\n0 " + std::to_string(objects.size() + 1) + "\n0000000000 65535 f \n";
    for (size_t i = 0; i < objects.size(); ++i) {
        const std::string offset = std::to_string(file.size());
        table += std::string(10 - offset.size(), '0') + offset + " 00000 n \n";
        file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    return file + table + "trailer<</Root 1 0 R/Size " + std::to_string(objects.size() + 1) + trailer +
           ">>\nstartxref\n" + std::to_string(file.size()) + "\n%%EOF\n";
}
