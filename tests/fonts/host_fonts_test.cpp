/*
 * Checks how fonts and CMaps of the host are found, listed, selected and written into documents,
 * through the public functions and at times the core behind them. The fixture opens a document
 * with one page and makes a directory of its own, which tests fill with copies, links or handmade
 * fonts. A typical test adds search paths, selects fonts by name and style and compares the names
 * of what was found. Others write text, close the document and let outside tools tell which fonts
 * and what text the file holds. Search paths outlive a document, so some tests go on with a second
 * one without adding them again.
 */
#include "core/errors/error.h"
#include "font/truetype/sfnt_fields.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/host_fonts.h"
#include "tests/document_test.h"
#include "tests/font_files.h"
#include "tests/picture.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <ranges>

using namespace Corvane;
using namespace DRV_FONT;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
namespace fs = std::filesystem;

namespace {

constexpr const char* kCMaps = "/usr/share/poppler/cMap";
constexpr const char* kJapaneseFonts = "/usr/share/fonts/opentype/ipafont-gothic";
// The two double-byte codes 93 FA and 96 7B, which read as 日本.
constexpr const char* kJapanInShiftJIS = "\x93\xFA\x96\x7B";

struct HostFonts : DocumentTest {
    // The directory is named after the output file of the test, which keeps it apart from those of
    // others. The member is initialized before this body runs, so it can be created here.
    HostFonts()
    {
        Create();
        pdfAppend(pdf);
        fs::create_directory(directory);
    }
    ~HostFonts() override { fs::remove_all(directory); }

    CPDFCore& Core() { return static_cast<CPDFCore&>(*pdf); }
    // Negative handles are error codes. They give an empty name, which the tables of cases use for
    // "not found".
    std::string NameOf(int32_t handle) { return handle < 0 ? "" : Core().In<CPDFFonts>().Font(handle).Info().Name; }
    // The tool reads the finished file, so the document has to be closed before.
    std::string Fonts() const { return OutputOf(std::string("pdffonts ") + file.Path()); }

    const fs::path directory = std::string(file.Path()) + "-fonts";
};

} // namespace

TEST_F(HostFonts, AreFoundByTheirNamesAndStyles)
{
    for (const std::string& path : {kDejaVuDirectory, kURWOpenType, kURWPrinterFonts})
        pdfAddFontSearchPathA(pdf, path.c_str(), 0);
    // The weight is in the bits from 20 up and the style flags are below, so 900 << 20 asks for
    // the heaviest. The first function wants the name of a family; the other also takes
    // "dejavusans mono bold", whatever its case and spaces, and falls back to the regular font
    // where no light one exists.
    const struct {
        const char* name;
        int32_t style;
        const char* exact; // by family name
        const char* any;
    } cases[] = {
        {"DejaVu Sans", PDF_FONT_STYLE_BOLD, "DejaVuSans-Bold", "DejaVuSans-Bold"},
        {"DejaVu Sans", 0, "DejaVuSans", "DejaVuSans"},
        {"DejaVu Serif", 900 << 20 | PDF_FONT_STYLE_ITALIC, "DejaVuSerif-BoldItalic", "DejaVuSerif-BoldItalic"},
        {"DejaVu Serif", 200 << 20, "", "DejaVuSerif"}, // a font can't be made lighter
        {"dejavusans mono bold", 0, "", "DejaVuSansMono-Bold"},
        {"C059", PDF_FONT_STYLE_ITALIC, "C059-Italic", "C059-Italic"},
        {"Helvetica", 0, "Helvetica", "Helvetica"},
    };
    for (const auto& c : cases) {
        const int32_t handle = pdfSetFontA(pdf, c.name, c.style, 10, 1, PDF_CP_1252);
        EXPECT_EQ(NameOf(handle), c.exact) << c.name;
        // The same request has to give the same handle and not load the font again.
        EXPECT_EQ(pdfSetFontA(pdf, c.name, c.style, 10, 1, PDF_CP_1252), handle) << c.name;
        EXPECT_EQ(NameOf(pdfSetFontExA(pdf, c.name, c.style, 10, 1, PDF_CP_1252)), c.any) << c.name;
    }

    // From here on just Type 1 fonts are searched. P052 is then refused for Unicode but works with
    // a code page, and DejaVu Sans Mono, which is there as TrueType, is no longer found.
    pdfSetFontSearchOrderEx(pdf, PDF_FONT_SOURCE_TYPE1, PDF_FONT_SOURCE_NONE, PDF_FONT_SOURCE_NONE, 9);
    EXPECT_EQ(pdfSetFontA(pdf, "P052", 0, 10, 1, PDF_CP_UNICODE), Error::Type1WithoutUnicode);
    EXPECT_EQ(NameOf(pdfSetFontA(pdf, "P052", 0, 10, 1, PDF_CP_1252)), "P052-Roman");
    EXPECT_EQ(pdfSetFontA(pdf, "DejaVu Sans Mono", 0, 10, 1, PDF_CP_1250), Error::NamedFontNotFound);

    // An order that is handed over counts instead of the one set above, so a TrueType font is
    // found again. The part of the name after the comma is its style.
    const int32_t order[] = {PDF_FONT_SOURCE_TRUETYPE};
    const std::string_view name = "DejaVuSerif,Bold";
    EXPECT_EQ(Core().In<CPDFHostFonts>().FindProgram(order, name, BuildFamilyNameAndStyle(nullptr, name))->Info().Name,
              "DejaVuSerif-Bold");
}

