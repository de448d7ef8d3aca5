/*
 * Holds the values that one file has in the columns of a portfolio, with one entry for a key. Set
 * replaces or appends, Find looks up by key, and Write puts the entries out in the order in which
 * they came.
 */
#include "pdf/files/collection_item.h"

#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

const TColItemEntry* CPDFColItem::Find(const TNameValue& key) const
{
    const auto entry = std::ranges::find(Entries, key, &TColItemEntry::Key);
    return entry == Entries.end() ? nullptr : &*entry;
}

void CPDFColItem::Set(TColItemEntry entry)
{
    // A kept entry with this key would otherwise stand in the dictionary beside the new one.
    RemoveEntry(entry.Key.Text());
    const auto known = std::ranges::find(Entries, entry.Key, &TColItemEntry::Key);
    if (known == Entries.end()) return Entries.push_back(std::move(entry));
    if (entry.Prefix.IsEmpty()) entry.Prefix = known->Prefix;
    *known = std::move(entry);
}

void CPDFColItem::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    for (const TColItemEntry& entry : Entries) {
        const auto writeValue = [&](std::string_view key) {
            if (const auto* const text = std::get_if<CString>(&entry.Value))
                entries.Text(key, *text);
            else
                entries.Real(key, std::get<double>(entry.Value));
        };
        // A value with a prefix needs a dictionary, such as /Price << /D 5 /P (EUR) >>; without
        // one it's just /Price 5.
        if (entry.Prefix.IsEmpty()) {
            writeValue(entry.Key.Text());
            continue;
        }
        entries.Dictionary(entry.Key.Text(), [&] {
            writeValue("/D");
            entries.Text("/P", entry.Prefix);
        });
    }
    writer.EndDictionary(*this);
}

} // namespace Corvane
