#include "core/bytes/hex.h"
#include "core/crypto/md5.h"
#include "core/crypto/sha1.h"
#include "core/crypto/sha256.h"
#include "pdf/interface/guard.h"

#include <bit>
#include <cstdio>
#include <cstring>
#include <sys/types.h>

using namespace Corvane;

namespace {

constexpr const char* Verdict(bool isRight)
{
    return isRight ? "ok" : "wrong!";
}

template <class Algorithm>
void TestDigest(const char* name, std::string_view expected)
{
    constexpr std::string_view text = "ABCDEFGHIJKLMNOPQRSTUWXYZabcdefghijklmnopqrstuvwxyz"
                                      "ABCDEFGHIJKLMNOPQRSTUWXYZabcdefghijklmnopqrstuvwxyz"
                                      "ABCDEFGHIJKLMNOPQRSTUWXYZabcdefghijklmnopqrstuvw";
    static_assert(text.size() == 150);
    const std::string digest = DOCDRV::BinToHex(Algorithm::Of(DOCDRV::BytesOf(text)));
    std::fprintf(stderr, "%6s: %s %s\n", name, digest.c_str(), Verdict(digest == expected));
}

void TestTypes()
{
    const struct {
        const char* name;
        size_t size, expected;
    } types[] = {
        {"char", sizeof(char), 1},     {"BYTE", sizeof(uint8_t), 1},  {"SI16", sizeof(int16_t), 2},
        {"UI16", sizeof(uint16_t), 2}, {"SI32", sizeof(int32_t), 4},  {"UI32", sizeof(uint32_t), 4},
        {"SI64", sizeof(int64_t), 8},  {"UI64", sizeof(uint64_t), 8}, {"double", sizeof(double), 8},
        {"OF_T", sizeof(off_t), 8},
    };
    for (const auto& type : types)
        std::fprintf(stderr, "sizeof %s: %zu %s\n", type.name, type.size, Verdict(type.size == type.expected));
    std::fprintf(stderr, "64 bit file support enabled: %s\n", sizeof(off_t) == 8 ? "yes" : "no");

    constexpr bool isBigEndian = std::endian::native == std::endian::big;
    std::fprintf(stderr, "Big Endian: %d %s\n", isBigEndian, Verdict(!isBigEndian));
    const auto bytes = std::bit_cast<std::array<uint8_t, 4>>(0x04030201u);
    std::fprintf(stderr, "long check: Byte 1: %d Byte 2: %d Byte 3: %d Byte 4: %d\n", bytes[0], bytes[1], bytes[2],
                 bytes[3]);
}

void TestExceptions()
{
    std::printf("\n\nTest the C++ Exception handling now...\n"
                "If the library crashes then C++ exceptions do not work!\n"
                "This occurs mostly when Corvane was not linked with a library\n"
                "that activates C++ Exceptions, e.g. -lunwind on HP-UX ia64.\n");
    std::fflush(stdout);
    try {
        throw CDrvException(Error::UnknownError);
    } catch (const CDrvException& error) {
        std::printf("\nExceptions work well: Error code %d\n\n", error.Code());
    } catch (...) {
        std::printf("\nException handler not reached! C++ exceptions do NOT work!\n");
    }
}

} // namespace

int32_t pdfSelfTest(IPDF* pdf)
{
    return Succeeded(pdf, "SelfTest", [](CPDFCore&) {
        TestDigest<DOCDRV::MD5>("MD5", "7CF50C2EA4CCFA412A9E142E79EE8E50");
        TestDigest<DOCDRV::SHA1>("SHA1", "6150781962B1E9A27D4E0C76B91983DA97CBAC3F");
        TestDigest<DOCDRV::SHA256>("SHA256", "0C47DF254E4DACAABAF61A8461B5DD07472CE16EF9373CD4C7D259C05AEC3F26");
        TestTypes();
        TestExceptions();
    });
}
