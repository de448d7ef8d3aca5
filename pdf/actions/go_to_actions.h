#pragma once

#include "core/text/text_string.h"
#include "pdf/actions/action.h"
#include "pdf/navigation/destination.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <string>

// The actions that lead somewhere: to a page, into another file, to the web.
namespace Corvane {

class CPDFFiles;
class CPDFFileSpec;

class CPDFGoToAction : public IAction, public IDestinationHolder
{
public:
    IDestination* Destination;

    explicit CPDFGoToAction(IDestination* destination) : IAction(PDF_ACTION_GO_TO), Destination(destination) {}
    IDestination* GetDestination() const override { return Destination; }

private:
    void WriteEntries(CEntryWriter& entries) const override;
};

// Works on a file. As it stands, it's the action that imports form data.
class CPDFFileAction : public IAction
{
public:
    CPDFFileSpec* File;
    std::optional<bool> NewWindow;

    CPDFFileAction(int32_t type, CPDFFileSpec* file, std::optional<bool> newWindow = {})
        : IAction(type), File(file), NewWindow(newWindow)
    {}

    void SetFile(CPDFFileSpec& file);

protected:
    void ForEachOwnChild(const Visitor& visit) const override;
    void WriteEntries(CEntryWriter& entries) const override;
};

class CPDFGoToRAction : public CPDFFileAction, public IDestinationHolder
{
public:
    IDestination* Destination;

    CPDFGoToRAction(CPDFFileSpec* file, IDestination* destination, std::optional<bool> newWindow)
        : CPDFFileAction(PDF_ACTION_GO_TO_FILE, file, newWindow), Destination(destination)
    {}
    IDestination* GetDestination() const override { return Destination; }
    const CPDFFileSpec* GetFile() const override { return File; }

protected:
    void WriteEntries(CEntryWriter& entries) const override;
};

// The step from a document to one that it embeds, or to the one that embeds it.
class CPDFGoToETarget : public DOCDRV::CBaseObject
{
public:
    bool IsChild = false;
    DOCDRV::CString AttachmentName;
    const CPDFFiles* Attachments = nullptr; // when that name is one of this document
    std::optional<int32_t> PageIndex;
    std::optional<DOCDRV::TKeptLink> Page; // in place of the index; it may move
    DOCDRV::CString AnnotName;

    CPDFGoToETarget() { SetUsed(); }
    void Write(CPDFWriter& writer) override;
};

class CPDFGoToEAction : public CPDFGoToRAction
{
public:
    mutable CPDFGoToETarget Target;

    using CPDFGoToRAction::CPDFGoToRAction;

private:
    std::string_view Subtype() const override { return "/GoToE"; }
    void ForEachOwnChild(const Visitor& visit) const override;
    void WriteEntries(CEntryWriter& entries) const override;
};

// Opens a file with its application.
class CPDFLaunchAction : public CPDFFileAction
{
public:
    struct TWindows {
        bool Prints = false;
        DOCDRV::CString Directory, Parameters;
    } Windows;

    CPDFLaunchAction(CPDFFileSpec* file, std::optional<bool> newWindow)
        : CPDFFileAction(PDF_ACTION_LAUNCH, file, newWindow)
    {}

private:
    void WriteEntries(CEntryWriter& entries) const override;
};

class CPDFURIAction : public IAction
{
public:
    explicit CPDFURIAction(std::string uri) : IAction(PDF_ACTION_URI), m_uri(std::move(uri)) {}

    // The bytes as they were given.
    const std::string& URI() const { return m_uri; }
    void SetURI(std::string uri);

private:
    void WriteEntries(CEntryWriter& entries) const override;

    std::string m_uri;
};

} // namespace Corvane
