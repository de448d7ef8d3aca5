/*
 * Writes the end of a PDF file: a table with twenty bytes for each offset, then the trailer and
 * the position at which the table starts.
 */
#include "pdf/writer/xref.h"

#include "core/errors/error.h"

#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::string_view kFreeEntry = "0000000000 65535 f\r\n";

void WriteEntry(CStream& out, uint64_t offset)
{
    // An eleventh digit would be written in front of the entry's beginning.
    if (offset > kLargestOffset) throw CDrvException(Error::CannotWriteOutput);
    if (offset == 0) return out.Write(kFreeEntry);
    char entry[] = "0000000000 00000 n\r\n";
    // Fills in digits from the right and leaves the zeros before them, so 305 becomes 0000000305.
    for (size_t digit = 10; offset != 0; offset /= 10) entry[--digit] = static_cast<char>('0' + offset % 10);
    out.Write(std::string_view(entry));
}

void WriteFileID(CStream& out, std::span<const uint8_t> id)
{
    out.Put('<');
    for (const uint8_t byte : id) out.Printf("%X", byte);
    out.Put('>');
}

} // namespace

void WriteXRefTrailer(CStream& out, std::span<const uint64_t> offsets, const TTrailer& trailer)
{
    // Taken before anything is written, since startxref has to lead to the word xref.
    const uint64_t start = out.Tell();
    out.Printf("xref\r0 %u\r", offsets.size());
    for (const uint64_t offset : offsets) WriteEntry(out, offset);

    out.Printf("trailer\r<</Size %u/Root %R/Info %R", offsets.size(), trailer.Catalog, trailer.Info);
    if (trailer.Encrypt.Number != 0) out.Printf("/Encrypt %R", trailer.Encrypt);
    out.Write("/ID[");
    WriteFileID(out, trailer.FileID);
    WriteFileID(out, trailer.FileID);
    out.Printf("]>>\rstartxref\r%u\r%%%%EOF", start);
}

} // namespace Corvane
