#include "fuzz/target.h"

#include <ctime>

int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    // What is made of a slow input is slow too, and a few of them would soon take all the time.
    constexpr std::clock_t kSlowestToLearn = CLOCKS_PER_SEC / 8;
    constexpr int kLearn = 0, kForget = -1;
    const std::clock_t start = std::clock();
    Fuzz::Run({data, size});
    return std::clock() - start > kSlowestToLearn ? kForget : kLearn;
}
