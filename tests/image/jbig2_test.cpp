/*
 * Checks the JBIG2 decoder against streams that the tests build with the writer, so the picture to
 * expect is known bit by bit. The fixture holds the page: a test draws on it or replaces it, hands
 * the segments to DecodePage, which puts page information of the current size in front, and
 * compares the result with the bits it expects. Segments of the page are numbered from 11, as the
 * page information has 10, and those in globals have 0. Messages gather in one log, from which a
 * test must take those it expects, since leftovers fail it at the end.
 */
#include "core/errors/error_log.h"
#include "image/jbig2/globals.h"
#include "image/jbig2/jbig2_decoder.h"
#include "tests/image/jbig2_writer.h"

#include <bitset>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>

using namespace DOCDRV;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr uint8_t kSymbols = 0, kText = 6, kPatterns = 16, kHalftone = 22, kKeptGeneric = 36, kGeneric = 38,
                  kRefinement = 42, kTables = 53;

// GoogleTest makes a new fixture for each test, so what one does to the page or the log doesn't
// reach the next.
struct JBIG2 : testing::Test {
    // Of the size of the page.
    Bytes Decode(const Bytes& stream, CStreamObj* globals = nullptr)
    {
        return DecodeJBIG2Page(stream, globals, page.Width, page.Height, {&log});
    }
    // The size is read from the page at the time of the call, so a test that replaces the page
    // must do so before it.
    Bytes DecodePage(std::initializer_list<Bytes> segments, CStreamObj* globals = nullptr)
    {
        return Decode(Joined({PageInformation(page), Joined(segments)}), globals);
    }
    // Empties the log as well, so that a loop can check the messages of each round by themselves.
    std::vector<std::string> TakeLog()
    {
        std::vector<std::string> texts;
        for (size_t i = 0; i < log.Count(); ++i) texts.push_back(log.Find(i)->Text);
        log.Clear();
        return texts;
    }
    // This is what makes a test without any check of the log still fail on an unexpected message.
    void TearDown() override { EXPECT_THAT(TakeLog(), IsEmpty()); }

    // The log is built from the lock, so the lock has to be declared first.
    TLockRecord lock;
    CErrorLog log{lock};
    // 157 is 19 * 8 + 5, so rows end within a byte and the unused bits are compared too.
    TScan page{157, 60};
    const TScan text = ScannedPage(157, 60, 8);
    const std::vector<TScan> letters = {Letter(9, 7, 1), Letter(70, 12, 2), Letter(5, 13, 3)};
};

TEST_F(JBIG2, GenericRegionsOfEveryTemplate)
{
    // The contexts, one for each template, in which the bit for a typical row is coded. They are
    // among the contexts of the pixels and share their statistics, so the order of the pixels in a
    // context matters here.
    constexpr int kTypicalRowContexts[] = {0x9B25, 0x0795, 0x00E5, 0x0195};
    for (uint8_t number = 0; number < 4; ++number) {
        for (const bool isSpecial : {false, true}) {
            // Where the first adaptive pixel lies by default: (3, -1) in templates 0 and 1, (2,
            // -1) in 2 and 3.
            const std::pair nominal(number < 2 ? 3 : 2, -1);
            const auto first = isSpecial ? std::pair(-6, 0) : nominal;
            TOffsets pixels = TemplatePixels(number);
            // The moved pixel takes over the place of the old one in the list and so keeps its bit
            // in the context. Adding it at the end instead would give other context numbers than
            // the decoder's.
            std::ranges::replace(pixels, nominal, first);
            CMQEncoder encoder;
            encoder.Generic(text, pixels, isSpecial ? kTypicalRowContexts[number] : -1);
            // Template 0 has four adaptive pixels of two bytes each, the others have one. Its x is
            // written below in any case, since the 3 at the front is wrong for templates 2 and 3.
            Bytes adaptive(kNominalPixels.begin(), kNominalPixels.begin() + (number == 0 ? 8 : 2));
            adaptive[0] = first.first;
            adaptive[1] = first.second;
            // Bits 1 and 2 are the template and bit 3 turns typical rows on. Bit 0 stays clear for
            // arithmetic codes.
            const uint8_t flags = number << 1 | isSpecial << 3;
            const Bytes region = Joined({RegionInformation(text), {flags}, adaptive, encoder.Finish()});
            EXPECT_EQ(DecodePage({Segment(11, kGeneric, region)}), text.Bits) << +number << isSpecial;
        }
    }
}

