#pragma once

#include "core/crypto/md5.h"
#include "pdf/ground/settings.h"
#include "pdf/images/output_size.h"

#include <array>
#include <bit>
#include <cstdint>
#include <span>
#include <type_traits>

namespace Corvane {

// Tells an insertion from others by its source and its size. It doesn't know the resolution, the compression and the
// fill colour space.
class CImageDigest
{
public:
    enum class TSource : uint8_t { Path, File, Bitmap, Record };

    CImageDigest() = default; // of a mask
    CImageDigest(TSource source, TOutputSize size, const TSettings& settings)
    {
        AddNumbers(static_cast<uint8_t>(source), size.Width, size.Height, settings.Document.UseTransparency);
    }

    // Raw pixels stay the same image when another colour is to be transparent, and files don't. White is another number
    // in RGB, gray and inks, so files also follow when these are chosen, unless they keep their own colours.
    void AddFileSettings(int32_t index, const TSettings& settings, bool keysWhite)
    {
        const int32_t flags = settings.GStateFlags & (PDF_GSTATE_IMAGE_COLORS | PDF_GSTATE_IGNORE_PROFILES);
        AddNumbers(index, flags);
        const bool isSame = keysWhite && (flags & PDF_GSTATE_IMAGE_COLORS);
        if (settings.Document.UseTransparency && !isSame) AddNumbers(settings.Document.TransparentColor);
    }

    template <class... Numbers>
    requires(std::is_arithmetic_v<Numbers>&&...) void AddNumbers(Numbers... numbers)
    {
        (Add(std::bit_cast<std::array<uint8_t, sizeof(Numbers)>>(numbers)), ...);
    }
    void Add(std::span<const uint8_t> bytes) { m_md5.Update(bytes); }

    DOCDRV::MD5::Result Final() { return m_md5.Final(); }

private:
    DOCDRV::MD5 m_md5;
};

} // namespace Corvane
