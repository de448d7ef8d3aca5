/*
 * Builds small Type 1 fonts from readable charstring text and checks what the reader makes of
 * them: outlines, widths, encodings and errors. Entry encrypts one charstring, and Program sets
 * such entries into a whole file with a clear header and a hexadecimal encrypted part. The tests
 * but the last vary the glyph X, the subroutines or the header and load the result as a CType1.
 * Some also write the font again and load that copy, which checks reader and writer against each
 * other. The last test takes installed fonts instead.
 */
#include "core/base/bytes.h"
#include "core/bytes/hex.h"
#include "core/bytes/read_file.h"
#include "font/type1/type1.h"
#include "tests/font/engine_test.h"

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

struct Type1 : EngineTest {
    // Gives one entry as the private part holds it: the length in bytes, the encrypted charstring
    // and the closing mark. The words of the text are numbers or names from the table; "div", for
    // example, stands for the two bytes 12 12.
    static std::string Entry(const std::string& text)
    {
        static const TOperators operators = {
            {"hlineto", {6}},  {"callsubr", {10}},  {"return", {11}},  {"hsbw", {13}},
            {"endchar", {14}}, {"rmoveto", {21}},   {"seac", {12, 6}}, {"sbw", {12, 7}},
            {"div", {12, 12}}, {"other", {12, 16}}, {"pop", {12, 17}}, {"setcurrentpoint", {12, 33}},
        };
        Bytes data = Assemble(text, operators, 255, 4);
        // Decryption of a charstring drops its first four bytes, so four are put in front. This
        // has to come before the encryption, and they count in the length.
        data.insert(data.begin(), 4, 0);
        EncryptType1(data, kCharStringKey);
        return std::to_string(data.size()) + " -| " + std::string(TextOf(data)) + " |-\n";
    }

    // A PFA file with the glyphs A, acute, a.sc and the one that is given, X.
    static std::string Program(const std::string& glyph, const std::string& header = "",
                               const std::vector<std::string>& subrs = {"return"})
    {
        // The four letters in front are what decryption of this part discards; without them it
        // would eat the start of "/Subrs".
        std::string text = "zzzz/Subrs " + std::to_string(subrs.size()) + " array\n";
        for (size_t i = 0; i < subrs.size(); ++i) text += "dup " + std::to_string(i) + " " + Entry(subrs[i]);
        text += "/CharStrings 5 dict dup begin\n/a.sc " + Entry("0 1 hsbw endchar") + "/A " +
                Entry("10 500 hsbw 1 hlineto endchar") + "/acute " + Entry("30 300 hsbw 2 hlineto endchar") + "/X " +
                Entry(glyph) + "end mark currentfile closefile\n";
        Bytes encrypted(text.begin(), text.end());
        EncryptType1(encrypted, kEexecKey);
        // The notice holds the word "eexec" too, so a reader that stops at its first occurrence
        // would decrypt from the wrong place.
        return "%!PS-AdobeFont-1.0: F\n/Notice (eexec) def /FontName /F def " + header + "\ncurrentfile eexec\r\n" +
               BinToHex(encrypted) + "\n" + std::string(512, '0') + "\ncleartomark\n";
    }
};

