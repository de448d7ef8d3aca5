#pragma once

#include "fuzz/target.h"

#include <corvane.h>
#include <memory>

// What a host does with a document, for the targets that go through the C interface. Nobody looks at the answers: after
// a failure the next call must be as safe as ever.
namespace Fuzz {

using TInstance = std::unique_ptr<IPDF, decltype(&pdfDeletePDF)>;

// An empty document in memory, which uses no font of this machine.
TInstance NewDocument();
// Opens a file for import, if that can be done.
bool Open(IPDF* pdf, TInput file);

// The variant picks among the ways to do each of these.
void RenderPage(IPDF* pdf, int32_t page, size_t variant);
void ReadPage(IPDF* pdf, int32_t page, size_t variant);
void ChangeAndWrite(IPDF* pdf, size_t variant);

// Reads the last byte of a block that the library has handed out, for the sanitizer to see.
void Touch(const void* block, size_t size);

} // namespace Fuzz
