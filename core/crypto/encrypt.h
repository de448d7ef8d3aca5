#pragma once

#include "core/base/bytes.h"
#include "core/crypto/security_keys.h"
#include "core/objects/compr_stream.h"
#include "core/syntax/object_ref.h"
#include "core/syntax/stream.h"
#include "core/text/text_string.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

namespace DOCDRV {

// How strongly a document is encrypted, by the numbers of the interface.
enum class TEncryption : int32_t {
    RC4_40,
    RC4_128,
    RC4_128Filter, // the same in a form that lets parts of the file stay plain
    AES_128,
    AES_256,
};

// The standard security handler of a document: writes its strings and streams, encrypted when the document is, or
// decrypts those of an imported one.
class CEncrypt
{
public:
    // Bits of the restrictions that are no permission of the reader.
    static constexpr int32_t kPlainMetadata = 1 << 12;
    static constexpr int32_t kEmbeddedFilesOnly = 1 << 13;

    // Encrypts what is written from now on. Each bit of the restrictions withholds the permission of its place
    // in /P.
    void InitForWriting(TEncryption encryption, std::span<const uint8_t> fileID, const TPassword& open,
                        const TPassword& owner, int32_t restrictions);
    bool IsActive() const { return !m_fileKey.empty(); }
    // As /P holds them: a set bit permits. -1 when nothing is encrypted.
    int32_t Permissions() const { return m_dict.Permissions; }
    bool IsAES256() const { return IsActive() && m_dict.Version == 5; }

    // Writes a string with its parentheses, for the object that holds it.
    void WriteString(CStream& out, std::span<const uint8_t> bytes, TObjectRef owner) const;

    // Writes a key and its text.
    void WriteStringValue(CStream& out, std::string_view key, const CString& text, TObjectRef owner) const;

    // Writes the rest of a stream object: the entries that describe the data, the end of the dictionary, the data
    // and the end of the object. Data that isn't compressed yet is compressed with the level, if that isn't 0.
    void WriteStream(CStream& out, const CComprStream& stream, TObjectRef object, int level,
                     TStreamKind kind = TStreamKind::Ordinary, TFlateMemory* memory = nullptr) const;

    // Writes the entries of /Encrypt.
    void WriteEncryptDict(CStream& out) const;

    // Goes on when the password is right, and can then decrypt what a file with this dictionary holds.
    bool CheckPassword(const TEncryptDict& dict, std::span<const uint8_t> fileID, TPasswordKind kind,
                       const TPassword& password);
    // Whether the handler knows the versions that the dictionary tells.
    static bool Supports(const TEncryptDict& dict);

    void DecryptString(Bytes& data, TObjectRef owner) const;
    // The filters are those of the stream. A Crypt filter among them chooses how its data is encrypted.
    void DecryptStream(Bytes& data, TObjectRef object, const CFilterChain& filters,
                       TStreamKind kind = TStreamKind::Ordinary) const;

private:
    using Output = std::function<void(std::span<const uint8_t>)>;

    // The name of the crypt filter that a stream goes through unless it has one of its own.
    std::string_view StreamFilter(TStreamKind kind) const;
    TCryptMethod MethodOf(std::string_view filter) const;
    Bytes ObjectKey(TCryptMethod method, TObjectRef object) const;
    void Encrypt(std::span<const uint8_t> data, TCryptMethod method, TObjectRef object, const Output& write) const;

    TEncryptDict m_dict;
    Bytes m_fileKey; // empty as long as nothing is encrypted
};

} // namespace DOCDRV