TEST_F(HostFonts, ComeNearestToEachStyleWhateverWasChosenBefore)
{
    for (const std::string& path : {kURWOpenType, kURWPrinterFonts}) pdfAddFontSearchPathA(pdf, path.c_str(), 0);
    for (const int32_t codePage : {PDF_CP_UNICODE, PDF_CP_1252}) {
        // Bold comes first, so that the regular request would show if the earlier choice still had
        // an influence. The family has no regular weight, and Light is the nearest.
        for (const auto& [style, name] :
             {std::pair(int32_t{PDF_FONT_STYLE_BOLD}, "URWBookman-Demi"), {0, "URWBookman-Light"}}) {
            EXPECT_EQ(NameOf(pdfSetFontA(pdf, "URW Bookman", style, 10, 1, codePage)), name);
            pdfWriteTextA(pdf, 50, 700, "a");
        }
    }
    pdfEndPage(pdf);
    Close();
    // The family is there as OpenType and as Type 1. The spaces in the pattern matter, as "Type
    // 1C" is the kind that is wanted.
    EXPECT_THAT(Fonts(), testing::Not(HasSubstr(" Type 1 "))) << "those would go into the file whole";
}

TEST_F(HostFonts, OfOneFamilyAreAlsoFoundByNamesOfTheirOwn)
{
    // "Book" is the name for the Macintosh, and the other one that for Windows.
    for (const auto& [name, weight] : {std::pair("Book Black", 900), {"Book", 400}, {"Book Semi", 600}}) {
        const auto size = static_cast<int>(strlen(name));
        CSfntWriter writer = FontOfGlyphs({Square()});
        DOCDRV::Bytes& names = writer.Table("name");
        // Three records follow the header of 6 bytes, so the strings start at 6 + 3 * 12 = 42. The
        // first record takes just 4 bytes, the "Book" that each name begins with. The second is
        // the PostScript name, and the third points behind the single-byte text to the same name
        // in 16-bit characters.
        names = Words({0, 3, 42, 1, 0, 0, 1, 4, 0, 1, 0, 0, 6, size, 0, 3, 1, 0x409, 1, 2 * size, size});
        names.insert(names.end(), name, name + size);
        for (int i = 0; i < size; ++i) AppendU16(names, static_cast<uint8_t>(name[i]));
        SetU16(writer.Table("OS/2"), OS2::kWeightClass, weight);
        const DOCDRV::Bytes font = std::move(writer).Finish();
        std::ofstream(directory / (name + std::string(".ttf"))) << std::string(font.begin(), font.end());
    }
    EXPECT_EQ(pdfAddFontSearchPathA(pdf, directory.c_str(), 0), 3);
    // A font answers to its own family name whatever the weight, while "Book" with weight 900
    // picks the heaviest of the three. The names found have lost their spaces.
    const struct {
        const char* name;
        int32_t weight;
        const char* found;
    } cases[] = {{"Book Semi", 600, "BookSemi"},
                 {"Book Semi", 0, "BookSemi"},
                 {"Book Black", 0, "BookBlack"},
                 {"Book", 900, "BookBlack"},
                 {"Book", 0, "Book"}};
    for (const auto& c : cases)
        EXPECT_EQ(NameOf(pdfSetFontA(pdf, c.name, c.weight << 20, 10, 1, PDF_CP_1252)), c.found) << c.name;
}

