/*
 * Carries a document from its creation to the finished file and holds what that needs in one
 * TDocument. Create opens it, WriteEarly may put parts into the file ahead of time, and Close or
 * WriteForSigning has WriteFile do the rest; after signing, CloseSigned ends it. WriteFile goes
 * over the roots of all areas twice, first to number them and then to write them. RequireOpen and
 * RequireUnwritten refuse work once the state has left Open. Code that writes runs inside
 * WriteWhole, which makes the library's errors fatal.
 */
#include "pdf/writer/output.h"

#include "core/base/restore.h"
#include "core/crypto/encrypt.h"
#include "pdf/ground/pdf_standard.h"
#include "pdf/writer/writer.h"
#include "pdf/writer/xref.h"

#include <algorithm>
#include <cassert>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The lowest version in which each cipher can be used, by its number.
constexpr int32_t kCipherVersions[] = {PDF_VERSION_1_2, PDF_VERSION_1_4, PDF_VERSION_1_5, PDF_VERSION_1_6,
                                       PDF_VERSION_1_7};

struct TEncryptDictionary : CBaseObject {
    explicit TEncryptDictionary(const CEncrypt& security) : Security(security) { SetUsed(); }
    void Write(CPDFWriter& writer) override
    {
        writer.BeginDictionary(*this);
        Security.WriteEncryptDict(writer.Out());
        writer.EndDictionary();
    }

    const CEncrypt& Security;
};

// WriteFile leads from Open over Writing to Written. WriteForSigning then sets Signing, and
// CloseSigned sets Written again.
enum class TState { Open, Writing, Signing, Written };

// Whether comments can stand in their usual place. Readers look for the cross-reference table from the end of the file
// on and no further than 1024 bytes, and PDF/A allows nothing there.
bool FitBehindEnd(std::string_view comments, const TFileFormat& format)
{
    // 900 leaves 124 of the 1024 bytes for the last lines of the trailer. A comment with
    // "startxref" in it could be taken for the real one.
    return comments.size() <= 900 && comments.find("startxref") == comments.npos && !format.IsPDFA();
}

// Does work that writes into the file. Half a file is of no use, whatever the reason.
template <class Work>
void WriteWhole(CPDFCore& core, const Work& work)
{
    const Restore before(core.IsBeingWritten);
    core.IsBeingWritten = true;
    try {
        work();
    } catch (const CStoppedException&) {
        // Goes on as it is, while the two below make the code fatal. Other exceptions, such as
        // std::bad_alloc, pass unchanged.
        throw;
    } catch (const CDetailedException& error) {
        throw CDetailedException(MadeFatal(error.Code()), error.Details);
    } catch (const CDrvException& error) {
        throw CDrvException(MadeFatal(error.Code()));
    }
}

} // namespace

// Members are set up in this order, and EncryptDictionary and Writer take what stands before them.
// EncryptDictionary keeps a reference to Security, so a document must stay at its address;
// m_document holds it by pointer.
struct CPDFOutput::TDocument {
    TDocument() { FillRandom(FileID); }

    TState State = TState::Open;
    CStream Out;
    TFileFormat Format;
    CEncrypt Security;
    TEncryptDictionary EncryptDictionary{Security};
    CPDFWriter Writer{Out, Security, Format};
    std::string HeaderVersion;
    int32_t EarlyPages = 0; // that are in the file before it's closed
    std::string Comments;   // whole lines
    std::array<uint8_t, 16> FileID;
};

CPDFOutput::CPDFOutput(CPDFCore& core) : CPDFArea(core)
{}
CPDFOutput::~CPDFOutput() = default;

void CPDFOutput::Free() noexcept
{
    m_document.reset();
}

void CPDFOutput::Create(const std::string& path)
{
    RequireIdle();
    if (m_document) {
        m_core.SetError(Error::OpenDocumentInMemory);
        // The import files are for the new document, which may be written in the place of one.
        const Restore before(m_core.Settings.UseGlobalImpFiles);
        m_core.Settings.UseGlobalImpFiles = true;
        m_core.FreePDF(); // at once: after this call it would take the new document too
    }
    m_core.ClearLastError();
    m_core.ErrorLog.Clear();

    // Held by a local pointer until the file is open: if MoveToFile throws, no half-made document
    // remains.
    auto document = std::make_unique<TDocument>();
    if (!path.empty()) MoveToFile(document->Out, path);
    m_document = std::move(document);
    for (const auto& area : m_core.Areas()) area->BeginDocument();
}

void CPDFOutput::MoveToFile(CStream& out, const std::string& path) const
{
    // A file that an area still reads must outlast the writing, so it's replaced only when the new
    // one is complete.
    const bool isSource = std::ranges::any_of(m_core.Areas(), [&](const auto& area) { return area->Reads(path); });
    out.MoveToFile(path, isSource ? COutputFile::TReplace::WhenComplete : COutputFile::TReplace::Now);
}

