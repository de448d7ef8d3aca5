/*
 * Owns the file specifications and embedded files, and lists the attached ones in a name tree. A
 * handle is a place in that tree, so Count, NameOf and Attached read it anew each time. AttachFile
 * and AttachData both build the file, embed it under its name and end in Attach. Objects with a
 * list of associated files are remembered as owners, so that Delete can take a file out of those
 * lists too.
 */
#include "pdf/files/files.h"

#include "core/objects/kept_lists.h"
#include "core/syntax/pdf_date.h"
#include "pdf/files/mime_types.h"
#include "pdf/pages/page.h"
#include "pdf/trees/name_trees.h"
#include "pdf/writer/output.h"

#include <ctime>
#include <iterator>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// By the numbers of PDF_FILE_RELATION_...
constexpr std::string_view kRelations[] = {"/Associated", "/Data", "/Source", "/Supplement"};

} // namespace

CPDFFileSpec& CPDFFiles::CreateSpec(const CString& name)
{
    CPDFFileSpec& spec = Keep(std::make_unique<CPDFFileSpec>(CString(name.Ansi())));
    spec.UnicodeName = name;
    return spec;
}

CPDFFileSpec& CPDFFiles::CreatePlainSpec(CString name)
{
    CPDFFileSpec& spec = Keep(std::make_unique<CPDFFileSpec>(std::move(name)));
    spec.IsPlain = true;
    return spec;
}

CPDFFileSpec& CPDFFiles::CreateURLSpec(std::string_view url)
{
    CPDFFileSpec& spec = Keep(std::make_unique<CPDFFileSpec>(CString::FromRaw(BytesOf(url))));
    spec.IsURL = true;
    return spec;
}

CPDFFileSpec& CPDFFiles::Embed(const CString& name, std::unique_ptr<CPDFEmbFile> file)
{
    // The type is chosen by the extension of the name, not by the data.
    file->MimeType = TNameValue(LookupMimeType(name.Ansi()));
    CPDFFileSpec& spec = CreateSpec(name);
    spec.File = &Keep(std::move(file));
    return spec;
}

int32_t CPDFFiles::AttachFile(const std::string& path, CString description, bool compress)
{
    const CString name = FileNameOf(TextOfPath(path));
    // Read runs before anything is added, so a file that can't be read leaves the document as it
    // was.
    CPDFFileSpec& spec = Embed(name, CPDFEmbFile::Read(path, compress));
    spec.Description = std::move(description);
    return Attach(name, spec);
}

int32_t CPDFFiles::AttachData(std::span<const uint8_t> data, const CString& name, CString description, bool compress)
{
    if (name.IsEmpty()) throw CDrvException(Error::StringIsNull);
    if (data.empty()) throw CDrvException(Error::BufferTooShort);
    auto file = std::make_unique<CPDFEmbFile>(Bytes(data.begin(), data.end()), compress);
    file->CreationDate = file->ModDate = FormatPDFDateTZ(std::time(nullptr));
    CPDFFileSpec& spec = Embed(name, std::move(file));
    spec.Description = std::move(description);
    return Attach(name, spec);
}

int32_t CPDFFiles::Attach(const CString& name, CPDFFileSpec& spec)
{
    m_core.In<CPDFNameTrees>().Get(kTree).AddUnique(name, spec);
    // One that already has an object number isn't marked as open to changes, and Delete refuses
    // it.
    spec.IsAttached = !spec.IsNumbered();
    // The new entry is the last in the tree: with three files there before, the handle is 3.
    return Count() - 1;
}

void CPDFFiles::Delete(int32_t handle)
{
    const CPDFFileSpec& spec = Attached(handle);
    m_core.In<CPDFOutput>().RequireUnwritten();
    if (spec.IsNumbered()) throw CDrvException(Error::NotSupported); // a page in the file refers to it
    // The lists are cleaned before the tree, while the handle still leads to this file. The object
    // itself stays in m_objects, so other pointers to it hold, but later handles move down by one.
    for (CBaseObject* const owner : m_owners) RemoveFromKeptList(*owner, "/AF", spec);
    m_core.In<CPDFNameTrees>().Get(kTree).Remove(static_cast<size_t>(handle));
}

int32_t CPDFFiles::Count() const
{
    const CPDFNameTree* const tree = m_core.In<CPDFNameTrees>().Find(kTree);
    return tree ? static_cast<int32_t>(tree->Count()) : 0;
}

const CString& CPDFFiles::NameOf(int32_t handle) const
{
    // Without a tree Count is 0 and every handle fails here, so the result of Find below isn't
    // null.
    if (handle < 0 || handle >= Count()) throw CDrvException(Error::InvalidHandle);
    return m_core.In<CPDFNameTrees>().Find(kTree)->At(static_cast<size_t>(handle)).Name;
}

CPDFFileSpec& CPDFFiles::Attached(int32_t handle) const
{
    // Called just for its check of the handle.
    NameOf(handle);
    CBaseObject* const object = m_core.In<CPDFNameTrees>().Find(kTree)->At(static_cast<size_t>(handle)).Object;
    auto* const spec = dynamic_cast<CPDFFileSpec*>(object);
    if (!spec) throw CDrvException(Error::InvalidHandle);
    return *spec;
}

CPDFFileSpec& CPDFFiles::AttachedToChange(int32_t handle) const
{
    CPDFFileSpec& spec = Attached(handle);
    // A plain one is written as nothing but its name, so changes to its other fields would be
    // lost.
    if (spec.IsPlain) throw CDrvException(Error::InvalidHandle);
    if (spec.IsWritten()) throw CDrvException(Error::NotSupported);
    return spec;
}

Bytes CPDFFiles::PdfName(const CString& name) const
{
    const CPDFNameTree* const tree = m_core.In<CPDFNameTrees>().Find(kTree);
    const auto place = tree ? tree->Find(name) : std::nullopt;
    // A name that isn't attached still gets bytes, made from the name alone.
    return place ? tree->PdfName(tree->At(*place).Name) : name.ShortestPdfBytes();
}

void CPDFFiles::Associate(CPDFFileSpec& spec, int32_t relation, CBaseObject& owner)
{
    if (owner.IsWritten()) throw CDrvException(Error::NotSupported);
    // An unknown relation isn't an error, it counts as the general one.
    if (relation < 0 || relation >= std::ssize(kRelations)) relation = PDF_FILE_RELATION_ASSOCIATED;
    spec.SetEntry("/AFRelationship", TKeptName{std::string(kRelations[relation])});
    AddOwner(owner);
    AddToKeptList(owner, "/AF", spec);
}

void CPDFFiles::LeavePage(const CPDFPage& page)
{
    // The set holds bare pointers, so a page has to be taken out before it goes. Nothing happens
    // if it isn't there.
    m_owners.erase(const_cast<CPDFPage*>(&page));
}

void CPDFFiles::Free() noexcept
{
    m_owners.clear();
    m_objects.clear();
}

} // namespace Corvane
