#pragma once

#include <vector>

namespace Engine
{

class Camera;
class CanvasDrawing;
class Daylight;
class Renderer;

// What takes part in drawing at the moment; it enters and leaves by itself.
struct Drawn
{
    static Drawn& Current();

    std::vector<Camera*> m_cameras;
    std::vector<Daylight*> m_daylights;
    std::vector<Renderer*> m_renderers;
    std::vector<CanvasDrawing*> m_canvases;
};

} // namespace Engine