CPDFOutput::TDocument& CPDFOutput::Document() const
{
    if (!IsOpen()) throw CDrvException(Error::NoPdfFileInMemory);
    return *m_document;
}

void CPDFOutput::RequireOpen() const
{
    Document();
    RequireUnwritten();
}

void CPDFOutput::RequireUnwritten() const
{
    if (m_document && m_document->State != TState::Open) throw CDrvException(Error::NotSupported);
}

void CPDFOutput::RequireIdle() const
{
    if (m_core.IsShared()) throw CDrvException(Error::NotSupported);
}

void CPDFOutput::MoveTo(const std::string& path)
{
    RequireIdle();
    // The state isn't asked for, so a document that was completed in memory can still go to a
    // file.
    MoveToFile(Document().Out, path);
}

std::span<const uint8_t> CPDFOutput::Buffer() const
{
    if (Document().Out.IsFile()) throw CDrvException(Error::NotCreatedInMemory);
    return std::as_const(m_document->Out).Data();
}

int32_t CPDFOutput::Permissions() const
{
    return IsOpen() ? m_document->Security.Permissions() : -1;
}

std::span<const uint8_t> CPDFOutput::FileID() const
{
    return Document().FileID;
}

void CPDFOutput::AddComment(std::string_view comment)
{
    RequireOpen();
    if (comment.empty()) throw CDrvException(Error::StringIsNull);
    std::string& lines = m_document->Comments;
    // Every line needs its own percent sign, or its text would be read as part of the file's
    // syntax. CR, LF and the pair CR LF each count as one break. A text of a, CR LF, b, LF gives
    // %a, %b and, for the empty rest, a lone %.
    for (;;) {
        const size_t end = comment.find_first_of("\r\n");
        lines.append("%").append(comment.substr(0, end)).append("\r\n");
        if (end == comment.npos) return;
        comment.remove_prefix(end + (comment.substr(end).starts_with("\r\n") ? 2 : 1));
    }
}

bool CPDFOutput::IsFile() const
{
    return IsOpen() && m_document->Out.IsFile();
}

void CPDFOutput::RequireFile() const
{
    if (!IsFile()) throw CDrvException(Error::NoOpenOutputFile);
    RequireOpen();
}

void CPDFOutput::WriteEarly(const std::function<void(CPDFWriter&)>& write)
{
    RequireFile();
    WriteWhole(m_core, [&] {
        BeginFile();
        write(m_document->Writer);
    });
}

void CPDFOutput::CountEarlyPage()
{
    ++m_document->EarlyPages;
}

void CPDFOutput::BeginFile()
{
    // Taken anew at each call, as settings can change between early pages and the end.
    // HeaderVersion stays at what went into the header.
    m_document->Format = {m_core.Settings.CompressionLevel, m_core.Settings.Document.PDFVersion};
    if (m_document->Out.Tell() != 0) return;
    m_document->HeaderVersion = VersionNumber(m_document->Format.PDFVersion);
    // The bytes beyond ASCII tell programs that this isn't a text file.
    m_document->Out.Printf("%%PDF-%s\r%%\xE2\xE3\xCF\xD3\r\n", m_document->HeaderVersion);
}

void CPDFOutput::Encrypt(const TPassword& open, const TPassword& owner, int32_t keyLength, int32_t restrictions)
{
    if (keyLength < PDF_CIPHER_RC4_40 || keyLength > PDF_CIPHER_AES_256)
        throw CDrvException(Error::EnumConstantNotDefined);
    RequireIdle();
    int32_t& version = m_core.Settings.Document.PDFVersion;
    if (version > PDF_VERSION_2_0) m_core.Warn(Error::EncryptionNotAllowed);
    for (const auto& area : m_core.Areas()) area->RequireClosed();
    RequireOpen();
    // What is written already is plain, and readers would take it for encrypted.
    if (m_document->Out.Tell() != 0) throw CDrvException(Error::NotSupported);

    // The trailer gets the same FileID, from which readers derive the key of the RC4 and AES-128
    // ciphers.
    m_document->Security.InitForWriting(static_cast<TEncryption>(keyLength), m_document->FileID, open, owner,
                                        restrictions);
    // Raises the version but never lowers it: a cipher that needs 1.4 leaves 1.7 as it is.
    version = std::max(version, kCipherVersions[keyLength]);
}

void CPDFOutput::WriteForSigning(const TFileWork& work)
{
    RequireOpen();
    m_core.ClearLastError();
    WriteWhole(m_core, [&] {
        WriteFile();
        // From here on Close refuses, until CloseSigned has done its work. The state stays so even
        // if the work below throws.
        m_document->State = TState::Signing;
        work(m_document->Out);
    });
}

