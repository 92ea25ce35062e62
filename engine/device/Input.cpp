#include "engine/device/Input.h"

#include "engine/context/Context.h"

namespace Engine
{

namespace
{
const ApplicationState<Input> s_input;
} // namespace

Input& Input::Current()
{
    return *s_input;
}

} // namespace Engine
