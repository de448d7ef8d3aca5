/*
 * Tests filter chains and the streams that carry them. A chain is listed in the order of decoding,
 * and Encode builds matching data by applying it backwards. CEncodedData then removes or adds
 * filters with Pack, DecodeLeading and Decode, after which the chain must still describe the data.
 * CComprStream is checked for reading its source as late as possible, and AppendContent for
 * joining the parts of a page within a budget of bytes.
 */
#include "core/bytes/hex.h"
#include "core/codecs/flate.h"
#include "core/errors/error.h"
#include "core/objects/compr_stream.h"
#include "core/objects/stream_obj.h"
#include "tests/texts.h"

#include <gtest/gtest.h>
#include <initializer_list>
#include <string>

using namespace DOCDRV;

namespace {

using enum TFilterKind;

CFilterChain Chain(std::initializer_list<TFilterKind> kinds)
{
    CFilterChain filters;
    for (const auto kind : kinds) filters.push_back({kind, {}, {}});
    return filters;
}

// Up to 128 bytes in the form in which they have these filters.
Bytes Encode(Bytes data, const CFilterChain& filters)
{
    // The filter listed first is undone first, so it must be applied last.
    for (auto filter = filters.rbegin(); filter != filters.rend(); ++filter) {
        switch (filter->Kind) {
        case ASCIIHex: data = ToBytes(BinToHex(data) + ">"); break;
        case Flate: data = FlateEncode(data, 1); break;
        case RunLength:
            // One literal run: a byte with the length minus one, the bytes themselves, and 128 as
            // the end mark. A run holds 1 to 128 bytes, which limits the data.
            data.insert(data.begin(), static_cast<uint8_t>(data.size() - 1));
            data.push_back(128);
            break;
        // Other kinds, such as Crypt, leave the data as it is.
        default: break;
        }
    }
    return data;
}

std::string FilterDict(const CFilterChain& filters)
{
    CStream out;
    WriteFilterDict(filters, out);
    return std::string(out.Text());
}

// A file that counts how often it's read.
class Source : public TStreamSource
{
public:
    // The counter belongs to the test and must outlive the stream that owns this source.
    Source(Bytes data, int& reads) : m_data(std::move(data)), m_reads(reads) {}
    Bytes Read(uint64_t limit) override
    {
        ++m_reads;
        return {m_data.begin(), m_data.begin() + static_cast<ptrdiff_t>(std::min<uint64_t>(limit, m_data.size()))};
    }
    // Doesn't count as a read, so that a stream can tell its length without touching the file.
    uint64_t Length() const override { return m_data.size(); }

private:
    Bytes m_data;
    int& m_reads;
};

} // namespace

TEST(FilterDict, HasOneEntryForEachFilter)
{
    TFlateParams png;
    png.Predictor = 12;
    png.Colors = 3;
    png.Columns = 100;
    TCCITTParams fax;
    fax.K = -1;
    fax.BlackIs1 = true;
    struct Globals : CStreamObj {
        void Write(Corvane::CPDFWriter&) override {}
    } globals;
    globals.SetNumber(7);

    // As soon as one of several filters has parameters, the others need a null to keep the two
    // arrays in step. The short name /AHx is written in full, and the space in an unknown name
    // becomes #20.
    const struct {
        CFilterChain filters;
        const char* text;
    } cases[] = {
        {{}, ""},
        {Chain({Flate}), "/Filter/FlateDecode"},
        {{{Flate, png, {}}}, "/Filter/FlateDecode/DecodeParms<</Predictor 12/Colors 3/Columns 100>>"},
        {{{ASCII85, {}, {}}, {Flate, {}, {}}, {CCITTFax, fax, {}}, {RunLength, {}, {}}},
         "/Filter[/ASCII85Decode/FlateDecode/CCITTFaxDecode/RunLengthDecode]"
         "/DecodeParms[null null<</BlackIs1 true/Columns 1728/K -1>>null]"},
        {{{DCT, TDCTParams{1}, {}}}, "/Filter/DCTDecode/DecodeParms<</ColorTransform 1>>"},
        {{{JBIG2, TJBIG2Params{&globals}, {}}}, "/Filter/JBIG2Decode/DecodeParms<</JBIG2Globals 7 0 R>>"},
        {{{Crypt, TCryptParams{"/StdCF"}, {}}, {Flate, {}, {}}},
         "/Filter[/Crypt/FlateDecode]/DecodeParms[<</Name/StdCF>>null]"},
        {{FilterByName("/My Filter"), FilterByName("/AHx")}, "/Filter[/My#20Filter/ASCIIHexDecode]"},
    };
    for (const auto& c : cases) EXPECT_EQ(FilterDict(c.filters), c.text);
}

