#pragma once

#include "core/base/lock_record.h"
#include "core/errors/error.h"
#include "core/errors/error_log.h"
#include "core/objects/base_object.h"
#include "pdf/ground/settings.h"

#include <array>
#include <atomic>
#include <corvane.h>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

// What the host program holds is the document's core.
struct IPDF {};

namespace Corvane {

using DOCDRV::CDrvException;
namespace Error = DOCDRV::Error;

class CPDFArea;
class CPDFPage;
class CPDFStack;
class CPDFWriter;

// A document instance as every part of it sees it: the settings, the reporting of errors, and the way to the areas.
// Each area (pages, colours, fonts, …) is a class of its own with its methods and its state; CPDF joins them. An area
// reaches another one through In:
//
//     m_core.In<CPDFPages>().EndPage();
//
// A method fails by throwing a CDrvException. The exported function that the host called reports it. Nobody else
// catches it, but to clean up or to get over damage of a file where it's met (IsDamage).
class CPDFCore : public IPDF
{
public:
    TSettings Settings;
    // Every exported call holds the first lock, so that threads take turns. Reading the log needs only the second.
    DOCDRV::TLockRecord Lock;
    DOCDRV::TLockRecord LogLock;
    DOCDRV::CErrorLog ErrorLog{LogLock};

    CPDFCore(const CPDFCore&) = delete;
    CPDFCore& operator=(const CPDFCore&) = delete;

    // Defined for each area of pdf/areas.inc, so that the ground needn't know them.
    template <class Area>
    Area& In();
    template <class Area>
    const Area& In() const
    {
        return const_cast<CPDFCore*>(this)->In<Area>();
    }

    std::span<const std::unique_ptr<CPDFArea>> Areas() const { return m_areas; }

    // Reports a problem that the work can go on from. Doesn't return when the host wants it to stop the work. The
    // details fill what the message has to fill in beside the name of the function.
    void Warn(int32_t code, const std::vector<std::string>& details = {});
    // True while the host's callback hears of a warning. The work goes on afterwards, so nothing that it uses may be
    // closed or deleted.
    bool IsWarning() const { return m_isWarning; }

    // Reports a failure to the error callback or the error log, under the name of the exported function at work.
    // Returns the code that the function fails with, which is an earlier one when that has stopped the work.
    int32_t SetError(int32_t code, const std::vector<std::string>& details = {});

    // The last error stays until a new document begins or the document is written.
    int32_t LastError() const { return m_lastError; }
    void ClearLastError() { m_lastError = 0; }
    // Its message without the function's name, null without an error.
    const char* GetErrorMessage() const;

    // Empties the document and keeps the settings, so that the instance can make the next one. The host's callbacks
    // run in the middle of work on the document: what they may call uses EmptyLater, or fails while IsShared.
    void FreePDF() noexcept;
    // The same as soon as no exported function is at work any more. Until then the document counts as gone.
    void EmptyLater() { m_isGone = true; }
    bool IsGone() const { return m_isGone; }
    bool IsAtWork() const { return m_callCount > 0; }
    // Another exported function is at work below this one.
    bool IsShared() const { return m_callCount > 1; }

    // While objects are numbered and written, the host's callbacks may only ask. CPDFOutput sets it, the guard refuses.
    bool IsBeingWritten = false;

protected:
    CPDFCore();
    ~CPDFCore();

    void AddArea(std::unique_ptr<CPDFArea> area);

private:
    friend class CPDFCall;

    void BuildMessage(int32_t code, const std::vector<std::string>& details);
    bool StopsWork(int32_t code) const;
    bool AsksToStop(int32_t code);

    std::vector<std::unique_ptr<CPDFArea>> m_areas;

    bool m_isWarning = false;
    int32_t m_lastError = 0;
    mutable std::array<char, 160> m_message{};

    const char* m_method = "";
    std::atomic<int> m_callCount = 0;
    bool m_isGone = false;
};

// The sections of a file, in the order in which their objects are numbered and written.
enum class TFileSection {
    Pages,
    OptionalContent,
    PageLabels,
    Form,
    NamedDestinations,
    NameTrees,
    Portfolio,
    Outlines,
    ArticleThreads,
    StructureTree,
    OutputIntents,
    PageTree,
    Catalog,
    Info,
    Encryption,
    Metadata,
};

// One area of a document.
class CPDFArea
{
public:
    virtual ~CPDFArea() = default;
    CPDFArea(const CPDFArea&) = delete;
    CPDFArea& operator=(const CPDFArea&) = delete;

    // Drops everything that belongs to the document in memory, but no setting that outlives it. The area made last is
    // emptied first, so each may still use those made before it.
    virtual void Free() noexcept {}

    // A new document has begun.
    virtual void BeginDocument() {}
    // The host begins to draw on a page, or on a template that it means to place on one.
    virtual void BeginContent(CPDFStack&) {}
    // Throws while the host has something of the area open, such as a page.
    virtual void RequireClosed() const {}

    // Whether the area still reads from the file at a path. A document that is written there takes its place only when
    // it's complete.
    virtual bool Reads(const std::string&) const { return false; }
    // Brings everything that the file will hold into its last form, before the first object gets its number:
    // appearances that nobody drew, dates, entries that turned out to be empty.
    virtual void PrepareFile() {}
    // The same for what belongs to a page that is about to be written, early or with the rest of the file.
    virtual void PreparePage(CPDFPage&) {}
    // Visits the area's objects of a section, as far as no other object leads to them. The document does so once to
    // number them and once to write them, each time with all that they lead to.
    virtual void ForEachRoot(TFileSection, const DOCDRV::CBaseObject::Visitor&) {}
    // Adds the area's keys to the dictionary of the catalog.
    virtual void WriteCatalogEntries(CPDFWriter&) const {}

    // Whether something of the area lets what lies below show through, or blends with it.
    virtual bool UsesTransparency() const { return false; }

    // Pages have changed their places: replaces the index of a page, from 0 on, that the area holds for the target of a
    // link, for one.
    virtual void FollowPages(const std::function<int32_t(int32_t index)>&) {}
    // Drops what belongs to a page that is about to be deleted, such as its form fields.
    virtual void LeavePage(const CPDFPage&) {}

protected:
    explicit CPDFArea(CPDFCore& core) : m_core(core) {}

    CPDFCore& m_core;
};

// An exported function at work on a document, which reports errors under the name given here.
class CPDFCall
{
public:
    CPDFCall(CPDFCore& core, const char* method);
    ~CPDFCall();
    CPDFCall(const CPDFCall&) = delete;
    CPDFCall& operator=(const CPDFCall&) = delete;

private:
    CPDFCore& m_core;
    const DOCDRV::TLockRecord::Holder m_turn;
    const char* const m_outer;
};

// A failure whose message has more to fill in than the name of the function.
class CDetailedException : public CDrvException
{
public:
    CDetailedException(int32_t code, std::vector<std::string> details)
        : CDrvException(code), Details(std::move(details))
    {}

    std::vector<std::string> Details;
};

// Ends a function whose problem is reported already.
class CStoppedException : public CDrvException
{
public:
    using CDrvException::CDrvException;
};

} // namespace Corvane
