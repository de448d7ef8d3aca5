#pragma once

#include "core/crypto/encrypt.h"
#include "core/parser/file_value.h"

namespace DOCDRV {

// What the user knows to open an encrypted file.
struct TCredentials {
    TPassword Password;
    TPasswordKind Kind = TPasswordKind::Open;
    bool IsExact = true; // otherwise it's also tried as the other kind and as raw bytes, and so is the empty one
};

// The handler that decrypts a file with this /Encrypt and /ID. Throws when it's of another kind or the password is
// wrong.
CEncrypt Unlock(const CFileValue& dictionary, const CFileValue& fileID, const TCredentials& credentials);

// Decrypts the strings in the value of an object.
void DecryptStrings(TKeptValue& value, const CEncrypt& security, TObjectRef object);

} // namespace DOCDRV
