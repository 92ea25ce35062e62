#pragma once

#include "engine/graphics/GraphicsDevice.h"

#include <vector>

namespace Engine
{

class Camera;
class CanvasDrawing;
class Daylight;

// Draws frames of the current application: what each camera sees, in their order, then the canvases that cover the
// screen. It keeps its memory from frame to frame.
class FrameDrawer
{
public:
    void Draw();

private:
    struct Surface
    {
        DrawCall m_call;
        bool m_castsShadow;
        int m_order;
        float m_distance;
    };

    void Draw(const Camera& camera);
    void CollectSurfaces(const Camera& camera);
    // Gives the way into the picture of the shadows.
    Matrix DrawShadows(const Camera& camera, const Daylight& daylight);
    void AddCanvases(const Camera* camera);

    std::vector<Camera*> m_cameras;
    std::vector<CanvasDrawing*> m_canvases;
    std::vector<Surface> m_solid;
    std::vector<Surface> m_clear; // What shows through.
    std::vector<DrawCall> m_calls;
    Ref<RenderTexture> m_shadows;
    Ref<Material> m_shadowMaterial;
};

} // namespace Engine
