// The content of a page that has resources of every kind: rendered, read, rewritten and written.

#include "core/base/bytes.h"
#include "fuzz/host.h"
#include "fuzz/syntax_mutator.h"

#include <string>

using namespace Fuzz;

namespace {

// There are four of each kind, named by a letter and a digit. The library finds the objects without a table.
constexpr std::string_view kFileUpToContent = R"(%PDF-1.7
1 0 obj <</Type/Catalog/Pages 2 0 R/OCProperties<</OCGs[4 0 R 5 0 R]/D<</OFF[5 0 R]>>>>>> endobj
2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 600 800]/Contents 20 0 R/Resources<<
/Font<<
  /F0<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>
  /F1<</Type/Font/Subtype/Type1/BaseFont/Symbol>>
  /F2<</Type/Font/Subtype/Type3/FontBBox[0 0 9 9]/FontMatrix[.1 0 0 .1 0 0]/FirstChar 97/LastChar 101
    /Widths[9 9 9 9 9]/Encoding<</Differences[97/a/b/a/b/a]>>/CharProcs<</a 6 0 R/b 7 0 R>>>>
  /F3<</Type/Font/Subtype/Type0/BaseFont/Courier/Encoding/Identity-V/DescendantFonts[<</Type/Font
    /Subtype/CIDFontType2/BaseFont/Courier/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>
    /FontDescriptor<</Type/FontDescriptor/FontName/Courier/Flags 32>>>>]>>>>
/ColorSpace<<
  /C0[/Indexed/DeviceRGB 1<FF000000FF00>]/C1[/Separation/Spot/DeviceRGB 8 0 R]
  /C2[/Lab<</WhitePoint[.96 1 .82]>>]/C3[/Pattern/DeviceRGB]>>
/ExtGState<</G0<</ca .5/CA .5/BM/Multiply>>/G1<</SMask<</S/Luminosity/G 10 0 R>>>>
  /G2<</SMask/None/LW 30/D[[3 1]2]>>/G3<</BM/Hue/SMask<</S/Alpha/G 9 0 R>>/OP true>>>>
/XObject<</X0 9 0 R/X1 10 0 R/X2 11 0 R/X3 12 0 R>>
/Pattern<</P0 13 0 R/P1 14 0 R/P2<</PatternType 2/Shading 15 0 R>>/P3<</PatternType 2/Shading 16 0 R>>>>
/Shading<</S0 15 0 R/S1 16 0 R/S2 17 0 R/S3 18 0 R>>
/Properties<</L0 4 0 R/L1 5 0 R/L2<</Type/OCMD/OCGs[4 0 R 5 0 R]>>/L3<</MCID 0>>>>
>>>> endobj
4 0 obj <</Type/OCG/Name(On)>> endobj
5 0 obj <</Type/OCG/Name(Off)>> endobj
6 0 obj <</Length 29>> stream
9 0 0 0 9 9 d1 0 0 8 8 re f  
endstream endobj
7 0 obj <</Length 29>> stream
9 0 d0 1 0 0 rg 0 0 8 8 re f 
endstream endobj
8 0 obj <</FunctionType 2/Domain[0 1]/N 1/C0[1 0 0]/C1[0 0 1]>> endobj
9 0 obj <</Subtype/Form/BBox[0 0 99 99]/Length 29>> stream
0 0 m 50 99 l 99 0 l b /X2 Do
endstream endobj
10 0 obj <</Subtype/Form/BBox[0 0 400 400]/Group<</S/Transparency/CS/DeviceRGB/K true>>/Length 29>> stream
.5 g 9 9 300 300 re B /X0 Do 
endstream endobj
11 0 obj <</Subtype/Image/Width 2/Height 2/BitsPerComponent 8/ColorSpace/DeviceRGB/Length 12>> stream
z  ~z ~ z~~~
endstream endobj
12 0 obj <</Subtype/Image/Width 16/Height 6/ImageMask true/Length 12>> stream
UUjjUUjjUUjj
endstream endobj
13 0 obj <</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 12/YStep 12/Resources<<>>/Length 21>> stream
0 1 0 rg 0 0 8 8 re f
endstream endobj
14 0 obj <</PatternType 1/PaintType 2/TilingType 2/BBox[0 0 90 90]/XStep 50/YStep 70/Matrix[1 .5 -.5 1 0 0]
  /Resources<<>>/Length 14>> stream
0 0 80 80 re f
endstream endobj
15 0 obj <</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 300 200]/Function 8 0 R/Extend[true false]>> endobj
16 0 obj <</ShadingType 3/ColorSpace/DeviceRGB/Coords[90 90 9 200 200 80]/Function 8 0 R/Extend[true true]>> endobj
17 0 obj <</ShadingType 4/ColorSpace/DeviceGray/BitsPerCoordinate 8/BitsPerComponent 8/BitsPerFlag 8
  /Decode[0 400 0 400 0 1]/Filter/ASCIIHexDecode/Length 26>> stream
00000000 00FF0080 0080FFFF
endstream endobj
18 0 obj <</ShadingType 6/ColorSpace/DeviceGray/BitsPerCoordinate 4/BitsPerComponent 8/BitsPerFlag 8
  /Decode[0 400 0 400 0 1]/Filter/ASCIIHexDecode/Length 36>> stream
00 00152A0F5EAFFFEAF5F0A150 004080FF
endstream endobj
trailer <</Root 1 0 R>>
20 0 obj )";

} // namespace

// Makes the input the stream of object 20, which the prepared page names as its contents, and
// takes that page through the steps of a host. Everything that depends on the input comes at the
// end of the file, so the text before it can stay constant.
void Fuzz::Run(TInput input)
{
    // The size also picks the variants, and the divisors let the steps vary apart. With 60 bytes
    // the page is rendered bilevel at zoom 4, ReadPage gets 20 and replaces text, and
    // ChangeAndWrite gets 5 and flattens form and annotations.
    const size_t size = input.size();
    std::string file(kFileUpToContent);
    // The constant text ends in "20 0 obj ", so the dictionary has to follow at once. The length
    // counts the input alone, without the line break that is put before endstream.
    file += "<</Length " + std::to_string(size) + ">> stream\n";
    file += DOCDRV::TextOf(input);
    file += "\nendstream endobj\n";

    // The text of the file is declared before the instance and so destroyed after it, which keeps
    // the opened buffer valid for as long as the instance lives.
    const TInstance instance = NewDocument();
    IPDF* const pdf = instance.get();
    pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE);
    if (!Open(pdf, DOCDRV::BytesOf(file))) return;
    // The new document has no pages yet, so the imported one becomes page 1, the number that the
    // calls below use.
    pdfImportPDFFile(pdf, 1, 1, 1);
    // Rendering comes before reading, because ReadPage may replace the text of the page.
    RenderPage(pdf, 1, size);
    ReadPage(pdf, 1, size / 3);
    // This has to be the last step: it closes the document and may delete its page, as for 70
    // bytes, where 70 / 11 gives variant 6.
    if (size % 5 == 0) ChangeAndWrite(pdf, size / 11);
}

// Mutations touch the content alone; the objects around it are added afterwards in Run and stay
// whole.
size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t capacity, unsigned seed)
{
    // The span covers the full capacity, while the size tells how much of it is input, so a longer
    // token has room to grow into.
    return MutateSyntax({data, capacity}, size, seed);
}
