/*
 * Decodes the packed bits of a mesh shading into vertices with triangles, or into patches of 4 by
 * 4 control points. DecodeMesh checks the format first, because CMeshReader relies on its bit
 * counts and ranges. One of three functions then pulls the parts from the reader until the data
 * ends. An incomplete vertex or patch at the end is dropped and what came before is kept, while a
 * bad format throws TShadingFault.
 */
#include "pdf/paint/shading_mesh.h"

#include "core/bytes/bit_reader.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <optional>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Enough for any picture, and an end for a small file that unpacks to millions of them.
constexpr size_t kMaxVertices = 8'000'000;
constexpr size_t kMaxPatches = 1'000'000;

constexpr size_t kCoordinates = 2;

const char* FormatFault(TShadingType type)
{
    switch (type) {
    case TShadingType::CoonsPatches: return "Coons Patch Shading contains invalid parameters!";
    case TShadingType::TensorPatches: return "Tensor Product Shading contains invalid paramters!";
    default: return "Gouraud Shading contains invalid parameters!";
    }
}

void Check(TShadingType type, const TMeshFormat& format, size_t components)
{
    const auto isCount = [](int32_t bits, int32_t most) { return bits >= 1 && bits <= most; };
    // A row needs 2 vertices for a cell to exist, and with 0 the loop over the rows in ReadLattice
    // would never advance.
    const bool hasShape =
        type == TShadingType::LatticeTriangles ? format.VerticesPerRow >= 2 : isCount(format.BitsPerFlag, 32);
    // With 0 bits the largest number would be 0, and Number divides by it.
    if (!hasShape || !isCount(format.BitsPerCoordinate, 32) || !isCount(format.BitsPerComponent, 16))
        throw TShadingFault{FormatFault(type)};

    const auto isFinite = [](TInterval range) { return std::isfinite(range.Min) && std::isfinite(range.Max); };
    // Number indexes Decode without a check of its own. Colours of 3 components need 5 ranges, and
    // further ones are ignored.
    if (format.Decode.size() < kCoordinates + components || !std::ranges::all_of(format.Decode, isFinite))
        throw TShadingFault{"Shading contains an invalid decode array!"};
}

// Reads the parts of a mesh, or nothing when the data ends before.
class CMeshReader
{
public:
    CMeshReader(std::span<const uint8_t> data, const TMeshFormat& format, const CShadingColors& colors)
        : m_in(data), m_format(format), m_colors(colors)
    {}

    std::optional<uint32_t> Flag() { return m_in.ReadBits(m_format.BitsPerFlag); }
    std::optional<TMeshPoint> Point()
    {
        const auto x = Number(m_format.BitsPerCoordinate, 0);
        const auto y = Number(m_format.BitsPerCoordinate, 1);
        if (!x || !y) return std::nullopt;
        return TMeshPoint{*x, *y};
    }
    std::optional<TMeshColor> Color()
    {
        std::array<float, IPDFFunction::kMaxValues> components{};
        const size_t count = m_colors.MeshComponents();
        for (size_t i = 0; i < count; ++i) {
            const auto component = Number(m_format.BitsPerComponent, kCoordinates + i);
            if (!component) return std::nullopt;
            components[i] = *component;
        }
        return m_colors.ToMeshColor(std::span(components).first(count));
    }
    std::optional<TMeshVertex> Vertex()
    {
        const auto point = Point();
        const auto color = Color();
        // A vertex is padded to whole bytes together with its flag. A flag of 2 bits, two
        // coordinates of 12 and a parameter of 8 are 34 bits, so the next vertex begins at bit 40.
        m_in.AlignToByte();
        if (!point || !color) return std::nullopt;
        return TMeshVertex{*point, *color};
    }
    void AlignToByte() { m_in.AlignToByte(); }

private:
    std::optional<float> Number(int32_t bits, size_t range)
    {
        const auto number = m_in.ReadBits(bits);
        if (!number) return std::nullopt;
        const auto [min, max] = m_format.Decode[range];
        // Shifted in 64 bits because there can be 32 of them. The largest number maps to the end
        // of the range: with 8 bits and a range of 0 to 10, 51 gives 51 / 255 * 10 = 2.
        const double most = static_cast<double>((uint64_t{1} << bits) - 1);
        return static_cast<float>(min + *number / most * (double{max} - min));
    }

    TBitReader m_in;
    const TMeshFormat& m_format;
    const CShadingColors& m_colors;
};

void AddVertex(TShadingMesh& mesh, const TMeshVertex& vertex)
{
    if (mesh.Vertices.size() == kMaxVertices) throw TShadingFault{"Out of Memory!"};
    mesh.Vertices.push_back(vertex);
}

// Each vertex goes on from a side of the triangle before, or begins a new one with the two that follow.
TShadingMesh ReadTriangles(CMeshReader& in)
{
    TShadingMesh mesh;
    int corners = 0; // of the triangle that was begun last
    while (const auto flag = in.Flag()) {
        const auto vertex = in.Vertex();
        if (!vertex) break;
        const auto index = static_cast<uint32_t>(mesh.Vertices.size());
        AddVertex(mesh, *vertex);

        // A flag of 0 begins a new triangle only when the last one is complete; the flags of its
        // second and third corner don't matter.
        if (corners == 3 && *flag == 0) corners = 0;
        if (corners == 3) {
            // The triangle is copied before push_back may move the list. After {0, 1, 2}, vertex 3
            // gives {1, 2, 3} for flag 1 and {0, 2, 3} for other flags but 0.
            const auto [first, second, third] = mesh.Triangles.back();
            mesh.Triangles.push_back({*flag == 1 ? second : first, third, index});
        } else if (++corners == 3) {
            mesh.Triangles.push_back({index - 2, index - 1, index});
        }
    }
    return mesh;
}

