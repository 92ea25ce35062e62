#include "engine/graphics/Drawn.h"

#include "engine/context/Context.h"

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

} // namespace Engine
