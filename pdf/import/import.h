#pragma once

#include "core/parser/source_file.h"
#include "pdf/document/doc_info.h"
#include "pdf/document/viewer_preferences.h"
#include "pdf/import/pages.h"

#include <cstdint>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace DOCDRV {
struct TCredentials;
}

namespace Corvane {

// The files that are open for import, known by their handles, and what the document takes from the current one. Pages
// are counted from 1.
class CPDFImport : public CPDFArea
{
public:
    // What the host got of a file by pointers, which are valid while it's open.
    struct TAnswers {
        std::optional<std::list<CPDFDocInfo::TEntry>> Info;
        std::optional<TViewerPreferences> Preferences;
        DOCDRV::Bytes Metadata; // until the next are asked for
    };

    explicit CPDFImport(CPDFCore& core);
    ~CPDFImport() override;

    // A file on disk as something to read from, now and until the document is written.
    std::shared_ptr<DOCDRV::CSourceFile> SourceAt(const std::string& path);
    // For an importer of a file that isn't open here, such as one with form data.
    CImporter::TObjects& Objects() { return m_objects; }

    // Makes the file the current one and answers its handle.
    int32_t Open(std::shared_ptr<DOCDRV::CSourceFile> source, const DOCDRV::TCredentials& credentials);
    void MakeCurrent(int32_t handle);
    // What was imported stays, and so do the streams that it has in the file.
    void Close(int32_t handle);
    // These three throw when there is no current file.
    int32_t CurrentHandle() const;
    DOCDRV::CPDFFile& File() const;
    TAnswers& Answers() const;
    // Throws when the current file has no such page.
    size_t PageIndex(int32_t number) const;

    // The first two answer the handle of the template, the second 0 without one. The last answers the number of pages.
    int32_t ImportPage(int32_t number);
    int32_t ImportOntoOpenPage(int32_t number, TPageScale scale);
    int32_t ImportFile(int32_t firstPage, TPageScale scale);

    // Answers how many came.
    int32_t ImportBookmarks();
    void ImportCatalogObjects();
    void ImportDocInfo();

    bool Reads(const std::string& path) const override;
    void Free() noexcept override;

private:
    struct TFile;

    TFile& Current() const;
    // Of the current file, for work that changes the document.
    CImporter& Importer();
    void RequireFirstTime(size_t index);

    std::map<int32_t, std::unique_ptr<TFile>> m_files;
    int32_t m_current = -1;
    int32_t m_nextHandle = 0;
    std::shared_ptr<DOCDRV::TOpenFiles> m_descriptors = std::make_shared<DOCDRV::TOpenFiles>();
    std::vector<std::weak_ptr<DOCDRV::CSourceFile>> m_sources;
    CImporter::TObjects m_objects;
    int32_t m_importedFiles = 0; // into this document
};

} // namespace Corvane
