#pragma once

#include "pdf/colour/function.h"

namespace Corvane {

// A function that a test can create as long as there is no writer for whole objects.
template <class Function>
struct TWritable : Function {
    void Write(CPDFWriter&) override {}
};

} // namespace Corvane
