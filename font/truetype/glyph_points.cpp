/*
 * Turns the glyf data of a TrueType font into scaled points, and measures how many bytes a glyph
 * takes. CGlyphLoader loads a glyph recursively: simple glyphs are decoded from flags and
 * coordinate steps, composite ones are put together from their loaded, transformed and moved
 * components. One budget and one list of ancestors serve the whole recursion, so a loader is made
 * for each glyph that is asked for. Damage at any depth throws TDamage, which LoadGlyph turns into
 * a log line and an empty glyph.
 */
#include "font/truetype/glyph_points.h"

#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/work_budget.h"
#include "core/errors/work_limits.h"
#include "font/truetype/glyph_components.h"
#include "font/truetype/sfnt_fields.h"
#include "font/truetype/truetype.h"

#include <algorithm>
#include <cmath>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

// Counts the outermost glyph too: the eighth one in a chain throws.
constexpr size_t kMostDepth = 7;
constexpr int32_t kPointUnit = 64; // 26.6

constexpr const char* kInvalidOutline = "Invalid TrueType outline!";
constexpr const char* kDamagedGlyph = "TrueType font contains damaged glyphs!";

enum TPointFlag : uint8_t {
    OnCurve = 0x1,
    XIsByte = 0x2,
    YIsByte = 0x4,
    Repeats = 0x8,
    XIsSame = 0x10,
    YIsSame = 0x20
};

// Ends the loading of a glyph.
struct TDamage {
    const char* Message;
};

struct TOffset {
    double x = 0;
    double y = 0;
};

void Move(std::span<TOutlinePoint> points, TOffset offset)
{
    for (TOutlinePoint& point : points) {
        // The sum is a double, so a point that leaves the range ends at its limit instead of
        // overflowing.
        point.x = Saturate<int32_t>(point.x + offset.x);
        point.y = Saturate<int32_t>(point.y + offset.y);
    }
}

std::vector<uint8_t> ReadFlags(ByteReader& in, size_t count)
{
    std::vector<uint8_t> flags;
    while (flags.size() < count) {
        const uint8_t flag = in.U8();
        // The byte after a repeating flag counts the further copies: 0x09 followed by 3 gives four
        // flags. Each round adds at least one flag, so the loop ends.
        flags.insert(flags.end(), flag & Repeats ? in.U8() + 1u : 1u, flag);
        if (in.Truncated() || flags.size() > count) throw TDamage{kInvalidOutline};
    }
    return flags;
}

// The step from one point to the next along an axis. For a byte, the second flag is its sign.
int32_t ReadStep(ByteReader& in, bool isByte, bool isSame)
{
    if (!isByte) return isSame ? 0 : in.I16();
    const auto step = in.Byte();
    if (!step) throw TDamage{kInvalidOutline};
    // Here the second flag means a positive step, not an unchanged coordinate.
    return isSame ? *step : -*step;
}

class CGlyphLoader
{
public:
    // The scale leads from font units to 1/64 of 1/1000 em. With 2048 units per em it is 31.25, so
    // 1024 units become 32000, which is 500 in 26.6.
    explicit CGlyphLoader(const CTrueType& font)
        : m_font(font), m_maxp(font.Table("maxp")), m_scale(1000.0 * kPointUnit / font.UnitsPerEm())
    {}

    TGlyphPoints Load(uint16_t glyph)
    {
        if (m_ancestors.size() == kMostDepth) throw TDamage{"TrueType glyph exceeds recursion depth!"};
        if (std::ranges::count(m_ancestors, glyph) != 0) throw TDamage{"TrueType glyph references itself!"};
        if (glyph >= m_font.GlyphCount())
            throw TDamage{"Glyph index does not exist! Embedded TrueType font is damaged!"};
        const auto data = m_font.GlyphData(glyph);
        if (!data) throw TDamage{kDamagedGlyph};
        // No outline, as for a space, is not damage.
        if (data->size() < kGlyphHeaderSize) return {};
        if (I16At(*data, 0) > 0) return LoadSimple(*data, m_font.GetHMetrics(glyph).Bearing);

        // A contour count of 0 or below -1 gives no components here, and so an empty shape.
        const auto components = ReadComponents(*data);
        if (!components) throw TDamage{"Invalid TrueType Composite g!"};
        Spend(components->size());
        TGlyphPoints shape;
        // Holds just the glyphs that are being loaded, so a component may appear twice side by
        // side but not within itself. A throw skips the removal, which does no harm because
        // LoadGlyph then drops the loader.
        m_ancestors.push_back(glyph);
        for (const TGlyphComponent& component : *components) AddComponent(component, shape);
        m_ancestors.pop_back();
        return shape;
    }

