#pragma once

namespace Engine
{

// What the device that draws keeps for a texture or mesh, which owns it.
struct DeviceResource
{
    virtual ~DeviceResource() = default;
};

} // namespace Engine
