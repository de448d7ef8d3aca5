#pragma once

#include "core/codecs/flate.h"
#include "core/objects/base_object.h"
#include "core/syntax/stream.h"
#include "pdf/ground/pdf_standard.h"

#include <cstdint>
#include <set>
#include <string_view>
#include <vector>

namespace DOCDRV {
class CComprStream;
class CEncrypt;
class CString;
enum class TStreamKind;
} // namespace DOCDRV

namespace Corvane {

// What the objects of a document need to know of the file that they are written into.
struct TFileFormat {
    int32_t CompressionLevel = PDF_COMPRESSION_DEFAULT;
    int32_t PDFVersion = PDF_VERSION_1_4;

    bool IsPDFA() const { return Corvane::IsPDFA(PDFVersion); }
};

// Writes the objects of a document, each once, and remembers where each begins.
//
// An object writes itself in one pattern, and its references are those that ForEachChild visits:
//
//     void CPDFGroup::Write(CPDFWriter& writer)
//     {
//         writer.BeginDictionary(*this);
//         writer.Out().Write("/S/Transparency");
//         writer.WriteReference("/CS", m_colorSpace);
//         writer.EndDictionary(*this);
//     }
//
// Some objects can be written while the document still grows, as finished pages are. What IsGrowing by then only gets
// its number; CompleteObjects brings the rest.
class CPDFWriter
{
public:
    CPDFWriter(DOCDRV::CStream& out, const DOCDRV::CEncrypt& security, const TFileFormat& format)
        : m_out(out), m_security(security), m_format(format)
    {}

    DOCDRV::CStream& Out() { return m_out; }
    const TFileFormat& Format() const { return m_format; }
    const DOCDRV::CEncrypt& Security() const { return m_security; }

    // Gives numbers to an object and all that it leads to.
    void Number(DOCDRV::CBaseObject& root);
    int32_t NextNumber() const { return m_nextNumber; }

    // Writes an object and all that it leads to, as far as they are in use and not written yet.
    void Write(DOCDRV::CBaseObject& root);

    // From here on nothing grows any more. Numbers what the objects passed over so far lead to, and returns them: they
    // are still to be written.
    std::vector<DOCDRV::CBaseObject*> CompleteObjects();

    // "12 0 obj" and the beginning of its dictionary; the entries kept from a file, its end and "endobj".
    void BeginDictionary(const DOCDRV::CBaseObject& object) { BeginDictionary(object.Reference()); }
    void BeginDictionary(DOCDRV::TObjectRef object);
    void EndDictionary(const DOCDRV::CBaseObject& object);
    void EndDictionary();
    // The same for an object that is no dictionary.
    void BeginValue(const DOCDRV::CBaseObject& object);
    void EndValue();

    // Ends a dictionary that was begun with the stream that belongs to it: the entries kept from a file, those that
    // describe the data, and the data itself.
    void EndStream(const DOCDRV::CBaseObject& object, const DOCDRV::CComprStream& data);
    void EndStream(const DOCDRV::CBaseObject& object, const DOCDRV::CComprStream& data, DOCDRV::TStreamKind kind);

    // A key with the reference of an object. Writes nothing for a null pointer or an object that isn't in use.
    void WriteReference(std::string_view key, const DOCDRV::CBaseObject* object);
    // A key with a text, encrypted for the object that holds it when the document is. Nothing for an empty text.
    void WriteText(std::string_view key, const DOCDRV::CString& text, const DOCDRV::CBaseObject& owner);
    // The entries that the object kept from its file, for dictionaries inside the object's own.
    void WriteKeptEntries(const std::vector<DOCDRV::TKeptEntry>& entries, DOCDRV::TObjectRef owner);
    void WriteKeptValue(const DOCDRV::TKeptValue& value, DOCDRV::TObjectRef owner);

    // What a link is written as, number 0 for null. While the document still grows, an empty place gets the promise of
    // a number, which stays free if nothing takes the place.
    DOCDRV::TObjectRef ReferenceOf(const DOCDRV::TKeptLink& link);

    // Where each object begins, by its number; 0 for one that was never written.
    const std::vector<uint64_t>& Offsets() const { return m_offsets; }
    // Whether something has a number and no object.
    bool LacksObjects() const;

private:
    // An object that has its number, without those that it leads to. It may end before the document is complete.
    struct TGrowing {
        DOCDRV::TKeptLink Link;
        int32_t Number;
    };

    void RememberOffset(DOCDRV::TObjectRef object);
    void WriteAsRead(const DOCDRV::CBaseObject& object);
    void WriteStream(DOCDRV::TObjectRef object, const DOCDRV::CComprStream& data, DOCDRV::TStreamKind kind);

    DOCDRV::CStream& m_out;
    const DOCDRV::CEncrypt& m_security;
    const TFileFormat& m_format;
    std::vector<uint64_t> m_offsets{0};
    int32_t m_nextNumber = 1;
    std::vector<TGrowing> m_growing;
    std::set<int32_t> m_promised; // numbers that no object has yet
    bool m_isComplete = false;
    DOCDRV::TFlateMemory m_flateMemory;
};

} // namespace Corvane
