// Renders pages that are hard for a renderer beside MuPDF: windows into large scans, as a viewer moves them, slanted
// hatching and function shadings.

#include "bench/page_renderers.h"
#include "bench/ratio.h"
#include "core/codecs/flate.h"
#include "tests/handmade_file.h"
#include "tests/image/scan.h"

#include <filesystem>
#include <fstream>

namespace {

struct TPainting {
    std::string Name;
    // Content becomes object 4, and Resources refers to Object as "5 0 R", so the order in which
    // Compare lists the objects matters.
    std::string Content, Resources, Object; // the object is the fifth of the file
    std::vector<TWindow> Windows;
};

void Compare(const TPainting& painting)
{
    const std::string path = std::filesystem::temp_directory_path() / "painting_bench.pdf";
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before the renderers open it.
    std::ofstream(path, std::ios::binary) << FileOf(
        {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
         "<</Type/Page/Parent 2 0 R/Contents 4 0 R/MediaBox[0 0 595 842]/Resources<<" + painting.Resources + ">>>>",
         StreamOf(painting.Content), painting.Object});
    COwn own;
    CPeer peer;
    int moved = 0;
    const auto render = [&](auto& renderer) {
        ++moved; // nobody looks at the same window again and again
        for (TWindow window : painting.Windows) {
            // On the thirtieth call X moves by 480 % 400 = 80 and Y by 1440 % 600 = 240. The
            // window is a copy, so the shifts don't add up, and whole pages stay where they are.
            if (window.Width != 0) window.X += 16 * moved % 400, window.Y += 48 * moved % 600;
            if (renderer.Render(1, window)) continue;
            std::fprintf(stderr, "Can't render %s\n", painting.Name.c_str());
            std::exit(EXIT_FAILURE);
        }
    };
    if (own.Open(path) != 1 || peer.Open(path) != 1) std::exit(EXIT_FAILURE);
    // Measured in forked children, so the page is still new to both renderers in this process when
    // the timing starts.
    std::printf("%4.0f MB, MuPDF %4.0f MB  ", MemoryOf([&] { render(own); }), MemoryOf([&] { render(peer); }));
    PrintRatios(painting.Name, [&] { render(own); }, {{"MuPDF", [&] { render(peer); }}});
}

TPainting Scan(const std::string& name, int width, int height, float scale)
{
    const TScan scan = ScannedPage(width, height, 44);
    // Continues "/Width " below, giving "/Width 4960/Height 7016" for the first scan.
    const std::string size = std::to_string(width) + "/Height " + std::to_string(height);
    const DOCDRV::Bytes data = DOCDRV::FlateEncode(scan.Bits, 6);
    TPainting painting{
        "windows into a scan of " + name,
        "595 0 0 842 0 0 cm /I Do",
        "/XObject<</I 5 0 R>>",
        StreamOf({reinterpret_cast<const char*>(data.data()), data.size()},
                 "/Subtype/Image/Width " + size + "/BitsPerComponent 1/ColorSpace/DeviceGray/Filter/FlateDecode"),
        {}};
    // The windows lie along the diagonal. At scale 8 the last starts at (3808, 5388); with the
    // largest shifts, 384 and 576, and its 512 pixels it still ends within the page of 4760 x
    // 6736.
    for (const float part : {0.f, 0.3f, 0.6f, 0.8f}) {
        painting.Windows.push_back(
            {scale, static_cast<int>(595 * scale * part), static_cast<int>(842 * scale * part), 512, 512});
    }
    return painting;
}

// The cell is a square of the given size, repeated without gaps. The matrix turns it by about 37
// degrees without scaling, since .8 and .6 squared add up to 1. The only window gives just a
// scale, so the whole page is painted at about 1240 x 1754 pixels.
TPainting Hatching(const std::string& name, const std::string& size, const std::string& lines)
{
    return {"slanted hatching, " + name,
            "/Pattern cs/P scn 0 0 595 842 re f",
            "/Pattern<</P 5 0 R>>",
            StreamOf(lines, "/PatternType 1/PaintType 1/TilingType 1/Resources<<>>/Matrix[.8 .6 -.6 .8 0 0]/BBox[0 0 " +
                                size + " " + size + "]/XStep " + size + "/YStep " + size),
            {{150 / 72.f}}};
}

// The function maps two inputs from 0 to 1 to three colour components, and the matrix stretches
// that unit square over the page.
TPainting FunctionShading(const std::string& name, const std::string& function, const std::string& entries)
{
    return {"function shading, " + name,
            "/S sh",
            "/Shading<</S<</ShadingType 1/ColorSpace/DeviceRGB/Matrix[595 0 0 842 0 0]/Function 5 0 R>>>>",
            StreamOf(function, "/Domain[0 1 0 1]/Range[0 1 0 1 0 1]" + entries),
            {{150 / 72.f}}};
}

} // namespace

int main()
{
    // The scales are close to the scans' own resolution: 4960 / 595 is about 8.3 pixels for each
    // point, and 13240 / 595 about 22.3.
    Compare(Scan("A4", 4960, 7016, 8));
    Compare(Scan("A0", 13240, 18720, 24));
    Compare(Hatching("fine", "3", "0 1.5 m 3 1.5 l S"));
    Compare(Hatching("wide", "12", "0 .5 0 RG 0 6 m 12 6 l 6 0 m 6 12 l S"));
    // For x and y the program leaves xy, x squared and |sin(360y)| on the stack, as red, green and
    // blue.
    Compare(
        FunctionShading("calculated", "{2 copy mul 3 1 roll exch dup mul exch 360 mul sin abs}", "/FunctionType 4"));
    // Two by two samples of three components take 12 bytes. None may be zero, as the string is
    // built from a C string and would end there.
    Compare(FunctionShading("sampled", "\xFF\x80\x01\x20\x60\xF0\x10\xFF\x80\xA0\x20\xE0",
                            "/FunctionType 0/Size[2 2]/BitsPerSample 8"));
}
