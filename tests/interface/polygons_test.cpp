/*
 * Checks the polygon clipper against simple geometry computed here. Clip turns lists of contours
 * into calls of the clipper and copies the result back, while Area and Contains measure polygons
 * independently through ForEachEdge. The random test compares areas and single points for the four
 * operations, and the others cover a shared edge and refused input.
 */
#include <algorithm>
#include <cmath>
#include <corvane.h>
#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace {

using TContour = std::vector<TPolygonVertex>;
using TContours = std::vector<TContour>;

TContours Clip(int32_t operation, const TContours& first, const TContours& second)
{
    IClipper* const clipper = gpcNewGPC();
    // Polygon 0 is the first operand and 1 the second. The address comparison is true just for the
    // first vertex of a contour, which tells the clipper to start a new one. An empty contour adds
    // nothing.
    for (const int32_t polygon : {0, 1})
        for (const TContour& contour : polygon == 0 ? first : second)
            for (const auto& vertex : contour)
                gpcAddVertex(clipper, polygon, &vertex == &contour[0], vertex.x, vertex.y);
    TPolygon result;
    EXPECT_EQ(gpcClipPoly(clipper, operation, &result), 0);
    TContours contours;
    // The vertices are copied before the clipper is deleted, so the returned contours do not
    // depend on it.
    for (int32_t i = 0; i < result.ContourCount; ++i)
        contours.emplace_back(result.Contours[i].Vertices,
                              result.Contours[i].Vertices + result.Contours[i].VertexCount);
    gpcDeleteGPC(clipper);
    return contours;
}

// The remainder leads from the last vertex back to the first, so contours are closed without
// repeating a point.
template <class Visitor>
void ForEachEdge(const TContours& polygon, const Visitor& visit)
{
    for (const TContour& contour : polygon)
        for (size_t i = 0; i < contour.size(); ++i) visit(contour[i], contour[(i + 1) % contour.size()]);
}

// The sum is signed: counterclockwise contours count as positive and clockwise ones as negative,
// so holes are subtracted. The square 0,0 1,0 1,1 0,1 gives 0 + 1/2 + 1/2 + 0 = 1.
double Area(const TContours& polygon)
{
    double area = 0;
    ForEachEdge(polygon, [&](auto a, auto b) { area += (a.x * b.y - a.y * b.x) / 2; });
    return area;
}

// Counts the edges crossed by a ray to the right, and an odd count means inside. Comparing both
// ends with the same > counts a shared vertex once and skips horizontal edges, which would
// otherwise divide by zero.
bool Contains(const TContours& polygon, double x, double y)
{
    bool isInside = false;
    ForEachEdge(polygon, [&](auto a, auto b) {
        if ((a.y > y) != (b.y > y) && x < a.x + (y - a.y) * (b.x - a.x) / (b.y - a.y)) isInside = !isInside;
    });
    return isInside;
}

} // namespace

TEST(Polygons, AreJoinedAlongASharedEdge)
{
    const TContours left{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}, right{{{1, 0}, {1, 1}, {2, 1}, {2, 0}, {2, 0}}};
    const TContours both = Clip(PDF_POLYGON_UNION, left, right);
    ASSERT_EQ(both.size(), 1u);
    // The points on the shared edge must vanish, and so must the doubled corner of the right
    // square.
    EXPECT_EQ(both[0].size(), 4u);
    EXPECT_EQ(Area(both), 2);
    EXPECT_TRUE(Clip(PDF_POLYGON_INTERSECTION, left, right).empty());
    EXPECT_TRUE(Clip(PDF_POLYGON_XOR, left, left).empty());
}

// On a coarse grid most polygons share edges and points, or have no area.
TEST(Polygons, KeepTheRightPointsAndAreas)
{
    // The generator keeps its default seed, so a failing round can be repeated.
    std::mt19937 random;
    const auto number = [&](unsigned steps) { return static_cast<double>(random() % steps) / steps; };
    for (int round = 0; round < 400; ++round) {
        const unsigned steps = round % 2 ? 5 : 1'000'003;
        TContours a(1 + random() % 2), b(1 + random() % 2);
        for (TContours* const polygon : {&a, &b})
            for (TContour& contour : *polygon)
                for (auto count = random() % 9; count > 0; --count) contour.push_back({number(steps), number(steps)});

        std::vector<TContours> results;
        for (int32_t operation = 0; operation < 4; ++operation) results.push_back(Clip(operation, a, b));
        // The union and the intersection together cover as much as both operands. The operands
        // pass through a union with nothing first, since random contours may cross themselves or
        // run clockwise, which makes their raw signed area useless.
        EXPECT_NEAR(Area(results[PDF_POLYGON_UNION]) + Area(results[PDF_POLYGON_INTERSECTION]),
                    Area(Clip(PDF_POLYGON_UNION, a, {})) + Area(Clip(PDF_POLYGON_UNION, {}, b)), 1e-9);
        for (int i = 0; i < 50; ++i) {
            // Other step counts and the small shift keep the points off grid lines such as 0.2,
            // where inside and outside are not clear.
            const double x = number(999'983) + 1e-7, y = number(999'979) + 1e-7;
            const bool inA = Contains(a, x, y), inB = Contains(b, x, y);
            // The index is the number of the operation: difference, intersection, exclusive or,
            // union.
            const bool expected[] = {inA && !inB, inA && inB, inA != inB, inA || inB};
            for (size_t k = 0; k < 4; ++k) ASSERT_EQ(Contains(results[k], x, y), expected[k]) << round << ' ' << k;
        }
    }
}

TEST(Polygons, HaveOnlyFiniteCoordinates)
{
    IClipper* const clipper = gpcNewGPC();
    EXPECT_LT(gpcAddVertex(clipper, 0, 1, NAN, 0), 0);
    EXPECT_LT(gpcAddVertex(clipper, 0, 1, 0, INFINITY), 0);
    EXPECT_LT(gpcAddVertex(clipper, 2, 1, 0, 0), 0);
    gpcDeleteGPC(clipper);
}
