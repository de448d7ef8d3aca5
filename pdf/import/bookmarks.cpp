#include "pdf/bookmarks/outlines.h"
#include "pdf/import/actions.h"
#include "pdf/import/annotation_entries.h"
#include "pdf/import/parts.h"

#include <unordered_set>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

void ReadBookmark(CImporter& importer, const CFileValue& item, CPDFBookmark& bookmark)
{
    importer.Record(item, bookmark);
    bookmark.Title = item["/Title"].Text();
    bookmark.IsOpen = item["/Count"].Int().value_or(0) > 0;
    bookmark.Style = item["/F"].Int().value_or(0);
    bookmark.Color = item["/C"].Size() == 3 ? ReadAnnotColor(item["/C"]).Value : 0;
    bookmark.Destination = ImportTarget(importer, item["/Dest"]);
    bookmark.Actions.Activation = ImportAction(importer, item["/A"]);
    bookmark.HasTwoTargets = bookmark.Destination && bookmark.Actions.Activation;
    importer.KeepEntries(bookmark, item,
                         {"/Title", "/Parent", "/First", "/Last", "/Next", "/Prev", "/Count", "/F", "/A"});
}

} // namespace

int32_t ImportBookmarks(CImporter& importer)
{
    auto& outlines = importer.In<CPDFOutlines>();
    const int32_t before = outlines.Count();
    const CFileValue root = importer.Catalog()["/Outlines"];
    std::unordered_set<int32_t> seen{root.ObjectNumber()};
    for (std::vector<std::pair<CFileValue, CPDFBookmark*>> pending{{root["/First"], nullptr}}; !pending.empty();) {
        const auto [item, parent] = std::move(pending.back());
        pending.pop_back();
        if (!item.IsDictionary() || (item.ObjectNumber() != 0 && !seen.insert(item.ObjectNumber()).second)) continue;
        CPDFBookmark& bookmark = outlines.Append(parent);
        ReadBookmark(importer, item, bookmark);
        pending.emplace_back(item["/Next"], parent);
        pending.emplace_back(item["/First"], &bookmark);
    }
    return outlines.Count() - before;
}

} // namespace Corvane
