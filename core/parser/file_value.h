#pragma once

#include "core/graphics/matrix.h"
#include "core/objects/base_object.h"
#include "core/objects/compr_stream.h"
#include "core/text/text_string.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace DOCDRV {

class CPDFFile;
struct TParsedObject;

// A value of a PDF file, for asking about it. References resolve by themselves, and not before they must. What is
// missing or of another type is null, empty or nothing, so questions can be chained:
//
//     const double width = annotation["/BS"]["/W"].Number().value_or(1);
//     for (const auto& [name, font] : resources["/Font"].Entries()) if (font["/Subtype"].Is("/Type3")) ...
//
// It's cheap to copy, and valid as long as its file is open. Names and keys have their "/".
class CFileValue
{
public:
    CFileValue() = default;
    // An object of a file.
    CFileValue(CPDFFile& file, int32_t objectNumber) : m_file(&file), m_number(objectNumber), m_value(nullptr) {}
    // A value that is no object, such as a trailer or the dictionary of an inline image. Without a file, its
    // references are null.
    explicit CFileValue(TKeptValue value, CPDFFile* file = nullptr);

    // Whether it isn't null.
    explicit operator bool() const { return !As<std::monostate>(); }
    bool IsName() const { return As<TKeptName>(); }
    bool IsString() const { return As<TKeptString>(); }
    bool IsArray() const { return As<TKeptArray>(); }
    bool IsDictionary() const { return As<TKeptDictionary>(); } // streams are too
    bool IsStream() const;
    // Whether it's this name.
    bool Is(std::string_view name) const;
    // 0 for a value that stands in another one.
    int32_t ObjectNumber() const { return m_number; }

    std::optional<bool> Bool() const;
    std::optional<int32_t> Int() const; // a real number loses its fraction
    std::optional<double> Number() const;
    std::optional<float> Float() const;
    std::string Name() const;
    Bytes String() const;
    // The text of a string or stream.
    CString Text() const;

    // The items of an array, with 0 for those that aren't numbers.
    std::vector<float> Floats() const;
    std::vector<int32_t> Ints() const;
    std::optional<CMatrix> Matrix() const;

    CFileValue operator[](std::string_view key) const;
    CFileValue operator[](size_t index) const;
    // Of an array.
    size_t Size() const;
    std::vector<CFileValue> Items() const;
    // The same where one value may stand in place of an array of them.
    std::vector<CFileValue> OneOrMany() const;
    std::vector<std::pair<std::string, CFileValue>> Entries() const;

    // The data of a stream, which stays in the file; empty for other values. The function makes the objects that the
    // parameters of filters refer to, and is told for which filter.
    using TFilterObject = std::function<CBaseObject*(const CFileValue&, TFilterKind)>;
    CComprStream Stream(const TFilterObject& objectFor = {}) const;
    TStreamKind StreamKind() const;

    // As the parser read it. It lives as long as this object.
    const TKeptValue& Raw() const;
    // Makes the address of the raw value stay the same for all who ask the file for it, as long as one of them has it.
    void Pin() const;
    // What a part of the raw value stands for.
    CFileValue Part(const TKeptValue& part) const;

private:
    bool MayCopy(uint64_t bytes) const;
    bool MayCopyItems(size_t count, uint64_t price) const;
    template <class Type>
    const Type* As() const
    {
        return std::get_if<Type>(&Raw());
    }

    static const TKeptValue kNull;

    CPDFFile* m_file = nullptr;
    int32_t m_number = 0;
    mutable const TKeptValue* m_value = &kNull; // null until the object is read
    mutable std::shared_ptr<const TParsedObject> m_object;
};

// The filters that /Filter and /DecodeParms describe.
CFilterChain ReadFilters(const CFileValue& names, const CFileValue& parameters,
                         const CFileValue::TFilterObject& objectFor = {});

} // namespace DOCDRV
