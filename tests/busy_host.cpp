#include "tests/busy_host.h"

#include <array>
#include <numeric>

namespace {

constexpr char kRGBProfile[] = "/usr/share/color/icc/ghostscript/srgb.icc";
constexpr char kCMYKProfile[] = "/usr/share/color/icc/ghostscript/ps_cmyk.icc";
constexpr char kTrueTypeFont[] = "/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf";
constexpr char kOpenTypeFont[] = "/usr/share/fonts/opentype/urw-base35/C059-Roman.otf";
constexpr int32_t kSide = 100; // of the bitmap

void Paint(IPDF* pdf)
{
    const int32_t group = pdfBeginTransparencyGroup(pdf, 0, 0, 200, 200, 1, 0, PDF_COLOR_SPACE_GRAY, -1);
    pdfApplyShading(pdf, pdfCreateAxialShading(pdf, 0, 0, 200, 0, 1, 0, 0xFFFFFF, 1, 1));
    pdfEndTemplate(pdf);

    pdfSaveGraphicState(pdf);
    TExtGStateRecord masked;
    pdfInitExtGState(&masked);
    masked.SoftMaskObj = pdfCreateSoftMask(pdf, group, PDF_SOFT_MASK_LUMINOSITY, 0);
    pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &masked));
    pdfApplyPattern(pdf, pdfCreateStdPattern(pdf, PDF_HATCH_CROSS, 2, 20, 0xFF, 0xFF00), 0, 0);
    pdfDrawCircle(pdf, 100, 100, 90, PDF_PAINT_FILL_STROKE);
    pdfRestoreGraphicState(pdf);

    pdfSaveGraphicState(pdf);
    pdfSetExtColorSpace(pdf, pdfCreateICCBasedColorSpaceA(pdf, kRGBProfile));
    pdfRectangle(pdf, 200, 0, 50, 50, PDF_PAINT_FILL);
    pdfSetExtColorSpace(pdf, pdfCreateSeparationCS(pdf, "Gold", PDF_COLOR_SPACE_CMYK, -1, 0x0020FF10));
    pdfRectangle(pdf, 260, 0, 50, 50, PDF_PAINT_FILL);
    pdfRestoreGraphicState(pdf);
}

void InsertImages(IPDF* pdf)
{
    std::array<uint8_t, 32 * 32 * 3> pixels;
    pdfSetSaveNewImageFormat(pdf, 0);
    for (const int32_t filter : {PDF_FILTER_FLATE, PDF_FILTER_JPEG, PDF_FILTER_FAX_G4, PDF_FILTER_JPEG2000}) {
        std::iota(pixels.begin(), pixels.end(), filter);
        pdfSetCompressionFilter(pdf, filter);
        const int32_t depth = filter == PDF_FILTER_FAX_G4 ? 1 : 24;
        pdfInsertRawImage(pdf, pixels.data(), depth, PDF_RAW_IMAGE_RGB, 32, 32, 60 * filter, 220, 50, 50);
    }
}

void Write(IPDF* pdf)
{
    pdfOpenTagA(pdf, PDF_TAG_P, "en", nullptr, nullptr);
    pdfLoadFontExA(pdf, kOpenTypeFont, 0, PDF_FONT_STYLE_REGULAR, 30, 1, PDF_CP_1252);
    pdfMoveTo(pdf, 0, 0); // a path that stays open
    pdfLineTo(pdf, 9, 9);
    pdfWriteTextA(pdf, 20, 300, "Hello");
    pdfCloseTag(pdf);

    pdfBeginLayer(pdf, pdfCreateOCGA(pdf, "Greek", 1, 1, PDF_LAYER_INTENT_VIEW));
    pdfLoadFontExA(pdf, kTrueTypeFont, 0, PDF_FONT_STYLE_REGULAR, 30, 1, PDF_CP_UNICODE);
    pdfWriteTextW(pdf, 20, 340, u"αβγ");
    pdfEndLayer(pdf);

    ITable* table = tblCreateTable(pdf, 1, 2, 200, 20);
    const int32_t row = tblAddRow(table, -1);
    tblSetCellTextA(table, row, 0, PDF_CELL_TEXT_LEFT, PDF_CELL_TEXT_TOP, "Ink", 3);
    tblSetCellTemplate(table, row, 1, 1, PDF_CELL_OBJECT_LEFT, PDF_CELL_TEMPLATE_TOP, 0, 20, 20);
    tblDrawTable(table, 300, 400, 100);
    tblDeleteTable(&table);
}

void AddWhatCanBeClicked(IPDF* pdf)
{
    pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 12, 0, PDF_CP_1252);
    const int32_t field = pdfCreateTextField(pdf, "Name", -1, 0, 0, 20, 500, 100, 20);
    pdfSetTextFieldValueExA(pdf, field, "Crow");
    pdfAddActionToObj(pdf, PDF_OBJECT_FIELD, PDF_EVENT_FOCUS, pdfCreateJSActionA(pdf, "beep()"), field);
    pdfCreateCheckBox(pdf, "Black", "Yes", 1, -1, 140, 500, 20, 20);
    pdfAddValToChoiceFieldA(pdf, pdfCreateListBox(pdf, "Food", 0, -1, 180, 500, 80, 40), "n", "Nuts", 1);
    pdfFreeTextAnnotA(pdf, 20, 560, 100, 40, "Crow", "A note", 0);
    pdfStampAnnotA(pdf, PDF_STAMP_DRAFT, 140, 560, 150, 40, "Crow", "", "");
    pdfPageLink2(pdf, 20, 620, 50, 20, pdfCreateNamedDestA(pdf, "End", 2, PDF_DEST_FIT_PAGE, 0, 0, 0, 0));
    pdfAddBookmarkA(pdf, "Begin", -1, 1, 1);
    pdfAddPageLabelA(pdf, 1, PDF_LABEL_ROMAN_LOWER, "", 1);
    pdfAttachFileExA(pdf, "Nuts", 4, "food.txt", "", 1);
}

