#include "engine/graphics/GraphicsDevice.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"

namespace Engine
{

namespace
{

class NoDevice : public GraphicsDevice
{
public:
    void Draw(const DrawPass&) override {}
    void Present() override {}
    Image Read(const RenderTexture* target) override
    {
        const Device& device = Device::Current();
        return target ? Image(target->Width(), target->Height()) : Image(device.m_screenWidth, device.m_screenHeight);
    }
};

struct Chosen
{
    NoDevice m_none;
    GraphicsDevice* m_device = &m_none;
};

const ApplicationState<Chosen> s_chosen;

} // namespace

GraphicsDevice& GraphicsDevice::Current()
{
    return *s_chosen->m_device;
}

bool GraphicsDevice::IsThere()
{
    return s_chosen->m_device != &s_chosen->m_none;
}

void GraphicsDevice::SetCurrent(GraphicsDevice* device)
{
    s_chosen->m_device = device ? device : &s_chosen->m_none;
}

} // namespace Engine
