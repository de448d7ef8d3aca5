/*
 * Lets callers of the C interface set and read the viewer preferences and print settings of a
 * document, and the print settings of an import file. Setters change the catalog through
 * ChangeViewerPreferences, while getters only read from it. Both print getters fill their record
 * in ReadPrintSettings, which lends out the stored ranges in place of copying them.
 */
#include "pdf/document/catalog.h"
#include "pdf/import/import.h"
#include "pdf/import/properties.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

namespace {

// PrintRanges of the record points into the vector of the preferences, so it only holds until
// those ranges are changed or destroyed.
void ReadPrintSettings(const TViewerPreferences& preferences, TPrintSettingsRecord* record)
{
    if (!record) throw CDrvException(Error::PointerIsNull);
    *record = {};
    record->DuplexMode = preferences.DuplexMode;
    record->NumCopies = preferences.NumCopies;
    record->PickTrayByPDFSize = preferences.PickTrayByPDFSize;
    if (!preferences.PrintRanges.empty()) record->PrintRanges = preferences.PrintRanges.data();
    // Two numbers make a range, so a vector of six gives a count of 3.
    record->PrintRangeCount = static_cast<int32_t>(preferences.PrintRanges.size() / 2);
    record->PrintScaling = preferences.PrintScaling;
}

} // namespace

int32_t pdfSetViewerPreferences(IPDF* pdf, uint32_t flags, uint32_t values)
{
    return Succeeded(pdf, "SetViewerPreferences", [&](CPDFCatalog& catalog) {
        auto& preferences = catalog.ChangeViewerPreferences();
        // Bits add up over calls: flags 1 and then 4 leave 5. Only flags of 0 takes bits away, and
        // it clears Values too, whatever was passed for them.
        preferences.Flags = flags ? preferences.Flags | flags : 0;
        preferences.Values = flags ? preferences.Values | values : 0;
    });
}

int32_t pdfGetViewerPrefrences(IPDF* pdf, uint32_t* flags, uint32_t* values)
{
    return Succeeded(pdf, "GetViewerPrefrences", [&](const CPDFCatalog& catalog) {
        if (flags) *flags = catalog.ViewerPreferences.Flags;
        if (values) *values = catalog.ViewerPreferences.Values;
    });
}

int32_t pdfSetPrintSettings(IPDF* pdf, int32_t duplexMode, int32_t pickTrayByPDFSize, int32_t numCopies,
                            int32_t scaling, const int32_t* printRanges, int32_t rangeCount)
{
    return Succeeded(pdf, "SetPrintSettings", [&](CPDFCatalog& catalog) {
        auto& preferences = catalog.ChangeViewerPreferences();
        preferences.DuplexMode = duplexMode;
        preferences.PickTrayByPDFSize = pickTrayByPDFSize;
        preferences.NumCopies = numCopies;
        preferences.PrintScaling = scaling;
        preferences.PrintRanges.clear();
        // rangeCount counts pairs, so 3 reads six numbers. Widening before doubling keeps a large
        // count from overflowing. A null pointer or a count below 1 leaves the list empty.
        if (printRanges && rangeCount > 0)
            preferences.PrintRanges.assign(printRanges, printRanges + 2 * size_t{static_cast<uint32_t>(rangeCount)});
    });
}

int32_t pdfGetPrintSettings(IPDF* pdf, TPrintSettingsRecord* record)
{
    return Succeeded(pdf, "GetPrintSettings",
                     [&](const CPDFCatalog& catalog) { ReadPrintSettings(catalog.ViewerPreferences, record); });
}

int32_t pdfGetInPrintSettings(IPDF* pdf, TPrintSettingsRecord* record)
{
    return Succeeded(pdf, "GetInPrintSettings", [&](const CPDFImport& import) {
        auto& preferences = import.Answers().Preferences;
        // Read from the file once and then kept with the import. The record points into this
        // object, so it can't be a temporary.
        if (!preferences) preferences = ReadViewerPreferences(import.File());
        ReadPrintSettings(*preferences, record);
    });
}
