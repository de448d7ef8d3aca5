#pragma once

#include "core/errors/work_budget.h"
#include "core/parser/damage_log.h"
#include "core/parser/parse_value.h"
#include "core/parser/source_file.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>

namespace DOCDRV {

struct TParsedObject {
    TObjectRef Reference;
    TKeptValue Value;
    std::optional<uint64_t> DataOffset; // of a stream
    std::optional<uint64_t> End;        // of another object, unless its "endobj" is missing
    bool IsCut = false;                 // the file ends before that or before the keyword "stream"
};

// Reads what stands at an offset of a PDF file. Offsets count from the file's header.
//
// Damaged files can make each of a million objects reach to the end of the file. So the reader has a budget in
// proportion to the file's size, and looks no further than a few kilobytes once that is used up.
class CObjectReader
{
public:
    CObjectReader(CSourceFile& source, uint64_t headerOffset, CDamageLog& log);

    void RenewBudget();

    CDamageLog& Log() const { return m_log; }
    uint64_t Size() const { return m_source.Size() - m_origin; }
    // Where an offset is in the source.
    uint64_t Absolute(uint64_t offset) const { return m_origin + offset; }

    // The bytes from an offset on, at least that many unless the file ends. They are valid until the next call.
    std::span<const uint8_t> View(uint64_t offset, uint64_t count);
    Bytes Read(uint64_t offset, uint64_t count) { return m_source.Read(Absolute(offset), count); }

    // Lets a function read from an offset on, and again with more bytes as long as it comes close to their end.
    void Scan(uint64_t offset, const std::function<void(Scanner&)>& read);

    // Nothing unless an object begins there. One that is beyond the limits of the parser is null.
    std::optional<TParsedObject> ReadObject(uint64_t offset);
    TKeptValue ReadValue(uint64_t offset);
    // The same for a value in decoded data.
    TKeptValue ReadValue(std::span<const uint8_t> data, int32_t objectNumber);

    // How many bytes the data of a stream has: as many as its dictionary claims if "endstream" follows them.
    uint64_t StreamLength(const TParsedObject& stream, std::optional<double> claimed);

    // The first place of a word from an offset on and before an end.
    std::optional<uint64_t> Find(std::string_view word, uint64_t offset, uint64_t end);

private:
    TKeptValue Parse(Scanner& in, int32_t objectNumber, int64_t offset);
    bool EndsStream(uint64_t offset);
    std::optional<uint64_t> FindEndOfStream(uint64_t offset);
    std::optional<uint64_t> FindLength(uint64_t offset);

    CSourceFile& m_source;
    const uint64_t m_origin;
    CDamageLog& m_log;
    WorkBudget m_budget{0}; // in bytes
    CValueParser m_parser;
    std::unordered_map<uint64_t, uint64_t> m_foundLengths; // of streams that have none or a wrong one, by their offsets
    Bytes m_window;
    uint64_t m_windowOffset = 0;
};

} // namespace DOCDRV
