#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// libFuzzer's own way of changing an input, and the function that a target may define in its place.
extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t capacity);
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t capacity, unsigned seed);

namespace Fuzz {

// Changes an input that is made of the tokens of PDF or PostScript, and answers its new size. Changed bytes mostly make
// a token that is passed over, so this also puts other numbers and names in the place of whole ones.
size_t MutateSyntax(std::span<uint8_t> buffer, size_t size, unsigned seed);

} // namespace Fuzz
