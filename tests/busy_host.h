#pragma once

#include <corvane.h>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

// Puts something of every area into the open document, with a few mistakes that the library warns of.
void FillSampleDocument(IPDF* pdf);

// A program that keeps all parts of the library busy, on an instance of its own. It checks no answers: after a failure
// it goes on with its calls. Each job makes a document and answers its result, which is valid until the next job.
// The jobs take no memory of their own.
class BusyHost
{
public:
    BusyHost();
    ~BusyHost() { pdfDeletePDF(Pdf); }
    BusyHost(const BusyHost&) = delete;
    BusyHost& operator=(const BusyHost&) = delete;

    // These answer a PDF file, which is empty when the work failed.
    std::string_view Create();
    std::string_view MergeAndEncrypt(std::string_view file);
    std::string_view Archive(std::string_view file);
    // The pixels of the first page, with colour management.
    std::string_view Render(std::string_view file);

    IPDF* const Pdf = pdfNewPDF();
    // Every callback asks this whether it should stop the work.
    std::function<bool()> Stops = [] { return false; };

private:
    void Begin();
    void Import(std::string_view file);
    std::string_view Written(bool isClosed);

    std::string m_pixels;
    IRasterizer* m_rasterizer = nullptr;
};
