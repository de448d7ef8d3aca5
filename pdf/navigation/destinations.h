#pragma once

#include "core/syntax/name_value.h"
#include "core/text/text_string.h"
#include "pdf/ground/core.h"
#include "pdf/navigation/destination.h"
#include "pdf/trees/name_tree.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace Corvane {

// Named destinations as they were before there were name trees: a dictionary of the catalog. It comes with imported
// documents, whose links refer to its names.
class CPDFDests : public DOCDRV::CBaseObject
{
public:
    std::map<DOCDRV::TNameValue, DOCDRV::CBaseObject*> Entries; // destinations and actions

    CPDFDests() { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

// The places that links, bookmarks and actions of the document lead to, some of them under a name.
class CPDFDestinations : public CPDFArea
{
public:
    explicit CPDFDestinations(CPDFCore& core) : CPDFArea(core) {}

    CPDFDest& Add();
    // Takes coordinates of the host.
    CPDFDest& Create(int32_t page, int32_t type, const std::array<double, 4>& coords);

    // In another file: the page as the viewer shows it at first, or a name.
    CPDFDest& CreateRemote(int32_t page);
    CPDFNamedDest& CreateRemote(DOCDRV::CString name);
    // Leads to whatever has that name when the document is read.
    CPDFNamedDest& CreateReference(DOCDRV::CString name);

    // The page and view of this document that a destination or an action leads to, or null.
    CPDFDest* Resolve(DOCDRV::CBaseObject* target) const;

    // Gives a destination a name that no other one has, and returns its index.
    int32_t CreateNamed(DOCDRV::CString name, int32_t page, int32_t type, const std::array<double, 4>& coords);

    struct TNamedDest {
        const char* NameA = nullptr; // one of the two names is set
        const char16_t* NameW = nullptr;
        size_t NameLength = 0;
        const CPDFFileSpec* File = nullptr; // null for this document
        const CPDFDest* Dest = nullptr;     // null when it leads to no known page
    };
    // Those of the old dictionary come last.
    TNamedDest Named(int32_t index) const;
    int32_t NamedCount() const;
    // One of the name tree by its index.
    const CPDFNameTree::TNamedObject& TreeEntry(int32_t index) const;

    CPDFDests OldDests;

    void LeavePage(const CPDFPage& page) override;
    void FollowPages(const std::function<int32_t(int32_t index)>& newIndex) override;
    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override;

private:
    void Follow(DOCDRV::CBaseObject* object, TNamedDest& found) const;
    DOCDRV::CBaseObject* Find(const CPDFNamedDest& reference) const;

    std::vector<std::unique_ptr<CPDFDest>> m_dests;
    std::vector<std::unique_ptr<CPDFNamedDest>> m_references;
};

} // namespace Corvane