TEST_F(HostFonts, HaveAHandleForEachStyleThatIsImitated)
{
    pdfAddFontSearchPathA(pdf, "/usr/share/fonts/opentype/ipafont-gothic", 0);
    const auto select = [&](int32_t style) { return pdfSetFontA(pdf, "IPAGothic", style, 20, 1, PDF_CP_UNICODE); };
    // A reference, so it shows the active font after each of the calls below.
    const auto& active = Core().In<CPDFDrawing>().State().Font;
    // The family has no bold font. The one program therefore serves both requests, and the handles
    // must differ for the imitation to be kept with each.
    const int32_t regular = select(0), bold = select(PDF_FONT_STYLE_BOLD);
    EXPECT_TRUE(active.ImitatesBold);
    EXPECT_NE(regular, bold);
    EXPECT_EQ(select(PDF_FONT_STYLE_BOLD), bold);
    EXPECT_EQ(select(0), regular);
    pdfChangeFont(pdf, bold);
    EXPECT_TRUE(active.ImitatesBold);
    pdfChangeFont(pdf, regular);
    EXPECT_FALSE(active.ImitatesBold);
    pdfChangeFontStyleEx(pdf, PDF_FONT_STYLE_BOLD);
    // Changing the style of the active font must not change what the handle of the regular one
    // stands for.
    EXPECT_EQ(select(0), regular);
}

TEST_F(HostFonts, AreLoadedAsResourcesOfThePage)
{
    auto& fonts = Core().In<CPDFFonts>();
    const auto names = [&](const IFont* font) { return font ? font->Info().Name : ""; };
    EXPECT_EQ(names(fonts.LoadFontFromBuffer(DOCDRV::ReadFile(kDejaVuSans), {PDF_CP_1252})), "DejaVuSans");
    EXPECT_EQ(fonts.LoadFontFromBuffer(DOCDRV::Bytes{1, 2, 3}, {PDF_CP_1252}), nullptr);
    // No search path was added yet, so the name leads nowhere; the same call succeeds once there
    // is one.
    EXPECT_EQ(fonts.LoadFontFileResource(DOCDRV::CString("DejaVu Serif"), {PDF_CP_1252}), nullptr);
    pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0);
    EXPECT_EQ(names(fonts.LoadFontFileResource(DOCDRV::CString("DejaVu Serif"), {PDF_CP_1252})), "DejaVuSerif");
    pdfEndPage(pdf);
    Close();
    // No text was written. The fonts are in the file because loading made them resources of the
    // page.
    EXPECT_THAT(Fonts(), testing::AllOf(HasSubstr("DejaVuSans "), HasSubstr("DejaVuSerif ")));
}

TEST_F(HostFonts, TellWhenTheirFileIsGone)
{
    fs::copy_file(kURWPrinterFonts + "C059-Roman.pfb", directory / "roman.pfb");
    fs::copy_file(kDejaVuSans, directory / "sans.ttf");
    EXPECT_EQ(pdfAddFontSearchPathA(pdf, directory.c_str(), 0), 2);
    // The fonts were listed while the files existed, so the lack shows when a font is selected.
    // Each kind of font has its own error.
    for (const char* const name : {"roman.pfb", "sans.ttf"}) fs::remove(directory / name);
    EXPECT_EQ(pdfSetFontA(pdf, "C059", 0, 10, 1, PDF_CP_1252), Error::CannotOpenFontFile);
    EXPECT_EQ(pdfSetFontA(pdf, "DejaVu Sans", 0, 10, 1, PDF_CP_1252), Error::CannotOpenFile);
}

