#pragma once

#include "core/graphics/matrix.h"
#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"

#include <array>
#include <corvane.h>
#include <cstdint>
#include <string_view>
#include <variant>

namespace Corvane {

class CEntryWriter;
class CPDFFileSpec;
class CPDFPages;

// Where a link, a bookmark or an action leads.
class IDestination : public DOCDRV::CBaseObject
{
public:
    bool IsRemote = false; // it lies in another file

    IDestination() { SetUsed(); }

    // For the object that has it. It stands in that object's dictionary unless it can still change when that is
    // written.
    void VisitAsEntry(const Visitor& visit);
    void WriteEntry(CEntryWriter& entries, std::string_view key) const;

    void Write(CPDFWriter& writer) override;
    // Writes it as the value of a key in that object.
    virtual void WriteValue(CPDFWriter& writer, const CBaseObject& owner) const = 0;
};

// What can stand in the place of a destination, as an action that goes to one does.
class IDestinationHolder
{
public:
    virtual IDestination* GetDestination() const = 0;
    // Where that lies, if not in this document.
    virtual const CPDFFileSpec* GetFile() const { return nullptr; }

protected:
    ~IDestinationHolder() = default;
};

// The name of a destination: a text of the name tree, or a name of the dictionary that older files have.
class CPDFNamedDest : public IDestination
{
public:
    std::variant<DOCDRV::CString, DOCDRV::TNameValue> Name;

    void WriteValue(CPDFWriter& writer, const CBaseObject& owner) const override;
};

// A page and the part of it that a viewer shows.
class CPDFDest : public IDestination
{
public:
    int32_t Page = 0; // from 0 on; it may not exist yet
    int32_t Type = PDF_DEST_XYZ;
    std::array<float, 4> Coords{}; // those that the type has; 0 leaves the view as it was

    explicit CPDFDest(const CPDFPages& pages) : m_pages(pages) {}

    // Takes coordinates of the host. The matrix, which doesn't turn, leads to those of the page.
    void SetView(int32_t type, const std::array<double, 4>& coords, const DOCDRV::CMatrix& pageCoords);

    // Its page may still be added or moved.
    bool IsGrowing() const override;
    void ForEachChild(const Visitor& visit) const override;
    void WriteValue(CPDFWriter& writer, const CBaseObject& owner) const override;

private:
    bool HasPage() const;

    const CPDFPages& m_pages;
};

} // namespace Corvane
