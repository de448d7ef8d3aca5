#include "pdf/import/page_labels.h"

#include "core/base/saturate.h"
#include "core/parser/walk_tree.h"
#include "pdf/navigation/page_labels.h"

#include <algorithm>
#include <map>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TLabels {
    std::map<size_t, CFileValue> Ranges; // by the index of their first page
    bool IsRead = false;
    // The page that would go on with the count of the one before, and needs no label.
    size_t NextIndex = 0;
    int32_t NextNumber = 0;
};

TLabels& LabelsOf(CImporter& importer)
{
    TLabels& labels = importer.State<TLabels>();
    if (std::exchange(labels.IsRead, true)) return labels;
    ForEachTreeEntry(importer.Catalog()["/PageLabels"], [&](const CFileValue& key, const CFileValue& range) {
        if (key.Int() >= 0 && range.IsDictionary()) labels.Ranges[static_cast<size_t>(*key.Int())] = range;
    });
    return labels;
}

void ReadLabel(CImporter& importer, const CFileValue& range, size_t pagesBefore, CPDFPageLabel& label)
{
    const auto& styles = CPDFPageLabel::kStyles;
    const auto style = std::ranges::find(styles, range["/S"].Name());
    label.HasNumber = style != std::end(styles);
    label.Style = label.HasNumber ? static_cast<int32_t>(style - styles) : PDF_LABEL_DECIMAL;
    label.Prefix = range["/P"].Text();
    label.FirstNumber = Saturate<int32_t>(range["/St"].Number().value_or(1) + static_cast<double>(pagesBefore));
    importer.KeepEntries(label, range, {"/S", "/P", "/St"});
}

} // namespace

void ImportPageLabel(CImporter& importer, size_t index, int32_t pageNumber)
{
    TLabels& labels = LabelsOf(importer);
    const bool goesOn = index == labels.NextIndex && pageNumber == labels.NextNumber && !labels.Ranges.contains(index);
    labels.NextIndex = index + 1;
    labels.NextNumber = pageNumber + 1;
    auto& document = importer.In<CPDFPageLabels>();
    if (goesOn || document.Starts(pageNumber)) return;

    const auto behind = labels.Ranges.upper_bound(index);
    if (behind != labels.Ranges.begin()) {
        const auto& [first, range] = *std::prev(behind);
        ReadLabel(importer, range, index - first, document.Begin(pageNumber));
    } else if (document.Count() != 0) {
        // Without labels of its own it must not go on with the Roman numbers of the file before.
        document.Begin(pageNumber).FirstNumber = pageNumber;
    }
}

} // namespace Corvane
