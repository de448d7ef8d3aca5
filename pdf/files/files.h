#pragma once

#include "pdf/files/embedded_file.h"
#include "pdf/files/file_spec.h"
#include "pdf/ground/core.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

namespace Corvane {

// The files that the document names or holds. Those attached to the document as a whole have handles: their places in
// its list, which move when one is deleted.
class CPDFFiles : public CPDFArea
{
public:
    static constexpr std::string_view kTree = "/EmbeddedFiles";

    explicit CPDFFiles(CPDFCore& core) : CPDFArea(core) {}

    // Keeps a specification, or an object that belongs to one, as long as the document.
    template <std::derived_from<DOCDRV::CBaseObject> Object>
    Object& Keep(std::unique_ptr<Object> object)
    {
        return static_cast<Object&>(*m_objects.emplace_back(std::move(object)));
    }

    // With the name in WinAnsi and as it's given.
    CPDFFileSpec& CreateSpec(const DOCDRV::CString& name);
    CPDFFileSpec& CreatePlainSpec(DOCDRV::CString name);
    CPDFFileSpec& CreateURLSpec(std::string_view url);
    CPDFFileSpec& Embed(const DOCDRV::CString& name, std::unique_ptr<CPDFEmbFile> file);

    int32_t AttachFile(const std::string& path, DOCDRV::CString description, bool compress);
    int32_t AttachData(std::span<const uint8_t> data, const DOCDRV::CString& name, DOCDRV::CString description,
                       bool compress);
    // Under this name, with a number in front of it when it's taken.
    int32_t Attach(const DOCDRV::CString& name, CPDFFileSpec& spec);
    void Delete(int32_t handle);

    int32_t Count() const;
    CPDFFileSpec& Attached(int32_t handle) const;
    // The same when it can be changed.
    CPDFFileSpec& AttachedToChange(int32_t handle) const;
    const DOCDRV::CString& NameOf(int32_t handle) const;
    // The bytes by which the file refers to the attachment of a name, once it's being written.
    DOCDRV::Bytes PdfName(const DOCDRV::CString& name) const;

    // Lists a file among the associated ones of an object. The list is a kept entry, so any object can have one.
    void Associate(CPDFFileSpec& spec, int32_t relation, DOCDRV::CBaseObject& owner);
    // Tells of an object that came with such a list.
    void AddOwner(DOCDRV::CBaseObject& owner) { m_owners.insert(&owner); }

    void LeavePage(const CPDFPage& page) override;
    void Free() noexcept override;

private:
    std::vector<std::unique_ptr<DOCDRV::CBaseObject>> m_objects;
    std::unordered_set<DOCDRV::CBaseObject*> m_owners;
};

} // namespace Corvane
