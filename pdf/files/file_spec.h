#pragma once

#include "core/objects/base_object.h"
#include "core/text/text_string.h"
#include "pdf/files/collection_item.h"

#include <corvane.h>
#include <string>
#include <string_view>

namespace Corvane {

class CEntryWriter;
class CPDFEmbFile;

// Names a file outside the document or inside it. A plain one is nothing but the name and stands where it's used; the
// others are objects of their own.
class CPDFFileSpec : public DOCDRV::CBaseObject
{
public:
    bool IsPlain = false;
    bool IsURL = false;
    bool IsAttached = false; // listed by the document, so that the host can change it as long as that is open
    DOCDRV::CString UnicodeName;
    DOCDRV::CString Description;
    CPDFEmbFile* File = nullptr;
    CPDFColItem* Item = nullptr;

    explicit CPDFFileSpec(DOCDRV::CString name);

    // In WinAnsi, an address as it was given.
    const std::string& FileName() const { return m_ansiName; }
    // Sets one of them, and answers its length.
    size_t GetName(const char*& ansi, const char16_t*& unicode) const;

    void FillRecord(TEmbFileInfo& record, bool decompress) const;

    // For the object that uses it.
    void VisitAsEntry(const Visitor& visit);
    void WriteEntry(CEntryWriter& entries, std::string_view key) const;

    bool IsGrowing() const override { return IsAttached; }
    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    DOCDRV::CString m_name;
    std::string m_ansiName;
};

// The text of a path that the C library takes, which is UTF-8 if it can be.
DOCDRV::CString TextOfPath(std::string_view path);
// What follows its last "/" or "\".
DOCDRV::CString FileNameOf(const DOCDRV::CString& path);

// An address as a file holds it: in 7-bit ASCII, with "%" and two digits for every other byte.
DOCDRV::Bytes EncodeURI(std::string_view uri);

} // namespace Corvane
