#pragma once

#include "core/base/bytes.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace DOCDRV {

enum class TCryptMethod : uint8_t { None, RC4, AES128, AES256 };

// What /Encrypt says in a file that the standard security handler protects.
struct TEncryptDict {
    int32_t Version = 0;
    int32_t Revision = 0;
    int32_t KeyLength = 0; // in bytes
    int32_t Permissions = -1;
    bool EncryptMetadata = true;
    // The crypt filters of /CF, and which of them streams, strings and embedded files go through. /Identity, or
    // any that is missing, leaves the data as it is. Without an own one, embedded files use that of streams.
    std::map<std::string, TCryptMethod, std::less<>> CryptFilters;
    std::string StmF = "/Identity";
    std::string StrF = "/Identity";
    std::string EFF;
    Bytes O, U;          // check the owner and the open password
    Bytes OE, UE, Perms; // hold the file key from version 5 on
};

struct TPassword {
    enum class TEncoding { WinAnsi, UTF8, Raw };

    std::string_view Text;
    TEncoding Encoding = TEncoding::WinAnsi;
};
enum class TPasswordKind { Open, Owner };

// The key of the file when the password is right. The identifier is the first string of the trailer's /ID.
std::optional<Bytes> FindFileKey(const TEncryptDict& dict, std::span<const uint8_t> fileID, TPasswordKind kind,
                                 const TPassword& password);

// Protects a new file with two passwords: completes a dictionary that has its version, revision, key length and
// permissions, and returns the key of the file. Throws when a password can't be written in the form that the
// revision asks for, as another one would then open the file as well.
Bytes CreateFileKey(TEncryptDict& dict, std::span<const uint8_t> fileID, const TPassword& open, const TPassword& owner);

} // namespace DOCDRV