TEST_F(JBIG2, RegionsAreCombinedWhereTheyLieOnThePage)
{
    const TScan patch = Letter(70, 20, 4);
    for (uint8_t how = 0; how < 5; ++how) {
        // The patch of 70 by 20 sticks out at the left and top, lies inside but not at a byte
        // boundary, sticks out at the right and bottom (100 + 70 > 157, 50 + 20 > 60), and lies
        // wholly beside the page, which must then stay as it was.
        for (const auto& [left, top] : {std::pair(-3, -2), {13, 5}, {100, 50}, {157, 0}}) {
            TScan expected = page;
            for (int y = 0; y < page.Height; ++y) {
                for (int x = 0; x < page.Width; ++x) {
                    const int a = text.At(x, y), b = patch.At(x - left, y - top);
                    const bool isInside = x >= left && x < left + patch.Width && y >= top && y < top + patch.Height;
                    // The operators in the order of their numbers: or, and, xor, xnor, replace.
                    // Outside the patch the page keeps its pixel, which matters for "and", "xnor"
                    // and "replace", where a 0 from the patch isn't neutral.
                    if (isInside ? std::array{a | b, a & b, a ^ b, 1 ^ a ^ b, b}[how] : a) expected.Set(x, y);
                }
            }
            EXPECT_EQ(DecodePage({Segment(11, kGeneric, GenericRegion(text)),
                                  Segment(12, kGeneric, GenericRegion(patch, left, top, how))}),
                      expected.Bits)
                << +how << " at " << left;
        }
    }
}

TEST_F(JBIG2, SegmentsOfNoAndOfUnknownLengthDontEndTheStream)
{
    // The two zero bytes are what ends MMR data of unknown length. Arithmetic data ends in 0xFF
    // 0xAC instead, which the encoder's Finish has already written.
    const Bytes mmr = Joined({RegionInformation(text), {1}, CFaxFile(text, COMPRESSION_CCITTFAX4).Data(), {0, 0}});
    for (const Bytes& region : {GenericRegion(text), mmr}) {
        page = text;
        page.Draw(letters[0], 1, 1);
        // Written by hand, as Segment always gives the true length. The length here is 0xFFFFFFFF,
        // and the number of rows follows the data. The decoder has to find the end and skip those
        // four bytes, or it would miss segment 13 and its letter.
        const Bytes unknown = Joined({Words({12}), {kGeneric, 0, 1}, Words({-1}), region, Words({text.Height})});
        EXPECT_EQ(DecodePage({Segment(11, 5, {}), unknown, Segment(13, kGeneric, GenericRegion(letters[0], 1, 1))}),
                  page.Bits);
        // Only segment 11 is reported, whose type 5 isn't known. It is passed over by its length
        // of 0.
        EXPECT_THAT(TakeLog(), ElementsAre("Unknown JBIG2 segment type!"));
    }
}

TEST_F(JBIG2, AFileMayHaveAllHeadersFirst)
{
    const Bytes information = PageInformation(page), region = Segment(11, kGeneric, GenericRegion(text));
    // A header without references has 11 bytes: 4 for the number, 1 each for type, reference count
    // and page, and 4 for the length. With references the cut would fall too early.
    const auto header = [](const Bytes& segment) { return Bytes(segment.begin(), segment.begin() + 11); };
    const auto data = [](const Bytes& segment) { return Bytes(segment.begin() + 11, segment.end()); };
    // The flags byte of 0 after the signature says that the headers come first and that the number
    // of pages, here 1, is given. Segment 12 is the end of the file and closes the headers, after
    // which the data follow in the same order. Decode is used since the page information is
    // already among them.
    EXPECT_EQ(Decode(Joined({{0x97, 'J', 'B', '2', 13, 10, 26, 10, 0},
                             Words({1}),
                             header(information),
                             header(region),
                             Segment(12, 51, {}),
                             data(information),
                             data(region)})),
              text.Bits);
}

TEST_F(JBIG2, ImagesShareTheirGlobalsWhichAreDecodedOnce)
{
    CJBIG2Globals globals;
    globals.Stream = CComprStream(Segment(0, kSymbols, SymbolDictionary(letters)));
    for (const int x : {-4, 90}) {
        page = TScan(page.Width, page.Height);
        const Bytes region = TextRegion(page, letters, {{1, x, 3}, {0, 20, 55}, {2, 7, 9}});
        EXPECT_EQ(DecodePage({Segment(11, kText, region, {0})}, &globals), page.Bits);
        // Without its source, the second image can only show letters if the symbols decoded for
        // the first were kept.
        globals.Stream = {};
    }
}