bool CPDFOutput::IsSigning() const
{
    return Document().State == TState::Signing;
}

void CPDFOutput::CloseSigned(const TFileWork& work)
{
    RequireIdle();
    WriteWhole(m_core, [&] { work(m_document->Out); });
    // Close throws while the state is Signing, and with Written it doesn't write the file again.
    m_document->State = TState::Written;
    Close();
}

void CPDFOutput::Close()
{
    RequireIdle();
    if (IsSigning()) throw CDrvException(Error::NotSupported);
    TDocument& document = Document();
    m_core.ClearLastError();
    const bool isFile = document.Out.IsFile();
    WriteWhole(m_core, [&] {
        // What was written into memory is complete, even if it went on to a file since.
        if (document.State == TState::Open) WriteFile();
        document.Out.Close();
    });
    // A document in memory stays, so that Buffer can still give its bytes.
    if (isFile) m_core.EmptyLater();
}

void CPDFOutput::WriteFile()
{
    TDocument& document = *m_document;
    CPDFWriter& writer = document.Writer;
    BeginFile();
    // Before the state changes, since areas may still add things here and RequireUnwritten would
    // refuse.
    for (const auto& area : m_core.Areas()) area->PrepareFile();
    document.State = TState::Writing;

    const std::vector<CBaseObject*> grown = writer.CompleteObjects();
    TTrailer trailer{.FileID = document.FileID};
    int32_t pagesLeft = 0; // others were written early
    // These roots get their numbers before any of them is written, so that objects can refer to
    // others further on in the file.
    ForEachRootOfAll([&](TFileSection section, CBaseObject& root) {
        writer.Number(root);
        if (section == TFileSection::Pages) ++pagesLeft;
        if (section == TFileSection::Catalog) trailer.Catalog = root.Reference();
        if (section == TFileSection::Info) trailer.Info = root.Reference();
        if (section == TFileSection::Encryption) trailer.Encrypt = root.Reference();
    });
    if (writer.NextNumber() > kMaxObjectNumber)
        throw CDetailedException(Error::TooManyObjects, {std::to_string(writer.NextNumber())});

    const auto& settings = m_core.Settings;
    const int32_t pageCount = document.EarlyPages + pagesLeft;
    if (settings.OnInitProgress) settings.OnInitProgress(settings.OnProgressData, 1, pageCount);
    ReportProgress(1);
    for (CBaseObject* const object : grown) writer.Write(*object);
    ForEachRootOfAll([&](TFileSection section, CBaseObject& root) {
        // With 10 early pages and 3 left, pageCount is 13 and the calls report 11, 12 and 13, each
        // before its page is written.
        if (section == TFileSection::Pages) ReportProgress(pageCount - --pagesLeft);
        writer.Write(root);
    });
    assert(!writer.LacksObjects());

    const bool behindEnd = FitBehindEnd(document.Comments, document.Format);
    if (!behindEnd) document.Out.Write(document.Comments);
    WriteXRefTrailer(document.Out, writer.Offsets(), trailer);
    if (behindEnd) document.Out.Write(document.Comments);
    document.State = TState::Written;
}

void CPDFOutput::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section == TFileSection::Encryption && m_document->Security.IsActive()) visit(m_document->EncryptDictionary);
}

// Layers or an imported file may have raised the version since the first pages were written.
void CPDFOutput::WriteCatalogEntries(CPDFWriter& writer) const
{
    const std::string_view version = VersionNumber(m_document->Format.PDFVersion);
    // Compared as text: with 1.4 in the header and 1.7 now, "1.7" is greater and goes into the
    // catalog.
    if (version > m_document->HeaderVersion) writer.Out().Printf("/Version/%s", version);
}

void CPDFOutput::ForEachRootOfAll(const std::function<void(TFileSection, CBaseObject&)>& visit)
{
    // Metadata has to be the last section, or those behind it would be left out.
    for (int i = 0; i <= static_cast<int>(TFileSection::Metadata); ++i) {
        const auto section = static_cast<TFileSection>(i);
        for (const auto& area : m_core.Areas())
            area->ForEachRoot(section, [&](CBaseObject& root) { visit(section, root); });
    }
}

void CPDFOutput::ReportProgress(int32_t pageNumber)
{
    const auto& settings = m_core.Settings;
    if (settings.OnProgress && settings.OnProgress(settings.OnProgressData, pageNumber) != 0)
        throw CDrvException(Error::OperationCanceled);
    // Asked after the callback, in which the host's own code has run. WriteWhole passes this
    // exception on without making it fatal.
    if (m_core.IsGone()) throw CStoppedException(Error::OperationCanceled);
}

} // namespace Corvane
