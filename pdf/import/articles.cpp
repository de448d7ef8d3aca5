/*
 * Reads article threads in two steps. ImportThreads follows the beads of the threads and sorts
 * them by page into the shared TBeads state. ImportArticleAreas then takes out those of one page
 * and inserts them as areas, so it finds nothing unless ImportThreads has run.
 */
#include "pdf/import/articles.h"

#include "core/parser/pdf_file.h"
#include "pdf/import/resources.h"
#include "pdf/navigation/threads.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/page.h"

#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TBeads {
    struct TBead {
        CFileValue Value;
        CPDFThread* Thread;
        size_t Place; // in its thread
    };
    std::unordered_map<size_t, std::vector<TBead>> ByPage;
};

} // namespace

void ImportThreads(CImporter& importer)
{
    std::unordered_set<int32_t> seen;
    for (const CFileValue& value : importer.Catalog()["/Threads"].Items()) {
        if (!value.IsDictionary()) continue;
        CPDFThread& thread = importer.In<CPDFThreads>().Add({});
        importer.KeepEntries(thread, value, {"/F"});
        importer.Record(value, thread);

        size_t place = 0;
        // Beads form a ring, and the walk ends at the first one seen before, which also keeps a
        // bead from belonging to two threads. A missing or direct bead has number 0 and ends it
        // too.
        for (CFileValue bead = value["/F"]; bead.ObjectNumber() != 0 && seen.insert(bead.ObjectNumber()).second;
             bead = bead["/N"]) {
            if (const auto index = importer.File().Pages().IndexOf(bead["/P"]))
                importer.State<TBeads>().ByPage[*index].push_back({bead, &thread, place++});
        }
    }
}

void ImportArticleAreas(CImporter& importer, size_t index, CPDFPage& page)
{
    const auto beads = importer.State<TBeads>().ByPage.extract(index);
    if (!beads) return;
    for (const auto& [value, thread, place] : beads.mapped()) {
        const auto& target = *importer.Link(value["/P"]).Place;
        const TFloatRect rect = ReadRect(value["/R"]).value_or(TFloatRect{});
        // The place restores the order of the thread, whichever page comes first.
        CPDFArticle& area = thread->Insert(page, TransformRectBBox(rect, {target.ScaleX, 0, 0, target.ScaleY}), place);
        importer.KeepEntries(area, value, {"/N", "/V", "/P", "/T", "/R"});
        importer.Record(value, area);
    }
}

} // namespace Corvane
