#include "font/truetype/truetype.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "font/truetype/glyph_points.h"
#include "font/truetype/sfnt_fields.h"

#include <algorithm>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

TOutlinePoint Between(const TOutlinePoint& a, const TOutlinePoint& b)
{
    const auto middle = [](int64_t from, int64_t to) { return static_cast<int32_t>((from + to) >> 1); };
    return {middle(a.x, b.x), middle(a.y, b.y), TPointKind::LineTo};
}

// Between two control points lies a point of the curve that the font leaves out.
void AppendContour(std::span<const TOutlinePoint> points, TGlyphOutline& outline)
{
    const auto isControl = [](const TOutlinePoint& point) { return point.kind == TPointKind::Quadratic; };
    const auto append = [&](const TOutlinePoint& point, TPointKind kind) {
        outline.push_back({point.x, point.y, kind});
    };

    TOutlinePoint start = Between(points.back(), points.front());
    if (!isControl(points.front())) {
        start = points.front();
        points = points.subspan(1);
    } else if (!isControl(points.back())) {
        start = points.back();
        points = points.first(points.size() - 1);
    }
    append(start, TPointKind::MoveTo);
    for (size_t i = 0; i < points.size(); ++i) {
        outline.push_back(points[i]);
        if (!isControl(points[i])) continue;
        if (i + 1 == points.size())
            append(start, TPointKind::Quadratic);
        else if (isControl(points[i + 1]))
            append(Between(points[i], points[i + 1]), TPointKind::Quadratic);
        else
            append(points[++i], TPointKind::Quadratic);
    }
}

} // namespace

CTrueType::CTrueType(std::span<const uint8_t> program, CErrorLog& log, const TSfntOptions& options)
    : CTrueTypeBase(program, log, options, "loca", Error::LOCATableNotFound),
      m_loca(Table("loca")),
      m_glyf(Table("glyf")),
      m_fetchGlyph(options.FetchGlyph),
      m_hasShortOffsets(U16At(Table("head"), Head::kIndexToLocFormat) == 0)
{
    const size_t offsetCount = m_loca.size() / (m_hasShortOffsets ? 2 : 4);
    if (offsetCount < 2) throw CDrvException(Error::LOCATableNotFound);
    SetGlyphCount(std::min(GlyphCount(), offsetCount - 1));
    if (m_glyf.empty() && !options.IsEmbedded) throw CDrvException(Error::GLYFTableNotFound);
}

uint64_t CTrueType::GlyphOffset(size_t glyph) const
{
    return m_hasShortOffsets ? uint64_t{2} * U16At(m_loca, 2 * glyph) : U32At(m_loca, 4 * glyph);
}

std::optional<std::span<const uint8_t>> CTrueType::GlyphData(uint16_t glyph) const
{
    if (glyph >= GlyphCount()) return std::nullopt;
    const uint64_t begin = GlyphOffset(glyph);
    uint64_t end = GlyphOffset(glyph + size_t{1});
    if (end != begin && begin >= m_glyf.size()) return std::nullopt;
    // Some subsets have their glyphs in another order than loca. A glyph tells its own end, so more bytes do no harm.
    constexpr uint64_t kLongGlyph = 8192;
    if (end < begin) end = begin + kLongGlyph;
    const auto data = ByteReader(m_glyf).Window(begin, end - begin);
    if (m_fetchGlyph && !data.empty()) m_fetchGlyph(data);
    return data;
}

void CTrueType::GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    if (glyph >= GlyphCount()) return m_log.Add(kLogSource, "Glyph does not exist in TrueType font!");
    TGlyphPoints shape = LoadGlyph(*this, glyph);
    outline.Steps += shape.Steps;
    for (TOutlinePoint& point : shape.Points) point = matrix.Transform(point);
    size_t begin = 0;
    for (const size_t end : shape.ContourEnds) {
        AppendContour(std::span(shape.Points).subspan(begin, end - begin), outline);
        begin = end;
    }
}

} // namespace DRV_FONT