TEST_F(HostFonts, AreDrawnAsFarAsTheirFilesStillGo)
{
    const fs::path path = directory / "font.ttf";
    fs::copy_file(kDejaVuSans, path);
    pdfAddFontSearchPathA(pdf, path.c_str(), 0);
    const int32_t order[] = {PDF_FONT_SOURCE_TRUETYPE};
    const auto program =
        Core().In<CPDFHostFonts>().FindFamilyProgram(order, "DejaVu Sans", {}, DRV_FONT::TProgramUse::Drawing);
    ASSERT_NE(program, nullptr);
    const TLoadedFont whole(DOCDRV::ReadFile(kDejaVuSans));
    const auto draw = [&](char32_t character) {
        DRV_FONT::TGlyphOutline outline;
        program->GetGlyphOutline(program->FindGlyph(character), {}, outline);
        return outline;
    };
    EXPECT_EQ(draw('A'), whole.Outline(whole.Font.FindGlyph('A')));
    // The file is cut to 1000 bytes while the program is in use. "A" was drawn before and has to
    // stay as it was; the ligature is needed for the first time and must come out empty instead of
    // failing.
    fs::resize_file(path, 1000);
    EXPECT_EQ(draw('A'), whole.Outline(whole.Font.FindGlyph('A')));
    EXPECT_THAT(draw(U'\uFB01'), IsEmpty());
}

TEST_F(HostFonts, AreListedOnceWhateverLeadsToThem)
{
    // Of these entries three count in the end. Sans.TTF and sub/again.ttf lead to the same font,
    // other/sans.ttf has the name of Sans.TTF but for its case, and skipped.d isn't entered. The
    // links "up" and "back" lead to the directory they are below, so a search that follows them
    // blindly would never end.
    for (const char* const name : {"sub", "other", "skipped.d"}) fs::create_directory(directory / name);
    fs::create_symlink(kDejaVuSans, directory / "Sans.TTF");
    fs::create_symlink(kDejaVuDirectory + "/DejaVuSerif.ttf", directory / "other/sans.ttf");
    fs::create_symlink(kDejaVuDirectory + "/DejaVuSerif.ttf", directory / "skipped.d/serif.ttf");
    fs::create_symlink(kDejaVuSans, directory / "sub/again.ttf");
    fs::create_symlink(kDejaVuDirectory + "/DejaVuSans-Bold.ttf", directory / "sub/bold.ttf");
    fs::create_symlink(kURWPrinterFonts + "C059-Roman.pfb", directory / "sub/roman.pfb");
    for (const char* const name : {"sub/up", "sub/back"}) fs::create_directory_symlink(directory, directory / name);
    std::ofstream(directory / "broken.otf") << "OTTO" << std::string(200, '\xFF');

    // Without recursion just Sans.TTF is found, as broken.otf has the right signature but no
    // usable tables. Asking again with a slash and recursion changes nothing until the list is
    // cleared.
    EXPECT_EQ(pdfAddFontSearchPathA(pdf, directory.c_str(), 0), 1);
    EXPECT_EQ(pdfAddFontSearchPathA(pdf, (directory.string() + "/").c_str(), 1), 1); // it was read already
    pdfClearHostFonts(pdf);
    EXPECT_EQ(pdfAddFontSearchPathA(pdf, directory.c_str(), 1), 3);
    // The list of host fonts doesn't belong to the document and must still be there after it is
    // freed.
    pdfFreePDF(pdf);

    std::vector<std::string> fonts;
    // The callback joins what it gets into one line: family, PostScript name, weight, the two
    // lowest style bits, source, flags and the name of the file. It returns 0 to go on.
    const auto add = [](void* list, const char16_t* family, const char* name, int32_t style, int32_t source,
                        int32_t flags, const void* path) {
        static_cast<std::vector<std::string>*>(list)->push_back(
            DOCDRV::CString(std::u16string_view(family)).Ansi() + "|" + name + "|" + std::to_string(style >> 20) + "|" +
            std::to_string(style & 3) + "|" + std::to_string(source) + "|" + std::to_string(flags) + "|" +
            fs::path(static_cast<const char*>(path)).filename().string());
        return 0;
    };
    EXPECT_EQ(pdfEnumHostFontsEx(pdf, &fonts, add), 3);
    EXPECT_THAT(fonts,
                ElementsAre("DejaVu Sans|DejaVuSans|400|0|0|6|Sans.TTF",
                            "DejaVu Sans|DejaVuSans-Bold|700|2|0|6|bold.ttf", "C059|C059-Roman|500|0|1|2|roman.pfb"));
    // The callback clears the list while it is being walked. The walk must still count its three
    // fonts, and the next one finds none.
    EXPECT_EQ(
        pdfEnumHostFonts(pdf, pdf, [](void* self, auto...) { return pdfClearHostFonts(static_cast<IPDF*>(self)) - 1; }),
        3);
    EXPECT_EQ(pdfEnumHostFonts(pdf, nullptr, nullptr), 0);
}

