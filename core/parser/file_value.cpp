/*
 * Answers questions about the values of a file from parsed objects that are shared, not copied. A
 * value is a pointer into such an object plus a handle that keeps it in memory. One that only
 * knows an object's number starts unread, and the first question fetches the object through Raw().
 * The index operators pass what they find to Part(), which turns a reference into another unread
 * value, so chains of questions read no more than they touch. Copies beyond a small size need the
 * consent of MayCopy(), and a refusal looks the same as an empty value.
 */
#include "core/parser/file_value.h"

#include "core/base/saturate.h"
#include "core/errors/work_limits.h"
#include "core/parser/pdf_file.h"

#include <algorithm>

namespace DOCDRV {

// Values that hold nothing point here, so Raw() can return a reference in every case.
const TKeptValue CFileValue::kNull;

CFileValue::CFileValue(TKeptValue value, CPDFFile* file)
    : m_file(file), m_object(std::make_shared<const TParsedObject>(TParsedObject{{}, std::move(value)}))
{
    // The address outlives this value's own copies and moves, since they share the object on the
    // heap.
    m_value = &m_object->Value;
}

const TKeptValue& CFileValue::Raw() const
{
    // Null means not yet read. A failed lookup ends at kNull, so this value doesn't ask the file
    // again.
    if (!m_value) {
        m_object = m_file->Object(m_number);
        m_value = m_object ? &m_object->Value : &kNull;
    }
    return *m_value;
}

void CFileValue::Pin() const
{
    // The test of *this comes first because it reads the object; before that, m_object may still
    // be empty.
    if (*this && m_file) m_file->Pin(m_object);
}

CFileValue CFileValue::Part(const TKeptValue& part) const
{
    if (const auto reference = std::get_if<TObjectRef>(&part))
        return m_file && reference->Number > 0 ? CFileValue(*m_file, reference->Number) : CFileValue();
    // The copy shares m_object, which keeps the part's address valid. So the part must lie within
    // this value.
    CFileValue value = *this;
    // Without this, a dictionary inside a stream's dictionary would pass for the stream itself, as
    // both share one DataOffset.
    value.m_number = 0;
    value.m_value = &part;
    return value;
}

bool CFileValue::IsStream() const
{
    // IsDictionary() has to come first: it reads the object, and m_object is null until then.
    return IsDictionary() && m_number != 0 && m_object->DataOffset;
}

bool CFileValue::Is(std::string_view name) const
{
    const auto value = As<TKeptName>();
    return value && value->Text == name;
}

std::optional<bool> CFileValue::Bool() const
{
    const auto value = As<bool>();
    // As() gives a pointer, which would convert to true even for a value of false.
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<int32_t> CFileValue::Int() const
{
    const auto number = Number();
    return number ? std::optional(Saturate<int32_t>(*number)) : std::nullopt;
}

std::optional<double> CFileValue::Number() const
{
    if (const auto integer = As<int32_t>()) return *integer;
    const auto real = As<double>();
    return real ? std::optional(*real) : std::nullopt;
}

std::optional<float> CFileValue::Float() const
{
    const auto number = Number();
    return number ? std::optional(static_cast<float>(*number)) : std::nullopt;
}

std::string CFileValue::Name() const
{
    const auto name = As<TKeptName>();
    return name && MayCopy(name->Text.size()) ? name->Text : std::string();
}

Bytes CFileValue::String() const
{
    const auto string = As<TKeptString>();
    return string && MayCopy(string->Data.size() * Limits::kPriceOfTextByte) ? string->Data : Bytes();
}

// Any number of objects may refer to it, or to what it stands in. Those who read a short one have paid for it.
bool CFileValue::MayCopy(uint64_t bytes) const
{
    // Counted in the price, not the length. Beyond 32 the file decides, and it's told number 0 for
    // a part.
    constexpr uint64_t kShort = 32;
    return bytes <= kShort || !m_file || m_file->MayCopy(bytes, m_number);
}

bool CFileValue::MayCopyItems(size_t count, uint64_t price) const
{
    // Up to 8 items are free at any price. Nine floats cost 9 * 4 = 36, more than the 32 that
    // MayCopy() lets pass, so the file is asked; at a price of 1 that begins with 33 items.
    constexpr size_t kFew = 8;
    return count <= kFew || MayCopy(count * price);
}

CString CFileValue::Text() const
{
    if (IsString()) return CString::FromPdf(String());
    // Asks the file directly, since the method of this class would let a single byte pass unasked,
    // and decoding is work even when little comes out.
    if (!IsStream() || !m_file->MayCopy(1, m_number)) return {};
    try {
        const Bytes text = Stream().Decoded();
        return MayCopy(text.size() * Limits::kPriceOfTextByte) ? CString::FromPdf(text) : CString();
    } catch (const CDrvException& error) {
        // Damage costs only this text and is logged; other errors go on to the caller.
        if (!IsDamage(error)) throw;
        m_file->Log().Add(error.Code(), m_number);
        return {};
    }
}

std::vector<float> CFileValue::Floats() const
{
    // Items that aren't numbers keep their places, so the indexes match those of the array. A
    // refused copy leaves no items at all.
    std::vector<float> numbers(MayCopyItems(Size(), sizeof(float)) ? Size() : 0);
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = (*this)[i].Float().value_or(0);
    return numbers;
}

std::vector<int32_t> CFileValue::Ints() const
{
    std::vector<int32_t> numbers(MayCopyItems(Size(), sizeof(int32_t)) ? Size() : 0);
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = (*this)[i].Int().value_or(0);
    return numbers;
}

std::optional<CMatrix> CFileValue::Matrix() const
{
    if (Size() < 6) return std::nullopt;
    const auto at = [&](size_t i) { return (*this)[i].Number().value_or(0); };
    return CMatrix{at(0), at(1), at(2), at(3), at(4), at(5)};
}

CFileValue CFileValue::operator[](std::string_view key) const
{
    const auto dictionary = As<TKeptDictionary>();
    const bool maySearch = dictionary && MayCopyItems(dictionary->Entries.size(), 1); // a long one takes time
    const TKeptValue* const value = maySearch ? FindEntry(dictionary->Entries, key) : nullptr;
    return value ? Part(*value) : CFileValue();
}

CFileValue CFileValue::operator[](size_t index) const
{
    // Size() is 0 for all but arrays, so As() can't be null behind this check.
    return index < Size() ? Part(As<TKeptArray>()->Items[index]) : CFileValue();
}

size_t CFileValue::Size() const
{
    const auto array = As<TKeptArray>();
    return array ? array->Items.size() : 0;
}

std::vector<CFileValue> CFileValue::Items() const
{
    std::vector<CFileValue> items(MayCopyItems(Size(), Limits::kPriceOfItem) ? Size() : 0);
    for (size_t i = 0; i < items.size(); ++i) items[i] = (*this)[i];
    return items;
}

std::vector<CFileValue> CFileValue::OneOrMany() const
{
    return *this && !IsArray() ? std::vector{*this} : Items();
}

std::vector<std::pair<std::string, CFileValue>> CFileValue::Entries() const
{
    std::vector<std::pair<std::string, CFileValue>> entries;
    const auto dictionary = As<TKeptDictionary>();
    if (dictionary && MayCopyItems(dictionary->Entries.size(), Limits::kPriceOfItem)) {
        entries.reserve(dictionary->Entries.size());
        for (const auto& [key, value] : dictionary->Entries) entries.emplace_back(key, Part(value));
    }
    return entries;
}

CComprStream CFileValue::Stream(const TFilterObject& objectFor) const
{
    // Once this has passed, m_file and m_object are both set. /Length may still be missing or
    // wrong, so it's handed on as a mere claim.
    if (!IsStream()) return {};
    const CFileValue& self = *this;
    return m_file->StreamOf(*m_object, self["/Length"].Number(),
                            ReadFilters(self["/Filter"], self["/DecodeParms"], objectFor), StreamKind());
}

TStreamKind CFileValue::StreamKind() const
{
    const CFileValue type = (*this)["/Type"];
    if (type.Is("/Metadata")) return TStreamKind::Metadata;
    return type.Is("/EmbeddedFile") ? TStreamKind::EmbeddedFile : TStreamKind::Ordinary;
}

} // namespace DOCDRV
