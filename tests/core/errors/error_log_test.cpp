/*
 * Tests the limit of the error log, the place in the source that it records, and its lock. The log
 * works under a TLockRecord that is passed in and that can be switched on and off; a thread that
 * holds it may still add messages, while another has to wait.
 */
#include "core/errors/error_log.h"

#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <string>
#include <thread>

using namespace DOCDRV;

TEST(ErrorLog, KeepsMessagesUpToItsMaximumWithTheirSource)
{
    TLockRecord lock;
    CErrorLog log(lock);
    log.SetMaximum(2);
    log.Add("image/drv_jbig2", "Damaged segment", 12, 345);
    // The call to record must stand directly above, as its line is derived from this one.
    const uint32_t line = __LINE__ - 1;
    log.Add({}, "Reported elsewhere");
    log.Add({}, "One too many");

    ASSERT_EQ(log.Count(), 2u);
    const TLogMessage& first = *log.Find(0);
    EXPECT_EQ(first.Text, "Damaged segment");
    EXPECT_EQ(first.ObjectNumber, 12);
    EXPECT_EQ(first.Position, 345);
    EXPECT_STREQ(first.Source.File, "image/drv_jbig2");
    EXPECT_EQ(first.Source.Line, line);
    EXPECT_EQ(log.Find(1)->Source.File, nullptr);
    EXPECT_EQ(log.Find(2), nullptr);

    log.SetMaximum(3);
    log.Add({}, "Room again");
    EXPECT_EQ(log.Count(), 3u);
    // Adding messages must not move earlier ones, since callers keep the pointers that Find
    // returned.
    EXPECT_EQ(log.Find(0), &first);
    log.Clear();
    EXPECT_EQ(log.Count(), 0u);
}

TEST(ErrorLog, WaitsForAnotherThreadButNotForItsOwn)
{
    TLockRecord lock;
    lock.Enable(true);
    CErrorLog log(lock);
    std::atomic<bool> started = false;
    std::thread other;
    {
        const auto held = lock.Hold();
        other = std::thread([&] {
            started = true;
            lock.Enable(false);
            log.Add({}, "second");
        });
        while (!started) std::this_thread::yield();
        // "started" is set before the other thread reaches the lock, so the pause gives it time to
        // get there. Its message and its change of the lock must both wait until "held" is gone.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        log.Add({}, "first");
        EXPECT_EQ(log.Count(), 1u);
        EXPECT_TRUE(lock.IsEnabled());
    }
    other.join();
    EXPECT_EQ(log.Count(), 2u);
    EXPECT_FALSE(lock.IsEnabled());
}
