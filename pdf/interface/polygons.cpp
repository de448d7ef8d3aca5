#include "core/graphics/polygon_clipper.h"
#include "pdf/interface/guard.h"

#include <array>
#include <cmath>
#include <vector>

using namespace Corvane;
using namespace DOCDRV;

struct IClipper {
    std::array<TContours, 2> Polygons;

    // The last result, as the host reads it.
    std::vector<std::vector<TPolygonVertex>> Vertices;
    std::vector<TPolygonContour> Contours;
};

IClipper* gpcNewGPC()
{
    return Unreported([] { return new IClipper; });
}

void gpcDeleteGPC(IClipper* clipper)
{
    delete clipper;
}

void gpcReset(IClipper* clipper)
{
    if (clipper) clipper->Polygons = {};
}

int32_t gpcAddVertex(IClipper* clipper, int32_t polygon, int32_t newContour, double x, double y)
{
    return Unreported([&] {
        if (!clipper) return Error::PointerIsNull;
        if (polygon != 0 && polygon != 1) return Error::InvalidValue;
        if (!(std::abs(x) <= kLargestCoordinate && std::abs(y) <= kLargestCoordinate)) return Error::InvalidValue;
        TContours& contours = clipper->Polygons[static_cast<size_t>(polygon)];
        if (newContour || contours.empty()) contours.emplace_back();
        contours.back().push_back({x, y});
        return 0;
    });
}

int32_t gpcClipPoly(IClipper* clipper, int32_t operation, TPolygon* result)
{
    return Unreported([&] {
        if (!clipper || !result) return Error::PointerIsNull;
        *result = {};
        if (operation < PDF_POLYGON_DIFFERENCE || operation > PDF_POLYGON_UNION) return Error::EnumConstantNotDefined;
        const auto& [subject, clip] = clipper->Polygons;
        clipper->Vertices.clear();
        clipper->Contours.clear();
        for (const TContour& contour : ClipPolygons(static_cast<TPolygonOperation>(operation), subject, clip)) {
            auto& vertices = clipper->Vertices.emplace_back();
            for (const auto [x, y] : contour) vertices.push_back({x, y});
            clipper->Contours.push_back({static_cast<int32_t>(vertices.size()), vertices.data()});
        }
        *result = {static_cast<int32_t>(clipper->Contours.size()), clipper->Contours.data()};
        return 0;
    });
}
