/*
 * Tests the parser of CMaps and the lookups on its result: cutting text into codes of one to four
 * bytes, and mapping codes to CIDs or to Unicode text. Small CMaps are written out in the tests
 * and parsed, and the results are compared as strings. The later tests cover a CMap built on
 * another, damaged entries in strict and tolerant parsing, and reading the header alone.
 */
#include "font/cmap/cmap_parser.h"
#include "tests/font/engine_test.h"

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

using CMap = EngineTest;

// The CIDs of a text, each with the length of its code.
std::string Decoded(const CCMap& cmap, std::string_view text)
{
    // A code has to be at least one byte long even when it is invalid, or this loop would never
    // end.
    std::string all;
    while (!text.empty()) {
        const TCMapCode code = cmap.DecodeCode(BytesOf(text));
        all += std::to_string(cmap.MapCode(code.Value)) + "/" + std::to_string(code.Length) + " ";
        text.remove_prefix(code.Length);
    }
    return all;
}

// The word none tells a code without a mapping from one that maps to an empty text.
std::u16string TextOfCode(const CCMap& cmap, uint32_t code)
{
    std::u16string text;
    return cmap.MapCodeToUnicode(code, text) ? text : u"none";
}

TEST_F(CMap, TellsCodesOfOneToFourBytesApart)
{
    const auto cmap = ParseCMap(BytesOf(R"(
        3 begincodespacerange <00> <80> <8140> <fefe> <81308130> <fe39fe39> endcodespacerange
        1 beginnotdefrange <00> <1f> 9 endnotdefrange
        3 begincidrange <20> <7e> 1 <8140> <817e> 100 <82308130> <82308139> 500 endcidrange)"));
    // Ranges are checked byte by byte: 0x30 can't follow 0x82 in a two-byte code, so 82 30 81 32
    // is read as four bytes and gives 500 + 2. The code 05 gets its CID from the notdef range, 7F
    // is valid but unmapped, and the last 81 is cut short.
    EXPECT_EQ(Decoded(*cmap, "!\x81\x41\x82\x30\x81\x32\x05\x7F\x81"), "2/1 101/2 502/4 9/1 0/1 0/1 ");
    EXPECT_EQ(cmap->DecodeCodeUnits(u"\x8230\x8132").Length, 2);
    EXPECT_FALSE(cmap->HasIrregularities() || cmap->HasImplicitRanges());
    EXPECT_EQ(Decoded(*CCMap::Identity(), "\1\2\3"), "258/2 0/1 ");

    const auto undeclared = ParseCMap(BytesOf("begincodespacerange <0000> <ffff> endcodespacerange "
                                              "begincidchar <41> 7 endcidchar"));
    // The one-byte code 41 lies outside the declared range, yet its mapping makes it a code, so AA
    // is two codes and not 4141.
    EXPECT_EQ(Decoded(*undeclared, "AA"), "7/1 7/1 ");
    EXPECT_TRUE(undeclared->HasImplicitRanges());
}

TEST_F(CMap, MapsCodesToTexts)
{
    // The code 14 is 4 after 10 and gives 1E + 4 = 22, the quotation mark; 15 is replaced by the
    // later bfchar. The list for 20 to ff ends after two texts, so 22 has none. A range that runs
    // backwards and a huge one with an empty list add nothing.
    const auto cmap = ParseCMap(BytesOf(R"(beginbfrange
        <10> <19> <001E>  <20> <ff> [<0041> <00420043>]  <30> <31> <D835DD38>  <45> <40> <0058>
        <00000000> <ffffffff> [] endbfrange beginbfchar <15> <0059> endbfchar)"));
    const std::pair<uint32_t, std::u16string> cases[] = {
        {0x14, u"\""}, {0x15, u"Y"}, {0x16, u"$"}, {0x21, u"BC"}, {0x22, u"none"}, {0x31, u"𝔹"}, {0x42, u"none"},
    };
    for (const auto& [code, text] : cases) EXPECT_EQ(TextOfCode(*cmap, code), text) << code;
    EXPECT_EQ(cmap->MapCodeToCharacter(0x30), U'𝔸');
    EXPECT_EQ(cmap->FindSpaceCode(), 0x12U);
}

TEST_F(CMap, BuildsOnAnother)
{
    const auto text = BytesOf("/Base usecmap /WMode 1 def begincidchar <0041> 1000 endcidchar");
    EXPECT_EQ(ErrorOf([&] { ParseCMap(text); }), Error::RequiredBaseCmapFileNotFound);
    TCMapOptions options;
    options.LoadBase = [](std::string_view) {
        return ParseCMap(BytesOf("begincodespacerange <0000> <ffff> endcodespacerange "
                                 "begincidrange <0000> <00ff> 1 endcidrange"));
    };
    const auto cmap = ParseCMap(text, options);
    // The base supplies the code lengths and the CIDs 65 and 67; only 0041 is replaced. The length
    // is given because the text contains zero bytes.
    EXPECT_EQ(Decoded(*cmap, {"\0@\0A\0B", 6}), "65/2 1000/2 67/2 ");
    EXPECT_TRUE(cmap->IsVertical());
}

TEST_F(CMap, DamagedEntriesFailAFileAndArePassedOverInADocument)
{
    TCMapOptions tolerant;
    tolerant.IsTolerant = true;
    for (const std::string entry : {"<1> <0041>", "<0102030405> <0041>", "<01> <41>", ") } \f", "<01> <>"}) {
        // The good entry has a block of its own, which tolerant parsing must still reach after the
        // bad one.
        const std::string text = "beginbfchar " + entry + " endbfchar beginbfchar <02> <0042> endbfchar";
        EXPECT_EQ(ErrorOf([&] { ParseCMap(BytesOf(text)); }), Error::ErrorLoadingCMapFile) << entry;
        EXPECT_EQ(TextOfCode(*ParseCMap(BytesOf(text), tolerant), 2), u"B") << entry;
    }
    EXPECT_EQ(ErrorOf([&] { ParseCMap(BytesOf("beginusematrix")); }), Error::UseMatrixNotAllowed);
}

TEST_F(CMap, ReadsItsHeaderInBothForms)
{
    for (const std::string collection : {"<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>> def",
                                         "3 dict dup begin /Registry (Adobe) def /Ordering (Japan1) def "
                                         "/Supplement 2 def end def"}) {
        // The text breaks off inside the first range, which does no harm because the header ends
        // before it.
        const TCMapInfo info = ReadCMapHeader(BytesOf("%%Title: (A title)\n/H usecmap /CIDSystemInfo " + collection +
                                                      " /CMapName /V def 1 begincidrange <21"));
        EXPECT_EQ(info.Name + " " + info.UseCMapName + " " + info.Title, "V H A title");
        EXPECT_EQ(info.Collection.GetUCS2CMapName(), "Adobe-Japan1-UCS2");
    }
    EXPECT_EQ(ErrorOf([] { ReadCMapHeader(BytesOf("/CMapName /V def")); }), Error::ErrorLoadingCMapFile);
}

} // namespace