TEST(EncodedData, IsWrittenWithTheFiltersThatItReallyHas)
{
    // Hex is removed wherever it stands, which means undoing the filters before it: {Flate,
    // ASCIIHex} ends up plain at level 0 and with a new Flate at level 1. Data that is compressed
    // with Flate already isn't compressed again, while RunLength gets Flate put around it.
    const struct {
        CFilterChain before;
        int level;
        const char* after;
    } cases[] = {
        {{}, 0, ""},
        {{}, 1, "/Filter/FlateDecode"},
        {Chain({Flate}), 3, "/Filter/FlateDecode"},
        {Chain({ASCIIHex}), 0, ""},
        {Chain({ASCIIHex, Flate}), 0, "/Filter/FlateDecode"},
        {Chain({Flate, ASCIIHex}), 0, ""},
        {Chain({Flate, ASCIIHex, ASCIIHex}), 1, "/Filter/FlateDecode"},
        {Chain({RunLength}), 0, "/Filter/RunLengthDecode"},
        {Chain({RunLength, RunLength}), 1, "/Filter[/FlateDecode/RunLengthDecode/RunLengthDecode]"},
        {Chain({RunLength, ASCIIHex, Flate}), 1, "/Filter/FlateDecode"},
        {Chain({Crypt, Flate}), 1, "/Filter/FlateDecode"},
    };
    const Bytes plain = ToBytes("0 0 m 9 9 l S");
    for (const auto& c : cases) {
        SCOPED_TRACE(FilterDict(c.before));
        const Bytes encoded = Encode(plain, c.before);
        CEncodedData data(encoded, c.before);
        data.Pack(c.level);
        EXPECT_EQ(FilterDict(data.Filters()), c.after);
        // Undoing the remaining filters proves that the chain left by Pack matches the bytes.
        data.Decode();
        EXPECT_EQ(data.TakeData(), plain);
    }
}

TEST(EncodedData, KeepsWhatOnlyAnImageDecoderOrAnotherProgramUndoes)
{
    for (const auto kind : {DCT, JPX, Other}) {
        CEncodedData data(Encode(ToBytes("image"), Chain({RunLength, ASCIIHex})), Chain({RunLength, ASCIIHex, kind}));
        // Undoes RunLength and hex and stops at the filter that it can't undo.
        data.DecodeLeading();
        ASSERT_EQ(data.Filters().size(), 1u);
        EXPECT_EQ(data.Filters()[0].Kind, kind);
        EXPECT_THROW(data.Decode(), CDrvException);
        // The failed Decode must have left the data untouched.
        EXPECT_EQ(data.TakeData(), ToBytes("image"));
    }
    // A predictor that doesn't exist makes the data unreadable, but no reason to lose it.
    TFlateParams unknown;
    unknown.Predictor = 7;
    const Bytes encoded = FlateEncode(ToBytes("414243>"), 1);
    CEncodedData damaged(encoded, {{Flate, unknown, {}}, {ASCIIHex, {}, {}}});
    // The hex filter can't be reached without undoing Flate first, which fails here. Pack must
    // keep both filters and the original bytes instead of reporting an error.
    damaged.Pack(1);
    EXPECT_EQ(damaged.Filters().size(), 2u);
    EXPECT_EQ(damaged.TakeData(), encoded);
}

TEST(EncodedData, RefusesAnEndlessRowOfFilters)
{
    CEncodedData data(ToBytes("00>"), CFilterChain(100'000, {ASCIIHex, {}, {}}));
    // Pack has to put up with the long chain without throwing; the error comes when the data is
    // really needed.
    data.Pack(1);
    EXPECT_THROW(data.Decode(), CDrvException);
}

TEST(ComprStream, ReadsItsFileOnlyWhenTheDataIsNeeded)
{
    const Bytes plain = ToBytes("some data of an imported stream");
    const auto filters = Chain({ASCIIHex});
    int reads = 0;
    CComprStream stream(std::make_unique<Source>(Encode(plain, filters), reads), filters);
    stream.Compress(1);
    // Two digits for each of the 31 bytes and the ">" make 63, known from the length of the source
    // alone.
    EXPECT_EQ(stream.Length(), 2 * plain.size() + 1);
    EXPECT_EQ(reads, 0);
    // The limit counts encoded bytes: 8 hex digits are the 4 letters of "some".
    EXPECT_EQ(stream.Decoded(8), ToBytes("some"));
    EXPECT_EQ(stream.Decoded(), plain);
    // One read for each call of Decoded, so the stream doesn't keep what it has read.
    EXPECT_EQ(reads, 2);

    // Editing needs the data in memory, which costs the third read. Compress can then work at
    // once, and the filter becomes Flate.
    stream.Edit().Write("!");
    EXPECT_EQ(stream.Decode().size(), plain.size() + 1);
    EXPECT_EQ(reads, 3);
    stream.Compress(1);
    EXPECT_EQ(FilterDict(stream.Filters()), "/Filter/FlateDecode");
    EXPECT_EQ(stream.Decoded().back(), '!');
}

TEST(PageContent, KeepsTheTokensOfItsPartsApart)
{
    CStream content;
    WorkBudget bytesLeft(30);
    const auto append = [&](const char* part, const CFilterChain& filters = {}) {
        AppendContent(content, CComprStream(Encode(ToBytes(part), filters), filters), bytesLeft);
    };
    // The empty part adds nothing, not even a separator.
    for (const char* part : {"1 0 0", "", "rg ", "q\n", "Q"}) append(part);
    append("Bob", Chain({Flate}));
    // The text has 35 bytes and exceeds the budget with or without filters. The content must stay
    // as it was before the call.
    for (const auto& filters : {Chain({Flate, RunLength}), CFilterChain()})
        EXPECT_THROW(append("more than thirty bytes all together", filters), CDrvException);
    // A line end is added only where a part doesn't end in white space: after "1 0 0" and "Q", but
    // not after "rg " and "q\n". Without it "0" and "rg" would run together.
    EXPECT_EQ(content.Text(), "1 0 0\nrg q\nQ\nBob");
}
