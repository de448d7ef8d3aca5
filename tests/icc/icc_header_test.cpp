/*
 * Makes ICC profiles with Little CMS, overwrites chosen bytes and checks what ReadICCHeader
 * reports or throws. DisplayProfile supplies a sound sRGB profile with the wanted version and
 * descriptions. Put then damages it at an offset that is either fixed by the ICC format or looked
 * up with Find, and CodeOf gives the resulting error code.
 */
#include "core/base/bytes.h"
#include "core/errors/error.h"
#include "icc/icc_header.h"
#include "tests/error_of.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <initializer_list>
#include <lcms2.h>
#include <string_view>
#include <utility>

namespace DOCDRV::CLR {

namespace {

struct TProfile {
    cmsHPROFILE Handle;

    ~TProfile() { cmsCloseProfile(Handle); }
    Bytes Save() const
    {
        cmsUInt32Number size = 0;
        // Without a buffer the call just reports the size, which the second call then needs.
        cmsSaveProfileToMem(Handle, nullptr, &size);
        Bytes data(size);
        cmsSaveProfileToMem(Handle, data.data(), &size);
        return data;
    }
};

Bytes DisplayProfile(double version, std::initializer_list<std::pair<const char*, const wchar_t*>> descriptions)
{
    const TProfile profile{cmsCreate_sRGBProfile()};
    // Has to come before the tag is written, since the library picks the tag's type by version:
    // "desc" for 2.1, "mluc" for 4.3.
    cmsSetProfileVersion(profile.Handle, version);
    cmsMLU* const texts = cmsMLUalloc(nullptr, 0);
    for (const auto& [language, text] : descriptions) cmsMLUsetWide(texts, language, "US", text);
    cmsWriteTag(profile.Handle, cmsSigProfileDescriptionTag, texts);
    // The profile has its own copy of the texts by now.
    cmsMLUfree(texts);
    return profile.Save();
}

void Put(Bytes& data, size_t offset, std::string_view bytes)
{
    // Overwrites in place, so the bytes must fit between offset and the end of data.
    std::ranges::copy(bytes, data.begin() + static_cast<std::ptrdiff_t>(offset));
}

size_t Find(const Bytes& data, std::string_view bytes, size_t from)
{
    return std::string_view(reinterpret_cast<const char*>(data.data()), data.size()).find(bytes, from);
}

int32_t CodeOf(const Bytes& profile)
{
    return ErrorOf([&] { ReadICCHeader(profile); });
}

} // namespace

TEST(ICCHeader, DescribesProfilesOfBothVersions)
{
    for (const double version : {2.1, 4.3}) {
        const auto info = ReadICCHeader(DisplayProfile(version, {{"en", L"Our display"}}));
        EXPECT_EQ(info.Description.Ansi(), "Our display");
        EXPECT_FALSE(info.Description.IsUTF16());
        EXPECT_EQ(info.MajorVersion, static_cast<int>(version));
        EXPECT_EQ(info.ColorSpace, TColorSpaceType::RGB);
    }
    // English wins although it comes second. Without it, as in the next check, the first text is
    // taken.
    EXPECT_EQ(ReadICCHeader(DisplayProfile(4.3, {{"de", L"Anzeige"}, {"en", L"Display"}})).Description.Ansi(),
              "Display");
    EXPECT_EQ(ReadICCHeader(DisplayProfile(4.3, {{"fr", L"Ecran"}, {"de", L"Anzeige"}})).Description.Ansi(), "Ecran");
    EXPECT_EQ(ReadICCHeader(DisplayProfile(4.3, {{"ja", L"\u753B\u9762"}})).Description.UTF16(), u"\u753B\u9762");
}

TEST(ICCHeader, RefusesWhatCannotBeEmbedded)
{
    const Bytes sound = DisplayProfile(2.1, {{"en", L"Our display"}});
    // The header fills 128 bytes, then come the number of tags and, from 132 on, the first entry:
    // signature, offset at 136, size at 140. Values with zero bytes give their length, as a
    // literal would end at the first zero.
    const struct {
        size_t Offset;
        std::string_view Bytes;
        int32_t Code;
    } cases[] = {
        {36, "none", Error::InvalidOrDamagedICCProfile},
        {12, "link", Error::UnsupportedICCDeviceClass},
        {16, "XYZ ", Error::UnsupportedICCInputColorSpace},
        {128, std::string_view("\0\0\0\0", 4), Error::InvalidOrDamagedICCProfile},   // no tags
        {136, "\xFF\xFF\xFF\xF0", Error::InvalidOrDamagedICCProfile},                // a tag beyond the end
        {140, std::string_view("\0\0\0\x0B", 4), Error::InvalidOrDamagedICCProfile}, // a tag without content
    };
    for (const auto& [offset, bytes, code] : cases) {
        Bytes damaged = sound;
        Put(damaged, offset, bytes);
        EXPECT_EQ(CodeOf(damaged), code) << "at " << offset;
    }
    // One byte short of the header and the four bytes of the tag count.
    EXPECT_EQ(CodeOf(Bytes(sound.begin(), sound.begin() + 131)), Error::InvalidOrDamagedICCProfile);
}

TEST(ICCHeader, KeepsWithinTheDescriptionWhateverItsCountsSay)
{
    constexpr std::string_view kHuge = "\xFF\xFF\xFF\xFF";
    Bytes old = DisplayProfile(2.1, {{"en", L"Our display"}});
    // Searching from 136 passes over the entry at 132, whose signature is "desc" as well. The
    // length of the text stands 8 bytes into the tag.
    Put(old, Find(old, "desc", 136) + 8, kHuge);
    EXPECT_EQ(ReadICCHeader(old).Description.Ansi(), "Our display");

    Bytes current = DisplayProfile(4.3, {{"de", L"Anzeige"}});
    const size_t tag = Find(current, "mluc", 136);
    Put(current, tag + 8, kHuge);  // texts
    Put(current, tag + 20, kHuge); // length of the first one
    // The length now exceeds the tag, so the text may run on into what follows. Just its seven
    // known letters are compared.
    EXPECT_EQ(ReadICCHeader(current).Description.Ansi().substr(0, 7), "Anzeige");
    Put(current, tag + 24, kHuge); // its place
    // With its place outside the tag the text is empty, but the profile is still accepted.
    EXPECT_EQ(ReadICCHeader(current).Description.Ansi(), "");
}

} // namespace DOCDRV::CLR
