/*
 * Writes values that were read from another file into the new one, with references, strings and
 * destinations adapted to it. CPDFWriter's two methods make a CKeptValueWriter for each call,
 * which goes down through arrays and dictionaries by calling Write for what they hold. These steps
 * share m_isApart, which tells whether the output ends such that the next token needs no blank.
 */
#include "core/crypto/encrypt.h"
#include "pdf/ground/dest_views.h"
#include "pdf/writer/writer.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The page of an array that is a destination, null for all others.
const TKeptLink* PageOfDestination(const TKeptArray& array)
{
    const auto view = array.Items.size() < 2 ? nullptr : std::get_if<TKeptName>(&array.Items[1]);
    // DestViewType's answer counts only if the table has the very same name there, so other names
    // make no destination.
    const bool isView = view && kDestViews[DestViewType(view->Text)].Name == view->Text;
    // Null too when the first item is no link, such as a page number.
    return isView ? std::get_if<TKeptLink>(&array.Items[0]) : nullptr;
}

TKeptArray ScaledDestination(const TKeptArray& array, const TKeptLink::TPlace& page)
{
    // A copy, because the kept array must stay as it was read: scaled in place, it would be scaled
    // again at the next writing.
    TKeptArray scaled = array;
    const std::string_view kinds = kDestViews[DestViewType(std::get<TKeptName>(array.Items[1]).Text)].Coords;
    // The coordinates stand behind the page and the name of the view, thus from index 2 on. With
    // kinds that begin with "xy" and scales of 0.5 and 2, the values 100 and 700 become 50 and
    // 1400. Missing coordinates end the loop, and null stays null.
    for (size_t i = 0; i < kinds.size() && i + 2 < scaled.Items.size(); ++i) {
        const double factor = kinds[i] == 'x' ? page.ScaleX : kinds[i] == 'y' ? page.ScaleY : 1;
        TKeptValue& item = scaled.Items[i + 2];
        if (const auto integer = std::get_if<int32_t>(&item)) item = static_cast<double>(*integer);
        if (const auto real = std::get_if<double>(&item)) *real *= factor;
    }
    return scaled;
}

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
            // A key needs a blank before true or 5, but none before a name or an array, whose
            // first character is a delimiter.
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
    void WriteContent(int32_t value) { m_out.Printf("%s%d", Separator(), value); }
    void WriteContent(double value) { m_out.Printf("%s%.9f", Separator(), value); }
    void WriteContent(TObjectRef) { Token("null"); } // it means nothing outside its file
    void WriteContent(const TKeptLink& link) { WriteReference(m_writer.ReferenceOf(link)); }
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
        const TKeptLink* const page = PageOfDestination(array);
        // Some readers take a destination without a page for one on the first.
        if (page && m_writer.ReferenceOf(*page).Number == 0) return Token("null");
        // Coordinates are those of the page as it was read, so they need scaling where it has
        // another size here.
        if (page && (page->Place->ScaleX != 1 || page->Place->ScaleY != 1))
            return WriteItems(ScaledDestination(array, *page->Place));
        WriteItems(array);
    }
    void WriteItems(const TKeptArray& array)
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
    void WriteReference(TObjectRef object)
    {
        if (object.Number == 0) return Token("null");
        m_out.Printf("%s%R", Separator(), object);
    }
    void Token(std::string_view text) { m_out.Printf("%s%s", Separator(), text); }
    // Resets the flag, since a token follows at once: in [1 2] the 1 comes right behind the
    // bracket and the 2 gets its blank.
    std::string_view Separator() { return std::exchange(m_isApart, false) ? "" : " "; }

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
    // The new writer starts with m_isApart set and adds no second one.
    m_out.Put(' '); // behind its key
    CKeptValueWriter(*this, m_security, owner).Write(value);
}

} // namespace Corvane
