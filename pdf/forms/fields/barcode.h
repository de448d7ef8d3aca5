#pragma once

#include "core/syntax/name_value.h"
#include "core/text/text_string.h"

#include <corvane.h>
#include <cstdint>

// What the host program holds of a barcode.
struct IBarcode {};

namespace Corvane {

class CEntryWriter;

// How viewers turn the value of a text field into a barcode.
struct CPDFPMD : IBarcode {
    DOCDRV::CString Caption;
    DOCDRV::TNameValue Symbology;
    // Its texts aren't used.
    TBarcodeRecord Numbers{.Height = 1, .Resolution = 300, .Version = 1, .Width = 1, .XSymHeight = 1, .XSymWidth = 1};

    TBarcodeRecord Record() const;
    // Into the dictionary of the field.
    void Write(CEntryWriter& entries) const;
};

} // namespace Corvane
