#include "engine/device/ScreenKeyboard.h"

#include "engine/context/Context.h"

namespace Engine
{

namespace
{
const ApplicationState<ScreenKeyboards> s_keyboards;
} // namespace

ScreenKeyboards& ScreenKeyboards::Current()
{
    return *s_keyboards;
}

} // namespace Engine
