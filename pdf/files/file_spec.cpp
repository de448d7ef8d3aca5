/*
 * Names a file for the objects that use it, either as a bare string in their own entry or as an
 * object with a Unicode name, a description and embedded data. Users call VisitAsEntry and
 * WriteEntry, which both decide by IsPlain, so an object is visited just when a reference to it is
 * written. The helpers below take names from paths and encode addresses.
 */
#include "pdf/files/file_spec.h"

#include "core/bytes/hex.h"
#include "core/text/utf.h"
#include "pdf/files/embedded_file.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

CPDFFileSpec::CPDFFileSpec(CString name) : m_name(std::move(name)), m_ansiName(m_name.Ansi())
{
    SetUsed();
}

size_t CPDFFileSpec::GetName(const char*& ansi, const char16_t*& unicode) const
{
    return (UnicodeName.IsEmpty() ? m_name : UnicodeName).GetText(ansi, unicode);
}

void CPDFFileSpec::FillRecord(TEmbFileInfo& record, bool decompress) const
{
    record.FileName = TextOrNull(m_ansiName);
    record.IsURL = IsURL;
    record.ColItem = Item;
    record.UF = UnicodeName.Data();
    // The flag is set only along with a pointer, so an empty name never counts as Unicode.
    record.UFUnicode = UnicodeName.IsUTF16() && record.UF;
    record.Desc = Description.Data();
    record.DescUnicode = Description.IsUTF16() && record.Desc;
    if (File) File->FillRecord(record, decompress);
}

void CPDFFileSpec::VisitAsEntry(const Visitor& visit)
{
    if (!IsPlain) visit(*this);
}

void CPDFFileSpec::WriteEntry(CEntryWriter& entries, std::string_view key) const
{
    if (IsPlain)
        entries.String(key, m_name.PdfBytes());
    else
        entries.Reference(key, this);
}

void CPDFFileSpec::ForEachChild(const Visitor& visit) const
{
    if (Item) visit(*Item);
    if (File) visit(*File);
    VisitKeptObjects(visit);
}

void CPDFFileSpec::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    entries.Name("/Type", "/Filespec");
    entries.Reference("/CI", Item);
    if (File) entries.Dictionary("/EF", [&] { entries.Reference("/F", File); });
    // An address is encoded from the bytes that FileName answers, other names go out as they're
    // stored.
    entries.String("/F", IsURL ? EncodeURI(m_ansiName) : m_name.PdfBytes());
    if (IsURL) entries.Name("/FS", "/URL");
    entries.Text("/UF", UnicodeName);
    entries.Text("/Desc", Description);
    writer.EndDictionary(*this);
}

CString TextOfPath(std::string_view path)
{
    bool isOther = false;
    const std::u16string text = ConvUTF8ToUTF16(path, &isOther);
    return isOther ? CString(path) : CString(text);
}

CString FileNameOf(const CString& path)
{
    const std::u16string text = path.UTF16();
    // Without a separator find_last_of gives npos, and adding 1 wraps to 0, which keeps the whole
    // text. "a/b\c.txt" gives "c.txt", and "dir/" gives an empty name.
    const CString name(std::u16string_view(text).substr(text.find_last_of(u"/\\") + 1));
    return path.IsUTF16() ? name : CString(name.Ansi());
}

Bytes EncodeURI(std::string_view uri)
{
    CStream encoded;
    for (const uint8_t byte : BytesOf(uri)) {
        // The byte is unsigned, so 0x80 and above compare as greater: C3 A9 becomes "%C3%A9". A
        // "%" passes unchanged, which keeps an address that is already encoded from being encoded
        // twice.
        if (byte > '~')
            encoded.Printf("%%%s", BinToHex({&byte, 1}));
        else
            encoded.Put(byte);
    }
    return encoded.TakeData();
}

} // namespace Corvane
