/*
 * Paints paths with CPainter on a layer and judges them by the alpha that results, either pixel by
 * pixel against another way of drawing the same shape, or summed up as ink against an area from
 * geometry. The other tests call the parts directly: LiesOnItself, which tells whether a line
 * covers itself in many places, the stroke generator and its joins, and the recognition of
 * rectangles. Random numbers come from a fixed seed, so a failing round can be repeated.
 */
#include "orbitel/geometry/overlaps.h"
#include "orbitel/paint/painter.h"

#include <gtest/gtest.h>
#include <numbers>
#include <numeric>
#include <random>

using namespace ras;

namespace {

// Paints on a layer, whose alpha is then the coverage.
struct Painter : testing::Test {
    template <class Paint>
    std::vector<uint8_t> Coverage(const Paint& paint)
    {
        // The layer is as large as box is at this moment, so tests change box before they paint.
        TRasterLayer layer(memory, TPixelFormat::GrayAlpha, box);
        const CClip clip(TBox::Of(box), box);
        paint(TTarget{layer, clip});
        std::vector<uint8_t> covers;
        for (const uint8_t* const row : layer.Bitmap().Rows()) {
            // A pixel is a gray byte and an alpha byte, so alpha has the odd offsets.
            for (int32_t x = 0; x < box.Width(); ++x) covers.push_back(row[2 * x + 1]);
        }
        return covers;
    }
    std::vector<uint8_t> Filled(const CPath& path)
    {
        return Coverage([&](const TTarget& target) { painter.FillPath(path, TFillRule::NonZero, {}, target); });
    }
    // In pixels.
    double Ink(const CPath& path, const TStroke& stroke)
    {
        const auto covers = Coverage([&](const TTarget& target) { painter.StrokePath(path, stroke, {}, target); });
        // A full pixel counts 1 and one with alpha 51 counts 0.2, so ink is an area in pixels.
        return std::accumulate(covers.begin(), covers.end(), 0.0) / 255;
    }

    TPixelBox box{0, 0, 100, 100};
    TStatus status = 0;
    // Takes status on construction, which therefore has to be declared before it.
    CPainter painter{status};
    CLayerMemory memory;
};

CPath Line(std::initializer_list<TPoint> points)
{
    // The first LineTo of an empty path sets its start, so no MoveTo is needed.
    CPath path;
    for (const TPoint point : points) path.LineTo(point);
    return path;
}

} // namespace

TEST_F(Painter, CoversARectangleAsAnyOtherPolygon)
{
    box = {0, 0, 8, 8};
    std::mt19937 random(1);
    // From -1 to 8.99 in steps of 0.01, so shapes also reach over the edges of the 8 pixels and
    // may run either way round.
    const auto any = [&] { return random() % 1000 / 100.0 - 1; };
    for (int round = 0; round < 500; ++round) {
        const double x1 = any(), y1 = any(), x2 = any(), y2 = any();
        CPath rectangle;
        rectangle.AddBox({x1, y1, x2, y2});
        // The corner halfway along one edge leaves the shape as it is, but the path no longer has
        // the four corners of a rectangle.
        const CPath polygon = Line({{x1, y1}, {(x1 + x2) / 2, y1}, {x2, y1}, {x2, y2}, {x1, y2}});
        ASSERT_EQ(Filled(rectangle), Filled(polygon)) << round;
    }
}

TEST_F(Painter, CountsVeryWideEdgesOnce)
{
    box = {0, 0, 40000, 1};
    const auto covers = Filled(Line({{0, 0}, {40000, 1}, {0, 1}}));
    // The sloping edge sinks by one pixel over the whole width, so coverage falls evenly: 230 at
    // 4000, 128 at 20000, 26 at 36000.
    for (const int x : {4000, 20000, 36000}) EXPECT_NEAR(covers[x], 255 - x * 255 / 40000, 2);
}