// Rows of vertices, with two triangles in each cell between them.
TShadingMesh ReadLattice(CMeshReader& in, uint32_t width)
{
    TShadingMesh mesh;
    while (const auto vertex = in.Vertex()) AddVertex(mesh, *vertex);
    if (mesh.Vertices.size() < width) throw TShadingFault{FormatFault(TShadingType::LatticeTriangles)};

    // Takes two full rows at a time, so an incomplete last row is left out: with a width of 3 and
    // 8 vertices, a single pass gives 4 triangles.
    for (uint32_t row = 0; row + 2 * size_t{width} <= mesh.Vertices.size(); row += width) {
        for (uint32_t i = row; i < row + width - 1; ++i) {
            mesh.Triangles.push_back({i, i + 1, i + width});
            mesh.Triangles.push_back({i + 1, i + width, i + width + 1});
        }
    }
    return mesh;
}

// The control points as the data has them: first those around the edge, then those inside.
struct TPatchData {
    std::array<TMeshPoint, 16> Points{};
    std::array<TMeshColor, 4> Colors{};
};
constexpr size_t kEdgePoints = 12;
// Row and column for each point in the data's order: once around the edge, then around the inside.
// Points 0, 3, 6 and 9 are the corners that colours 0 to 3 belong to.
constexpr struct {
    uint8_t Row, Column;
} kPlaces[] = {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {1, 3}, {2, 3}, {3, 3}, {3, 2},
               {3, 1}, {3, 0}, {2, 0}, {1, 0}, {1, 1}, {1, 2}, {2, 2}, {2, 1}};

// A patch may begin with an edge of the one before, 1 to 3, which its data then leaves out.
std::optional<TPatchData> ReadPatch(CMeshReader& in, size_t edge, size_t points, const TPatchData& before)
{
    TPatchData patch;
    // Edge 2 takes over points 6 to 9 and colours 2 and 3. Edge 3 wraps round to points 9, 10, 11
    // and 0 and colours 3 and 0. For edge 0 the loops below overwrite these copies.
    for (size_t i = 0; i < 4; ++i) patch.Points[i] = before.Points[(3 * edge + i) % kEdgePoints];
    for (size_t i = 0; i < 2; ++i) patch.Colors[i] = before.Colors[(edge + i) % 4];

    // After a shared edge, a Coons patch has 8 points and 2 colours left to read instead of 12 and
    // 4.
    for (size_t i = edge == 0 ? 0 : 4; i < points; ++i) {
        const auto point = in.Point();
        if (!point) return std::nullopt;
        patch.Points[i] = *point;
    }
    for (size_t i = edge == 0 ? 0 : 2; i < 4; ++i) {
        const auto color = in.Color();
        if (!color) return std::nullopt;
        patch.Colors[i] = *color;
    }
    in.AlignToByte();
    return patch;
}

// Gives a Coons patch, which only has an edge, the control points that make it a tensor-product patch.
void AddInnerPoints(std::array<TMeshCurve, 4>& p)
{
    for (const size_t row : {1, 2}) {
        for (const size_t column : {1, 2}) {
            const size_t top = row == 1 ? 0 : 3, left = column == 1 ? 0 : 3; // the corner nearby
            const size_t bottom = 3 - top, right = 3 - left;
            // The weights add up to 9, so the result moves along with the patch. On an evenly
            // spaced square of side 3 with a corner at the origin, the point at row 1, column 1
            // becomes (1, 1).
            p[row][column] =
                1 / 9.0f *
                (-4 * p[top][left] + 6 * (p[top][column] + p[row][left]) + -2 * (p[top][right] + p[bottom][left]) +
                 3 * (p[bottom][column] + p[row][right]) + -1 * p[bottom][right]);
        }
    }
}

TShadingMesh ReadPatches(CMeshReader& in, TShadingType type)
{
    TShadingMesh mesh;
    TPatchData data;
    while (const auto flag = in.Flag()) {
        // The lowest two bits count. The first patch has none before it to share an edge with, so
        // it must have 0.
        const size_t edge = *flag & 3;
        if (edge != 0 && mesh.Patches.empty()) throw TShadingFault{"Shading contains invalid patch data!"};
        if (mesh.Patches.size() == kMaxPatches) throw TShadingFault{"Out of Memory!"};

        const auto read =
            ReadPatch(in, edge, type == TShadingType::CoonsPatches ? kEdgePoints : data.Points.size(), data);
        if (!read) break;
        data = *read;
        TShadingPatch& patch = mesh.Patches.emplace_back();
        patch.Colors = data.Colors;
        for (size_t i = 0; i < data.Points.size(); ++i) patch.Rows[kPlaces[i].Row][kPlaces[i].Column] = data.Points[i];
        // The inner four points of a Coons patch are still 0 here and get their values from the
        // edge.
        if (type == TShadingType::CoonsPatches) AddInnerPoints(patch.Rows);
    }
    return mesh;
}

} // namespace

TShadingMesh DecodeMesh(TShadingType type, const TMeshFormat& format, std::span<const uint8_t> data,
                        const CShadingColors& colors)
{
    Check(type, format, colors.MeshComponents());
    CMeshReader in(data, format, colors);
    switch (type) {
    case TShadingType::FreeFormTriangles: return ReadTriangles(in);
    case TShadingType::LatticeTriangles: return ReadLattice(in, static_cast<uint32_t>(format.VerticesPerRow));
    default: return ReadPatches(in, type);
    }
}

} // namespace Corvane