TEST_F(HostFonts, ServeOneDocumentAfterAnother)
{
    pdfAddFontSearchPathA(pdf, kURWOpenType.c_str(), 0);
    for (const char* const family : {"C059", "P052", "Nimbus Sans"}) {
        for (int32_t style = 0; style < 4; ++style) {
            pdfSetFontA(pdf, family, style, 10, 1, PDF_CP_UNICODE);
            pdfWriteTextA(pdf, 50, 700, family);
        }
    }
    // Three families in four styles each give 12 fonts, none of them shared.
    EXPECT_EQ(pdfGetFontCount(pdf), 12);
    pdfChangeFont(pdf, 0);
    pdfWriteTextA(pdf, 50, 600, "first");
    pdfFreePDF(pdf);

    Create();
    pdfAppend(pdf);
    // Handles start at 0 again in the new document, although this font had another one in the
    // document before.
    EXPECT_EQ(pdfSetFontA(pdf, "P052", 0, 10, 1, PDF_CP_UNICODE), 0);
    pdfWriteTextA(pdf, 50, 700, "second");
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(errors, IsEmpty());
    EXPECT_EQ(file.Text(), "second\n\n\f");
}

TEST_F(HostFonts, HaveAllTheirCodesInForms)
{
    pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0);
    auto& fonts = Core().In<CPDFFonts>();
    IFont& font = fonts.SetFormFont("DejaVuSerif-Bold");
    // Asking by name and asking with the font itself must lead to one and the same form font.
    EXPECT_EQ(
        &fonts.SetFormFont(fonts.Font(pdfSetFontA(pdf, "DejaVu Serif", PDF_FONT_STYLE_BOLD, 10, 1, PDF_CP_UNICODE))),
        &font);
    Core().In<CPDFDrawing>().State().Font = {&font, 10};
    pdfWriteTextA(pdf, 50, 700, "a");
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(Fonts(), ContainsRegex("\nDejaVuSerif,Bold +TrueType +[A-Za-z]+ +yes no  yes"));
    // Just "a" is written, yet the font is embedded without being cut down and lists the codes
    // from 32 to 255.
    EXPECT_THAT(file.Bytes(), HasSubstr("/Name/DejaVuSerif,Bold/FirstChar 32/LastChar 255"));
}