TEST_F(Type1, DrawsCharStringsAndChangesTheirWidths)
{
    // A flex: the first move goes to the reference point (5, 0), and the six others add (1, 1)
    // each. They become the points (6, 1) to (11, 6) of two curves.
    const std::string flex = "0 1 other 5 0 rmoveto 0 2 other " + Repeated("1 1 rmoveto 0 2 other", 6) +
                             "50 11 6 3 0 other pop pop setcurrentpoint ";
    // The width 1000 9 div is 111.1, read as 111. The 22 operands before "12 other" must leave the
    // stack each time, as three lots would overflow it. In seac the accent moves by 10 + 100 - 30
    // = 80, so acute, which starts at 30, begins at 110. A code outside the encoding leaves no
    // outline but keeps the width.
    const struct {
        std::string charString, path;
        int width;
    } cases[] = {
        {"5 1000 9 div hsbw 0 1 3 other pop callsubr 3 hlineto endchar", "M5,0 L8,0", 111},
        {"5 6 700 0 sbw " + Repeated(Repeated("1", 22) + "22 12 other", 3) + "3 hlineto endchar", "M5,6 L8,6", 700},
        {"0 90 hsbw " + flex + "1 hlineto endchar", "M0,0 C6,1 C7,2 C8,3 C9,4 C10,5 C11,6 L12,6", 90},
        {"10 500 hsbw 30 100 200 65 194 seac", "M10,0 L11,0 M110,200 L112,200", 500},
        {"10 500 hsbw 30 100 200 65 -1 seac", "", 500},
    };
    for (const auto& [charString, path, width] : cases) {
        SCOPED_TRACE(charString);
        const CType1 font(BytesOf(Program(charString)), log);
        const uint16_t glyph = font.FindGlyph('X');
        EXPECT_EQ(Path(font, glyph), path);
        EXPECT_EQ(font.GetGlyphWidth(glyph), width);

        // Only the width is to change. The glyph is looked up in the copy by its old index, so the
        // order of the glyphs has to stay as well.
        const TSubsetGlyph wider{glyph, 0, 0, 2000};
        const CType1 copy(font.WriteFontProgram({&wider, 1}).Data, log);
        EXPECT_EQ(Path(copy, glyph), path);
        EXPECT_EQ(copy.GetGlyphWidth(glyph), 2000);
    }
}

TEST_F(Type1, CanGetASpace)
{
    const TSubsetGlyph blank{kBlankGlyph, ' ', ' ', 250};
    Bytes program = CType1(BytesOf(Program("0 90 hsbw 1 hlineto endchar")), log).WriteFontProgram({&blank, 1}).Data;
    const CType1 copy(program, log);
    const uint16_t space = copy.FindGlyph(' ');
    EXPECT_EQ(copy.GlyphName(space), "space");
    EXPECT_EQ(copy.GetGlyphWidth(space), 250);
    EXPECT_EQ(Path(copy, space), "");
    EXPECT_EQ(Path(copy, copy.FindGlyph('X')), "M0,0 L1,0");
    const Bytes text = SplitType1Program(program).Private;
    // Program announces 5 entries, and the added space makes 6.
    EXPECT_THAT(std::string(TextOf(text)), testing::HasSubstr("/CharStrings 6 dict"));
    // As the other glyphs, so that readers don't take this one for the last.
    EXPECT_THAT(std::string(TextOf(text)), testing::ContainsRegex("/space [0-9]+ -\\| [^|]+ \\|-\nend"));
}

TEST_F(Type1, RefusesAFileWithADamagedGlyphButDrawsTheRestOfAnEmbeddedProgram)
{
    // Subroutine 0 calls itself. Each of 1 to 7 calls the next one 100 times, which makes 100^7
    // calls of number 8 at a depth that no recursion limit catches. Number 9 is the first that
    // doesn't exist.
    std::vector<std::string> subrs = {"0 callsubr"};
    for (int next = 2; next < 9; ++next) subrs.push_back(Repeated(std::to_string(next) + " callsubr", 100));
    subrs.emplace_back("return");
    // The last case builds X, whose code is 88, out of itself.
    const struct {
        std::string charString;
        int32_t error;
        std::string logged;
    } cases[] = {
        {Repeated("1", 32), Error::StackOverflow, "Type1 font causes a stack overflow!"},
        {"1 rmoveto", Error::StackUnderflow, "Type1 font causes a stack underflow!"},
        {"0 callsubr", Error::StackOverflow, "Type1 font exceeds maximum recursion depth!"},
        {"1 callsubr", Error::ErrorReadingFont, "Error reading font!"}, // would take for ever
        {"9 callsubr", Error::ErrorReadingFont, "Error reading font!"},
        {"1 0 div", Error::ErrorReadingFont, "Error reading font!"},
        {"0 0 0 88 88 seac", Error::ErrorReadingFont, "Error reading font!"},
    };
    for (const auto& [charString, error, logged] : cases) {
        const std::string program = Program("0 500 hsbw 1 hlineto " + charString, "", subrs);
        EXPECT_EQ(ErrorOf([&] { CType1(BytesOf(program), log); }), error) << charString;
        const CType1 font(BytesOf(program), log, TType1Origin::Embedded);
        // The line drawn before the error is dropped too, so no half glyph appears.
        EXPECT_EQ(Path(font, font.FindGlyph('X')), "");
        EXPECT_EQ(Logged(), logged);
        EXPECT_EQ(Path(font, font.FindGlyph('A')), "M10,0 L11,0");
    }
}

