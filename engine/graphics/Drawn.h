#pragma once

#include "engine/graphics/Image.h"

#include <vector>

namespace Engine
{

class Camera;
class CanvasDrawing;
class Renderer;

// What takes part in drawing at the moment; it enters and leaves by itself.
struct Drawn
{
    static Drawn& Current();

    std::vector<Camera*> m_cameras;
    std::vector<Renderer*> m_renderers;
    std::vector<CanvasDrawing*> m_canvases;

    Image m_screen; // As it was drawn last.
};

} // namespace Engine