TEST_F(HostFonts, ShowTextInTheCodesOfACMap)
{
    pdfAddFontSearchPathA(pdf, kJapaneseFonts, 1);
    // With this flag the directory isn't read at once, so no CMaps are counted yet.
    EXPECT_EQ(pdfSetCMapDirA(pdf, kCMaps, PDF_CMAP_DIR_RECURSIVE | PDF_CMAP_DIR_LATER), 0);
    // An embedded font gets Identity codes in place of those of the CMap; otherwise the file keeps
    // the CMap by name or carries it. The second case also shows that the case of the name doesn't
    // matter.
    const struct {
        const char* cmap;
        bool embedCMap;
        bool embedFont;
        const char* listed;
    } cases[] = {
        {"90ms-RKSJ-H", false, true, "\\+IPAGothic +CID TrueType +Identity-H +yes yes yes"},
        {"90ms-rksj-v", true, true, "\\+IPAGothic +CID TrueType +Identity-V +yes yes yes"},
        {"90ms-RKSJ-H", false, false, "\nIPAGothic +CID TrueType +90ms-RKSJ-H +no"},
        {"90ms-RKSJ-V", true, false, "\nIPAGothic +CID TrueType +(90ms-RKSJ-V|Custom) +no"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.listed);
        const int32_t cmap = pdfLoadCMap(pdf, c.cmap, c.embedCMap);
        // The flag for embedding doesn't make a second CMap of it.
        EXPECT_EQ(pdfLoadCMap(pdf, c.cmap, 0), cmap);
        EXPECT_EQ(pdfSetCIDFontA(pdf, cmap, "IPAGothic", 0, 20, c.embedFont), 0);
        EXPECT_EQ(pdfSetCIDFontW(pdf, cmap, u"IPAGothic", 0, 20, c.embedFont), 0);
        // Four bytes are two characters, each as wide as the font size: 2 * 20 = 40. Counted as
        // single bytes they would give another width.
        EXPECT_DOUBLE_EQ(pdfGetTextWidthA(pdf, kJapanInShiftJIS), 40);
        pdfWriteTextA(pdf, 50, 700, kJapanInShiftJIS);
        IFont& font = Core().In<CPDFFonts>().Font(0);
        if (!c.embedFont) { // else it has codes of its own
            EXPECT_DOUBLE_EQ(fntGetTextWidth(&font, kJapanInShiftJIS, 4, 0, 0, 100), 40);
        }
        // Wide text carries codes of the CMap, not Unicode: the unit 0x93FA is the code 93 FA, so
        // 日 appears.
        pdfWriteTextW(pdf, 300, 700, u"A \x93FA");
        pdfEndPage(pdf);
        Close();
        EXPECT_THAT(errors, IsEmpty());
        EXPECT_THAT(Fonts(), ContainsRegex(c.listed));
        EXPECT_THAT(file.Text("-raw"), ContainsRegex("^日\\s*本\\s*A\\s*日\\s*$"));
        EXPECT_THAT(file.Text("-raw -x 280 -y 100 -W 100 -H 100"), HasSubstr("A"));
        Create();
        pdfAppend(pdf);
    }
}

TEST_F(HostFonts, ShowVerticalTextInColumnsToTheRightOfTheirPlace)
{
    pdfAddFontSearchPathA(pdf, kJapaneseFonts, 1);
    pdfSetCMapDirA(pdf, kCMaps, PDF_CMAP_DIR_RECURSIVE);
    pdfSetCIDFontA(pdf, pdfLoadCMap(pdf, "90ms-RKSJ-V", 0), "IPAGothic", 0, 20, 1);
    pdfSetLeading(pdf, 30);
    pdfBeginContinueText(pdf, 100, 700);
    for (int i = 0; i < 2; ++i) pdfAddContinueTextA(pdf, kJapanInShiftJIS);
    pdfWriteAngleTextA(pdf, kJapanInShiftJIS, 90, 300, 300, 0, 0);
    pdfSetFontOrigin(pdf, PDF_FONT_ORIGIN_TOP);
    pdfWriteTextA(pdf, 100, 500, kJapanInShiftJIS);
    const uint8_t* content = nullptr;
    const int32_t length = pdfGetContent(pdf, &content);
    // The origin of a vertical character is the middle of its top edge: 100 + 20 / 2 = 110 and 700
    // + 20 = 720. The second column is a leading of 30 further right. At 90 degrees the offset
    // (10, 20) becomes (-20, 10), hence 280 and 310. With the origin at the top, the height isn't
    // added.
    for (const char* const place : {" 110 720 Tm", " 140 720 Tm", " 280 310 Tm", " 110 500 Tm"})
        EXPECT_THAT(std::string(content, content + length), HasSubstr(place));
}

