// Work that ends halfway, because a callback says so or memory runs out, leaves an instance that is as good as new.

#include "tests/busy_host.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <new>
#include <set>
#include <utility>

namespace {

// Counts what happens, and tells when a chosen moment has come.
struct Countdown {
    bool Tick() { return ++Count == Moment || (Lasts && Moment != 0 && Count > Moment); }

    int64_t Moment = 0; // never
    bool Lasts = false;
    int64_t Count = 0;
};

Countdown memoryShortage;
size_t largestBlock = SIZE_MAX;

using TJob = std::string_view (*)(BusyHost&, std::string_view file);

const struct {
    const char* Name;
    TJob Run;
} kJobs[] = {
    {"create", [](BusyHost& host, std::string_view) { return host.Create(); }},
    {"merge", [](BusyHost& host, std::string_view file) { return host.MergeAndEncrypt(file); }},
    {"archive", [](BusyHost& host, std::string_view file) { return host.Archive(file); }},
    {"render", [](BusyHost& host, std::string_view file) { return host.Render(file); }},
};

struct Stopping : testing::Test {
    // Whether the next documents of the instance come out right.
    bool StillWorks(BusyHost& host) const
    {
        host.Stops = [] { return false; };
        return host.Render(std::string(host.Create())) == picture;
    }

    const std::string file{BusyHost().Create()};
    const std::string picture{BusyHost().Render(file)};
};

} // namespace

// These serve the library too. The sanitizers bring every form of their own, so all that are used must be here.
void* operator new(size_t size, const std::nothrow_t&) noexcept
{
    return memoryShortage.Tick() || size > largestBlock ? nullptr : std::malloc(size);
}
void* operator new(size_t size)
{
    void* const block = operator new(size, std::nothrow);
    return block ? block : throw std::bad_alloc();
}
void* operator new[](size_t size, const std::nothrow_t&) noexcept
{
    return operator new(size, std::nothrow);
}
void* operator new[](size_t size)
{
    return operator new(size);
}
void operator delete[](void* block) noexcept
{
    std::free(block);
}
void operator delete[](void* block, size_t) noexcept
{
    std::free(block);
}
void operator delete(void* block) noexcept
{
    std::free(block);
}
void operator delete(void* block, size_t) noexcept
{
    std::free(block);
}

TEST_F(Stopping, AtEveryCallback)
{
    ASSERT_NE(picture, "");
    for (const auto& job : kJobs) {
        for (const bool freesDocument : {false, true}) {
            BusyHost host;
            for (int64_t moment = 1;; ++moment) {
                Countdown callbacks{moment};
                host.Stops = [&] { return callbacks.Tick() && !(freesDocument && pdfFreePDF(host.Pdf)); };
                job.Run(host, file);
                if (callbacks.Count < moment) break;
                EXPECT_FALSE(freesDocument && pdfHaveOpenDoc(host.Pdf)) << job.Name << " " << moment;
                EXPECT_TRUE(StillWorks(host)) << job.Name << " " << moment;
            }
        }
    }
}

TEST_F(Stopping, WhenMemoryRunsOut)
{
    constexpr int kSamples = 40;
    for (const auto& job : kJobs) {
        BusyHost host;
        memoryShortage = {};
        ASSERT_NE(job.Run(host, file), "");
        const int64_t allocations = memoryShortage.Count;
        for (int sample = 0; sample < kSamples; ++sample) {
            memoryShortage = {.Moment = 1 + allocations * sample / kSamples, .Lasts = sample % 2 == 0};
            job.Run(host, file);
            memoryShortage = {};
        }
        EXPECT_TRUE(StillWorks(host)) << job.Name;
    }
}

TEST(AfterStopping, ARasterizerRendersAgain)
{
    const BusyHost host;
    std::string pixels(100 * 100, 0);
    // Each shape needs more room than the one before.
    const auto render = [&](IRasterizer* rasterizer, int64_t shortage) {
        pdfFreePDF(host.Pdf);
        pdfCreateNewPDFA(host.Pdf, nullptr);
        pdfAppend(host.Pdf);
        for (const double radius : {20, 290}) pdfDrawCircle(host.Pdf, 300, 300, radius, PDF_PAINT_FILL);
        pdfEndPage(host.Pdf);
        TRasterParams params{.StructSize = sizeof(TRasterParams), .FillBackground = 1};
        memoryShortage = {shortage};
        pdfRenderPage(host.Pdf, pdfGetPageObject(host.Pdf, 1), rasterizer, &params);
        return std::exchange(memoryShortage, {}).Count >= shortage;
    };

    std::set<std::string> pictures;
    bool wasShort = true;
    for (int64_t moment = 1; wasShort; ++moment) {
        IRasterizer* rasterizer = rasCreateRasterizer(host.Pdf, nullptr, pixels.data(), 100, 100, 100, PDF_PIXEL_GRAY);
        wasShort = render(rasterizer, moment);
        render(rasterizer, 0);
        pictures.insert(pixels);
        rasDeleteRasterizer(&rasterizer);
    }
    EXPECT_EQ(pictures.size(), 1u);
}

TEST(LackOfMemory, LeavesOutOnlyWhatWantsTooMuch)
{
    const BusyHost host;
    pdfCreateNewPDFA(host.Pdf, nullptr);
    pdfAppend(host.Pdf);
    pdfMoveTo(host.Pdf, 0, 0);
    for (int i = 0; i < 50'000; ++i) pdfLineTo(host.Pdf, i % 9, i % 7);
    pdfStrokePath(host.Pdf);
    pdfRectangle(host.Pdf, 0, 0, 600, 900, PDF_PAINT_FILL);
    pdfEndPage(host.Pdf);

    uint8_t pixel = 0;
    IRasterizer* rasterizer = rasCreateRasterizer(host.Pdf, nullptr, &pixel, 1, 1, 1, PDF_PIXEL_GRAY);
    TRasterParams params{.StructSize = sizeof(TRasterParams), .FillBackground = 1};
    largestBlock = 1 << 20;
    EXPECT_EQ(pdfRenderPage(host.Pdf, pdfGetPageObject(host.Pdf, 1), rasterizer, &params), 0);
    for (const int32_t resolution : {1, 300})
        EXPECT_EQ(
            pdfRenderPageToImageA(host.Pdf, 1, "/dev/null", PDF_IMAGE_FILE_PNG, PDF_PIXEL_GRAY, resolution, nullptr),
            0);
    largestBlock = SIZE_MAX;
    rasDeleteRasterizer(&rasterizer);
    EXPECT_LE(pixel, 1) << "the rectangle isn't there";
    EXPECT_TRUE(pdfHaveOpenDoc(host.Pdf));
    TErrLogRecord record{.StructSize = sizeof record};
    ASSERT_GT(pdfGetErrLogMessageCount(host.Pdf), 0);
    pdfGetErrLogMessage(host.Pdf, 0, &record);
    EXPECT_STREQ(record.Message, "Out of memory!");
}

TEST(AfterStopping, ATableHasNoMoreToDraw)
{
    const BusyHost host;
    pdfCreateNewPDFA(host.Pdf, nullptr);
    ITable* table = tblCreateTable(host.Pdf, 9, 1, 100, 20);
    tblAddRows(table, 9, -1);
    tblDrawTable(table, 0, 800, 50);
    EXPECT_TRUE(tblHaveMore(table)) << "a page can still be opened";
    pdfFreePDF(host.Pdf);
    tblDrawTable(table, 0, 800, 50);
    EXPECT_FALSE(tblHaveMore(table));
    tblDeleteTable(&table);
}
