/*
 * Reads the colour space, version and description of an ICC profile straight from its bytes,
 * without Little CMS. ReadICCHeader begins with the version, because that call also checks the
 * length on which the fixed fields rely. Only then does it test the signature, class and colour
 * space, and at last it follows the table of tags to the description. Damaged data and unsupported
 * kinds of profile end in different errors.
 */
#include "icc/icc_header.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"

#include <string>
#include <string_view>

namespace DOCDRV::CLR {

namespace {

constexpr uint64_t kHeaderSize = 128;
constexpr uint64_t kTagStart = 12; // type, a reserved word and a count come before the text of a tag

// Packs the letters with the first one highest, as the file stores them. "RGB " becomes
// 0x52474220, so the space at its end counts, and the two letters of "en" become 0x656E, to
// compare with 16 bits.
consteval uint32_t Signature(std::string_view text)
{
    uint32_t value = 0;
    for (const char letter : text) value = value << 8 | static_cast<uint8_t>(letter);
    return value;
}

uint32_t FieldAt(std::span<const uint8_t> data, uint64_t offset)
{
    return ByteReader(ByteReader(data).Window(offset, 4)).U32();
}

// The texts of version 4 come in several languages. English is taken, or else the first one.
std::u16string ReadLocalizedText(std::span<const uint8_t> tag)
{
    ByteReader records(tag);
    // The records begin at byte 16, after the count and a field with the size of a record. That
    // size isn't read: each record is taken as 12 bytes, which are language, country, length and
    // offset.
    records.Seek(kTagStart + 4);
    std::span<const uint8_t> text;
    // The count comes from the file and may be far too high, so the bytes that are left end the
    // loop too.
    for (uint32_t left = FieldAt(tag, 8); left > 0 && records.Left() >= 12; --left) {
        const bool isEnglish = records.U16() == Signature("en");
        records.Skip(2); // the country
        const uint32_t size = records.U32();
        const uint32_t offset = records.U32();
        // Offsets count from the beginning of the tag. An empty text gives way to the next record,
        // and English replaces whatever was taken before.
        if (isEnglish || text.empty()) text = records.Window(offset, size);
        if (isEnglish) break;
    }

    std::u16string units;
    // An odd byte at the end is dropped.
    for (ByteReader in(text); in.Left() >= 2;) units.push_back(in.U16());
    return units.substr(0, units.find(u'\0'));
}

CString ReadDescription(std::span<const uint8_t> tag)
{
    if (FieldAt(tag, 0) == Signature("mluc")) {
        const CString text(ReadLocalizedText(tag));
        return text.IsAnsiCompatible() ? CString(text.Ansi()) : text;
    }
    // The older form has a single text, whose length stands at byte 8. It's cut at its first zero,
    // or kept whole when there is none.
    const auto bytes = ByteReader(tag).Window(kTagStart, FieldAt(tag, 8));
    const std::string text(bytes.begin(), bytes.end());
    return CString(text.substr(0, text.find('\0')));
}

// Looks through the table of tags, which follows the header.
CString FindDescription(std::span<const uint8_t> profile)
{
    ByteReader in(profile);
    in.Seek(kHeaderSize);
    for (uint32_t left = in.U32(); left > 0; --left) {
        const uint32_t signature = in.U32();
        const uint64_t offset = in.U32();
        const uint64_t size = in.U32();
        // The sum is made in 64 bits, since in 32 an offset of 0xFFFFFFF0 and a size of 0x20 would
        // wrap to 0x10 and pass. The first bad entry ends the search as damaged, even if a
        // description follows it.
        if (in.Truncated() || size < kTagStart || offset + size > in.Size()) break;
        if (signature == Signature("desc")) return ReadDescription(in.Window(offset, size));
    }
    throw CDrvException(Error::InvalidOrDamagedICCProfile);
}

} // namespace

bool HasSupportedICCClass(std::span<const uint8_t> profile)
{
    // The length isn't checked here, unlike in ReadICCHeader.
    const uint32_t deviceClass = FieldAt(profile, 12);
    return deviceClass == Signature("scnr") || deviceClass == Signature("mntr") || deviceClass == Signature("prtr") ||
           deviceClass == Signature("spac");
}

TICCProfileInfo ReadICCHeader(std::span<const uint8_t> profile)
{
    // This must stay first: it throws for data that is too short for the fields read below.
    TICCProfileInfo info{.MajorVersion = ReadICCMajorVersion(profile)};
    if (FieldAt(profile, 36) != Signature("acsp")) throw CDrvException(Error::InvalidOrDamagedICCProfile);
    if (!HasSupportedICCClass(profile)) throw CDrvException(Error::UnsupportedICCDeviceClass);
    switch (FieldAt(profile, 16)) {
    case Signature("RGB "): info.ColorSpace = TColorSpaceType::RGB; break;
    case Signature("CMYK"): info.ColorSpace = TColorSpaceType::CMYK; break;
    case Signature("GRAY"): info.ColorSpace = TColorSpaceType::Gray; break;
    case Signature("Lab "): info.ColorSpace = TColorSpaceType::Lab; break;
    default: throw CDrvException(Error::UnsupportedICCInputColorSpace);
    }
    info.Description = FindDescription(profile);
    return info;
}

int32_t ReadICCMajorVersion(std::span<const uint8_t> profile)
{
    // The 4 bytes more are the count of tags, which FindDescription reads right after the header.
    if (profile.size() < kHeaderSize + 4) throw CDrvException(Error::InvalidOrDamagedICCProfile);
    return profile[8];
}

} // namespace DOCDRV::CLR
