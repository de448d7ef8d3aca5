#include "pdf/fonts/font_record.h"

#include "core/errors/error.h"

namespace Corvane {

using DOCDRV::CDrvException;
namespace Error = DOCDRV::Error;

void FillFontRecord(const IFont& font, TFontRecord* record)
{
    if (!record) throw CDrvException(Error::PointerIsNull);
    if (record->StructSize != sizeof(TFontRecord)) throw CDrvException(Error::StructSizeNotSet);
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
        .FontName = info.Name.c_str(),
        .Encoding = font.Codes().data(),
        .FirstChar = info.FirstChar,
        .LastChar = info.LastChar,
        .Widths = font.Widths().data(),
        .WidthCount = static_cast<int32_t>(font.Widths().size()),
        .FontType = info.Type,
        .FontFileType = info.FileType,
        .Weight = info.Weight,
    };
}

} // namespace Corvane
