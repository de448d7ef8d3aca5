// A page that was scanned at 600 dpi: decoding it beside libtiff and jbig2dec, and reducing it beside decoding it.

#include "bench/ratio.h"
#include "core/codecs/flate.h"
#include "core/objects/compr_stream.h"
#include "image/fax/fax_decoder.h"
#include "image/jbig2/jbig2_decoder.h"
#include "image/rows/scanline_decoder.h"
#include "pdf/color/color_context.h"
#include "pdf/sampler/sampler.h"
#include "tests/image/jbig2_writer.h"

#include <cstring>
#include <jbig2.h>

using namespace DOCDRV;

namespace {

constexpr int kWidth = 4960, kHeight = 7016, kLetterSize = 44;

void ExitUnless(bool isRight)
{
    if (isRight) return;
    std::fputs("The pixels are wrong.\n", stderr);
    std::exit(EXIT_FAILURE);
}

// Below twice the time of decoding alone, reducing costs less than decoding.
void CompareReducing(const std::string& name, const CComprStream& stream, const TRasterLayout& layout)
{
    TLockRecord lock;
    CErrorLog log(lock);
    Corvane::CColorContext colors(log);
    const Corvane::TImageSource image{&stream, layout.Width, layout.Height, layout.BitsPerComponent,
                                      &colors.DeviceWith(layout.Components)};
    const auto decode = [&] {
        CEncodedData data = stream.Encoded();
        const auto rows = OpenScanlineDecoder(data, {layout});
        for (uint32_t y = 0; y < layout.Height; ++y) rows->ReadRow();
    };
    for (const uint32_t dpi : {72, 150}) {
        const Corvane::TImageTarget target{.Width = kWidth * dpi / 600, .Height = kHeight * dpi / 600};
        PrintRatios(name + ", reduced to RGB at " + std::to_string(dpi) + " dpi",
                    [&] { DecodeImage(image, target, colors); }, {{"decoding alone", decode}});
    }
}

void CompareFax(const TScan& page)
{
    const CFaxFile file(page, COMPRESSION_CCITTFAX4);
    const Bytes data = file.Data();
    const TCCITTParams params{.K = -1, .Columns = kWidth, .BlackIs1 = true};
    Bytes bits(page.Bits.size());
    const auto decode = [&] {
        CFaxImageDecoder fax(data, params, kWidth, page.Stride);
        for (size_t y = 0; y < kHeight; ++y) fax.ReadRow(std::span(bits).subspan(y * page.Stride, page.Stride));
    };
    decode();
    ExitUnless(bits == page.Bits);
    PrintRatios("Group 4", decode, {{"libtiff", [&] { file.Decode(bits); }}});

    CompareReducing("Group 4", CComprStream(data, {{TFilterKind::CCITTFax, params}}), {kWidth, kHeight, 1, 1});
}

void CompareFlate(const std::string& name, uint32_t components)
{
    const TRasterLayout layout{kWidth / 2, kHeight / 2, 8, components};
    std::mt19937 random;
    Bytes samples(layout.RowBytes() * layout.Height);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = static_cast<uint8_t>(i / 50000 + random() % 8);
    CompareReducing("Flate, " + name, CComprStream(FlateEncode(samples, 2), {{TFilterKind::Flate}}), layout);
}

void CompareJBIG2(const std::string& name, const TScan& page, const Bytes& segments)
{
    const Bytes data = Joined({PageInformation(page), segments});
    const auto decode = [&] { ExitUnless(DecodeJBIG2Page(data, nullptr, kWidth, kHeight, {}) == page.Bits); };
    const auto peer = [&] {
        Jbig2Ctx* const context = jbig2_ctx_new(nullptr, JBIG2_OPTIONS_EMBEDDED, nullptr, nullptr, nullptr);
        jbig2_data_in(context, data.data(), data.size());
        jbig2_complete_page(context);
        Jbig2Image* const image = jbig2_page_out(context);
        ExitUnless(image && std::memcmp(image->data, page.Bits.data(), page.Bits.size()) == 0);
        jbig2_release_page(context, image);
        jbig2_ctx_free(context);
    };
    PrintRatios(name, decode, {{"jbig2dec", peer}});
}

void CompareJBIG2Text()
{
    std::vector<TScan> symbols;
    for (int i = 0; i < 500; ++i) symbols.push_back(Letter(kLetterSize, kLetterSize + i / 25, i));
    std::mt19937 random;
    std::vector<TInstance> instances;
    for (int y = 600; y < kHeight - 600; y += 110) {
        for (int x = 500; x < kWidth - 500; x += 53) instances.push_back({static_cast<int>(random() % 500), x, y});
    }
    TScan page(kWidth, kHeight);
    const Bytes text = TextRegion(page, symbols, instances);
    CompareJBIG2("JBIG2, symbols", page,
                 Joined({Segment(11, 0, SymbolDictionary(symbols)), Segment(12, 6, text, {11})}));
}

} // namespace

int main()
{
    const TScan page = ScannedPage(kWidth, kHeight, kLetterSize);
    CompareFax(page);
    CompareJBIG2("JBIG2, generic region", page, Segment(11, 38, GenericRegion(page)));
    CompareJBIG2Text();
    CompareFlate("gray", 1);
    CompareFlate("RGB", 3);
    CompareFlate("CMYK", 4);
}
