#pragma once

namespace Corvane {

class CPDFCore;
class CPDFPage;

// The open page, whose content then has all that the host has drawn. Throws when there is none, or when a template or
// pattern is open on it.
CPDFPage& OpenPageToRead(CPDFCore& core);

} // namespace Corvane
