#include "engine/device/Device.h"

#include "engine/context/Context.h"

namespace Engine
{

namespace
{
const ApplicationState<Device> s_device;
} // namespace

Device& Device::Current()
{
    return *s_device;
}

} // namespace Engine
