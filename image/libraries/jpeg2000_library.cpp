/*
 * Lets OpenJPEG read from and write to memory and makes images for it. The library calls the
 * functions here with the user pointer that was set when the stream was opened: for input a TInput
 * that the stream owns, for output the Bytes of the caller, which have to outlive the stream.
 * Objects that can't be created end in std::bad_alloc.
 */
#include "image/libraries/jpeg2000_library.h"

#include "core/bytes/byte_reader.h"

#include <algorithm>
#include <new>
#include <vector>

namespace DOCDRV {

namespace {

constexpr OPJ_SIZE_T kBufferSize = 1 << 16;
constexpr auto kFailed = static_cast<OPJ_SIZE_T>(-1);

struct TInput {
    ByteReader Reader;
    TDecodeContext Context;
};

ByteReader& ReaderOf(void* user)
{
    return static_cast<TInput*>(user)->Reader;
}

OPJ_SIZE_T Read(void* buffer, OPJ_SIZE_T count, void* user)
{
    if (static_cast<TInput*>(user)->Context.IsAborted()) return kFailed;
    const auto part = ReaderOf(user).Take(count);
    std::ranges::copy(part, static_cast<uint8_t*>(buffer));
    // OpenJPEG takes -1 as the end of the data, not 0. The last part may be shorter than asked
    // for.
    return part.empty() ? kFailed : part.size();
}

OPJ_OFF_T Skip(OPJ_OFF_T count, void* user)
{
    if (count < 0 || ReaderOf(user).AtEnd()) return -1;
    // Near the end this answers only what was left.
    return static_cast<OPJ_OFF_T>(ReaderOf(user).Take(static_cast<uint64_t>(count)).size());
}

OPJ_BOOL Seek(OPJ_OFF_T offset, void* user)
{
    // A negative offset must not reach the cast, which would make it huge.
    return offset >= 0 && ReaderOf(user).Seek(static_cast<uint64_t>(offset));
}

OPJ_SIZE_T Write(void* buffer, OPJ_SIZE_T count, void* user)
{
    auto& out = *static_cast<Bytes*>(user);
    const auto* const bytes = static_cast<const uint8_t*>(buffer);
    // An exception must not pass through the C code of the library, so lack of memory becomes a
    // failed write.
    try {
        out.insert(out.end(), bytes, bytes + count);
        return count;
    } catch (const std::bad_alloc&) {
        return kFailed;
    }
}

TOpjStream CreateStream(bool isInput)
{
    TOpjStream stream(opj_stream_create(kBufferSize, isInput));
    if (!stream) throw std::bad_alloc();
    return stream;
}

} // namespace

TOpjStream OpenOpjInput(std::span<const uint8_t> data, const TDecodeContext& context)
{
    TOpjStream stream = CreateStream(true);
    opj_stream_set_user_data(stream.get(), new TInput{ByteReader(data), context},
                             [](void* user) { delete static_cast<TInput*>(user); });
    opj_stream_set_user_data_length(stream.get(), data.size());
    opj_stream_set_read_function(stream.get(), Read);
    opj_stream_set_skip_function(stream.get(), Skip);
    opj_stream_set_seek_function(stream.get(), Seek);
    return stream;
}

TOpjStream OpenOpjOutput(Bytes& out)
{
    TOpjStream stream = CreateStream(false);
    opj_stream_set_user_data(stream.get(), &out, nullptr);
    opj_stream_set_write_function(stream.get(), Write);
    return stream;
}

TOpjImage CreateOpjImage(uint32_t width, uint32_t height, uint32_t components, uint32_t precision)
{
    std::vector<opj_image_cmptparm_t> planes(components,
                                             {.dx = 1, .dy = 1, .w = width, .h = height, .prec = precision});
    TOpjImage image(opj_image_create(components, planes.data(), OPJ_CLRSPC_UNSPECIFIED));
    if (!image) throw std::bad_alloc();
    // The library doesn't derive the image area from the planes, so its far corner is set by hand.
    image->x1 = width;
    image->y1 = height;
    return image;
}

} // namespace DOCDRV