// A callback of any type, with the answer that stops the work.
template <int32_t kStop, class... Arguments>
int32_t AskHost(void* host, Arguments...)
{
    return static_cast<BusyHost*>(host)->Stops() ? kStop : 0;
}

} // namespace

void FillSampleDocument(IPDF* pdf)
{
    pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "Something of everything");
    pdfCreateStructureTree(pdf);
    pdfAppend(pdf);
    Paint(pdf);
    InsertImages(pdf);
    Write(pdf);
    AddWhatCanBeClicked(pdf);
    pdfWriteFTextExA(pdf, 20, 800, 200, 100, 0, "One \\FT[Nowhere]page\\np#and another");
    pdfAppend(pdf); // while a page is open
    pdfEndPage(pdf);
}

BusyHost::BusyHost() : m_pixels(3 * kSide * kSide, 0)
{
    pdfSetOnErrorProc(Pdf, this, AskHost<1>);
    pdfSetProgressProc(
        Pdf, this, [](void* host, int32_t, int32_t) { AskHost<0>(host); }, AskHost<1>);
    pdfSetOnPageBreakProc(Pdf, this, [](void* host, double, double, int32_t) {
        pdfEndPage(static_cast<BusyHost*>(host)->Pdf);
        pdfAppend(static_cast<BusyHost*>(host)->Pdf);
        return AskHost<PDF_PAGE_BREAK_CANCEL>(host);
    });
}

std::string_view BusyHost::Create()
{
    Begin();
    FillSampleDocument(Pdf);
    return Written(pdfCloseFile(Pdf));
}

std::string_view BusyHost::MergeAndEncrypt(std::string_view file)
{
    Begin();
    Import(file);
    Import(file);
    pdfEditPage(Pdf, 1);
    const TContentCallbacks callbacks{sizeof(TContentCallbacks), AskHost<-1>, AskHost<-1>};
    pdfParseContent(Pdf, this, &callbacks, 0);
    pdfEndPage(Pdf);
    pdfEnumDocFonts(Pdf, this, AskHost<1>);
    return Written(pdfCloseFileEx(Pdf, "", "owner", PDF_CIPHER_AES_128, 0));
}

std::string_view BusyHost::Archive(std::string_view file)
{
    Begin();
    Import(file);
    pdfCheckConformance(
        Pdf, PDF_VERSION_A3B, 0, this,
        [](void* host, IFont* font, const char*, int32_t, int32_t, int32_t isSymbolic) {
            const char* const name = isSymbolic ? "D050000L" : "Liberation Sans";
            pdfReplaceFontA(static_cast<BusyHost*>(host)->Pdf, font, name, PDF_FONT_STYLE_REGULAR);
            return AskHost<-1>(host);
        },
        [](void* host, int32_t kind, int32_t space) {
            pdfReplaceICCProfileA(static_cast<BusyHost*>(host)->Pdf, space, kind == 1 ? kRGBProfile : kCMYKProfile);
            return AskHost<-1>(host);
        });
    return Written(pdfCloseFile(Pdf));
}

std::string_view BusyHost::Render(std::string_view file)
{
    Begin();
    Import(file);
    const TColorProfiles profiles{.CMYKProfileA = kCMYKProfile};
    pdfInitColorManagement(Pdf, &profiles, PDF_COLOR_SPACE_RGB, 0);
    TRasterParams params{.StructSize = sizeof(TRasterParams),
                         .FitMode = PDF_FIT_FRAME,
                         .FillBackground = 1,
                         .Matrix = {1, 0, 0, 1, 0, 0},
                         .UserData = this,
                         .UpdateThreshold = 1};
    params.OnUpdate = [](void* host, const TPixelRect*) {
        if (AskHost<1>(host)) rasAbort(static_cast<BusyHost*>(host)->m_rasterizer);
        return 0;
    };
    m_rasterizer = rasCreateRasterizer(Pdf, nullptr, m_pixels.data(), kSide, kSide, 3 * kSide, PDF_PIXEL_RGB);
    const bool isRendered = pdfRenderPage(Pdf, pdfGetPageObject(Pdf, 1), m_rasterizer, &params);
    rasDeleteRasterizer(&m_rasterizer);
    pdfInitColorManagement(Pdf, nullptr, PDF_COLOR_SPACE_RGB, 0);
    return isRendered ? m_pixels : std::string_view();
}

void BusyHost::Begin()
{
    pdfFreePDF(Pdf);
    pdfCreateNewPDFA(Pdf, nullptr);
    pdfAddFontSearchPathA(Pdf, "/usr/share/fonts/opentype/urw-base35", 0);
    pdfAddFontSearchPathA(Pdf, "/usr/share/fonts/truetype/liberation", 0);
}

void BusyHost::Import(std::string_view file)
{
    pdfOpenImportBuffer(Pdf, file.data(), static_cast<uint32_t>(file.size()), PDF_PASSWORD_OPEN, "");
    pdfImportPDFFile(Pdf, pdfGetPageCount(Pdf) + 1, 1, 1);
    pdfCloseImportFile(Pdf);
}

std::string_view BusyHost::Written(bool isClosed)
{
    uint32_t size = 0;
    const uint8_t* const bytes = isClosed ? pdfGetBuffer(Pdf, &size) : nullptr;
    return {reinterpret_cast<const char*>(bytes), size};
}
