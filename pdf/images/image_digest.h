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

class IPDFColorSpace;

// Tells an insertion from others by its source, its size, its colour space and some of the settings. It doesn't know
// the resolution and the compression.
class CImageDigest
{
public:
    enum class TSource : uint8_t { Path, File, Bitmap, Record };

    CImageDigest() = default; // of a mask
    CImageDigest(TSource source, TOutputSize size, const IPDFColorSpace& space, const TSettings& settings)
    {
        const auto& document = settings.Document;
        AddNumbers(static_cast<uint8_t>(source), size.Width, size.Height, document.UseTransparency);
        const bool isFile = source == TSource::Path || source == TSource::File;
        if (isFile) AddNumbers(settings.GStateFlags & (PDF_GSTATE_IMAGE_COLORS | PDF_GSTATE_IGNORE_PROFILES));
        const bool keepsOwn = isFile && (settings.GStateFlags & PDF_GSTATE_IMAGE_COLORS);
        if (!keepsOwn) AddNumbers(reinterpret_cast<uintptr_t>(&space));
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
