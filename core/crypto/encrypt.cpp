/*
 * Encrypts and decrypts the strings and streams of a PDF file and writes its encryption
 * dictionary. InitForWriting or a successful CheckPassword sets the two members that the rest
 * works from, the dictionary and the file key, so one of them has to come first. From there each
 * string or stream takes the same path: its use selects a crypt filter, MethodOf turns the
 * filter's name into a method, and ObjectKey derives the key from the file key and the object's
 * number. Writing goes through Encrypt in pieces, while reading decrypts in place.
 */
#include "core/crypto/encrypt.h"

#include "core/bytes/random.h"
#include "core/crypto/aes.h"
#include "core/crypto/md5.h"
#include "core/crypto/rc4.h"
#include "core/syntax/literal.h"

#include <algorithm>
#include <array>

namespace DOCDRV {

namespace {

constexpr std::string_view kStandardFilter = "/StdCF"; // the one that the library writes
constexpr std::string_view kIdentity = "/Identity";

// InitForWriting uses the value of a TEncryption as the index, so the order of the rows matters.
// Key lengths are in bytes.
constexpr struct {
    int32_t Version;
    int32_t Revision;
    int32_t KeyLength;
    TCryptMethod Method;
} kEncryptions[] = {
    {1, 2, 5, TCryptMethod::RC4},     {2, 3, 16, TCryptMethod::RC4},    {4, 4, 16, TCryptMethod::RC4},
    {4, 4, 16, TCryptMethod::AES128}, {5, 5, 32, TCryptMethod::AES256},
};

// Revision 2 knows only the first four permissions. The lowest two bits are always 0, the others always 1.
int32_t PermissionsFromFlags(int32_t restrictions, int32_t revision)
{
    // A restriction that is set clears the permission bit at the same place, and flags outside the
    // mask have no effect. No restrictions give -4; the flag 4 alone gives -8.
    return ~(restrictions & (revision < 3 ? 0x3C : 0xF3C)) & ~3;
}

void DecryptData(Bytes& data, TCryptMethod method, std::span<const uint8_t> key)
{
    if (method == TCryptMethod::RC4) RC4Crypt(key, data);
    if (method == TCryptMethod::AES128 || method == TCryptMethod::AES256) AESDecrypt(AES(key), data);
}

const TFilterNode* CryptFilter(const CFilterChain& filters)
{
    // A Crypt filter counts only in first place, where WriteStream puts it. The pointer leads into
    // the chain and lives no longer than that.
    return !filters.empty() && filters[0].Kind == TFilterKind::Crypt ? &filters[0] : nullptr;
}

bool BeginsLikeFlate(const AES& cipher, std::span<const uint8_t> encrypted)
{
    AESBlock block;
    // Needs at least two blocks, the vector and the first block of data; Fits makes sure of them
    // by calling HasPadding first.
    std::copy_n(encrypted.begin() + kAESBlockSize, kAESBlockSize, block.begin());
    block = cipher.Decrypt(block);
    const int method = block[0] ^ encrypted[0];
    const int flags = block[1] ^ encrypted[1];
    // A zlib header has 8, for deflate, in the low four bits of its first byte, and both bytes
    // together are a multiple of 31: 0x78 0x9C is 30876 = 31 * 996.
    return (method & 15) == 8 && (method * 256 + flags) % 31 == 0;
}

// Whether a key turns the data into what its filters expect.
bool Fits(std::span<const uint8_t> key, std::span<const uint8_t> encrypted, const CFilterChain& filters)
{
    const AES cipher(key);
    if (!HasPadding(cipher, encrypted)) return false;
    // A leading Crypt filter says nothing about the decrypted bytes, so the one behind it is
    // examined. If that isn't Flate, the padding alone decides.
    const size_t first = CryptFilter(filters) ? 1 : 0;
    return filters.size() <= first || filters[first].Kind != TFilterKind::Flate || BeginsLikeFlate(cipher, encrypted);
}

} // namespace

void CEncrypt::InitForWriting(TEncryption encryption, std::span<const uint8_t> fileID, const TPassword& open,
                              const TPassword& owner, int32_t restrictions)
{
    const auto& version = kEncryptions[static_cast<size_t>(encryption)];
    TEncryptDict dict;
    dict.Version = version.Version;
    dict.Revision = version.Revision;
    dict.KeyLength = version.KeyLength;
    dict.CryptFilters.emplace(kStandardFilter, version.Method);
    dict.StmF = dict.StrF = kStandardFilter;

    // Only crypt filters can leave a part of the file plain.
    if (dict.Version < 4) restrictions &= ~(kPlainMetadata | kEmbeddedFilesOnly);
    // All other restrictions are dropped here, so this has to come before the metadata flag and
    // the permissions are derived. Strings and ordinary streams get /Identity, which has no entry
    // in CryptFilters and so means no encryption.
    if (restrictions & kEmbeddedFilesOnly) {
        restrictions = kPlainMetadata; // who can read the pages without a password can't be held to anything
        dict.StmF = dict.StrF = kIdentity;
        dict.EFF = kStandardFilter;
    }
    dict.EncryptMetadata = (restrictions & kPlainMetadata) == 0;
    dict.Permissions = PermissionsFromFlags(restrictions, dict.Revision);

    m_fileKey = CreateFileKey(dict, fileID, open, owner);
    m_dict = std::move(dict);
}

void CEncrypt::WriteString(CStream& out, std::span<const uint8_t> bytes, TObjectRef owner) const
{
    Bytes encrypted;
    Encrypt(bytes, MethodOf(m_dict.StrF), owner,
            [&](std::span<const uint8_t> piece) { encrypted.insert(encrypted.end(), piece.begin(), piece.end()); });
    Bytes literal;
    // The escaping comes after the encryption, since encrypted bytes can have any value,
    // delimiters of a literal included.
    AppendLiteral(literal, encrypted);
    out.Write(literal);
}

void CEncrypt::WriteStringValue(CStream& out, std::string_view key, const CString& text, TObjectRef owner) const
{
    out.Write(key);
    WriteString(out, text.PdfBytes(), owner);
}

void CEncrypt::WriteStream(CStream& out, const CComprStream& stream, TObjectRef object, int level, TStreamKind kind,
                           TFlateMemory* memory) const
{
    // The caller has already opened the object and its dictionary; this adds the last entries,
    // closes the dictionary and ends the object.
    CEncodedData data = stream.Encoded();
    // Has to happen before encryption, as encrypted data hardly compresses, and before /Length is
    // worked out.
    data.Pack(level, memory);
    const TCryptMethod method = MethodOf(StreamFilter(kind));

    // A stream that is treated in another way than the rest of the file says so by a Crypt filter.
    CFilterChain filters = data.Filters();
    if (kind == TStreamKind::Metadata) {
        out.Write("/Type/Metadata/Subtype/XML");
        // Without parameters the filter stands for /Identity, and DecryptStream reads it that way.
        // It goes to the front because decryption precedes every other filter on reading.
        if (IsActive() && method == TCryptMethod::None) filters.insert(filters.begin(), {TFilterKind::Crypt, {}, {}});
    }
    if (kind == TStreamKind::EmbeddedFile && !m_dict.EFF.empty())
        filters.insert(filters.begin(), {TFilterKind::Crypt, TCryptParams{m_dict.EFF}, {}});
    WriteFilterDict(filters, out);

    const bool isAES = method == TCryptMethod::AES128 || method == TCryptMethod::AES256;
    const uint64_t length = data.Data().size();
    // The length is written before the data, so it has to be foretold. AES adds the vector and
    // padding: 20 bytes become 16 + 32 = 48. RC4 keeps the length.
    out.Printf("/Length %u>>stream\r\n", isAES ? AESEncryptedSize(length) : length);
    Encrypt(data.Data(), method, object, [&](std::span<const uint8_t> piece) { out.Write(piece); });
    out.Write("\nendstream\r\nendobj\r");
}

void CEncrypt::WriteEncryptDict(CStream& out) const
{
    const auto writeEntry = [&](std::string_view key, const Bytes& value) {
        // Entries that the chosen revision doesn't have are empty and left out. The others are
        // written without encryption, since a reader needs them to find the key.
        if (value.empty()) return;
        Bytes literal;
        AppendLiteral(literal, value);
        out.Write(key);
        out.Write(literal);
    };
    out.Printf("/Filter/Standard/V %d/R %d", m_dict.Version, m_dict.Revision);
    writeEntry("/O", m_dict.O);
    writeEntry("/OE", m_dict.OE);
    writeEntry("/U", m_dict.U);
    writeEntry("/UE", m_dict.UE);
    writeEntry("/Perms", m_dict.Perms);
    // The dictionary's /Length is in bits, so 16 bytes become 128, but the one inside /StdCF below
    // is in bytes.
    out.Printf("/P %d/Length %d", m_dict.Permissions, m_dict.KeyLength * 8);
    if (m_dict.Version < 4) return;

    const TCryptMethod method = MethodOf(kStandardFilter);
    const char* const name = method == TCryptMethod::RC4 ? "V2" : method == TCryptMethod::AES128 ? "AESV2" : "AESV3";
    out.Printf("/CF<</StdCF<</Length %d/CFM/%s", m_dict.KeyLength, name);
    // The >>>> closes /StdCF and /CF, which the line before left open.
    out.Write(m_dict.EFF.empty() ? "/AuthEvent/DocOpen>>>>/StmF/StdCF/StrF/StdCF"
                                 : "/AuthEvent/EFOpen>>>>/EFF/StdCF/StmF/Identity/StrF/Identity");
    if (!m_dict.EncryptMetadata) out.Write("/EncryptMetadata false");
}

bool CEncrypt::Supports(const TEncryptDict& dict)
{
    // Version 5 goes with revision 5 alone, while versions 1, 2 and 4 are taken with any revision
    // from 2 to 4.
    if (dict.Version == 5) return dict.Revision == 5;
    return (dict.Version == 1 || dict.Version == 2 || dict.Version == 4) && dict.Revision >= 2 && dict.Revision <= 4;
}

bool CEncrypt::CheckPassword(const TEncryptDict& dict, std::span<const uint8_t> fileID, TPasswordKind kind,
                             const TPassword& password)
{
    auto key = FindFileKey(dict, fileID, kind, password);
    // A wrong password returns before any member is assigned here, so an earlier successful check
    // stays in force.
    if (!key) return false;
    m_fileKey = std::move(*key);
    m_dict = dict;
    // Files before version 4 have no crypt filters. Giving them one for RC4 lets MethodOf and
    // StreamFilter treat all versions alike.
    if (dict.Version < 4) {
        m_dict.CryptFilters = {{std::string(kStandardFilter), TCryptMethod::RC4}};
        m_dict.StmF = m_dict.StrF = kStandardFilter;
        m_dict.EFF.clear();
    }
    return true;
}

void CEncrypt::DecryptString(Bytes& data, TObjectRef owner) const
{
    const TCryptMethod method = MethodOf(m_dict.StrF);
    DecryptData(data, method, ObjectKey(method, owner));
}

void CEncrypt::DecryptStream(Bytes& data, TObjectRef object, const CFilterChain& filters, TStreamKind kind) const
{
    std::string_view filter = StreamFilter(kind);
    // A Crypt filter of the stream's own overrides the choice by kind.
    if (const auto own = CryptFilter(filters)) {
        const auto params = std::get_if<TCryptParams>(&own->Params);
        filter = params ? std::string_view(params->Name) : kIdentity;
    }
    const TCryptMethod method = MethodOf(filter);
    Bytes key = ObjectKey(method, object);
    // Earlier versions of the library encrypted lone embedded files with the key of the file itself.
    if (method == TCryptMethod::AES128 && MethodOf(m_dict.StmF) != method && !Fits(key, data, filters) &&
        Fits(m_fileKey, data, filters))
        key = m_fileKey;
    // The data changes only here; the trials with Fits above read it encrypted and have to come
    // first.
    DecryptData(data, method, key);
}

std::string_view CEncrypt::StreamFilter(TStreamKind kind) const
{
    // Plain metadata is tested first, as StmF would otherwise apply to it. The result may point
    // into m_dict and is valid as long as that stays unchanged.
    if (kind == TStreamKind::Metadata && !m_dict.EncryptMetadata) return kIdentity;
    if (kind == TStreamKind::EmbeddedFile && !m_dict.EFF.empty()) return m_dict.EFF;
    return m_dict.StmF;
}

TCryptMethod CEncrypt::MethodOf(std::string_view filter) const
{
    const auto found = m_dict.CryptFilters.find(filter);
    // A name without an entry means no encryption, which is how /Identity works.
    return found == m_dict.CryptFilters.end() ? TCryptMethod::None : found->second;
}

// Algorithm 1 of ISO 32000-1: each object has a key of its own, but for AES with 256 bits.
Bytes CEncrypt::ObjectKey(TCryptMethod method, TObjectRef object) const
{
    if (method == TCryptMethod::None || method == TCryptMethod::AES256) return m_fileKey;
    Bytes key = m_fileKey;
    // Adds the low three bytes of the number and the low two of the generation, lowest first:
    // object 300 adds 0x2C, 0x01, 0x00.
    for (const int shift : {0, 8, 16}) key.push_back(static_cast<uint8_t>(object.Number >> shift));
    for (const int shift : {0, 8}) key.push_back(static_cast<uint8_t>(object.Generation >> shift));
    // Taken before the salt is added, which must not count. A file key of 5 bytes gives 10, one of
    // 16 bytes gives 16, all that MD5 yields.
    const size_t length = std::min<size_t>(key.size(), 16);
    if (method == TCryptMethod::AES128) key.insert(key.end(), {'s', 'A', 'l', 'T'});
    const auto hash = MD5::Of(key);
    return {hash.begin(), hash.begin() + length};
}

// Hands on the encrypted data in pieces, so that the source stays as it is and needs no copy of its size.
void CEncrypt::Encrypt(std::span<const uint8_t> data, TCryptMethod method, TObjectRef object, const Output& write) const
{
    if (method == TCryptMethod::None) return write(data);
    const Bytes key = ObjectKey(method, object);
    if (method != TCryptMethod::RC4) {
        AESBlock vector;
        // A fresh vector for each string or stream makes equal contents encrypt differently, even
        // under AES256, where all objects share the file key.
        FillRandom(vector);
        return AESEncrypt(AES(key), vector, data, write);
    }
    // One cipher serves all pieces, because its key stream has to run on from one to the next; a
    // new one for each piece would start it again.
    RC4 cipher(key);
    std::array<uint8_t, 4096> buffer;
    while (!data.empty()) {
        const auto piece = std::span(buffer).first(std::min(buffer.size(), data.size()));
        // Crypt works in place, so each piece is copied to leave the source untouched.
        std::copy_n(data.begin(), piece.size(), piece.begin());
        cipher.Crypt(piece);
        write(piece);
        data = data.subspan(piece.size());
    }
}

} // namespace DOCDRV
