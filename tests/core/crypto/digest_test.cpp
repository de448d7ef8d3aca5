/*
 * Compares MD5, SHA-1 and SHA-256 with known digests in upper case hex. Each message is hashed
 * twice, by the static Of in one call and by an object that gets it through Update and ends with
 * Final, so that both ways must agree.
 */
#include "core/base/bytes.h"
#include "core/bytes/hex.h"
#include "core/crypto/md5.h"
#include "core/crypto/sha1.h"
#include "core/crypto/sha256.h"

#include <gtest/gtest.h>
#include <string>

using namespace DOCDRV;

namespace {

// With 55 bytes the end mark and the 8 bytes of the length just fill a block of 64, 55 + 1 + 8.
// From 56 on, as in the third message, they need another block.
struct Case {
    std::string message;
    const char *md5, *sha1, *sha256;
};

// Messages of the standards, and lengths around the end of a block.
const Case kCases[] = {
    {"", "D41D8CD98F00B204E9800998ECF8427E", "DA39A3EE5E6B4B0D3255BFEF95601890AFD80709",
     "E3B0C44298FC1C149AFBF4C8996FB92427AE41E4649B934CA495991B7852B855"},
    {"abc", "900150983CD24FB0D6963F7D28E17F72", "A9993E364706816ABA3E25717850C26C9CD0D89D",
     "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD"},
    {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq", "8215EF0796A20BCAAAE116D3876C664A",
     "84983E441C3BD26EBAAE4AA1F95129E5E54670F1", "248D6A61D20638B8E5C026930C3E6039A33CE45964FF2167F6ECEDD419DB06C1"},
    {std::string(55, 'a'), "EF1772B6DFF9A122358552954AD0DF65", "C1C8BBDC22796E28C0E15163D20899B65621D65A",
     "9F4390F8D30C2DD92EC9F095B65E2B9AE9B0A925A5258E241C9F1E910F734318"},
    {std::string(63, 'a'), "B06521F39153D618550606BE297466D5", "03F09F5B158A7A8CDAD920BDDC29B81C18A551F5",
     "7D3E74A05D7DB15BCE4AD9EC0658EA98E3F06EEECF16B4C6FFF2DA457DDC2F34"},
    {std::string(64, 'a'), "014842D480B571495A4A0363793F7367", "0098BA824B5C16427BD7A1122A5A442A25EC644D",
     "FFE054FE7AE0CB6DC65C3AF9B61D5209F439851DB43D0BA5997337DF154668EB"},
    {std::string(1000000, 'a'), "7707D6AE4E027C70EEA2A935C2296F21", "34AA973CD4C4DAA4F61EEB2BDBAD27316534016F",
     "CDC76E5C9914FB9281A1C7E284D73E67F1809A48A497200E046D39CCC7112CD0"},
};

template <class Algorithm>
void ExpectDigest(const std::string& message, const char* expected)
{
    const auto data = BytesOf(message);
    EXPECT_EQ(BinToHex(Algorithm::Of(data)), expected);

    Algorithm digest;
    // 37 doesn't divide 64, so pieces cross the ends of blocks: the second covers bytes 37 to 73.
    // The empty message gets no Update at all.
    for (size_t i = 0; i < data.size(); i += 37) digest.Update(data.subspan(i, std::min<size_t>(37, data.size() - i)));
    EXPECT_EQ(BinToHex(digest.Final()), expected) << "in pieces";
}

} // namespace

TEST(Digest, AgreesWithTheStandardsInOneCallAndInPieces)
{
    for (const auto& [message, md5, sha1, sha256] : kCases) {
        // The messages are told apart by their length, since the longest has a million bytes.
        SCOPED_TRACE(message.size());
        ExpectDigest<MD5>(message, md5);
        ExpectDigest<SHA1>(message, sha1);
        ExpectDigest<SHA256>(message, sha256);
    }
}
