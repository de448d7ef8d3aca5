// The data of a JBIG2Decode filter, behind the image's width and height, the length of its globals, and those.

#include "core/bytes/byte_reader.h"
#include "fuzz/rows.h"
#include "image/jbig2/globals.h"

using namespace DOCDRV;

void Fuzz::Run(TInput input)
{
    constexpr uint32_t kSides = 1024; // the work that a stream may ask for grows with its image
    ByteReader in(input);
    const TRasterLayout layout{in.U16() % kSides, in.U16() % kSides, 1, 1};
    const auto shared = in.Take(in.U16());
    CJBIG2Globals globals;
    globals.Stream = CComprStream(Bytes(shared.begin(), shared.end()));
    ReadRows(in.Rest(), {TFilterKind::JBIG2, TJBIG2Params{shared.empty() ? nullptr : &globals}}, {layout});
}
