// A photograph of 15 megapixels goes into a document: as it is, and reduced to 150 pixels per inch.

#include "bench/ratio.h"

#include <corvane.h>
#include <filesystem>
#include <string>
#include <unistd.h>

namespace {

const std::string kFolder = std::filesystem::temp_directory_path() / ("image_bench_" + std::to_string(getpid()));
const std::string kPhoto = kFolder + "/photo.jpg";

// Each is a little wider than the one before, so that none is used again.
void InsertPhotos(int count, bool reduces)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, count > 1 ? "/dev/null" : (kFolder + "/out.pdf").c_str());
    pdfSetSaveNewImageFormat(pdf, reduces);
    for (int i = 0; i < count; ++i) {
        pdfAppend(pdf);
        if (pdfInsertImage(pdf, 10, 10, 576 + i / 1000.0, 0, kPhoto.c_str()) < 0) std::exit(EXIT_FAILURE);
        pdfEndPage(pdf);
        pdfFlushPages(pdf, 0);
    }
    if (!pdfCloseFile(pdf)) std::exit(EXIT_FAILURE);
    pdfDeletePDF(pdf);
}

void RunPillow(const std::string& statements)
{
    RunOrExit("/usr/bin/python3 -c \"from PIL import Image; Image.preinit(); " + statements + "\"");
}

} // namespace

int main()
{
    std::filesystem::create_directory(kFolder);
    RunOrExit("convert rose: -resize '4800x3200!' -seed 1 -attenuate 0.25 +noise gaussian -quality 88 " + kPhoto);

    const auto pass = [] { InsertPhotos(1, false); };
    const auto reduce = [] { InsertPhotos(1, true); };
    const auto jpegtran = [] { RunOrExit("jpegtran -outfile " + kFolder + "/out.jpg " + kPhoto); };
    const auto pillow = [] {
        RunPillow("Image.open('" + kPhoto + "').resize((1200, 800), Image.BILINEAR).save('" + kFolder +
                  "/out.jpg', quality=70)");
    };
    std::printf("Memory, passed through: %.0f MB, 30 of them %.0f MB, jpegtran %.0f MB\n", MemoryOf(pass),
                MemoryOf([] { InsertPhotos(30, false); }), MemoryOf(jpegtran));
    std::printf("Memory, reduced: %.0f MB, Pillow %.0f MB\n", MemoryOf(reduce), MemoryOf(pillow));

    // In a new process, like the peers: fresh memory costs as much as the work.
    PrintRatios(
        "passed through", [&] { MemoryOf(pass); }, {{"jpegtran", jpegtran}}, 5);
    const double own = TimeOf([&] { MemoryOf(reduce); }, 5);
    const double peer = TimeOf(pillow, 5) - TimeOf([] { RunPillow(""); }, 5);
    std::printf("%-48s %10.3f ms   %.2f x Pillow without its start\n", "reduced", own * 1000, own / peer);
    std::filesystem::remove_all(kFolder);
}
