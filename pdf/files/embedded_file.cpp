/*
 * Carries the data of an embedded file from memory or disk to the output. The size and checksum
 * are taken from the plain data before it's compressed. FillRecord may decode the stream for the
 * host, and Write then compresses it again if it was compressed before. Writing gives up the data,
 * so the host has to ask first.
 */
#include "pdf/files/embedded_file.h"

#include "core/bytes/read_file.h"
#include "core/crypto/encrypt.h"
#include "core/crypto/md5.h"
#include "core/errors/error.h"
#include "core/syntax/pdf_date.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <sys/stat.h>
#include <tuple>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

CPDFEmbFile::CPDFEmbFile(Bytes data, bool compress) : Size(data.size())
{
    SetUsed();
    // The digest comes before the move, which leaves nothing in data to compute it from.
    const auto digest = MD5::Of(data);
    CheckSum.assign(digest.begin(), digest.end());
    Stream = CComprStream(std::move(data));
    if (compress) Stream.Compress(PDF_COMPRESSION_BEST);
}

std::unique_ptr<CPDFEmbFile> CPDFEmbFile::Read(const std::string& path, bool compress)
{
    Bytes data = ReadFile(path);
    if (data.empty()) throw CDrvException(Error::FileTooShort);
    auto file = std::make_unique<CPDFEmbFile>(std::move(data), compress);
    // When stat fails, the file is still embedded, without dates.
    if (struct stat status; stat(path.c_str(), &status) == 0) {
        file->CreationDate = FormatPDFDateTZ(status.st_ctime);
        file->ModDate = FormatPDFDateTZ(status.st_mtime);
    }
    return file;
}

void CPDFEmbFile::FillRecord(TEmbFileInfo& record, bool decompress)
{
    if (IsWritten()) throw CDrvException(Error::NotSupported); // its data is gone
    if (decompress) {
        const bool isCompressed = IsCompressed(Stream.Filters());
        Stream.Decode();
        // A second call finds no compression any more, so the flag is only ever added to, not
        // overwritten.
        m_wasDecoded |= isCompressed;
    } else if (CEncodedData data = Stream.Encoded(); !data.IsBorrowed()) {
        // A buffer that isn't borrowed would end with this block. The stream takes it over, so
        // that the pointer in the record stays good.
        Stream = CComprStream(data.TakeData(), Stream.Filters());
    }
    const std::span<const uint8_t> data = Stream.Encoded().Data();
    if (Stream.Filters().empty()) Size = data.size();
    // The record has 32-bit fields, so a file of 5 GB is refused even if its compressed data would
    // fit.
    if (!std::in_range<uint32_t>(std::max<uint64_t>(Size, data.size()))) throw CDrvException(Error::NotSupported);

    record.Buffer = data.data();
    record.BufSize = static_cast<uint32_t>(data.size());
    record.Compressed = IsCompressed(Stream.Filters());
    record.FileSize = static_cast<uint32_t>(Size);
    record.MIMEType = MimeType.Name();
    record.CreationDate = TextOrNull(CreationDate);
    record.ModDate = TextOrNull(ModDate);
    // The record has no length for the checksum, so a shorter one isn't handed out.
    if (CheckSum.size() >= std::tuple_size_v<MD5::Result>) record.CheckSum = CheckSum.data();
}

void CPDFEmbFile::Write(CPDFWriter& writer)
{
    const auto size = static_cast<int64_t>(Size);
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    entries.Name("/Type", "/EmbeddedFile");
    entries.Name("/Subtype", MimeType.Text());
    // Zero stands for an unknown size, which is left out here and in the parameters.
    if (size != 0) entries.Integer("/DL", size);
    entries.Dictionary("/Params", [&] {
        if (!CheckSum.empty()) entries.String("/CheckSum", CheckSum);
        entries.Text("/CreationDate", CString(CreationDate));
        entries.Text("/ModDate", CString(ModDate));
        if (size != 0) entries.Integer("/Size", size);
    });
    writer.WriteKeptEntries(KeptEntries(), Reference());
    const int32_t level = m_wasDecoded ? PDF_COMPRESSION_BEST : PDF_COMPRESSION_NONE;
    writer.Security().WriteStream(writer.Out(), Stream, Reference(), level, TStreamKind::EmbeddedFile);
    Stream = {};
}

} // namespace Corvane