TEST_F(Painter, CoversTheSameHoweverManyEdgesPassAPixel)
{
    // Upright edges that are run along both ways leave nothing.
    const CPath plain = Line({{30.5, -9}, {120, 40.3}, {-7, 95.7}, {30.5, 70}});
    CPath crowded = plain;
    // The path ends at (30.5, 70), and the odd number of lines takes it to its start at -9. One of
    // them replaces the closing edge, the other 5000 cancel in pairs.
    for (int i = 0; i < 5001; ++i) crowded.LineTo({30.5, i % 2 == 0 ? -9.0 : 70.0});
    const auto expected = Filled(plain);
    EXPECT_EQ(Filled(crowded), expected);
    // Painted once more to see that the crowded path left nothing behind in the painter.
    EXPECT_EQ(Filled(plain), expected);
}

TEST_F(Painter, StrokesWithCapsJoinsAndDashes)
{
    constexpr auto kButt = TLineCap::Butt;
    constexpr auto kMiter = TLineJoin::Miter;
    // The area of a round pen of radius 5, which is half the width of the lines below.
    constexpr double kDisc = std::numbers::pi * 25;
    // The straight line is 80 by 10, so 800. The legs of the corner cover 400 each and share 25,
    // which makes 775; a miter adds a square of 25, a bevel half of it, and a round join a quarter
    // of the disc.
    const CPath straight = Line({{10, 50}, {90, 50}}), corner = Line({{10, 50}, {50, 50}, {50, 90}});
    // Lines without length show as dots with round caps and not at all with square ones. A closed
    // line has joins at its ends instead of caps, so round caps add nothing to it, but round joins
    // a disc.
    CPath twoDots = Line({{30, 50}, {30, 50}}), thereAndBack = straight;
    twoDots.MoveTo({60, 50});
    twoDots.Close();
    thereAndBack.Close();
    CPath smallSquare; // that its edge covers whole
    smallSquare.AddBox({50, 50, 57.5, 57.5});
    // Dashes of 30 on a length of 80 draw 30, skip 30 and draw 20, so 500. Phase 20 starts within
    // the first dash: 10 and 30 are drawn, 400. A phase of -30 starts 30 before the pattern, in
    // the last gap. A negative dash or a minute one gives a solid line. The last line starts a
    // multiple of 200 before 0, so its dash covers 0 to 70 of the box.
    const struct {
        CPath Path;
        TLineCap Cap;
        TLineJoin Join;
        std::vector<double> Dashes;
        double Phase, Ink;
    } kCases[] = {
        {straight, kButt, kMiter, {}, 0, 800},
        {straight, TLineCap::Square, kMiter, {}, 0, 900},
        {Line({{50, 50}, {50, 50}}), TLineCap::Round, kMiter, {}, 0, kDisc},
        {Line({{50, 50}, {50, 50}}), TLineCap::Round, kMiter, {9}, 0, kDisc},
        {Line({{50, 50}, {50, 50}}), TLineCap::Square, kMiter, {}, 0, 0},
        {twoDots, TLineCap::Round, kMiter, {}, 0, 2 * kDisc},
        {thereAndBack, TLineCap::Round, kMiter, {}, 0, 800},
        {thereAndBack, kButt, TLineJoin::Round, {}, 0, 800 + kDisc},
        {corner, kButt, kMiter, {}, 0, 800},
        {corner, kButt, TLineJoin::Bevel, {}, 0, 787.5},
        {corner, kButt, TLineJoin::Round, {}, 0, 775 + kDisc / 4},
        {smallSquare, kButt, kMiter, {}, 0, 17.5 * 17.5},
        {straight, kButt, kMiter, {30}, 0, 500},
        {straight, kButt, kMiter, {30}, 20, 400},
        {straight, kButt, kMiter, {50, 30}, -30, 500},
        {straight, kButt, kMiter, std::vector<double>(40, 1), -1, 400},
        {straight, TLineCap::Round, kMiter, {0, 50}, 0, 2 * kDisc},
        {straight, kButt, kMiter, {5, -5}, 0, 800},
        {straight, kButt, kMiter, {0.0001}, 0, 800},
        {Line({{-4e6, 50}, {4e6, 50}}), kButt, kMiter, {70, 130}, 0, 700},
    };
    for (const auto& [path, cap, join, dashes, phase, ink] : kCases)
        EXPECT_NEAR(Ink(path, {{{5, 5}, 10, cap, join}, dashes, phase}), ink, 4);

    CPath inSteps;
    // Steps of 0.008 pixels must add up to the same 800 as a single line.
    for (int i = 0; i <= 10000; ++i) inSteps.LineTo({10 + i * 0.008, 50});
    EXPECT_NEAR(Ink(inSteps, {{{5, 5}}}), 800, 3);

    CPath shaking;
    for (int i = 0; i <= 8000; ++i) shaking.LineTo({10 + i * 0.01, 50 + (i % 3 - 1) * 0.08});
    // The line is 1 wide and shakes by 0.08 to both sides, so it covers a strip of 1.16 by 80,
    // about 93.
    EXPECT_NEAR(Ink(shaking, {{{0.5, 0.5}}}), 93, 12);

    for (const int points : {300, 3000, 30000}) {
        CPath threeRounds;
        for (int i = 0; i <= points; ++i) {
            // Goes round three times. Counted once, the circle has 251 of ink; counted for each
            // round it would have 754.
            const double angle = i * 6 * std::numbers::pi / points;
            threeRounds.LineTo({50 + 40 * std::cos(angle), 50 + 40 * std::sin(angle)});
        }
        EXPECT_NEAR(Ink(threeRounds, {{{0.5, 0.5}}}), 80 * std::numbers::pi, 45) << points;
    }

    // A pen that is 20 pixels long and 2 wide, and aslant, draws an upright line as wide as it reaches.
    constexpr double kSlant = 0.6, kRise = 0.8;
    // The matrix turns the half widths of 10 into the half axes (6, 8) and (-0.8, 0.6), which are
    // 10 and 1 long.
    const TStroke flat{.Pen{{10, 10}}, .PenSpace{{kSlant, kRise, -kRise * 0.1, kSlant * 0.1, 0, 0}}};
    // Sideways the pen reaches 6.05 to either side, so 40 pixels of line get about 484 of ink.
    EXPECT_NEAR(Ink(Line({{50, 30}, {50, 70}}), flat), 40 * 20 * std::hypot(kSlant, kRise * 0.1), 3);
}