    uint64_t Steps() const { return Limits::kGlyphSteps - m_budget.Left(); }

private:
    double Scaled(double length) const { return std::round(length * m_scale); }

    // The depth limit alone isn't enough: six levels with 100 components each would load 10^12
    // glyphs. The extra step makes components without points cost something too.
    void Spend(size_t points)
    {
        if (!m_budget.TrySpend(points + 1)) throw TDamage{kDamagedGlyph};
    }

    // Only logs, and the glyph still loads. A shorter maxp has no such fields; they would read as
    // 0 and every glyph would seem too large.
    void CheckLimit(size_t count, size_t field, const char* message) const
    {
        if (m_maxp.size() >= Maxp::kSizeWithLimits && count > U16At(m_maxp, field))
            m_font.Log().Add(CTrueType::kLogSource, message);
    }

    TGlyphPoints LoadSimple(std::span<const uint8_t> data, int16_t bearing)
    {
        ByteReader in(data);
        const uint16_t contourCount = in.U16();
        if (contourCount > data.size()) throw TDamage{kDamagedGlyph};
        const int16_t left = in.I16();
        in.Seek(kGlyphHeaderSize);
        TGlyphPoints shape;
        size_t count = 0;
        for (size_t i = 0; i < contourCount; ++i) {
            // The file gives the last point of each contour. The values 3, 3 and 7 make the ends 4
            // and 8, as the second contour is empty and is dropped.
            const size_t end = in.U16() + size_t{1};
            if (end < count) throw TDamage{kInvalidOutline};
            if (end > count) shape.ContourEnds.push_back(end);
            count = end;
        }
        // Must come before the flags are read, since repeats let a few bytes ask for many points.
        Spend(count + contourCount);
        const uint16_t instructions = in.U16();
        if (!in.Skip(instructions) || in.Truncated()) throw TDamage{kInvalidOutline};
        CheckLimit(count, Maxp::kMaxPoints, "Too many points in TrueType outline!");
        CheckLimit(instructions, Maxp::kMaxSizeOfInstructions, "Too many instructions in TrueType outline!");

        const std::vector<uint8_t> flags = ReadFlags(in, count);
        for (const uint8_t flag : flags)
            shape.Points.push_back({0, 0, flag & OnCurve ? TPointKind::LineTo : TPointKind::Quadratic});
        const auto readAxis = [&](int32_t TOutlinePoint::*axis, uint8_t isByte, uint8_t isSame) {
            // The position adds up in font units and is rounded only for each point, so errors
            // don't pile up. At a scale of 31.25, ten steps of 1 end at 313 and not at 310.
            double position = 0;
            for (size_t i = 0; i < count; ++i) {
                position += ReadStep(in, flags[i] & isByte, flags[i] & isSame);
                shape.Points[i].*axis = Saturate<int32_t>(Scaled(position));
            }
        };
        // All x steps stand before all y steps, so the order of these two calls matters.
        readAxis(&TOutlinePoint::x, XIsByte, XIsSame);
        readAxis(&TOutlinePoint::y, YIsByte, YIsSame);
        Move(shape.Points, {Scaled(bearing - left), 0}); // the left edge of its box belongs at its bearing
        return shape;
    }

    void AddComponent(const TGlyphComponent& component, TGlyphPoints& shape)
    {
        TGlyphPoints part = Load(component.Glyph);
        Spend(part.Points.size());
        for (TOutlinePoint& point : part.Points) point = component.Transform.Transform(point);
        // Comes after the transform, as matching needs the part's final points, and before the
        // part joins the shape, as the first point is looked up among the earlier components.
        Move(part.Points, component.HasOffset ? GivenOffset(component) : MatchingOffset(component, shape, part));
        // The ends are shifted by the points so far, so this must precede the insertion below.
        for (const size_t end : part.ContourEnds) shape.ContourEnds.push_back(shape.Points.size() + end);
        shape.Points.insert(shape.Points.end(), part.Points.begin(), part.Points.end());
    }

