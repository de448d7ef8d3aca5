/*
 * Checks the RC4 and AES routines against published vectors and against each other. Keys, texts
 * and expected results are hex strings, which the helpers turn into bytes or which are compared
 * with the hex form of the output. The known answers fix the result of one direction, and
 * decrypting again proves the other. The remaining tests deal with the layout of encrypted data, a
 * vector of 16 bytes followed by whole blocks, and with what decryption does when the padding or
 * the length is wrong.
 */
#include "core/bytes/hex.h"
#include "core/crypto/aes.h"
#include "core/crypto/rc4.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <string>

using namespace DOCDRV;

namespace {

Bytes FromHex(std::string_view text)
{
    return HexToBin(BytesOf(text));
}

// A shorter text leaves the rest of the block zero, so "FF" gives FF and 15 zeros. More than 32
// digits would write past the block.
AESBlock BlockFromHex(std::string_view text)
{
    AESBlock block{};
    std::ranges::copy(FromHex(text), block.begin());
    return block;
}

Bytes Encrypted(const AES& cipher, const AESBlock& vector, const Bytes& data)
{
    Bytes out;
    // The output arrives in pieces, which have to be joined in the order of the calls.
    AESEncrypt(cipher, vector, data, [&](auto piece) { out.insert(out.end(), piece.begin(), piece.end()); });
    return out;
}

const AESBlock kVector = BlockFromHex("000102030405060708090A0B0C0D0E0F");

} // namespace

TEST(RC4, AgreesWithThePublishedVectorsInOneCallAndInPieces)
{
    struct Case {
        const char *key, *plain, *encrypted;
    };
    for (const auto& [key, plain, encrypted] :
         {Case{"Key", "Plaintext", "BBF316E8D940AF0AD3"}, Case{"Wiki", "pedia", "1021BF0420"},
          Case{"Secret", "Attack at dawn", "459448701A190F4FA514250A38D4"}}) {
        const auto text = BytesOf(plain);
        Bytes data(text.begin(), text.end());
        RC4Crypt(BytesOf(key), data);
        EXPECT_EQ(BinToHex(data), encrypted);

        // Decrypting needs a cipher in its initial state. The second call must go on with the
        // fourth byte of the key stream, or the text is wrong from there on.
        RC4 cipher(BytesOf(key));
        cipher.Crypt(std::span(data).first(3));
        cipher.Crypt(std::span(data).subspan(3));
        EXPECT_EQ(std::string(data.begin(), data.end()), plain);
    }
}

// FIPS 197, appendix C.
TEST(AES, AgreesWithThePublishedBlocks)
{
    const AESBlock plain = BlockFromHex("00112233445566778899AABBCCDDEEFF");
    const std::string key = "000102030405060708090A0B0C0D0E0F101112131415161718191A1B1C1D1E1F";
    const AES aes128(FromHex(key.substr(0, 32)));
    const AES aes256(FromHex(key));
    EXPECT_EQ(BinToHex(aes128.Encrypt(plain)), "69C4E0D86A7B0430D8CDB78070B4C55A");
    EXPECT_EQ(BinToHex(aes256.Encrypt(plain)), "8EA2B7CA516745BFEAFC49904B496089");
    EXPECT_EQ(aes128.Decrypt(aes128.Encrypt(plain)), plain);
    EXPECT_EQ(aes256.Decrypt(aes256.Encrypt(plain)), plain);
}

// NIST SP 800-38A, F.2.1 and F.2.5.
TEST(AES, ChainsBlocksAsPublished)
{
    struct Case {
        const char *key, *encrypted;
    };
    const Bytes plain = FromHex("6BC1BEE22E409F96E93D7E117393172AAE2D8A571E03AC9C9EB76FAC45AF8E51");
    for (const auto& [key, encrypted] :
         {Case{"2B7E151628AED2A6ABF7158809CF4F3C", "7649ABAC8119B246CEE98E9B12E9197D5086CB9B507219EE95DB113A917678B2"},
          Case{"603DEB1015CA71BE2B73AEF0857D77811F352C073B6108D72D9810A30914DFF4",
               "F58C4C04D6E5F1BA779EABFB5F7BFBD69CFC4E967EDB808D679F777BC6702C7D"}}) {
        const AES cipher(FromHex(key));
        Bytes data = plain;
        AESBlock chain = kVector;
        EncryptCBC(cipher, chain, data);
        EXPECT_EQ(BinToHex(data), encrypted);

        // The call above changed the chain, so it has to start again from the vector. The first of
        // the next two calls must leave its last encrypted block in it for the second.
        chain = kVector;
        DecryptCBC(cipher, chain, std::span(data).first(kAESBlockSize));
        DecryptCBC(cipher, chain, std::span(data).subspan(kAESBlockSize));
        EXPECT_EQ(data, plain);
    }
}

TEST(AES, RestoresDataOfEveryLength)
{
    const AES cipher(kVector);
    const AES otherKey(BlockFromHex("FF"));
    for (const size_t size : {0, 1, 15, 16, 17, 4095, 4096, 4097, 10000}) {
        const Bytes data(size, 'x');
        Bytes encrypted = Encrypted(cipher, kVector, data);
        EXPECT_EQ(encrypted.size(), AESEncryptedSize(size));
        EXPECT_TRUE(HasPadding(cipher, encrypted));
        EXPECT_FALSE(HasPadding(otherKey, encrypted));
        AESDecrypt(cipher, encrypted);
        EXPECT_EQ(encrypted, data);
    }
}

// Other programs leave the padding out, and a file may be cut.
TEST(AES, KeepsTheLastByteWhenItIsNoCountOfPadding)
{
    struct Case {
        uint8_t lastByte;
        size_t extraBytes, size;
    };
    const AES cipher(kVector);
    for (const auto& [lastByte, extraBytes, size] :
         {Case{0, 0, 32}, Case{17, 0, 32}, Case{255, 9, 32}, Case{4, 0, 28}, Case{16, 15, 16}}) {
        // The first 16 bytes stay zero and serve as the vector, equal to the chain below. The two
        // blocks after it end in lastByte: 4 leaves 32 - 4 = 28 bytes, 16 leaves 16, while 0, 17
        // and 255 are no valid count and leave all 32. Extra bytes that fill no block are dropped.
        Bytes data(48);
        data.back() = lastByte;
        AESBlock chain{};
        EncryptCBC(cipher, chain, std::span(data).subspan(kAESBlockSize));
        data.resize(data.size() + extraBytes);
        AESDecrypt(cipher, data);
        EXPECT_EQ(data.size(), size) << int{lastByte};
    }
    // After the vector 15 bytes remain, which is less than a block, so nothing can be decrypted.
    Bytes tooShort(31);
    AESDecrypt(cipher, tooShort);
    EXPECT_TRUE(tooShort.empty());
}
