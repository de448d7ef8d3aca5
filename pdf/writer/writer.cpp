/*
 * Numbers the objects of a document, writes them to the output and remembers where each begins,
 * for the cross-reference table. Number has to reach an object before Write does, since Write
 * passes over what has no number. While the document grows, objects that still change only get a
 * number and a place in m_growing, and links to empty places get promised numbers. CompleteObjects
 * ends that phase, and its caller then writes what it returns.
 */
#include "pdf/writer/writer.h"

#include "core/crypto/encrypt.h"
#include "core/objects/as_read.h"
#include "core/objects/walk.h"
#include "pdf/writer/xref.h"

#include <cassert>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Data of streams that came from a file and can't stay as it is: without compression everything should be readable,
// and PDF/A forbids LZW, which Flate beats anyway.
bool WantsDecoding(const CFilterChain& filters, int32_t level)
{
    return level == 0 ? !filters.empty() : HasFilter(filters, TFilterKind::LZW);
}

} // namespace

void CPDFWriter::Number(CBaseObject& root)
{
    Walk(root, [&](CBaseObject& object) {
        // False keeps the walk from going on to what the object leads to. As that holds for
        // numbered objects too, references that form a loop come to an end.
        if (!object.IsUsed() || object.IsNumbered()) return false;
        const int32_t promised = object.PromisedNumber();
        // If a link to this object's place was written before the object came, its number is
        // waiting in m_promised. erase returns 1 for it, and taking it makes the earlier reference
        // right.
        object.SetNumber(m_promised.erase(promised) ? promised : m_nextNumber++);
        if (m_isComplete || !object.IsGrowing()) return true;
        // The number stands beside the link because the object may be gone by the time of
        // CompleteObjects, which still has to account for it.
        m_growing.push_back({{}, object.Reference().Number});
        object.TakePlace(m_growing.back().Link);
        return false;
    });
}

void CPDFWriter::Write(CBaseObject& root)
{
    Walk(root, [&](CBaseObject& object) {
        if (!object.IsUsed() || object.IsWritten() || (!m_isComplete && object.IsGrowing())) return false;
        assert(object.IsNumbered()); // it was in use when the numbers were given
        if (!object.IsNumbered()) return false;
        object.SetWritten();
        if (object.AsRead())
            WriteAsRead(object);
        else
            object.Write(*this);
        return true;
    });
}

void CPDFWriter::WriteAsRead(const CBaseObject& object)
{
    const auto& [value, stream, kind] = *object.AsRead();
    if (stream) {
        BeginDictionary(object);
        WriteKeptEntries(std::get<TKeptDictionary>(value).Entries, object.Reference());
        WriteStream(object.Reference(), *stream, kind);
    } else {
        BeginValue(object);
        WriteKeptValue(value, object.Reference());
        EndValue();
    }
}

TObjectRef CPDFWriter::ReferenceOf(const TKeptLink& link)
{
    auto& place = *link.Place;
    if (place.Object) return place.Object->IsUsed() ? place.Object->Reference() : TObjectRef();
    if (m_isComplete) return {};
    if (place.PromisedNumber == 0) {
        m_promised.insert(m_nextNumber);
        // With m_nextNumber at 7, the first link to an empty place is written as 7 0 and the next
        // object gets 8. Later links to the same place find 7 again.
        place.PromisedNumber = m_nextNumber++;
    }
    return {place.PromisedNumber, 0};
}

std::vector<CBaseObject*> CPDFWriter::CompleteObjects()
{
    m_isComplete = true;
    std::vector<CBaseObject*> grown;
    for (const auto& [link, number] : std::exchange(m_growing, {})) {
        if (link.Object() && link.Object()->IsUsed())
            grown.push_back(link.Object());
        else
            m_promised.insert(number); // it stays free, and what refers to it finds null
    }
    // Starts from the children, since Number would stop at the grown objects themselves, which
    // have their numbers already.
    for (const CBaseObject* const object : grown)
        object->ForEachWrittenChild([&](CBaseObject& child) { Number(child); });
    return grown;
}

void CPDFWriter::BeginDictionary(TObjectRef object)
{
    RememberOffset(object);
    m_out.Printf("%d %d obj\r<<", object.Number, object.Generation);
}

void CPDFWriter::EndDictionary(const CBaseObject& object)
{
    WriteKeptEntries(object.KeptEntries(), object.Reference());
    EndDictionary();
}

void CPDFWriter::EndDictionary()
{
    m_out.Write(">>\rendobj\r");
}

void CPDFWriter::BeginValue(const CBaseObject& object)
{
    RememberOffset(object.Reference());
    m_out.Printf("%d %d obj\r", object.Reference().Number, object.Reference().Generation);
}

void CPDFWriter::EndValue()
{
    m_out.Write("\rendobj\r");
}

void CPDFWriter::RememberOffset(TObjectRef object)
{
    const auto number = static_cast<size_t>(object.Number);
    // Makes room for the numbers given so far at once, not one by one. New entries are 0, which
    // stands for not written.
    if (number >= m_offsets.size()) m_offsets.resize(std::max<size_t>(number + 1, m_nextNumber));
    assert(m_offsets[number] == 0); // every object is written once
    m_offsets[number] = m_out.Tell();
    // All further ones would be written for nothing.
    if (m_offsets[number] > kLargestOffset) throw CDrvException(Error::CannotWriteOutput);
}

bool CPDFWriter::LacksObjects() const
{
    // Entry 0 stays 0 and isn't counted. With m_nextNumber at 6 the numbers 1 to 5 are given, so
    // four written objects and one promise leave nothing lacking.
    const auto written = std::ssize(m_offsets) - std::ranges::count(m_offsets, 0u);
    return written + std::ssize(m_promised) != m_nextNumber - 1;
}

void CPDFWriter::EndStream(const CBaseObject& object, const CComprStream& data)
{
    EndStream(object, data, TStreamKind::Ordinary);
}

void CPDFWriter::EndStream(const CBaseObject& object, const CComprStream& data, TStreamKind kind)
{
    WriteKeptEntries(object.KeptEntries(), object.Reference());
    WriteStream(object.Reference(), data, kind);
}

void CPDFWriter::WriteStream(TObjectRef object, const CComprStream& data, TStreamKind kind)
{
    // Programs that know nothing of PDF look for metadata in the plain bytes of a file.
    int32_t level = kind == TStreamKind::Metadata ? 0 : m_format.CompressionLevel;
    // Pixels are no more readable without compression, only larger.
    if (kind == TStreamKind::Image && level == PDF_COMPRESSION_NONE) level = PDF_COMPRESSION_DEFAULT;
    // Metadata has level 0 here even in a compressed document, so what came compressed from a file
    // is unpacked as well.
    if (WantsDecoding(data.Filters(), level)) {
        CEncodedData decoded = data.Encoded();
        decoded.DecodeLeading();
        const CFilterChain filters = decoded.Filters();
        m_security.WriteStream(m_out, CComprStream(decoded.TakeData(), filters), object, level, kind, &m_flateMemory);
    } else {
        m_security.WriteStream(m_out, data, object, level, kind, &m_flateMemory);
    }
}

void CPDFWriter::WriteReference(std::string_view key, const CBaseObject* object)
{
    if (object && object->IsUsed() && object->IsNumbered()) m_out.Printf("%n %R", key, object->Reference());
}

void CPDFWriter::WriteText(std::string_view key, const CString& text, const CBaseObject& owner)
{
    if (!text.IsEmpty()) m_security.WriteStringValue(m_out, key, text, owner.Reference());
}

} // namespace Corvane
