// Stands in for libFuzzer where there is none: runs a target on each of the files that are named.

#include "core/bytes/read_file.h"
#include "fuzz/target.h"

extern "C" size_t LLVMFuzzerMutate(uint8_t*, size_t size, size_t)
{
    return size; // nothing is mutated here, but mutators are linked
}

int main(int argc, char** argv)
{
    if (argc < 2) {
        std::fprintf(stderr, "usage: %s FILE...\n", argv[0]);
        return 2;
    }
    for (const char* path : std::span(argv + 1, argv + argc)) {
        std::fprintf(stderr, "%s\n", path);
        const DOCDRV::Bytes input = DOCDRV::ReadFile(path);
        LLVMFuzzerTestOneInput(input.data(), input.size());
    }
}
