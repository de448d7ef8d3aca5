#include "pdf/pages/pages.h"

#include "pdf/content/drawing.h"
#include "pdf/pages/templates.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr float kLeastCropWidth = 10; // of new pages

// By the numbers of PDF_PAGE_FORMAT_...
constexpr struct {
    float Width, Height;
} kFormats[] = {{842, 1191}, {595, 842}, {419, 595}, {709, 1001}, {499, 709},  {354, 499}, {918, 1298},
                {649, 918},  {459, 649}, {323, 459}, {323, 649},  {312, 624},  {624, 879}, {439, 624},
                {312, 439},  {312, 624}, {439, 632}, {317, 632},  {612, 1008}, {612, 792}};

float CheckedLength(double length)
{
    const auto value = static_cast<float>(length);
    if (!(length > 0) || !std::isfinite(value)) throw CDrvException(Error::InvalidValue);
    return value;
}

} // namespace

CPDFPage& CPDFPages::Page(int32_t number) const
{
    if (number < 1 || number > Count()) throw CDrvException(Error::PageDoesNotExist);
    return *m_pages[static_cast<size_t>(number - 1)];
}

void CPDFPages::RequireUnwritten(int32_t number) const
{
    m_core.In<CPDFOutput>().RequireOpen();
    if (static_cast<size_t>(number) <= m_writtenCount) throw CDrvException(Error::NotSupported);
}

CPDFPage& CPDFPages::Add()
{
    m_pages.push_back(std::make_unique<CPDFPage>(Count() + 1));
    SetUp(*m_pages.back());
    return *m_pages.back();
}

void CPDFPages::AddUpTo(int32_t number)
{
    m_core.In<CPDFOutput>().RequireOpen();
    if (number < 1 || number > kMaxObjectNumber) throw CDrvException(Error::InvalidPageNumber);
    while (Count() < number) Add();
}

void CPDFPages::SetUp(CPDFTemplate& object) const
{
    object.BBox = m_model.BBox;
    object.Rotation = m_model.Rotation;
    const TFloatRect* const crop = m_model.Box(PDF_BOX_CROP);
    if (crop && crop->Right - crop->Left > kLeastCropWidth) object.SetBox(PDF_BOX_CROP, *crop);
}

void CPDFPages::Append()
{
    m_core.In<CPDFDrawing>().RequireClosed();
    AddUpTo(Count() + 1);
    m_core.In<CPDFDrawing>().Open(*m_pages.back());
    m_core.In<CPDFDrawing>().BeginContent();
    m_core.In<CPDFTemplates>().PlaceAutoTemplates();
}

void CPDFPages::Edit(int32_t number)
{
    m_core.In<CPDFDrawing>().RequireClosed();
    AddUpTo(number);
    RequireUnwritten(number);
    m_core.In<CPDFDrawing>().Open(Page(number));
    m_core.In<CPDFDrawing>().BeginContent();
}

void CPDFPages::Delete(int32_t number)
{
    CPDFPage& page = Page(number);
    // The file may refer to a page before it's written, and work that warns of something goes on with its pages.
    if (page.IsNumbered() || m_core.IsWarning()) throw CDrvException(Error::NotSupported);
    auto& drawing = m_core.In<CPDFDrawing>();
    if (drawing.IsOpen(page)) {
        if (&drawing.Object() != &page) throw CDrvException(Error::OpenPageDetected);
        drawing.Drop();
    }

    for (const auto& area : m_core.Areas()) area->LeavePage(page);
    const int32_t deleted = number - 1;
    m_pages.erase(m_pages.begin() + deleted);
    Renumber([=](int32_t index) { return index < deleted ? index : std::max(index - 1, 0); });
}

void CPDFPages::Move(int32_t source, int32_t target)
{
    m_core.In<CPDFDrawing>().RequireClosed();
    if (target < 1) throw CDrvException(Error::PageDoesNotExist);
    Page(source);
    RequireUnwritten(std::min(source, target));
    AddUpTo(target);

    const auto page = m_pages.begin() + (source - 1);
    const auto place = m_pages.begin() + (target - 1);
    if (source < target)
        std::rotate(page, page + 1, place + 1);
    else
        std::rotate(place, page, page + 1);
    Renumber([from = source - 1, to = target - 1](int32_t index) {
        if (index == from) return to;
        if (from < index && index <= to) return index - 1;
        if (to <= index && index < from) return index + 1;
        return index;
    });
}

void CPDFPages::Exchange(int32_t first, int32_t second)
{
    m_core.In<CPDFDrawing>().RequireClosed();
    Page(first);
    Page(second);
    RequireUnwritten(std::min(first, second));
    std::swap(m_pages[static_cast<size_t>(first - 1)], m_pages[static_cast<size_t>(second - 1)]);
    Renumber([a = first - 1, b = second - 1](int32_t index) { return index == a ? b : index == b ? a : index; });
}

void CPDFPages::Renumber(const std::function<int32_t(int32_t)>& newIndex)
{
    for (size_t i = m_writtenCount; i < m_pages.size(); ++i) m_pages[i]->Handle = static_cast<int32_t>(i + 1);
    for (const auto& area : m_core.Areas()) area->FollowPages(newIndex);
}

template <class Change>
void CPDFPages::ForOpenAndNew(const Change& change)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    if (drawing.IsOpen()) {
        change(drawing.Object());
        drawing.Object().OuterCoords.reset();
    }
    change(m_model);
    drawing.State().DirectMatrix.reset(); // it has the old box in it
}

