/*
 * Small helpers for C callers that need no document: copying memory and pointers, multiplying
 * matrices and preparing a record.
 */
#include <corvane.h>
#include <cstring>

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

// The result applies m2 first and then m1: a move by 10 as m2 and a doubling as m1 give x = 20. It
// is complete before it is assigned, so out may be m1 or m2.
int32_t pdfMultiplyMatrix(const TMatrix* m1, const TMatrix* m2, TMatrix* out)
{
    if (!m1 || !m2 || !out) return 0;
    *out = {m2->a * m1->a + m2->b * m1->c,         m2->a * m1->b + m2->b * m1->d,
            m2->c * m1->a + m2->d * m1->c,         m2->c * m1->b + m2->d * m1->d,
            m2->x * m1->a + m2->y * m1->c + m1->x, m2->x * m1->b + m2->y * m1->d + m1->y};
    return 1;
}

int32_t pdfInitExtGState(TExtGStateRecord* record)
{
    if (!record) return 0;
    *record = {};
    record->StrokeAdjust = record->FillOverprint = record->StrokeOverprint = record->OverprintMode = PDF_NOT_SET;
    record->AlphaShape = record->Knockout = PDF_NOT_SET;
    // Zero is a real opacity, so -1 marks these as not set.
    record->Flatness = record->Smoothness = record->FillOpacity = record->StrokeOpacity = -1.0f;
    record->Intent = PDF_INTENT_NOT_SET;
    return 1;
}
