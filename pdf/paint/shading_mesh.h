#pragma once

#include "pdf/ground/interval.h"
#include "pdf/paint/shading_colors.h"
#include "pdf/paint/shading_patch.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Corvane {

enum class TShadingType : int32_t {
    Function = 1,
    Axial,
    Radial,
    FreeFormTriangles,
    LatticeTriangles,
    CoonsPatches,
    TensorPatches,
};

constexpr bool IsMesh(TShadingType type)
{
    return type >= TShadingType::FreeFormTriangles && type <= TShadingType::TensorPatches;
}

struct TMeshVertex {
    TMeshPoint Point;
    TMeshColor Color{};
};

// What a shading is painted from when it's a mesh.
struct TShadingMesh {
    std::vector<TMeshVertex> Vertices;
    std::vector<std::array<uint32_t, 3>> Triangles; // by the indexes of their vertices
    std::vector<TShadingPatch> Patches;
};

// How the data of a mesh is packed.
struct TMeshFormat {
    int32_t BitsPerCoordinate = 0;
    int32_t BitsPerComponent = 0;
    int32_t BitsPerFlag = 0;       // unless the triangles form a lattice
    int32_t VerticesPerRow = 0;    // of a lattice
    std::vector<TInterval> Decode; // what the least and the greatest x, y and components stand for
};

// Throws a TShadingFault when the format makes no sense. Data that ends early gives as much as is complete.
TShadingMesh DecodeMesh(TShadingType type, const TMeshFormat& format, std::span<const uint8_t> data,
                        const CShadingColors& colors);

} // namespace Corvane