// A refinement without references starts from what is on the page, one with a reference from the
// kept region.
TEST_F(JBIG2, RefinesThePageAndKeptRegions)
{
    page = text;
    page.Draw(letters[1], 30, 20);
    Bytes refinement;
    for (const int number : {0, 1}) {
        CMQEncoder encoder;
        encoder.Refinement(page, text, 0, 0, number);
        // Template 0 has two adaptive pixels, both nominally at (-1, -1), hence four bytes of
        // 0xFF. Template 1 has none.
        const Bytes adaptive(number == 0 ? 4 : 0, 0xFF);
        refinement = Joined({RegionInformation(page), {static_cast<uint8_t>(number)}, adaptive, encoder.Finish()});
        EXPECT_EQ(DecodePage({Segment(11, kGeneric, GenericRegion(text)), Segment(12, kRefinement, refinement)}),
                  page.Bits);
    }

    CJBIG2Globals globals;
    globals.Stream = CComprStream(Segment(0, kKeptGeneric, GenericRegion(text)));
    // The refinement is the one left by the last round above, with template 1. The second image
    // shows that refining a kept region doesn't use it up.
    for (int image = 0; image < 2; ++image)
        EXPECT_EQ(DecodePage({Segment(11, kRefinement, refinement, {0})}, &globals), page.Bits);
}

TEST_F(JBIG2, DictionariesRefineTheSymbolsOfOthers)
{
    const TScan refined = Letter(10, 8, 5);
    CMQEncoder encoder;
    encoder.Integer("DH", refined.Height);
    encoder.Integer("DW", refined.Width);
    // One instance means that a single symbol is refined, so its ID and offsets follow directly.
    // With more, the codes are those of a text region, as in the next test.
    encoder.Integer("AI", 1);
    // Two bits, since the IDs count the three symbols of the other dictionary and the new one.
    encoder.SymbolID(0, 2);
    encoder.Integer("RDX", 1);
    encoder.Integer("RDY", -1);
    encoder.Refinement(refined, letters[0], 1, -1);
    encoder.Integer("DW", std::nullopt);
    // Runs alternate between symbols left out and exported, beginning with those left out. Of the
    // four, the first two are dropped, which leaves letters[2] as 0 and the refined one as 1.
    for (const int run : {2, 2}) encoder.Integer("EX", run);
    // Of the flags 0x1002, bit 1 allows refinement and bit 12 chooses its template 1, which needs
    // no adaptive pixels after the nominal ones. Then come the counts of exported and new symbols,
    // 2 and 1.
    const Bytes second = Joined({{0x10, 0x02}, kNominalPixels, Words({2, 1}), encoder.Finish()});
    const Bytes region = TextRegion(page, {letters[2], refined}, {{1, 4, 4}, {0, 50, 9}});
    EXPECT_EQ(DecodePage({Segment(11, kSymbols, SymbolDictionary(letters)), Segment(12, kSymbols, second, {11}),
                          Segment(13, kText, region, {12})}),
              page.Bits);
}

TEST_F(JBIG2, DictionariesPutSymbolsTogether)
{
    TScan pair(16, 15);
    CMQEncoder encoder;
    encoder.Integer("DH", pair.Height);
    encoder.Integer("DW", pair.Width);
    encoder.Integer("AI", 2);
    encoder.Integer("DT", 0);
    // Both values are coded as distances from the strip before. The first instance is at (0, 0),
    // so those of the second are its coordinates, 10 and 1; a third instance would need real
    // differences.
    for (const auto& [symbol, x, y] : {TInstance{0, 0, 0}, {2, 10, 1}}) {
        encoder.Integer("DT", y);
        encoder.Integer("FS", x);
        encoder.SymbolID(symbol, 2);
        encoder.Integer("RI", 0);
        encoder.Integer("DS", std::nullopt);
        pair.Draw(letters[symbol], x, y);
    }
    encoder.Integer("DW", std::nullopt);
    // Leaves out the three letters and exports only the pair, which makes it symbol 0 of the text
    // region.
    for (const int run : {3, 1}) encoder.Integer("EX", run);
    const Bytes second = Joined({{0x10, 0x02}, kNominalPixels, Words({1, 1}), encoder.Finish()});
    const Bytes region = TextRegion(page, {pair}, {{0, 50, 9}});
    EXPECT_EQ(DecodePage({Segment(11, kSymbols, SymbolDictionary(letters)), Segment(12, kSymbols, second, {11}),
                          Segment(13, kText, region, {12})}),
              page.Bits);
}

