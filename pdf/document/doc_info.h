#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"
#include "core/syntax/pdf_date.h"
#include "core/text/text_string.h"
#include "pdf/document/metadata.h"
#include "pdf/ground/core.h"

#include <corvane.h>
#include <cstdint>
#include <list>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Corvane {

// What a document says about itself: its title, its author, when it was made. The file holds it twice, in the
// information dictionary, which this object writes, and as XMP metadata.
class CPDFDocInfo : public CPDFArea, public DOCDRV::CBaseObject
{
public:
    // The kind of an entry, beside the public ones, that tells when an imported document was created.
    static constexpr int32_t kCreationDate = 10;

    struct TEntry {
        int32_t Kind = PDF_INFO_TITLE;
        DOCDRV::TNameValue Key; // of PDF_INFO_CUSTOM
        DOCDRV::CString Value;
        mutable std::string Narrowed; // for a caller who can't read the value as it is
        mutable std::string HostKey;
    };

    explicit CPDFDocInfo(CPDFCore& core);

    // An empty value deletes the entry.
    void Set(int32_t kind, DOCDRV::CString value) { SetByHost({kind, {}, std::move(value)}); }
    void SetCustom(const DOCDRV::TNameValue& key, DOCDRV::CString value)
    {
        SetByHost(EntryFor(key.Text(), std::move(value)));
    }
    // The entry with a key of the dictionary.
    static TEntry EntryFor(std::string_view key, DOCDRV::CString value);
    bool Has(std::string_view key) const;
    void Import(std::string_view key, DOCDRV::CString value) { Put(EntryFor(key, std::move(value))); }
    const TEntry* Find(int32_t kind) const;
    // Texts that the host got from them stay where they are when others come and go.
    const std::list<TEntry>& Entries() const { return m_entries; }

    // Names this library as the producer unless the host named another one.
    void BeginDocument() override;

    // From when the document is written or its metadata is read.
    const DOCDRV::TPDFDate& Created() const { return m_created; }
    const DOCDRV::TPDFDate& Modified() const { return m_modified; }

    // The XMP packet of an imported file, with its rights and its own schemas, takes the place of a new one as long as
    // the host sets neither information nor a standard.
    void KeepPacket(DOCDRV::Bytes packet);
    void DropPacket() { m_keptPacket.reset(); }

    // The XMP packet as the file has it or would have it now.
    std::span<const uint8_t> ReadMetadata();

    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Write(CPDFWriter& writer) override;
    void Free() noexcept override;

private:
    struct TKeptPacket {
        DOCDRV::Bytes Data;
        bool Trapped; // as the settings said then
    };

    void SetByHost(TEntry entry);
    void Put(TEntry entry);
    void MatchMetadata();
    void MakeMetadata();

    std::list<TEntry> m_entries;
    DOCDRV::TPDFDate m_created;
    DOCDRV::TPDFDate m_modified;
    CPDFMetadata m_metadata;
    std::optional<TKeptPacket> m_keptPacket;
    bool m_isSetByHost = false;
};

} // namespace Corvane
