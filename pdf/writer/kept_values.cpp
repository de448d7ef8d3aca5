#include "core/crypto/encrypt.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

// Writes the values of one object. Two tokens need a blank between them unless a delimiter parts them.
class CKeptValueWriter
{
public:
    CKeptValueWriter(CPDFWriter& writer, const CEncrypt& security, TObjectRef owner)
        : m_writer(writer), m_out(writer.Out()), m_security(security), m_owner(owner)
    {}

    void WriteEntries(const std::vector<TKeptEntry>& entries)
    {
        for (const auto& entry : entries) {
            m_out.Printf("%n", entry.Key);
            m_isApart = false;
            Write(entry.Value);
        }
    }
    void Write(const TKeptValue& value)
    {
        std::visit([&](const auto& content) { WriteContent(content); }, value);
    }

private:
    void WriteContent(std::monostate) { Token("null"); }
    void WriteContent(bool value) { Token(value ? "true" : "false"); }
    void WriteContent(int32_t value) { Token(Format("%d", value)); }
    void WriteContent(double value) { Token(Format("%f", value)); }
    void WriteContent(const TKeptPage& page)
    {
        WriteReference(m_writer.FindPage ? m_writer.FindPage(page.Index) : TObjectRef());
    }
    void WriteContent(const CBaseObject* object)
    {
        WriteReference(object && object->IsUsed() ? object->Reference() : TObjectRef());
    }
    void WriteContent(const TKeptName& name)
    {
        m_out.Printf("%n", name.Text);
        m_isApart = false;
    }
    void WriteContent(const TKeptString& string)
    {
        m_security.WriteString(m_out, string.Data, m_owner);
        m_isApart = true;
    }
    void WriteContent(const TKeptArray& array)
    {
        m_out.Put('[');
        m_isApart = true;
        for (const auto& item : array.Items) Write(item);
        m_out.Put(']');
        m_isApart = true;
    }
    void WriteContent(const TKeptDictionary& dictionary)
    {
        m_out.Write("<<");
        WriteEntries(dictionary.Entries);
        m_out.Write(">>");
        m_isApart = true;
    }

    // A reference to what isn't in the file would leave its reader searching.
    void WriteReference(TObjectRef object) { Token(object.Number != 0 ? Format("%R", object) : "null"); }
    void Token(std::string_view text)
    {
        if (!m_isApart) m_out.Put(' ');
        m_out.Write(text);
        m_isApart = false;
    }

    CPDFWriter& m_writer;
    CStream& m_out;
    const CEncrypt& m_security;
    const TObjectRef m_owner;
    bool m_isApart = true; // from what stands before
};

} // namespace

void CPDFWriter::WriteKeptEntries(const std::vector<TKeptEntry>& entries, TObjectRef owner)
{
    CKeptValueWriter(*this, m_security, owner).WriteEntries(entries);
}

void CPDFWriter::WriteKeptValue(const TKeptValue& value, TObjectRef owner)
{
    m_out.Put(' '); // behind its key
    CKeptValueWriter(*this, m_security, owner).Write(value);
}

} // namespace Corvane