TEST_F(JBIG2, HuffmanCodedSymbolsAndText)
{
    page = TScan(8, 3);
    // The code 0 and a bit for the values 0 and 1, 10 and a bit for 2 and 3.
    const Bytes table = Joined({{0x02}, Words({0, 4}), FromBits("01 1  10 1  00 10")});
    // A height of 2, widths of 1 and 2, their rows as they are, and both exported.
    const Bytes symbols =
        Joined({{0, 0x0D}, Words({2, 2}), FromBits("100  10 10 111111  0 0000 | 110 | 101 | 0 0000  0 0010")});
    // Only the run code for a length of 1 is used. A strip at 1 has the second symbol at 3, and a gap of 2 to the
    // first.
    const Bytes ids = FromBits("0000 0001" + std::string(33 * 4, '0') + "0 0");
    // The standard table for strips has no code for 0. The first 0 stands for 1, which is
    // subtracted, so counting starts at -1, and 10 0 adds 2 to reach row 1. After 3 for the first
    // position and the ID 1, the symbol of width 2 ends at 4, and the gap of 2 puts the other at
    // 6.
    const Bytes region = Joined(
        {RegionInformation(page), {0, 0x11, 0, 0}, Words({2}), ids, FromBits("0  10 0  00 0000011  1  11010  0  01")});
    EXPECT_EQ(DecodePage({Segment(11, kTables, table), Segment(12, kSymbols, symbols, {11}),
                          Segment(13, kText, region, {12})}),
              FromBits("00000000 00010010 00001010"));
}

TEST_F(JBIG2, TextRefinesTheSymbolsThatItShows)
{
    const std::vector<TScan> symbols = {letters[0], letters[2]};
    const TScan refined = Letter(10, 8, 5); // one wider and one higher than the first
    page.Draw(refined, 3, 0);
    CMQEncoder encoder;
    for (const auto& [name, value] : {std::pair("DT", 0), {"DT", 0}, {"FS", 3}}) encoder.Integer(name, value);
    encoder.SymbolID(0, 1);
    // The offsets to the reference are half the growth, rounded down, plus RDX and RDY. Here 1 / 2
    // gives 0, so the refinement below is coded without an offset.
    for (const auto& [name, value] : {std::pair("RI", 1), {"RDW", 1}, {"RDH", 1}, {"RDX", 0}, {"RDY", 0}})
        encoder.Integer(name, value);
    encoder.Refinement(refined, symbols[0]);
    encoder.Integer("DS", std::nullopt);
    const Bytes coded = Joined({RegionInformation(page), {0x80, 0x12}, Words({1}), encoder.Finish()});

    // The same in Huffman codes, where the refinement has bytes of its own, whose count comes first.
    CMQEncoder pixels;
    pixels.Refinement(refined, symbols[0]);
    const Bytes refinement = pixels.Finish();
    // The code 10 and eight bits stand for 16 to 271, so the refinement must have a size in that
    // range. One of 20 bytes would be written as 10 00000100.
    const std::string size = std::bitset<8>(refinement.size() - 16).to_string();
    const Bytes ids = FromBits("0000 0001" + std::string(33 * 4, '0') + "0 0");
    const Bytes huffman = Joined({RegionInformation(page),
                                  {0x80, 0x13, 0, 0},
                                  Words({1}),
                                  ids,
                                  FromBits("0  0  00 0000011  0  1  110 110 0 0  10 " + size),
                                  refinement,
                                  FromBits("01")});
    for (const Bytes& region : {coded, huffman})
        EXPECT_EQ(DecodePage({Segment(11, kSymbols, SymbolDictionary(symbols)), Segment(12, kText, region, {11})}),
                  page.Bits);
}

TEST_F(JBIG2, HalftonesPlaceAPatternForEachValue)
{
    page = TScan(8, 2);
    // Four patterns of 2 by 2 side by side, with 0, 1, 2 and 4 black pixels.
    TScan patterns(8, 2), high(4, 1), low(4, 1);
    patterns.Bits = FromBits("00 10 11 11  00 00 00 11");
    high.Bits = FromBits("1010"); // the values 3, 0, 2 and 1 in the Gray code
    low.Bits = FromBits("0011");
    const auto mmr = [](const TScan& scan) { return CFaxFile(scan, COMPRESSION_CCITTFAX4).Data(); };
    const Bytes dictionary = Joined({{1, 2, 2}, Words({3}), mmr(patterns)});
    // The high plane comes first. Each bit of the low one is combined by xor with the high one, so
    // 1 and 0 give 3, while 1 and 1 give 2. The grid vector is in 1/256 of a pixel: the bytes 2, 0
    // are 512, a step of 2 pixels, with no step down.
    const Bytes region = Joined({RegionInformation(page), {1}, Words({4, 1, 0, 0}), {2, 0, 0, 0}, mmr(high), mmr(low)});
    EXPECT_EQ(DecodePage({Segment(11, kPatterns, dictionary), Segment(12, kHalftone, region, {11})}),
              FromBits("11 00 11 10  11 00 00 00"));

    // The same in arithmetic codes. The first adaptive pixel is one pattern to the left.
    CMQEncoder coded, planes;
    TOffsets pixels = TemplatePixels(0);
    std::ranges::replace(pixels, std::pair(3, -1), std::pair(-2, 0));
    coded.Generic(patterns, pixels);
    // One encoder for both planes, since the contexts aren't reset between them.
    planes.Generic(high);
    planes.Generic(low);
    const Bytes codedDictionary = Joined({{0, 2, 2}, Words({3}), coded.Finish()});
    const Bytes codedRegion =
        Joined({RegionInformation(page), {0}, Words({4, 1, 0, 0}), {2, 0, 0, 0}, planes.Finish()});
    EXPECT_EQ(DecodePage({Segment(11, kPatterns, codedDictionary), Segment(12, kHalftone, codedRegion, {11})}),
              FromBits("11 00 11 10  11 00 00 00"));
}

