/*
 * Rebuilds the cross-references from the contents of the file by searching it from start to end
 * for "obj" and "trailer". Each object with a proper header is parsed and entered under its
 * number, and the search goes on where it ends, so that stream data isn't searched for more. A
 * later object replaces an earlier one with the same number, unless the later one is cut off.
 */
#include "core/parser/cross_references.h"
#include "core/parser/file_value.h"

#include <algorithm>

namespace DOCDRV {

namespace {

constexpr uint64_t kLongestHeader = 40;

// Where "12 0" begins before an "obj", but not before an offset.
std::optional<uint64_t> HeaderBefore(CObjectReader& reader, uint64_t keyword, uint64_t earliest)
{
    // Goes back 40 bytes at most and never before the end of the previous object. The keyword
    // can't be before that, or the unsigned difference would wrap.
    const uint64_t begin = keyword - std::min(keyword - earliest, kLongestHeader);
    const auto text = reader.View(begin, keyword - begin);
    size_t at = text.size();
    // Reads backwards: in "12 0 obj" it passes 0, then 12, and stops at the 1. For "endobj" there
    // is no digit before the keyword, so it's no header.
    for (int number = 0; number < 2; ++number) {
        while (at > 0 && text[at - 1] <= ' ') --at;
        const size_t end = at;
        while (at > 0 && text[at - 1] >= '0' && text[at - 1] <= '9') --at;
        if (at == end) return std::nullopt;
    }
    return begin + at;
}

void AddTrailer(TCrossReferences& found, const TKeptValue& value)
{
    if (const auto dictionary = std::get_if<TKeptDictionary>(&value)) found.Trailers.push_back(*dictionary);
}

void FindTrailers(CObjectReader& reader, uint64_t offset, uint64_t end, TCrossReferences& found)
{
    constexpr std::string_view keyword = "trailer";
    while (const auto place = reader.Find(keyword, offset, end)) {
        offset = *place + keyword.size();
        AddTrailer(found, reader.ReadValue(offset));
    }
}

// Answers where the object ends, if that is known.
std::optional<uint64_t> AddObject(CObjectReader& reader, uint64_t offset, TCrossReferences& found)
{
    auto object = reader.ReadObject(offset);
    if (!object) return std::nullopt;
    const int32_t number = object->Reference.Number;
    const CFileValue value(std::move(object->Value));
    const auto end = object->DataOffset ? *object->DataOffset + reader.StreamLength(*object, value["/Length"].Number())
                                        : object->End;
    // Where saving an update broke off, what it was to replace is still whole.
    const bool isCut = object->DataOffset ? end == reader.Size() : object->IsCut;
    if (isCut && found.Entries.Find(number)) {
        reader.Log().AddLoss(Error::ErrorReadingObject, number, static_cast<int64_t>(offset));
        return end;
    }

    // Entered all the same, as there is no other so far. AddCompressedObjects lets a whole member
    // of an object stream replace it.
    if (isCut) found.CutObject = number;
    found.Entries[number] = {offset};
    if (value["/Filter"].IsName() && value["/O"].IsString() && value["/U"].IsString()) found.EncryptDictionary = number;
    // The dictionary of a cross-reference stream serves as a trailer too.
    if (object->DataOffset && value["/Type"].Is("/XRef")) AddTrailer(found, value.Raw());
    if (object->DataOffset && value["/Type"].Is("/ObjStm")) found.ObjectStreams.push_back(number);
    return end;
}

} // namespace

TCrossReferences ScanForObjects(CObjectReader& reader)
{
    constexpr std::string_view keyword = "obj";
    TCrossReferences found;
    uint64_t offset = 0;
    while (const auto place = reader.Find(keyword, offset, reader.Size())) {
        // Searches only the gap between two objects, so the word inside an object isn't taken for
        // a trailer.
        FindTrailers(reader, offset, *place, found);
        const auto header = HeaderBefore(reader, *place, offset);
        const auto end = header ? AddObject(reader, *header, found) : std::nullopt;
        // An object that doesn't end as it should may have swallowed others.
        offset = end.value_or(*place + keyword.size());
    }
    FindTrailers(reader, offset, reader.Size(), found);
    // They were found from the oldest to the newest, but UseCrossReferences takes each key from
    // the first that has it.
    std::ranges::reverse(found.Trailers);
    return found;
}

} // namespace DOCDRV
