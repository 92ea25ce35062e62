#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/GraphicsDevice.h"

namespace Engine
{

// One part of a canvas: a sub-mesh with its look.
struct CanvasDraw
{
    Ref<Mesh> m_mesh = {};
    std::size_t m_subMesh = 0;
    Ref<Material> m_material = {};
    Ref<Texture> m_texture = {};     // For the shader's main texture; none leaves the material's own.
    Colour m_colour = {};            // Tints the vertices.
    Matrix m_toCanvas = {};          // From the mesh's space.
    std::optional<Rect> m_clip = {}; // In the canvas's space.
};

// What a canvas shows, as long as this lives. Neighbours that look alike become one draw call; what stays the same is
// neither merged nor handed to the device again.
class CanvasDrawing
{
public:
    CanvasDrawing();
    ~CanvasDrawing();
    CanvasDrawing(const CanvasDrawing&) = delete;
    CanvasDrawing& operator=(const CanvasDrawing&) = delete;

    bool m_isVisible = true;
    int m_sortingLayer = 0; // Higher ones cover lower ones, then those of a higher order.
    int m_sortingOrder = 0;
    int m_layer = 0;      // Cameras choose by it.
    Ref<Camera> m_camera; // None: over everything that cameras draw on the screen, in its pixels.
    Matrix m_toWorld;     // From the canvas's space, or to pixels.

    // Its first part fills the screen. While that is opaque, nothing that cameras see there shows.
    bool m_coversScene = false;
    bool HidesScene() const;

    // In drawing order.
    const std::vector<CanvasDraw>& Draws() const { return m_draws; }
    // Also after a change to one of the meshes. Materials may change as they like.
    std::vector<CanvasDraw>& ChangeDraws()
    {
        m_hasChanged = true;
        return m_draws;
    }

    void AddCalls(std::vector<DrawCall>& calls);

private:
    struct Batch
    {
        Ref<Material> m_material;
        Ref<Texture> m_texture;
        Vector4 m_clip;
        std::uint32_t m_firstIndex;
        std::uint32_t m_indexCount;
    };

    void Merge();
    void Merge(const CanvasDraw& draw);

    std::vector<CanvasDraw> m_draws;
    bool m_hasChanged = false;
    Mesh m_merged;
    std::vector<Batch> m_batches;
};

} // namespace Engine
