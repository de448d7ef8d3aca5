#include "pdf/import/import.h"

#include "core/parser/pdf_file.h"
#include "pdf/content/drawing.h"
#include "pdf/import/catalog.h"
#include "pdf/import/destinations.h"
#include "pdf/import/parts.h"
#include "pdf/import/properties.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TBookmarks {
    bool AreImported = false;
};

void CheckScale(TPageScale scale)
{
    const auto isFactor = [](double factor) { return factor > 0 && std::isfinite(static_cast<float>(factor)); };
    if (!isFactor(scale.X) || !isFactor(scale.Y)) throw CDrvException(Error::ScaleNotPositive);
}

// The host's callbacks run in the middle of an import, which goes on with the same file afterwards.
void RequireIdle(const CPDFCore& core)
{
    if (core.IsWarning()) throw CDrvException(Error::NotSupported);
}

} // namespace

struct CPDFImport::TFile {
    TFile(std::shared_ptr<CSourceFile> source, const TCredentials& credentials, CErrorLog& log)
        : File(std::move(source), credentials, log)
    {}

    CPDFFile File;
    std::optional<CImporter> Importer; // into the document in memory
    TAnswers Answers;
};

CPDFImport::CPDFImport(CPDFCore& core) : CPDFArea(core)
{}
CPDFImport::~CPDFImport() = default;

std::shared_ptr<CSourceFile> CPDFImport::SourceAt(const std::string& path)
{
    auto source = std::make_shared<CSourceFile>(path, m_descriptors);
    std::erase_if(m_sources, [](const auto& other) { return other.expired(); });
    m_sources.push_back(source);
    return source;
}

bool CPDFImport::Reads(const std::string& path) const
{
    return std::ranges::any_of(m_sources, [&](const auto& known) {
        const auto source = known.lock();
        return source && source->IsAt(path);
    });
}

int32_t CPDFImport::Open(std::shared_ptr<CSourceFile> source, const TCredentials& credentials)
{
    RequireIdle(m_core);
    m_files.emplace(m_nextHandle, std::make_unique<TFile>(std::move(source), credentials, m_core.ErrorLog));
    return m_current = m_nextHandle++;
}

void CPDFImport::MakeCurrent(int32_t handle)
{
    RequireIdle(m_core);
    if (!m_files.contains(handle)) throw CDrvException(Error::InvalidHandle);
    m_current = handle;
}

void CPDFImport::Close(int32_t handle)
{
    RequireIdle(m_core);
    if (m_files.erase(handle) == 0) throw CDrvException(Error::InvalidHandle);
}

CPDFImport::TFile& CPDFImport::Current() const
{
    const auto file = m_files.find(m_current);
    if (file == m_files.end()) throw CDrvException(Error::NoOpenImportFile);
    return *file->second;
}

int32_t CPDFImport::CurrentHandle() const
{
    Current();
    return m_current;
}

CPDFFile& CPDFImport::File() const
{
    return Current().File;
}

CPDFImport::TAnswers& CPDFImport::Answers() const
{
    return Current().Answers;
}

size_t CPDFImport::PageIndex(int32_t number) const
{
    const size_t count = File().Pages().Count();
    if (number < 1 || static_cast<size_t>(number) > count) throw CDrvException(Error::PageDoesNotExist);
    return static_cast<size_t>(number - 1);
}

CImporter& CPDFImport::Importer()
{
    RequireIdle(m_core);
    TFile& file = Current();
    m_core.In<CPDFOutput>().RequireOpen();
    if (file.Importer) return *file.Importer;

    // The versions of the standards for archives and printing have higher numbers than all others, and stay.
    int32_t& version = m_core.Settings.Document.PDFVersion;
    version = std::max(version, ReadVersion(file.File));
    if (m_importedFiles++ != 0) m_core.In<CPDFDocInfo>().DropPacket();
    return file.Importer.emplace(m_core, file.File, m_objects);
}

int32_t CPDFImport::ImportPage(int32_t number)
{
    const size_t index = PageIndex(number);
    CImporter& importer = Importer();
    const CPDFTemplate& page = ImportPageAsTemplate(importer, index);
    importer.Complete();
    return page.Handle;
}

void CPDFImport::RequireFirstTime(size_t index)
{
    if ((m_core.Settings.ImportFlags & PDF_IMPORT_AS_PAGE) && WasImportedOntoPage(Importer(), index))
        throw CDrvException(Error::PageAlreadyImported);
}

int32_t CPDFImport::ImportOntoOpenPage(int32_t number, TPageScale scale)
{
    const size_t index = PageIndex(number);
    CheckScale(scale);
    const bool asPage = (m_core.Settings.ImportFlags & PDF_IMPORT_AS_PAGE) != 0;
    const auto& drawing = m_core.In<CPDFDrawing>();
    CPDFPage* const page = drawing.Page();
    if (!page || page != &drawing.Object())
        throw CDrvException(asPage ? Error::ImportNeedsOpenPage : Error::NoOpenPage);
    RequireFirstTime(index);

    CImporter& importer = Importer();
    const CPDFTemplate* const placed = ImportPageOnto(importer, index, *page, scale, asPage);
    importer.Complete();
    return placed ? placed->Handle : 0;
}

int32_t CPDFImport::ImportFile(int32_t firstPage, TPageScale scale)
{
    const auto count = static_cast<int32_t>(File().Pages().Count());
    CheckScale(scale);
    m_core.In<CPDFDrawing>().RequireClosed();
    if (firstPage < 1 || firstPage > std::numeric_limits<int32_t>::max() - count)
        throw CDrvException(Error::InvalidPageNumber);
    auto& pages = m_core.In<CPDFPages>();
    pages.RequireUnwritten(firstPage);
    for (int32_t i = 0; i < count; ++i) RequireFirstTime(static_cast<size_t>(i));

    CImporter& importer = Importer();
    const bool isWholeDocument = pages.Count() == 0 && firstPage == 1 && m_importedFiles == 1;
    if (count != 0) pages.AddUpTo(firstPage + count - 1);
    ImportNamedDestinations(importer); // all at once is faster than as the links ask for them
    for (int32_t i = 0; i < count; ++i) {
        ImportPageOnto(importer, static_cast<size_t>(i), pages.Page(firstPage + i), scale, true);
        importer.Complete(); // while its objects are still at hand
    }
    ImportBookmarks();
    ImportCatalogObjects();
    ImportDocInfo();
    if (isWholeDocument) ImportMetadata(importer);
    File().DropObjectStreams(); // writing needs their memory
    return count;
}

int32_t CPDFImport::ImportBookmarks()
{
    CImporter& importer = Importer();
    if (std::exchange(importer.State<TBookmarks>().AreImported, true)) return 0;
    const int32_t count = Corvane::ImportBookmarks(importer);
    importer.Complete();
    return count;
}

void CPDFImport::ImportCatalogObjects()
{
    ImportCatalog(Importer());
    Importer().Complete();
}

void CPDFImport::ImportDocInfo()
{
    Corvane::ImportDocInfo(Importer());
    Importer().Complete();
}

void CPDFImport::Free() noexcept
{
    for (const auto& [handle, file] : m_files) {
        file->Importer.reset();
        file->File.BeginDocument();
    }
    m_objects.clear();
    m_importedFiles = 0;
    if (m_core.Settings.UseGlobalImpFiles) return;
    m_files.clear();
    m_current = -1;
    m_nextHandle = 0;
}

} // namespace Corvane
