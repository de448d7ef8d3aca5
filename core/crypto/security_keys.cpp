#include "core/crypto/security_keys.h"

#include "core/bytes/random.h"
#include "core/crypto/aes.h"
#include "core/crypto/md5.h"
#include "core/crypto/rc4.h"
#include "core/crypto/sha256.h"
#include "core/errors/error.h"
#include "core/text/encodings.h"
#include "core/text/utf.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <string>

// Algorithms are numbered as in ISO 32000-1, 7.6.3; those of revision 5 come from Adobe's extension level 3 to it.
namespace DOCDRV {

namespace {

template <size_t Size>
using Block = std::array<uint8_t, Size>;

constexpr Block<32> kPadding = {0x28, 0xBF, 0x4E, 0x5E, 0x4E, 0x75, 0x8A, 0x41, 0x64, 0x00, 0x4E,
                                0x56, 0xFF, 0xFA, 0x01, 0x08, 0x2E, 0x2E, 0x00, 0xB6, 0xD0, 0x68,
                                0x3E, 0x80, 0x2F, 0x0C, 0xA9, 0xFE, 0x64, 0x53, 0x69, 0x7A};

// A field of the dictionary in its proper size, whatever the file holds.
template <size_t Size>
Block<Size> Fixed(std::span<const uint8_t> bytes)
{
    Block<Size> block{};
    std::copy_n(bytes.begin(), std::min(Size, bytes.size()), block.begin());
    return block;
}

Bytes Join(std::initializer_list<std::span<const uint8_t>> parts)
{
    Bytes joined;
    for (const auto part : parts) joined.insert(joined.end(), part.begin(), part.end());
    return joined;
}

Block<4> LittleEndian(int32_t value)
{
    const auto bits = static_cast<uint32_t>(value);
    return {static_cast<uint8_t>(bits), static_cast<uint8_t>(bits >> 8), static_cast<uint8_t>(bits >> 16),
            static_cast<uint8_t>(bits >> 24)};
}

// Up to revision 4 a password has 32 bytes in PDFDocEncoding. "Lossy" tells that others have the same bytes.
Block<32> PadPassword(const TPassword& password, bool* lossy = nullptr)
{
    Bytes text;
    if (password.Encoding == TPassword::TEncoding::UTF8) {
        text = UTF8ToPDFDoc(password.Text, lossy);
    } else {
        const bool raw = password.Encoding == TPassword::TEncoding::Raw;
        for (const uint8_t byte : password.Text) text.push_back(raw ? byte : kWinAnsiToPDFDoc[byte]);
    }
    text.insert(text.end(), kPadding.begin(), kPadding.end());
    return Fixed<32>(text);
}

// Revision 5 takes up to 127 bytes of UTF-8.
Bytes PasswordToUTF8(const TPassword& password)
{
    constexpr size_t kMaxLength = 127;
    std::string text;
    if (password.Encoding == TPassword::TEncoding::WinAnsi) {
        for (const uint8_t byte : password.Text) AppendUTF8(text, kWinAnsiToUnicode[byte]);
    } else {
        text = password.Text;
        if (text.starts_with("\xEF\xBB\xBF") || text.starts_with("\xEF\xBF\xBE")) text.erase(0, 3);
    }
    text.resize(std::min(text.size(), kMaxLength));
    return {text.begin(), text.end()};
}

// In bytes. Files tell all sorts of lengths where only one is possible.
size_t KeyLength(const TEncryptDict& dict)
{
    if (dict.Version >= 4) return 16;
    if (dict.Revision < 3) return 5;
    return static_cast<size_t>(std::clamp(dict.KeyLength, 5, 16));
}

// From revision 3 on, keys are hashed 50 times more.
void Strengthen(MD5::Result& hash, int32_t revision, size_t length)
{
    if (revision < 3) return;
    for (int i = 0; i < 50; ++i) hash = MD5::Of(std::span(hash).first(length));
}

// From revision 3 on, data goes through RC4 20 times with changing keys. Their order makes no difference, so this
// both encrypts and decrypts.
void CryptRepeatedly(std::span<const uint8_t> key, int32_t revision, std::span<uint8_t> data)
{
    const uint8_t passes = revision < 3 ? 1 : 20;
    for (uint8_t pass = 0; pass < passes; ++pass) {
        Bytes changed(key.begin(), key.end());
        for (uint8_t& byte : changed) byte ^= pass;
        RC4Crypt(changed, data);
    }
}

// Algorithm 3 from the padded open password to /O, algorithm 7 back. "Hashed" bytes of each hash go into the next.
Block<32> CryptOpenPassword(const TEncryptDict& dict, const Block<32>& owner, size_t hashed, Block<32> data)
{
    auto key = MD5::Of(owner);
    Strengthen(key, dict.Revision, hashed);
    CryptRepeatedly(std::span(key).first(KeyLength(dict)), dict.Revision, data);
    return data;
}

// Algorithm 2.
Bytes FileKey(const TEncryptDict& dict, std::span<const uint8_t> fileID, const Block<32>& open)
{
    MD5 md5;
    md5.Update(open);
    md5.Update(Fixed<32>(dict.O));
    md5.Update(LittleEndian(dict.Permissions));
    md5.Update(fileID);
    if (dict.Revision >= 4 && !dict.EncryptMetadata) md5.Update(Block<4>{0xFF, 0xFF, 0xFF, 0xFF});
    auto key = md5.Final();
    const size_t length = KeyLength(dict);
    Strengthen(key, dict.Revision, length);
    return {key.data(), key.data() + length};
}

// Algorithms 4 and 5. From revision 3 on the second half is only padding.
Block<32> OpenPasswordCheck(const TEncryptDict& dict, std::span<const uint8_t> fileID, const Bytes& fileKey)
{
    auto check = kPadding;
    if (dict.Revision < 3) {
        RC4Crypt(fileKey, check);
        return check;
    }
    auto hash = MD5::Of(Join({kPadding, fileID}));
    CryptRepeatedly(fileKey, dict.Revision, hash);
    std::ranges::copy(hash, check.begin());
    RC4Crypt(hash, std::span(check).last(16));
    return check;
}

// Algorithm 6.
std::optional<Bytes> CheckedFileKey(const TEncryptDict& dict, std::span<const uint8_t> fileID, const Block<32>& open)
{
    const auto key = FileKey(dict, fileID, open);
    const auto check = OpenPasswordCheck(dict, fileID, key);
    // From revision 3 on as many bytes are compared as the key has.
    const size_t compared = dict.Revision < 3 ? check.size() : key.size();
    if (!std::equal(check.begin(), check.begin() + compared, Fixed<32>(dict.U).begin())) return std::nullopt;
    return key;
}

std::optional<Bytes> FindFileKeyUpToRevision4(const TEncryptDict& dict, std::span<const uint8_t> fileID,
                                              TPasswordKind kind, const TPassword& password)
{
    const auto padded = PadPassword(password);
    if (kind != TPasswordKind::Owner) return CheckedFileKey(dict, fileID, padded);

    // For a short key most programs hash only as many bytes as it has; the standard says all of them.
    for (const size_t hashed : {KeyLength(dict), sizeof(MD5::Result)}) {
        const auto open = CryptOpenPassword(dict, padded, hashed, Fixed<32>(dict.O));
        if (auto key = CheckedFileKey(dict, fileID, open)) return key;
    }
    return std::nullopt;
}

// The layout of /U and /O in revision 5: a hash of the password and 8 random bytes, these bytes, and 8 more for
// the key that encrypts the file key.
struct TPasswordCheck {
    explicit TPasswordCheck(std::span<const uint8_t> entry) : Data(Fixed<48>(entry)) {}
    std::span<const uint8_t> Hash() const { return std::span(Data).first(32); }
    std::span<const uint8_t> Salt() const { return std::span(Data).subspan(32, 8); }
    std::span<const uint8_t> KeySalt() const { return std::span(Data).last(8); }