TEST_F(Painter, CountsOnceWhatAThinLineCoversTwice)
{
    const TStroke thin{{{0.5, 0.5}}};
    const auto covers = [&](const CPath& path) {
        return Coverage([&](const TTarget& target) { painter.StrokePath(path, thin, {}, target); });
    };
    CPath once = Line({{10.3, 20}, {50, 71.2}, {88, 13}});
    once.Close();
    CPath twice = once;
    // Adds the same triangle again as a second figure. Its half covered pixels mustn't become
    // darker.
    twice.Append(once.Vertices());
    EXPECT_EQ(covers(twice), covers(once));

    // A barb that goes out along each of its strokes and back.
    CPath barb = Line({{10, 10}, {60, 70}, {85, 60}, {60, 70}, {50, 58}, {75, 48}, {50, 58}});
    barb.Close();
    // The shaft of 78.1 and the two strokes of 26.9 count once each, about 132.
    EXPECT_NEAR(Ink(barb, thin), std::hypot(50, 60) + 2 * std::hypot(25, 10), 20);

    // The second one leads far away.
    CPath twoLines = Line({{10, 90.5}, {90, 90.5}, {10, 90.5}});
    twoLines.Append(Line({{0, 0}, {3e6, 1.5e6}}).Vertices());
    // The line there and back counts 80 once. Of the far one, the box sees the part from (0, 0) to
    // (100, 50), which is 111.8.
    EXPECT_NEAR(Ink(twoLines, thin), 80 + std::hypot(100, 50), 9);

    const auto expected = covers(barb);
    box = {0, -100, 100, 0}; // where glyphs are recorded
    // Moves the path along with the box, so the pixels must come out the same at negative
    // coordinates.
    barb.Map({1, 0, 0, 1, 0, -100});
    EXPECT_EQ(covers(barb), expected);
}