TEST_F(Type1, ReadsItsHeader)
{
    const std::string glyph = "0 400 hsbw 0 100 rmoveto 1 hlineto endchar";
    // Both forms put X at code 2; 2#10 is the number 10 in base 2.
    for (const std::string encoding :
         {"[/.notdef /.notdef /X] def", "256 array 0 1 255 {1 index exch /.notdef put} for dup 2#10 /X put def"}) {
        const CType1 font(BytesOf(Program(glyph, "/Encoding " + encoding)), log);
        EXPECT_EQ(font.GlyphName(font.FindGlyphByCode(2)), "X");
        EXPECT_EQ(font.FindGlyphByCode('A'), 0);
        EXPECT_EQ(font.Info().LastChar, 2);
        // The glyph a.sc must not pass for a plain "a".
        EXPECT_EQ(font.FindGlyph('a'), 0);
    }
    // The matrix slants by 0.0002 / 0.001 = 0.2, so a point at height 100 moves 20 to the right.
    const CType1 slanted(BytesOf(Program(glyph, "/FontMatrix [1.0E-3 0 0.0002 0.001 0 0] def /FontBBox {0 0 0 0}")),
                         log);
    EXPECT_EQ(Path(slanted, slanted.FindGlyph('X')), "M20,100 L21,100");
    EXPECT_EQ(slanted.GetGlyphWidth(slanted.FindGlyph('X')), 400);
    // A box of zeros is replaced by one from the glyphs: acute reaches 32 to the right, and X is
    // 100 high.
    EXPECT_EQ(slanted.Info().BoundingBox, (std::array<int16_t, 4>{0, 0, 32, 100}));

    const auto errorOf = [&](const std::string& header) {
        return ErrorOf([&] { ReadType1HeaderInfo(BytesOf(Program(glyph, header))); });
    };
    EXPECT_EQ(errorOf("/Blend 3 dict def"), Error::MultipleMasterFontsNotSupported);
    // Codes end at 255.
    EXPECT_EQ(errorOf("/Encoding 256 array dup 256 /X put def"), Error::FontContainsInvalidOrDamagedEncoding);
}

TEST_F(Type1, WritesTheWholeProgramFromEitherKindOfFile)
{
    const CType1 segments(ReadFile("/usr/share/fonts/X11/Type1/C059-Bold.pfb"), log);
    const CType1 binary(ReadFile("/usr/share/fonts/type1/urw-base35/C059-Bold.t1"), log);
    EXPECT_EQ(segments.Info().Name, "C059-Bold");
    EXPECT_EQ(segments.Info().Weight, 700);
    EXPECT_EQ(segments.GetGlyphWidth(segments.FindGlyph('H')), 870);

    for (const CType1* const font : {&segments, &binary}) {
        TType1FontFile file = font->WriteFontProgram();
        const CType1 copy(file.Data, log);
        EXPECT_EQ(Path(copy, copy.FindGlyph(U'é')), Path(segments, segments.FindGlyph(U'é')));
        // Nothing follows the encrypted part, so the rest of the data must be as long as Length2.
        const auto encrypted = std::span(file.Data).subspan(file.Length1);
        ASSERT_EQ(encrypted.size(), file.Length2);
        // This decrypts within file.Data, so the copy is loaded and compared before it.
        DecryptType1(encrypted, kEexecKey);
        EXPECT_TRUE(TextOf(encrypted).ends_with("closefile\n"));
    }
}

} // namespace
