/*
 * Writes the root dictionary of a document from what the areas add, the settings and the catalog's
 * own fields. Entries kept from an import go before the library's own /Extensions and
 * /ViewerPreferences, so neither key is written twice.
 */
#include "pdf/document/catalog.h"

#include "core/crypto/encrypt.h"
#include "pdf/writer/writer.h"

#include <iterator>
#include <span>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Writes nothing for a number outside the table or for an empty name. With kPageModes, 1 gives
// "/PageMode/UseOutlines", while 0 and 6 give no entry.
void WriteChoice(CStream& out, std::string_view key, std::span<const std::string_view> names, int32_t choice)
{
    if (choice >= 0 && choice < std::ssize(names) && !names[choice].empty()) out.Printf("%s%s", key, names[choice]);
}

} // namespace

void CPDFCatalog::Write(CPDFWriter& writer)
{
    const auto& settings = m_core.Settings.Document;
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Write("/Type/Catalog");
    for (const auto& area : m_core.Areas()) area->WriteCatalogEntries(writer);
    if ((UsesExtensions || writer.Security().IsAES256()) && !FindEntry("/Extensions"))
        out.Write("/Extensions<</ADBE<</BaseVersion/1.7/ExtensionLevel 3>>>>");
    writer.WriteText("/Lang", CString(Language), *this);
    WriteChoice(out, "/PageLayout", kPageLayouts, settings.PageLayout);
    WriteChoice(out, "/PageMode", kPageModes, settings.PageMode);
    if (!FindEntry("/ViewerPreferences")) ViewerPreferences.Write(out);
    writer.EndDictionary(*this);
}

void CPDFCatalog::Free() noexcept
{
    Language.clear();
    UsesExtensions = false;
    ViewerPreferences = {};
    Reset();
    SetUsed();
}

} // namespace Corvane