// Finer pixels would take all the time that there is, or more cells than there are.
TEST(LiesOnItself, IsDeniedOfChartsAndLongLines)
{
    // The line is 1 pixel wide and the page 800 by 600.
    const auto lies = [](const CPath& path, bool isDashed = false) {
        return LiesOnItself(path, {{0.5, 0.5}}, isDashed, {0, 0, 800, 600});
    };
    const auto zigzag = [](int points, double width, double height) {
        CPath path;
        for (int i = 0; i < points; ++i) path.LineTo({i * width / points, i % 2 * height});
        return path;
    };
    // These strokes are 0.12 pixels apart and cover each other, those of the next two are 17.5 and
    // 3.5 apart. The last zigzag is the densest with 0.023, yet it's denied: its strokes are
    // 600,000 pixels long together.
    EXPECT_TRUE(lies(zigzag(500, 60, 20)));
    EXPECT_FALSE(lies(zigzag(40, 700, 500)));
    EXPECT_FALSE(lies(zigzag(200, 700, 500)));
    EXPECT_FALSE(lies(zigzag(30000, 700, 20)));

    CPath chart = zigzag(40, 700, 500);
    // Goes back along the last of the 39 strokes. A single stroke drawn twice isn't enough.
    chart.LineTo(chart.Vertices()[38].Point);
    EXPECT_FALSE(lies(chart));
    CPath hatch;
    for (double x = 0; x < 60; ++x) {
        // Measured across, these lines are 0.96 pixels apart, so they touch but hardly overlap.
        hatch.MoveTo({x, 0});
        hatch.LineTo({x + 9, 30});
    }
    EXPECT_FALSE(lies(hatch));
    CPath crossed, covered; // by other lines, and by a longer one
    for (double way = 0; way < 80; way += 4) {
        crossed.Append(Line({{way, 0}, {way + 30, 80}}).Vertices());
        crossed.Append(Line({{0, way}, {100, way + 10}}).Vertices());
        covered.Append(Line({{0, way}, {100, way}}).Vertices());
        covered.Append(Line({{20, way}, {80, way}}).Vertices());
    }
    EXPECT_FALSE(lies(crossed));
    EXPECT_TRUE(lies(covered));
    CPath net; // whose edges are drawn once for either side
    for (int i = 0; i < 400; ++i) {
        // Both divisions are of whole numbers, which gives 10 rows of 40 strokes. A stroke spans 7
        // by 5 and stays clear of the next, 12 away; it overlaps just with its own way back.
        const TPoint begin{i % 40 * 12., i / 40 * 12.}, end = begin + TPoint{7, 5};
        net.Append(Line({begin, end}).Vertices());
        net.Append(Line({end, begin}).Vertices());
    }
    EXPECT_TRUE(lies(net));
    // Two points, so closing leads back along the same stroke. That counts for a dashed line but
    // not for a solid one.
    CPath closedLine = zigzag(2, 60, 20);
    closedLine.Close();
    EXPECT_FALSE(lies(closedLine));
    EXPECT_TRUE(lies(closedLine, true));

    // The answers must hold at any size from 50 to 499.
    for (double size = 50; size < 500; ++size) {
        CPath frame, roundAndAHalf;
        frame.AddBox({20, 20, 20 + size, 20 + size * 0.7});
        EXPECT_FALSE(lies(frame)) << size;
        // Half of the circle is drawn twice, but not with the same corners: 63 steps make 6.3,
        // which is 0.017 more than a full turn.
        for (double angle = 0; angle < 3 * std::numbers::pi; angle += 0.1)
            roundAndAHalf.LineTo({300 + size / 2 * std::cos(angle), 300 + size / 2 * std::sin(angle)});
        EXPECT_TRUE(lies(roundAndAHalf)) << size;
    }

    CPath cells; // in a frame, whose edges are drawn once more
    for (int i = 0; i <= 12; ++i) {
        cells.Append(Line({{i * 20., 0}, {i * 20., 240}}).Vertices());
        cells.Append(Line({{0, i * 20.}, {240, i * 20.}}).Vertices());
    }
    // Repeats 960 pixels of the 6240 that the 26 lines are long, enough to say yes.
    cells.AddBox({0, 0, 240, 240});
    EXPECT_TRUE(lies(cells));

    CPath orbit, spiral; // whose rounds lie on each other, and beside each other
    // 10000 steps of 0.03 are 300 in angle, almost 48 rounds.
    for (int i = 0; i < 10000; ++i) orbit.LineTo({300 + 250 * std::cos(i * 0.03), 300 + 250 * std::sin(i * 0.03)});
    // The radius grows from 4 to 28, by about 2.5 pixels a round, so neighbouring rounds have a
    // gap between them and still count.
    for (int i = 100; i < 700; ++i)
        spiral.LineTo({99 + i * 0.04 * std::cos(i * 0.1), 99 + i * 0.04 * std::sin(i * 0.1)});
    EXPECT_TRUE(lies(orbit));
    EXPECT_TRUE(lies(spiral));

    CPath mesh, stairs; // whose edges are drawn twice, and whose steps are narrower than the line
    for (int i = 0; i < 400; ++i) {
        // Cells are 25 wide, and each row is shifted by 3 like the slant of the cells, so the
        // right edge of one is the left edge of the next and its bottom lies on the tops of the
        // row below.
        const double x = i % 20 * 25 + i / 20 * 3, y = i / 20 * 25;
        mesh.Append(Line({{x, y}, {x + 25, y}, {x + 28, y + 25}, {x + 3, y + 25}, {x, y}}).Vertices());
        stairs.LineTo({i * 0.3, i * 0.2});
        stairs.LineTo({i * 0.3 + 0.3, i * 0.2});
    }
    EXPECT_TRUE(lies(mesh));
    EXPECT_TRUE(lies(stairs));

    CPath beyondThePage = Line({{100, 100}, {300, 100}, {100, 100}, {-1e6, 100}, {-1e6, 9}});
    EXPECT_TRUE(lies(beyondThePage));
    // Now the doubled part lies above the page, where it doesn't matter.
    beyondThePage.Map({1, 0, 0, 1, 0, -200});
    EXPECT_FALSE(lies(beyondThePage));
}