    Block<48> Data;
};

// The file key is encrypted without vector and padding.
constexpr AESBlock kNoVector{};

// The owner's password is hashed together with /U, the open password alone.
std::optional<Bytes> FindFileKeyOfRevision5(const TEncryptDict& dict, TPasswordKind kind, const TPassword& password)
{
    const bool isOwner = kind == TPasswordKind::Owner;
    const auto text = PasswordToUTF8(password);
    const auto checkU = Fixed<48>(dict.U);
    const auto more = isOwner ? std::span<const uint8_t>(checkU) : std::span<const uint8_t>();
    const TPasswordCheck check(isOwner ? dict.O : dict.U);
    if (!std::ranges::equal(SHA256::Of(Join({text, check.Salt(), more})), check.Hash())) return std::nullopt;

    auto key = Fixed<32>(isOwner ? dict.OE : dict.UE);
    auto chain = kNoVector;
    DecryptCBC(AES(SHA256::Of(Join({text, check.KeySalt(), more}))), chain, key);

    const auto perms = AES(key).Decrypt(Fixed<kAESBlockSize>(dict.Perms));
    if (perms[9] != 'a' || perms[10] != 'd' || perms[11] != 'b') return std::nullopt;
    return Bytes(key.begin(), key.end());
}

// One password's entries of revision 5: the check in /U or /O, and the encrypted file key in /UE or /OE.
void ProtectFileKey(const Bytes& fileKey, const Bytes& password, std::span<const uint8_t> more, Bytes& check,
                    Bytes& encryptedKey)
{
    Block<16> salts;
    FillRandom(salts);
    const auto salt = std::span(salts).first(8);
    const auto keySalt = std::span(salts).last(8);
    check = Join({SHA256::Of(Join({password, salt, more})), salts});

    encryptedKey = fileKey;
    auto chain = kNoVector;
    EncryptCBC(AES(SHA256::Of(Join({password, keySalt, more}))), chain, encryptedKey);
}

Bytes CreateFileKeyOfRevision5(TEncryptDict& dict, const TPassword& open, const TPassword& owner)
{
    Bytes key(32);
    FillRandom(key);
    ProtectFileKey(key, PasswordToUTF8(open), {}, dict.U, dict.UE);
    ProtectFileKey(key, PasswordToUTF8(owner), dict.U, dict.O, dict.OE);

    AESBlock perms;
    FillRandom(perms);
    std::ranges::copy(LittleEndian(dict.Permissions), perms.begin());
    std::fill_n(perms.begin() + 4, 4, uint8_t{0xFF});
    perms[8] = dict.EncryptMetadata ? 'T' : 'F';
    perms[9] = 'a';
    perms[10] = 'd';
    perms[11] = 'b';
    const auto encrypted = AES(key).Encrypt(perms);
    dict.Perms.assign(encrypted.begin(), encrypted.end());
    return key;
}

Bytes CreateFileKeyUpToRevision4(TEncryptDict& dict, std::span<const uint8_t> fileID, const TPassword& open,
                                 const TPassword& owner)
{
    bool openIsLossy = false;
    bool ownerIsLossy = false;
    const auto paddedOpen = PadPassword(open, &openIsLossy);
    const auto paddedOwner = PadPassword(owner, &ownerIsLossy);
    if (openIsLossy || ownerIsLossy) throw CDrvException(Error::PasswordNotReversible);

    const auto o = CryptOpenPassword(dict, paddedOwner, KeyLength(dict), paddedOpen);
    dict.O.assign(o.begin(), o.end());
    auto key = FileKey(dict, fileID, paddedOpen);
    const auto u = OpenPasswordCheck(dict, fileID, key);
    dict.U.assign(u.begin(), u.end());
    return key;
}

} // namespace

std::optional<Bytes> FindFileKey(const TEncryptDict& dict, std::span<const uint8_t> fileID, TPasswordKind kind,
                                 const TPassword& password)
{
    if (dict.Revision >= 5) return FindFileKeyOfRevision5(dict, kind, password);
    return FindFileKeyUpToRevision4(dict, fileID, kind, password);
}

Bytes CreateFileKey(TEncryptDict& dict, std::span<const uint8_t> fileID, const TPassword& open, const TPassword& owner)
{
    // Without an owner password its place would be open to everyone, and with it the file.
    const auto& second = owner.Text.empty() ? open : owner;
    if (dict.Revision >= 5) return CreateFileKeyOfRevision5(dict, open, second);
    return CreateFileKeyUpToRevision4(dict, fileID, open, second);
}

} // namespace DOCDRV