const CPDFTemplate& CPDFPages::OpenOrNew() const
{
    const auto& drawing = m_core.In<CPDFDrawing>();
    return drawing.IsOpen() ? drawing.Object() : m_model;
}

const TFloatRect& CPDFPages::ShownBox() const
{
    return m_core.Settings.UseVisibleCoords ? OpenOrNew().VisibleBox() : OpenOrNew().BBox;
}

double CPDFPages::Width() const
{
    return ShownBox().Right - ShownBox().Left;
}

double CPDFPages::Height() const
{
    return ShownBox().Top - ShownBox().Bottom;
}

void CPDFPages::SetWidth(double width)
{
    const float right = CheckedLength(width);
    ForOpenAndNew([&](CPDFTemplate& object) { object.BBox = {0, object.BBox.Bottom, right, object.BBox.Top}; });
}

void CPDFPages::SetHeight(double height)
{
    const float top = CheckedLength(height);
    ForOpenAndNew([&](CPDFTemplate& object) { object.BBox = {object.BBox.Left, 0, object.BBox.Right, top}; });
}

void CPDFPages::SetFormat(int32_t format)
{
    if (format < 0 || static_cast<size_t>(format) >= std::size(kFormats))
        throw CDrvException(Error::EnumConstantNotDefined);
    ForOpenAndNew([&](CPDFTemplate& object) { object.BBox = {0, 0, kFormats[format].Width, kFormats[format].Height}; });
}

int32_t CPDFPages::Orientation() const
{
    return OpenOrNew().Rotation;
}

void CPDFPages::SetOrientation(int32_t degrees)
{
    if (degrees % 90 != 0) throw CDrvException(Error::OrientationNotMultipleOf90);
    auto& drawing = m_core.In<CPDFDrawing>();
    if (drawing.IsOpen()) drawing.Object().Rotation = degrees % 360;
    m_model.Rotation = degrees;
}

CMatrix CPDFPages::Coordinates() const
{
    return PageMatrix(OpenOrNew(), m_core.In<CPDFDrawing>().State().PageCoords, m_core.Settings);
}

const TFloatRect& CPDFPages::CoordsBox() const
{
    return OpenOrNew().CoordsBox(m_core.Settings.UseVisibleCoords);
}

void CPDFPages::SetBox(int32_t kind, const TFloatRect& box)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    const bool isForNew = kind == PDF_BOX_MEDIA || kind == PDF_BOX_CROP;
    if (drawing.IsOpen() || !isForNew) drawing.Object().SetBox(kind, box);
    if (isForNew) m_model.SetBox(kind, box);
    drawing.State().DirectMatrix.reset();
}

void CPDFPages::Flush(int32_t flags)
{
    if (m_pages.empty()) return;

    const int32_t end = std::min(FinishedCount(), flags & PDF_FLUSH_KEEP_LAST_PAGE ? Count() - 1 : Count());
    auto& output = m_core.In<CPDFOutput>();
    // A file that is still empty can be encrypted.
    if (static_cast<int32_t>(m_writtenCount) >= end) return output.RequireFile();
    output.WriteEarly([&](CPDFWriter& writer) {
        for (; static_cast<int32_t>(m_writtenCount) < end; ++m_writtenCount) Write(*m_pages[m_writtenCount], writer);
    });
}

int32_t CPDFPages::FinishedCount() const
{
    const auto& drawing = m_core.In<CPDFDrawing>();
    if (!drawing.IsOpen()) return Count();
    const CPDFPage* const page = drawing.Page();
    return page == &drawing.Object() ? page->Handle - 1 : 0; // any page may use a template that is still open
}

void CPDFPages::Write(CPDFPage& page, CPDFWriter& writer)
{
    writer.Number(Finish(page));
    writer.Number(page);
    page.ForEachChild([&](CBaseObject& child) { writer.Number(child); }); // it may have had its number already
    writer.Write(page);
    m_core.In<CPDFOutput>().CountEarlyPage();
    page.Clear();
}

CPDFPageTreeNode& CPDFPages::Finish(CPDFPage& page)
{
    for (const auto& area : m_core.Areas()) area->PreparePage(page);
    CPDFPageTreeNode& node = m_tree.Append(page);
    page.Finish(node, m_core.Settings.CompressionLevel);
    return node;
}

bool CPDFPages::UsesTransparency() const
{
    return std::ranges::any_of(m_pages, [](const auto& page) { return page->Group != nullptr; });
}

void CPDFPages::PrepareFile()
{
    auto& drawing = m_core.In<CPDFDrawing>();
    if (drawing.IsOpen()) {
        m_core.Warn(Error::OpenPageDetected);
        drawing.EndAll();
        m_core.ClearLastError(); // the document is complete nevertheless
    }
    if (m_pages.empty()) {
        drawing.Open(Add());
        m_core.In<CPDFTemplates>().PlaceAutoTemplates();
        drawing.EndAll();
    }
    for (const auto& page : std::span(m_pages).subspan(m_writtenCount)) Finish(*page);
    m_tree.Complete();
    m_isComplete = true;
}

void CPDFPages::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section == TFileSection::Pages) {
        for (const auto& page : std::span(m_pages).subspan(m_writtenCount)) visit(*page);
    }
    if (section == TFileSection::PageTree) {
        for (const auto& node : m_tree.Nodes()) visit(*node);
    }
}

void CPDFPages::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/Pages", &Root());
}

void CPDFPages::Free() noexcept
{
    m_pages.clear();
    m_tree = {};
    m_writtenCount = 0;
    m_isComplete = false;
    m_model.BBox = CPDFTemplate(0).BBox;
    m_model.SetBox(PDF_BOX_CROP, {});
}

} // namespace Corvane
