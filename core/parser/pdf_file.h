#pragma once

#include "core/errors/work_budget.h"
#include "core/parser/cross_references.h"
#include "core/parser/file_value.h"
#include "core/parser/object_stream.h"
#include "core/parser/page_list.h"
#include "core/parser/unlock.h"

#include <array>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace DOCDRV {

// A PDF or FDF file that answers what its objects are. It parses them when they are asked for, and repairs the file
// when it turns out to be damaged. The streams that it hands out can still be read when it's gone.
class CPDFFile
{
public:
    enum class TFormat { PDF, FDF };

    // Throws when there is no header or no catalog, or when the file can't be decrypted.
    CPDFFile(std::shared_ptr<CSourceFile> source, const TCredentials& credentials, CErrorLog& log,
             TFormat format = TFormat::PDF);
    CPDFFile(const CPDFFile&) = delete;
    CPDFFile& operator=(const CPDFFile&) = delete;

    // With the newest value of each key.
    const CFileValue& Trailer() const { return m_trailer; }
    const CFileValue& Catalog() const { return m_catalog; }
    const CPageList& Pages();
    // 14 for PDF 1.4.
    int32_t Version() const;

    const CEncrypt& Security() const { return *m_security; }
    bool IsRepaired() const { return m_isRepaired; }
    CDamageLog& Log() { return m_log; }

    // Scans the file for its objects, unless that was done before. Answers whether it did.
    bool Repair();
    // The objects with this /Type, in the order of the file. It parses all.
    std::vector<CFileValue> ObjectsOfType(std::string_view type);

    // They are decoded again for who reads on.
    void DropObjectStreams();
    // What it costs and what is damaged counts for each document anew.
    void BeginDocument();

    // Null for one that is free or missing.
    std::shared_ptr<const TParsedObject> Object(int32_t number);
    // Keeps it, so that it isn't parsed again.
    void Pin(std::shared_ptr<const TParsedObject> object);
    // For whatever is made of a value each time that the file lists or names it: false, and logged, once that takes too
    // much memory.
    bool MayCopy(uint64_t bytes, int32_t objectNumber);
    uint64_t Size() const { return m_source->Size(); }
    CComprStream StreamOf(const TParsedObject& object, std::optional<double> length, CFilterChain filters,
                          TStreamKind kind);

private:
    using TObjectPtr = std::shared_ptr<const TParsedObject>;
    using TObjectStreamPtr = std::shared_ptr<const CObjectStream>;

    struct THeader {
        uint64_t Offset;
        int32_t Version;
        bool IsDamaged;
    };
    static THeader ReadHeader(CSourceFile& source, TFormat format);

    void UseCrossReferences(TCrossReferences found);
    void UseScan();
    void AddCompressedObjects();
    void Unlock(const TCredentials& credentials);
    bool FindCatalog();
    void ForgetObjects();

    TObjectPtr Cached(int32_t number);
    TObjectPtr Read(int32_t number, const TXRefEntry& entry);
    TObjectStreamPtr ObjectStream(int32_t number);
    TObjectStreamPtr DecodeObjectStream(int32_t number);

    const std::shared_ptr<CSourceFile> m_source;
    const TFormat m_format;
    const THeader m_header;
    CDamageLog m_log;
    CObjectReader m_reader;
    WorkBudget m_copies; // in bytes
    TCrossReferences m_xref;
    ObjectTable<TXRefEntry> m_listed; // by the tables, while a scan takes their place
    CFileValue m_trailer;
    CFileValue m_catalog;
    std::shared_ptr<const CEncrypt> m_security = std::make_shared<const CEncrypt>();
    std::optional<CPageList> m_pages;

    bool m_isOpen = false;
    bool m_isDamaged = false; // an object wasn't where it should be
    bool m_isRepaired = false;
    bool m_isDecodingObjects = false;

    // What was read last stays for a while. What is read again and again stays for good, which bounds the work.
    std::array<TObjectPtr, 512> m_recent;
    std::unordered_map<int32_t, TObjectPtr> m_frequent;
    struct TDecoded {
        TObjectStreamPtr Stream;
        int Count = 0;
    };
    std::unordered_map<int32_t, TDecoded> m_objectStreams;
    std::deque<int32_t> m_recentStreams;
};

} // namespace DOCDRV
