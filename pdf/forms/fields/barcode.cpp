#include "pdf/forms/fields/barcode.h"

#include "pdf/writer/entry_writer.h"

namespace Corvane {

TBarcodeRecord CPDFPMD::Record() const
{
    TBarcodeRecord record = Numbers;
    record.StructSize = sizeof record;
    Caption.GetText(record.CaptionA, record.CaptionW);
    record.Symbology = Symbology.Name();
    return record;
}

void CPDFPMD::Write(CEntryWriter& entries) const
{
    entries.Integer("/DataPrep", 0); // the value isn't compressed
    entries.Dictionary("/PMD", [&] {
        entries.Text("/Caption", Caption);
        entries.Real("/ECC", Numbers.ECC);
        entries.Real("/Height", Numbers.Height);
        if (Numbers.nCodeWordCol > 0) entries.Real("/nCodeWordCol", Numbers.nCodeWordCol);
        if (Numbers.nCodeWordRow > 0) entries.Real("/nCodeWordRow", Numbers.nCodeWordRow);
        entries.Out().Printf("/Resolution %d.0", Numbers.Resolution);
        entries.Name("/Symbology", Symbology.Text());
        entries.Real("/Version", Numbers.Version);
        entries.Real("/Width", Numbers.Width);
        entries.Real("/XSymHeight", Numbers.XSymHeight);
        entries.Real("/XSymWidth", Numbers.XSymWidth);
    });
}

} // namespace Corvane
