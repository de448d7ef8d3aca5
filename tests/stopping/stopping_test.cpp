// Work that ends halfway, because a callback says so or memory runs out, leaves an instance that is as good as new.

#include "tests/busy_host.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <new>

namespace {

// Counts what happens, and tells when a chosen moment has come.
struct Countdown {
    bool Tick() { return ++Count == Moment || (Lasts && Moment != 0 && Count > Moment); }

    int64_t Moment = 0; // never
    bool Lasts = false;
    int64_t Count = 0;
};

Countdown memoryShortage;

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

void* operator new(size_t size, const std::nothrow_t&) noexcept
{
    return memoryShortage.Tick() ? nullptr : std::malloc(size);
}
void* operator new(size_t size)
{
    void* const block = operator new(size, std::nothrow);
    return block ? block : throw std::bad_alloc();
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
