/*
 * Copies memory and stores pointers on behalf of callers; memmove lets source and destination
 * overlap.
 */
#include <corvane.h>
#include <cstring>

// For languages without pointers.

uint32_t pdfCopyMem(const void* source, void* dest, uint32_t length)
{
    if (source && dest) std::memmove(dest, source, length);
    return length;
}

int32_t pdfCopyPtr(const void* pointer, const void** target)
{
    if (!target) return 0;
    *target = pointer;
    return 1;
}
