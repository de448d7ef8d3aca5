#pragma once

#include "core/base/bytes.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

// The outer form of a Type 1 program: clear text up to "eexec", then the encrypted private part.
namespace DRV_FONT {

inline constexpr uint16_t kEexecKey = 55665;
inline constexpr uint16_t kCharStringKey = 4330;

void DecryptType1(std::span<uint8_t> data, uint16_t key);
void EncryptType1(std::span<uint8_t> data, uint16_t key);

struct TType1Parts {
    DOCDRV::Bytes ClearText; // ends with "eexec" and a line feed
    DOCDRV::Bytes Private;   // decrypted, from its four random bytes up to "closefile"
};

// Takes a program apart, be it in the segments of a PFB file, hexadecimal as in a PFA file or binary as in a PDF file.
// The lengths that PDF files tell are wrong too often, so the parts are found by their own words. Throws when there
// is no "eexec".
TType1Parts SplitType1Program(std::span<const uint8_t> program);

// A decimal number, or one with a radix such as "8#101".
std::optional<int32_t> ParsePostScriptInteger(std::string_view token);

} // namespace DRV_FONT
