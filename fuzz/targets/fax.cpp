// The data of a CCITTFaxDecode filter, behind eight bytes: the image's width and height, /Columns, /K and some flags.

#include "core/bytes/byte_reader.h"
#include "fuzz/rows.h"

using namespace DOCDRV;

void Fuzz::Run(TInput input)
{
    ByteReader in(input);
    const TRasterLayout layout{in.U16(), in.U16(), 1, 1};
    TCCITTParams params;
    params.Columns = in.I16();
    params.K = static_cast<int8_t>(in.U8());
    const uint8_t flags = in.U8();
    params.BlackIs1 = flags & 1;
    params.EncodedByteAlign = flags & 2;
    params.EndOfBlock = flags & 4;
    params.EndOfLine = flags & 8;
    params.Rows = flags & 16 ? static_cast<int32_t>(layout.Height / 2) : 0;
    params.DamagedRowsBeforeError = flags >> 5;
    ReadRows(in.Rest(), {TFilterKind::CCITTFax, params}, {layout});
}
