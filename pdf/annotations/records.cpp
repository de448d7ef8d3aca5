#include "pdf/annotations/records.h"

#include "pdf/annotations/markup.h"
#include "pdf/pages/page.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

template <class Record>
Record CommonRecord(const CPDFBaseAnnot& annot)
{
    Record record{};
    record.Type = annot.Type();
    record.NotInUse = !annot.IsUsed();
    record.Rect = {annot.Rect.Left, annot.Rect.Bottom, annot.Rect.Right, annot.Rect.Top};
    record.BorderWidth = annot.Border.Width;
    record.BorderColor = ToRGB(annot.BorderColor().value_or(kNoAnnotColor));
    record.BorderStyle = annot.Border.Style;
    record.BackColor = ToRGB(annot.BackColor().value_or(kNoAnnotColor));
    record.Handle = annot.Handle;
    annot.Contents->GetText(record.ContentsA, record.ContentsW);
    annot.Name->GetText(record.UniqueNameA, record.UniqueNameW);
    if (const auto* const markup = dynamic_cast<const CPDFMarkupAnnot*>(&annot)) {
        markup->Author.GetText(record.AuthorA, record.AuthorW);
        markup->Subject.GetText(record.SubjectA, record.SubjectW);
    }
    record.PageNum = annot.Page ? annot.Page->Handle : 0;
    record.HighlightMode = annot.GetHighlightMode();
    return record;
}

void SetNumbers(const std::vector<float>& numbers, const float*& first, int32_t& count)
{
    first = numbers.empty() ? nullptr : numbers.data();
    count = static_cast<int32_t>(numbers.size());
}

} // namespace

TAnnotRecord AnnotRecord(const CPDFBaseAnnot& annot)
{
    return CommonRecord<TAnnotRecord>(annot);
}

TAnnotRecordEx AnnotRecordEx(const CPDFBaseAnnot& annot, const CPDFCore& core)
{
    auto record = CommonRecord<TAnnotRecordEx>(annot);
    record.Icon = record.Popup = record.EmbFileHandle = -1;
    record.Parent = annot.GetParent() ? annot.GetParent()->Handle : -1;
    record.Flags = annot.Flags;
    record.ModDate = TextOrNull(*annot.ModDate);
    record.PageLocalNumber = annot.PageLocalNumber;
    record.Opacity = 1;
    SetNumbers(*annot.QuadPoints, record.QuadPoints, record.QuadPointCount);
    SetNumbers(annot.Border.Dash, record.DashPattern, record.DashCount);
    annot.FillRecord(record, core);
    return record;
}

} // namespace Corvane
