/*
 * Turns the display settings of a portfolio into its dictionary, and shows a visitor the objects
 * that only kept entries refer to. Columns go out in the order of the schema, each under its own
 * key. The initial file is held by name, and its bytes are looked up while writing.
 */
#include "pdf/files/collection.h"

#include "pdf/files/files.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

// By the numbers of PDF_COLLECTION_...
constexpr std::string_view kViews[] = {"", "/D", "/T", "/H", "/C"};

void WriteField(CEntryWriter& entries, const TColField& field)
{
    const auto write = [&] {
        entries.Choice("/Subtype", kColumnTypes, field.Type);
        entries.String("/N", field.Title.PdfBytes());
        if (field.IsEditable) entries.Boolean("/E", true);
        // An order of 0 is written as well; only a column without one goes without the entry.
        if (field.Order) entries.Integer("/O", *field.Order);
        if (!field.IsVisible) entries.Boolean("/V", false);
    };
    entries.Dictionary(field.Key.Text(), write, field.Kept);
}

} // namespace

void CPDFCollection::ForEachChild(const Visitor& visit) const
{
    for (const TColField& field : Schema) {
        // Columns aren't objects, so what their kept entries refer to has to be visited from here.
        for (const TKeptEntry& entry : field.Kept) VisitObjects(entry.Value, visit);
    }
    VisitKeptObjects(visit);
}

void CPDFCollection::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    if (!InitialFile.IsEmpty()) entries.String("/D", m_files.PdfName(InitialFile));
    if (!Schema.empty()) {
        entries.Dictionary("/Schema", [&] {
            for (const TColField& field : Schema) WriteField(entries, field);
        });
    }
    if (Sort) {
        entries.Dictionary("/Sort", [&] {
            entries.Name("/S", Sort->Key.Text());
            if (!Sort->IsAscending) entries.Boolean("/A", false);
        });
    }
    entries.Choice("/View", kViews, View);
    writer.EndDictionary(*this);
}

} // namespace Corvane