TEST_F(JBIG2, ACutRegionKeepsItsFirstRows)
{
    Bytes stream = Segment(11, kGeneric, GenericRegion(text));
    // The header still gives the full length, so the data end before the decoder has all rows.
    stream.resize(stream.size() * 2 / 3);
    const Bytes bits = DecodePage({stream});
    const auto cut = std::ranges::mismatch(bits, text.Bits).in1;
    EXPECT_GT(cut - bits.begin(), bits.size() / 3);
    // From the first difference on, all must be blank. The log must be empty too, as TearDown
    // checks: a cut region counts as no error.
    EXPECT_EQ(std::count(cut, bits.end(), 0), bits.end() - cut);
}

TEST_F(JBIG2, AHostileSegmentEndsTheStreamAndKeepsThePage)
{
    const Bytes dictionary = Joined({{0, 0}, kNominalPixels});
    CMQEncoder tall;
    tall.Integer("DH", INT32_MAX);
    tall.Integer("DW", INT32_MAX);
    // In order: 0x1FFFFFFF references, a region of 2^30 by 2^30, one of no width but huge height,
    // a table over all 32-bit values, a table line with a range of 200 bits, 2^32 - 1 new symbols,
    // a symbol of huge size, 1000 symbols without any data, a pattern count that wraps to 0 when 1
    // is added, patterns of no width, a halftone whose reference isn't a pattern dictionary, and a
    // refinement of a segment that doesn't exist.
    const Bytes kCases[] = {
        Joined({Words({12}), {kText}, Words({0xFFFFFFFF, 0, 0})}), // references
        Segment(12, kGeneric, Joined({Words({1 << 30, 1 << 30, 0, 0}), {0, 0}, kNominalPixels})),
        Segment(12, kGeneric, Joined({Words({0, INT32_MAX, 0, 0}), {0, 0}, kNominalPixels})),
        Segment(12, kTables, Joined({{0}, Words({INT32_MIN, INT32_MAX})})),
        Segment(12, kTables, Joined({{0x7E}, Words({0, 1}), {1, 200, 0, 0}})),
        Segment(12, kSymbols, Joined({dictionary, Words({1, 0xFFFFFFFF})})),
        Segment(12, kSymbols, Joined({dictionary, Words({1, 1}), tall.Finish()})),
        Segment(12, kSymbols, Joined({{0, 1}, Words({1000, 1000})})),
        Segment(12, kPatterns, Joined({{0, 1, 1}, Words({0xFFFFFFFF})})),
        Segment(12, kPatterns, Joined({{0, 0, 1}, Words({1})})),
        Segment(12, kHalftone, Joined({RegionInformation(page), {0}, Words({1, 1, 0, 0, 0})}), {11}),
        Segment(12, kRefinement, Joined({RegionInformation(page), {1}}), {99}),
    };
    for (const Bytes& hostile : kCases) {
        SCOPED_TRACE(&hostile - kCases);
        // Segment 13 would change the picture, so equality with the text shows both that segment
        // 11 was kept and that nothing after the bad one was read.
        EXPECT_EQ(DecodePage({Segment(11, kGeneric, GenericRegion(text)), hostile,
                              Segment(13, kGeneric, GenericRegion(letters[1]))}),
                  text.Bits);
        EXPECT_THAT(TakeLog(), ElementsAre("Error reading image!"));
    }
    // Instances end with the data.
    DecodePage({Segment(11, kText, Joined({RegionInformation(page), {0, 0}, Words({0xFFFFFFFF})}))});
}

} // namespace
