#include "engine/graphics/Drawn.h"

#include "engine/context/Context.h"
#include "engine/graphics/CanvasDrawing.h"

namespace Engine
{

namespace
{
const ApplicationState<Drawn> s_drawn;
} // namespace

Drawn& Drawn::Current()
{
    return *s_drawn;
}

CanvasDrawing::CanvasDrawing()
{
    Drawn::Current().m_canvases.push_back(this);
}

CanvasDrawing::~CanvasDrawing()
{
    std::erase(Drawn::Current().m_canvases, this);
}

} // namespace Engine
