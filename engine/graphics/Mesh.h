#pragma once

#include "engine/graphics/DeviceResource.h"
#include "engine/maths/Vector.h"
#include "engine/objects/Asset.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace Engine
{

// All surfaces are made of these, in the interface and on the course.
struct Vertex
{
    Vector3 m_position = {};
    Vector3 m_normal = {0, 0, -1};
    Colour32 m_colour = {};
    Vector2 m_uv = {};  // Into the main texture.
    Vector2 m_uv1 = {}; // For what the shader makes of it.

    bool operator==(const Vertex&) const = default;
};

// Triangles, clockwise as seen from the front. Each sub-mesh is drawn with a material of its own.
class Mesh : public Asset
{
public:
    using Indices = std::vector<std::uint32_t>;

    std::vector<Vertex> m_vertices;
    std::vector<Indices> m_subMeshes{1};

    // Keeps the memory for the next triangles.
    void Clear(std::size_t subMeshes = 1);
    // Corners in their order around, as a flat fan.
    void AddQuad(const std::array<Vertex, 4>& corners, std::size_t subMesh = 0);

    // After changes to what is drawn already.
    void MarkChanged() { ++m_version; }
    unsigned Version() const { return m_version; }

    mutable std::unique_ptr<DeviceResource> m_onDevice;

private:
    unsigned m_version = 0;
};

} // namespace Engine
