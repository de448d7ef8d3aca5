/*
 * Moves whole buffers between memory and a file descriptor: one loop repeats the system call on
 * what is left, and the public functions only choose the call.
 */
#include "core/bytes/file_transfer.h"

#include <cerrno>
#include <unistd.h>

namespace DOCDRV {

namespace {

template <class Byte, class Transfer>
bool TransferAll(int file, uint64_t offset, std::span<Byte> bytes, Transfer transfer)
{
    while (!bytes.empty()) {
        const ssize_t count = transfer(file, bytes.data(), bytes.size(), static_cast<off_t>(offset));
        // A signal came before any byte moved, so the same bytes are tried again.
        if (count < 0 && errno == EINTR) continue;
        // A read returns 0 at the file's end, where trying again would never finish.
        if (count <= 0) return false;
        bytes = bytes.subspan(static_cast<size_t>(count));
        offset += static_cast<uint64_t>(count);
    }
    return true;
}

} // namespace

bool ReadAt(int file, uint64_t offset, std::span<uint8_t> bytes)
{
    return TransferAll(file, offset, bytes, pread);
}

bool WriteAt(int file, uint64_t offset, std::span<const uint8_t> bytes)
{
    return TransferAll(file, offset, bytes, pwrite);
}

bool WriteOn(int file, std::span<const uint8_t> bytes)
{
    return TransferAll(file, 0, bytes,
                       [](int to, const void* data, size_t size, off_t) { return write(to, data, size); });
}

} // namespace DOCDRV
