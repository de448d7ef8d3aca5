#pragma once

#include "core/bytes/random.h"
#include "pdf/ground/core.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace DOCDRV {
class CStream;
struct TPassword;
} // namespace DOCDRV

namespace Corvane {

class CPDFWriter;

// The file or memory that a document is written to, from its beginning to its end.
class CPDFOutput : public CPDFArea
{
public:
    explicit CPDFOutput(CPDFCore& core);
    ~CPDFOutput() override;

    // Begins a document, in memory when the path is empty.
    void Create(const std::string& path);
    bool IsOpen() const { return m_document && !m_core.IsGone(); }
    // Throws when there is no document, or none that anything can still be added to.
    void RequireOpen() const;
    // The same for what can be prepared before there is a document.
    void RequireUnwritten() const;

    // Sends the document to a file from now on, with what was written already.
    void MoveTo(const std::string& path);
    // What was written of a document in memory.
    std::span<const uint8_t> Buffer() const;
    // Adds lines that only people read who look into the file.
    void AddComment(std::string_view comment);

    bool IsFile() const;
    // Throws unless the document goes to a file.
    void RequireFile() const;
    // Writes objects that are complete while others still grow, finished pages for one, into that file.
    void WriteEarly(const std::function<void(CPDFWriter&)>& write);
    // For the host's progress callback, which is told the number of all pages.
    void CountEarlyPage();

    void Close();
    // For a document that is written next, as a whole.
    void Encrypt(const DOCDRV::TPassword& open, const DOCDRV::TPassword& owner, int32_t keyLength,
                 int32_t restrictions);

    // Closing in two steps, between which the file waits for its signature. Each lets the signer change what was
    // written.
    using TFileWork = std::function<void(DOCDRV::CStream&)>;
    void WriteForSigning(const TFileWork& work);
    bool IsSigning() const;
    void CloseSigned(const TFileWork& work);
    // While something works on the document, a callback of the host can't take it away.
    void RequireIdle() const;

    // What the encryption permits readers without the owner password, as the file holds it; -1 without one.
    int32_t Permissions() const;

    // Sixteen bytes that tell the file from all others.
    std::span<const uint8_t> FileID() const;

    // Visits what all areas bring into the file, in its order.
    void ForEachRootOfAll(const std::function<void(TFileSection, DOCDRV::CBaseObject&)>& visit);

    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override;

private:
    struct TDocument;

    TDocument& Document() const;
    void MoveToFile(DOCDRV::CStream& out, const std::string& path) const;
    void BeginFile();
    void WriteFile();
    void ReportProgress(int32_t pageNumber);

    std::unique_ptr<TDocument> m_document;
};

} // namespace Corvane
