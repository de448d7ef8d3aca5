#pragma once

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <limits>
#include <string>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

// A benchmark is a program that prints how long the library takes for each unit of time that a peer takes:
//
//     PrintRatios("1,000 pages", [] { … }, {{"zlib", [] { … }}});

// What this process and the programs that it has waited for have used, in seconds. A busy machine changes it little.
inline double ProcessorTime()
{
    double seconds = 0;
    for (const auto who : {RUSAGE_SELF, RUSAGE_CHILDREN}) {
        rusage usage{};
        getrusage(who, &usage);
        for (const timeval& time : {usage.ru_utime, usage.ru_stime})
            seconds += static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    }
    return seconds;
}

// The best of some rounds. Short work is repeated until the clock can tell.
inline double TimeOf(const std::function<void()>& work, int rounds = 3)
{
    constexpr double kShortestRound = 0.05;
    double best = std::numeric_limits<double>::max();
    for (int round = 0; round < rounds; ++round) {
        const double start = ProcessorTime();
        int count = 0;
        for (; count == 0 || ProcessorTime() - start < kShortestRound; ++count) work();
        best = std::min(best, (ProcessorTime() - start) / count);
    }
    return best;
}

// The most memory that a copy of this process holds while it does the work, in megabytes.
inline double MemoryOf(const std::function<void()>& work)
{
    const pid_t child = fork();
    if (child == 0) {
        work();
        _exit(EXIT_SUCCESS);
    }
    rusage usage{};
    wait4(child, nullptr, 0, &usage);
    return static_cast<double>(usage.ru_maxrss) / 1024;
}

// For a peer that is a program.
inline void RunOrExit(const std::string& command)
{
    if (std::system(command.c_str()) == 0) return;
    std::fprintf(stderr, "Failed: %s\n", command.c_str());
    std::exit(EXIT_FAILURE);
}

struct TPeer {
    std::string Name;
    std::function<void()> Work;
};

inline void PrintRatios(const std::string& name, const std::function<void()>& work, const std::vector<TPeer>& peers,
                        int rounds = 3)
{
    const double own = TimeOf(work, rounds);
    std::printf("%-48s %10.3f ms", name.c_str(), own * 1000);
    for (const TPeer& peer : peers) std::printf("   %.2f x %s", own / TimeOf(peer.Work, rounds), peer.Name.c_str());
    std::printf("\n");
    std::fflush(stdout);
}