TEST_F(HostFonts, SpaceAndUnderlineVerticalTextDownwardsAndSlantNoColumn)
{
    pdfAddFontSearchPathA(pdf, kJapaneseFonts, 1);
    pdfSetCMapDirA(pdf, kCMaps, PDF_CMAP_DIR_RECURSIVE);
    const int32_t cmap = pdfLoadCMap(pdf, "UniJIS-UTF16-V", 0);
    pdfSetCharacterSpacing(pdf, 100);
    pdfSetCIDFontA(pdf, cmap, "IPAGothic", PDF_FONT_STYLE_UNDERLINE | PDF_FONT_STYLE_ITALIC, 100, 1);
    pdfWriteTextW(pdf, 50, 600, u"■■");
    pdfEndPage(pdf);
    Close();
    const Picture picture(file);
    // The column is 100 wide from x = 50, so its middle is 100. The first square reaches from 700
    // down to 600, the spacing to 500 and the second square to 400.
    const std::vector column{picture.At(100, 650), picture.At(100, 550), picture.At(100, 450)};
    EXPECT_THAT(column, ElementsAre(kBlack, kWhite, kBlack));
    // Measured at the height of the gap, where no square can be taken for the line.
    const auto isLine = [&](int x) { return picture.At(x, 550) == kBlack; };
    EXPECT_EQ(std::ranges::count_if(std::views::iota(150, 170), isLine), 5) << "on the right of the column";
}

TEST_F(HostFonts, AreEmbeddedByFormattedTextOnlyIfTheFontBeforeIs)
{
    pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0);
    // Both fonts are selected with 0 for embedding. After Helvetica the new font still goes into
    // the file, as the prefix of a subset shows; after DejaVu Sans it is named without one.
    pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1252);
    pdfWriteFTextExA(pdf, 50, 700, 300, 50, PDF_FTEXT_LEFT, "a\\FT[DejaVu Sans Mono]b");
    pdfSetFontA(pdf, "DejaVu Sans", 0, 10, 0, PDF_CP_1252);
    pdfWriteFTextExA(pdf, 50, 600, 300, 50, PDF_FTEXT_LEFT, "a\\FT[DejaVu Serif]b");
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(Fonts(), AllOf(HasSubstr("+DejaVuSansMono "), HasSubstr("\nDejaVuSerif ")));
}

TEST_F(HostFonts, TellOfTheirCMaps)
{
    EXPECT_EQ(pdfLoadCMap(pdf, "90ms-RKSJ-V", 0), Error::CMapFileNotFound);
    for (const char* const name : {"90ms-RKSJ-H", "90ms-RKSJ-V"})
        fs::create_symlink(fs::path(kCMaps) / "Adobe-Japan1" / name, directory / name);
    std::ofstream(directory / "README") << "No CMap";
    // This CMap is built upon itself, so loading it must end with an error and not in a loop.
    std::ofstream(directory / "loop")
        << "%!PS-Adobe-3.0 Resource-CMap\n/CIDInit /ProcSet findresource begin 12 dict begin begincmap /Loop usecmap\n"
           "/CIDSystemInfo 3 dict dup begin /Registry (A) def /Ordering (B) def /Supplement 0 def end def\n"
           "/CMapName /Loop def endcmap end end\n";
    // README isn't counted. The second call finds the same three and must not list them twice.
    EXPECT_EQ(pdfSetCMapDirA(pdf, directory.c_str(), 0), 3);
    EXPECT_EQ(pdfSetCMapDirA(pdf, directory.c_str(), 0), 3);
    EXPECT_EQ(pdfLoadCMap(pdf, "Loop", 0), Error::ErrorLoadingCMapFile);
    // The directory lacks the CMap that leads from CIDs to Unicode. The second attempt must fail
    // like the first and not hand out a half loaded CMap, so handle 0 is invalid afterwards.
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(pdfLoadCMap(pdf, "90ms-RKSJ-V", 0), Error::CannotLoadCIDToUnicodeCMap);
    EXPECT_EQ(pdfSetCIDFontA(pdf, 0, "IPAGothic", 0, 20, 1), Error::InvalidHandle);

    TCMapRecord record{sizeof(record)};
    // The details can be read although the CMap couldn't be loaded for use. The base is the one
    // that its file names.
    ASSERT_EQ(pdfGetCMap(pdf, 1, &record), 1);
    EXPECT_STREQ(record.Name, "90ms-RKSJ-V");
    EXPECT_STREQ(record.FileNameA, "90ms-RKSJ-V");
    EXPECT_STREQ(record.BaseCMap, "90ms-RKSJ-H");
    EXPECT_STREQ(record.Ordering, "Japan1");
    EXPECT_EQ(record.WritingMode, 1);
    // Indexes end one below the count, so this one gives 0.
    EXPECT_EQ(pdfGetCMap(pdf, pdfGetCMapCount(pdf), &record), 0);
}