TEST(StrokeGenerator, MakesNoMoreOfACurveHoweverWideThePenIs)
{
    struct : IPolygonSink {
        size_t Corners = 0;
        bool AddCorners(std::span<const TPoint> corners) override
        {
            // Keeps the number of corners and not the corners themselves, of which a failing test
            // could yield very many.
            Corners += corners.size();
            return true;
        }
    } sink;
    CPath path = Line({{0, 0}});
    path.CurveTo({4e6, 0}, {4e6, 4e6}, {0, 4e6});
    CStrokeGenerator().Stroke(path, {{1e6, 1e6}}, nullptr, sink);
    // The ends of the curve are 4 million pixels apart, so a corner for each pixel would exceed
    // this limit 40 times.
    EXPECT_LT(sink.Corners, 100'000);
}

TEST(Path, IsARectangleAlsoWhenItRepeatsCorners)
{
    const auto isRectangle = [](std::initializer_list<TPoint> points) {
        CPath path = Line(points);
        path.Close();
        return path.AsRectangle(0.01).has_value();
    };
    // Corners that repeat, also the first one at the end, count once. The next case has two
    // different corners left and passes as a rectangle without width.
    EXPECT_TRUE(isRectangle({{1, 1}, {1, 1}, {1, 9}, {1, 9}, {9, 9}, {9, 1}, {1, 1}}));
    EXPECT_TRUE(isRectangle({{1, 1}, {1, 1}, {1, 9}, {1, 9}}));
    // Three different corners are a triangle. Below, a fifth one lies inside, off the edges.
    EXPECT_FALSE(isRectangle({{1, 1}, {1, 1}, {1, 9}, {9, 9}}));
    EXPECT_FALSE(isRectangle({{1, 1}, {1, 9}, {9, 9}, {9, 1}, {5, 5}}));
}

// From the left a line comes to the corner at the origin, and goes on to another point.
TEST(StrokeMath, JoinsTheEdgesOfACorner)
{
    using enum TInnerJoin;
    constexpr auto kMiter = TLineJoin::Miter;
    constexpr double kHalf = std::numbers::sqrt2 / 2;
    constexpr TPoint kDown{0, 4}, kBack{-4, 0}, kUp{0, -4}, kShortlyUp{0, -0.5};
    // With half width 1 the edge arrives at (0, -1). Downwards it goes on from (1, 0), and the
    // miter at (1, -1) is 1.41 from the corner: above a limit of 1.2 a plain miter falls back to a
    // bevel, while MiterClip cuts it at that distance, as (0.697 + 1) / 1.41 = 1.2. Upwards the
    // edge is on the inner side, where both edges meet at (-1, -1), unless the next line is
    // shorter than the pen: then a jag leads through the corner itself.
    const struct {
        TLineJoin Join;
        TInnerJoin InnerJoin;
        double MiterLimit;
        TPoint Next;
        std::vector<TPoint> Edge;
    } kCases[] = {
        {kMiter, Jag, 1.2, kDown, {{0, -1}, {1, 0}}},
        {TLineJoin::MiterClip, Jag, 1.5, kDown, {{1, -1}}},
        {TLineJoin::MiterClip, Jag, 1.2, kDown, {{0.697, -1}, {1, -0.697}}},
        {TLineJoin::MiterClip, Jag, 0.1, kDown, {{0, -1}, {1, 0}}},
        {TLineJoin::MiterClip, Jag, 2, kBack, {{2, -1}, {2, 1}}},
        {TLineJoin::MiterRound, Jag, 1.2, kDown, {{0, -1}, {kHalf, -kHalf}, {1, 0}}},
        {kMiter, Jag, 10, kUp, {{-1, -1}}},
        {kMiter, Bevel, 10, kUp, {{0, -1}, {-1, 0}}},
        {kMiter, Jag, 10, kShortlyUp, {{0, -1}, {0, 0}, {-1, 0}}},
        {kMiter, Miter, 10, kShortlyUp, {{0, -1}, {-1, 0}}},
        {kMiter, Round, 10, kShortlyUp, {{0, -1}, {0, 0}, {-1, 0}, {-kHalf, -kHalf}, {0, -1}, {0, 0}, {-1, 0}}},
    };
    for (const auto& [join, innerJoin, limit, next, edge] : kCases) {
        std::vector<TPoint> points;
        const TPen pen{{1, 1}, limit, TLineCap::Butt, join, innerJoin};
        // Passes the points before, at and behind the corner, and then the lengths of both lines;
        // the first is 4 long.
        CStrokeMath(pen, points).CalcJoin({-4, 0}, {0, 0}, next, 4, Length(next));
        const auto name = testing::PrintToString(std::pair(join, innerJoin)) + " to " + testing::PrintToString(next.Y);
        ASSERT_EQ(points.size(), edge.size()) << name;
        for (size_t i = 0; i < edge.size(); ++i) EXPECT_LT(Length(points[i] - edge[i]), 0.001) << name;
    }
}

TEST_F(Painter, ShortensLinesBeforeTheyAreDashed)
{
    const CPath corner = Line({{10, 50}, {50, 50}, {50, 90}});
    CPath triangle = corner; // whose last side is 56.6 long
    triangle.Close();
    const struct {
        const CPath& Path;
        double Shortening;
        std::vector<double> Dashes;
        double Ink;
    } kCases[] = {
        {corner, 50, {}, 300},   {corner, 80, {}, 0},   {corner, 45, {30}, 300},
        {triangle, 40, {}, 400}, {triangle, 90, {}, 0},
    };
    for (const auto& [path, shortening, dashes, ink] : kCases) {
        const TPen pen{.HalfWidths{5, 5}, .Shortening = shortening};
        EXPECT_NEAR(Ink(path, {pen, dashes}), ink, 3) << shortening;
    }
}

TEST_F(Painter, WidensShapesWhicheverWayTheyRun)
{
    // The same square, once in either direction.
    for (const CPath& square :
         {Line({{20, 20}, {30, 20}, {30, 30}, {20, 30}}), Line({{20, 20}, {20, 30}, {30, 30}, {30, 20}})}) {
        const auto stored = painter.RenderShape(square, TShapeKind::Widened, {{2, 2}});
        // Widened by 2, the square spans 18 to 32. Moved by 68 it ends at 100, right at the edge
        // of the box, and must not lose a column.
        const auto covers =
            Coverage([&](const TTarget& target) { painter.DrawStoredShape(CStoredShape(stored), 68, 0, {}, target); });
        // The edges lie between pixels, so the 14 by 14 pixels are full and the sum is exact.
        EXPECT_EQ(std::accumulate(covers.begin(), covers.end(), 0), 14 * 14 * 255);
    }
}
