// What threads may do at the same time. The preset "threads" runs this under the thread sanitizer.

#include "tests/busy_host.h"

#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <latch>
#include <thread>
#include <vector>

namespace {

// Begins the work in all threads at once, and waits for its end.
void InThreads(int count, const std::function<void(int number)>& work)
{
    std::latch start(count);
    std::vector<std::jthread> threads;
    for (int number = 0; number < count; ++number) {
        threads.emplace_back([&, number] {
            start.arrive_and_wait();
            work(number);
        });
    }
}

// A bitmap with its rasterizer.
struct Canvas {
    static constexpr int32_t kSide = 200;

    explicit Canvas(IPDF* pdf) : Pdf(pdf) {}
    ~Canvas() { rasDeleteRasterizer(&Rasterizer); }

    bool Render(int32_t page)
    {
        TRasterParams params{.StructSize = sizeof(TRasterParams), .FillBackground = 1, .Matrix = {1, 0, 0, 1, 0, 0}};
        params.FitMode = PDF_FIT_FRAME;
        return pdfRenderPage(Pdf, pdfGetPageObject(Pdf, page), Rasterizer, &params);
    }

    IPDF* Pdf;
    std::string Pixels = std::string(3 * kSide * kSide, 0);
    IRasterizer* Rasterizer = rasCreateRasterizer(Pdf, nullptr, Pixels.data(), kSide, kSide, 3 * kSide, PDF_PIXEL_RGB);
};

// One instance with a document, for several threads.
struct SharedInstance : testing::Test {
    SharedInstance()
    {
        pdfSetErrorMode(pdf, PDF_ERROR_MODE_USE_ERROR_LOG);
        pdfCreateNewPDFA(pdf, nullptr);
        FillSampleDocument(pdf);
        EXPECT_TRUE(alone.Render(1));
    }

    BusyHost host;
    IPDF* const pdf = host.Pdf;
    Canvas alone{pdf};
};

} // namespace

// It comes first, so that whatever is set up at its first use is set up by all threads at once.
TEST(OwnInstances, WriteImportAndRenderSideBySide)
{
    std::vector<std::string> pictures(8);
    InThreads(8, [&](int number) {
        BusyHost host;
        const std::string file(host.Create());
        const std::string merged(host.MergeAndEncrypt(file));
        EXPECT_NE(host.Archive(file), "");
        pictures[number] = host.Render(merged);
    });

    BusyHost host;
    const std::string file(host.Create());
    const std::string_view expected = host.Render(file);
    ASSERT_NE(expected, "");
    for (const std::string& picture : pictures) EXPECT_TRUE(picture == expected);
}

TEST_F(SharedInstance, LetsThreadsImportRenderAndReadTheLogWithTheMutex)
{
    constexpr int kRounds = 5;
    const std::string file(BusyHost().Create());
    const int32_t pagesOfFile = pdfGetPageCount(pdf);
    pdfEnableMutex(pdf, 1);

    const std::function<void()> render = [&] {
        Canvas canvas(pdf);
        EXPECT_TRUE(canvas.Render(1));
    };
    const std::function<void()> jobs[] = {
        render,
        render,
        [&] {
            pdfOpenImportBuffer(pdf, file.data(), static_cast<uint32_t>(file.size()), PDF_PASSWORD_OPEN, "");
            pdfImportPDFFile(pdf, pdfGetPageCount(pdf) + 1, 1, 1);
            pdfCloseImportFile(pdf);
        },
        [&] {
            const TColorProfiles builtIn{};
            EXPECT_EQ(pdfInitColorManagement(pdf, &builtIn, PDF_COLOR_SPACE_RGB, 0), 1);
            pdfInitColorManagement(pdf, nullptr, PDF_COLOR_SPACE_RGB, 0);
        },
        [&] {
            int32_t width = 0, height = 0;
            EXPECT_GT(rasCalcPagePixelSize(pdfGetPageObject(pdf, 1), PDF_FIT_WIDTH, 1, 100, 100, 0, &width, &height),
                      0);
            EXPECT_EQ(rasCreateRasterizer(pdf, nullptr, nullptr, 1, 1, 3, PDF_PIXEL_RGB), nullptr); // is logged
        },
        [&] {
            TErrLogRecord record{.StructSize = sizeof(TErrLogRecord)};
            for (int32_t i = 0; pdfGetErrLogMessage(pdf, i, &record); ++i) EXPECT_STRNE(record.Message, "");
            pdfClearErrorLog(pdf);
        },
    };
    InThreads(std::size(jobs), [&](int number) {
        for (int round = 0; round < kRounds; ++round) jobs[number]();
    });

    EXPECT_EQ(pdfGetPageCount(pdf), (1 + kRounds) * pagesOfFile);
    Canvas afterwards(pdf);
    EXPECT_TRUE(afterwards.Render(1) && afterwards.Pixels == alone.Pixels);
}

TEST_F(SharedInstance, IsAbortedAtAnyMomentWithoutTheMutex)
{
    Canvas canvas(pdf);
    for (const int microseconds : {0, 100, 1000, 10000}) {
        const std::jthread other([&](std::stop_token stop) {
            for (; !stop.stop_requested(); rasAbort(canvas.Rasterizer))
                std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
        });
        if (canvas.Render(1)) {
            EXPECT_TRUE(canvas.Pixels == alone.Pixels);
        }
    }
    EXPECT_TRUE(canvas.Render(1) && canvas.Pixels == alone.Pixels);
}

TEST_F(SharedInstance, AbortsARenderingThatWaitsForItsTurn)
{
    pdfEnableMutex(pdf, 1);
    struct TWaiting {
        Canvas Second;
        IPage* Page;
        std::jthread Thread = {};
        std::atomic<bool> Begins = false;
        int32_t Answer = -1;
    } waiting{Canvas(pdf), pdfGetPageObject(pdf, 1)};

    // The first rendering lets the second one come and wait, and aborts it.
    TRasterParams params{.StructSize = sizeof params, .FillBackground = 1, .Matrix = {1, 0, 0, 1, 0, 0}};
    params.UserData = &waiting;
    params.OnUpdate = [](void* data, const TPixelRect*) {
        auto& [second, page, thread, begins, answer] = *static_cast<TWaiting*>(data);
        if (thread.joinable()) return 0;
        thread = std::jthread([&] {
            TRasterParams own{.StructSize = sizeof own, .Matrix = {1, 0, 0, 1, 0, 0}};
            begins = true;
            begins.notify_one();
            answer = pdfRenderPage(second.Pdf, page, second.Rasterizer, &own);
        });
        begins.wait(false);
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        rasAbort(second.Rasterizer);
        return 0;
    };
    EXPECT_EQ(pdfRenderPage(pdf, waiting.Page, alone.Rasterizer, &params), 1);
    waiting.Thread.join();
    EXPECT_EQ(waiting.Answer, 0);
    EXPECT_TRUE(waiting.Second.Render(1));
}