    TOffset GivenOffset(const TGlyphComponent& component) const
    {
        const auto along = [&](double length, int32_t factor1, int32_t factor2) {
            // The transform doesn't touch the offset itself; this flag stretches it by the length
            // of the matrix pair for its axis.
            if (component.ScalesOffset) length *= std::hypot(factor1, factor2) / TGlyphMatrix::kOne;
            const double offset = Scaled(length);
            // Rounds to whole 1/1000 em: 100 becomes 128, and halves go up.
            return component.RoundsOffset ? std::floor(offset / kPointUnit + 0.5) * kPointUnit : offset;
        };
        const TGlyphMatrix& matrix = component.Transform;
        return {along(component.Arguments[0], matrix.a, matrix.c), along(component.Arguments[1], matrix.b, matrix.d)};
    }

    // A point at (640, 0) and one of the part at (128, 64) give the offset (512, -64). The first
    // component can't be placed this way, because the shape has no points yet.
    static TOffset MatchingOffset(const TGlyphComponent& component, const TGlyphPoints& shape, const TGlyphPoints& part)
    {
        const auto at = [](const TGlyphPoints& glyph, size_t index) -> TOffset {
            if (index >= glyph.Points.size()) throw TDamage{"Invalid point index in sub glyph!"};
            return {static_cast<double>(glyph.Points[index].x), static_cast<double>(glyph.Points[index].y)};
        };
        const TOffset to = at(shape, static_cast<size_t>(component.Arguments[0]));
        const TOffset from = at(part, static_cast<size_t>(component.Arguments[1]));
        return {to.x - from.x, to.y - from.y};
    }

    const CTrueType& m_font;
    const std::span<const uint8_t> m_maxp;
    const double m_scale;
    WorkBudget m_budget{Limits::kGlyphSteps};
    std::vector<uint16_t> m_ancestors;
};

void SkipSimpleGlyph(ByteReader& in)
{
    const uint16_t contourCount = in.U16();
    in.Seek(kGlyphHeaderSize);
    size_t count = 0;
    // Only the last contour end matters, as it gives the number of points.
    for (size_t i = 0; i < contourCount && !in.Truncated(); ++i) count = in.U16() + size_t{1};
    in.Skip(in.U16());
    // Bytes that one coordinate takes, by the same rules as ReadStep.
    const auto sizeOfStep = [](bool isByte, bool isSame) { return isByte ? 1 : isSame ? 0 : 2; };
    uint64_t size = 0;
    for (const uint8_t flag : ReadFlags(in, count))
        size += sizeOfStep(flag & XIsByte, flag & XIsSame) + sizeOfStep(flag & YIsByte, flag & YIsSame);
    in.Skip(size);
}

} // namespace

size_t SizeOfGlyph(std::span<const uint8_t> data)
{
    ByteReader in(data);
    const auto components = ReadComponents(data);
    if (!components) return data.size();
    try {
        if (components->empty()) {
            SkipSimpleGlyph(in);
        } else {
            in.Seek(components->back().End);
            if (components->back().HasInstructions) in.Skip(in.U16());
        }
    } catch (const TDamage&) {
        return data.size();
    }
    return in.Truncated() ? data.size() : static_cast<size_t>(in.Position());
}

TGlyphPoints LoadGlyph(const CTrueType& font, uint16_t glyph)
{
    CGlyphLoader loader(font);
    TGlyphPoints shape;
    try {
        // The assignment happens only when the whole glyph has loaded, so damage leaves no partial
        // shape. The steps are reported in both cases.
        shape = loader.Load(glyph);
    } catch (const TDamage& damage) {
        font.Log().Add(CTrueType::kLogSource, damage.Message);
    }
    shape.Steps = loader.Steps();
    return shape;
}

} // namespace DRV_FONT
