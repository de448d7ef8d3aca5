/*
 * Describes a font to the host in a flat record of the public interface. FillFontRecord checks the
 * record, loads the widths, copies the metrics and finally adds the embedded program, if the
 * descriptor has one. The names, codes and widths in the record are pointers to data of the font
 * and not copies.
 */
#include "pdf/fonts/font_record.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"
#include "pdf/fonts/font_descriptor.h"

namespace Corvane {

using DOCDRV::CDrvException;
namespace Error = DOCDRV::Error;

namespace {

// Only an imported font has its file before the document is written. The lengths of its parts are claims.
void AddFontFile(CPDFFontFile& file, TFontRecord& record)
{
    const std::span<const uint8_t> data = file.Stream.Decode();
    int32_t left = DOCDRV::Saturate<int32_t>(static_cast<double>(data.size()));
    // Cuts a claimed length to the bytes that are left, so that the parts never exceed the data.
    // With 1000 bytes and claims of 400, 700 and 50 the parts get 400, 600 and 0. A negative claim
    // counts as 0.
    const auto take = [&](int32_t length) {
        length = std::clamp(length, 0, left);
        left -= length;
        return static_cast<uint32_t>(length);
    };
    // Without usable parts the first length takes all the data and leaves 0 for the others.
    const bool hasParts = file.Kind == CPDFFontFile::TKind::Type1 && file.Length1 > 0;
    record.FontFile = data.empty() ? nullptr : data.data();
    record.Length1 = take(hasParts ? file.Length1 : left);
    record.Length2 = take(file.Length2);
    record.Length3 = take(file.Length3);
}

} // namespace

CPDFFontFile* FontFileOf(const IFont& font)
{
    return font.Descriptor() ? font.Descriptor()->FontFile : nullptr;
}

const char* FontNameOf(const IFont& font)
{
    const char* const name = font.Descriptor() ? font.Descriptor()->FontName.Name() : nullptr;
    return name ? name : font.Info().Name.c_str();
}

void FillFontRecord(IFont& font, TFontRecord* record)
{
    if (!record) throw CDrvException(Error::PointerIsNull);
    // The host sets the size beforehand. A record of another size would be overrun or left partly
    // unset by the assignment below.
    if (record->StructSize != sizeof(TFontRecord)) throw CDrvException(Error::StructSizeNotSet);
    // Comes before the widths and their count are taken.
    font.LoadWidths();
    const DRV_FONT::TFontInfo& info = font.Info();
    *record = {
        .StructSize = sizeof(TFontRecord),
        .Ascent = static_cast<float>(info.Ascent),
        .CapHeight = static_cast<float>(info.CapHeight),
        .Descent = static_cast<float>(info.Descent),
        .Flags = static_cast<int32_t>(info.Flags),
        .ItalicAngle = info.ItalicAngle,
        .XHeight = static_cast<float>(info.XHeight),
        .MissingWidth = static_cast<float>(info.MissingWidth),
        .BaseFontName = info.Name.c_str(),
        .FontName = FontNameOf(font),
        .Encoding = font.Codes().data(),
        .FirstChar = info.FirstChar,
        .LastChar = info.LastChar,
        .Widths = font.Widths().data(),
        .WidthCount = static_cast<int32_t>(font.Widths().size()),
        .FontType = info.Type,
        .FontFileType = info.FileType,
        .Weight = info.Weight,
    };
    if (CPDFFontFile* const file = FontFileOf(font)) AddFontFile(*file, *record);
}

} // namespace Corvane
