#include "packages/ui/layout/PhysicalSizes.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/EventSystem.h"
#include "packages/core/application/ScreenUtils.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<DPICanvasScaler> s_scaler;
const Engine::RegisteredType<DPIDragThreshold> s_threshold;
} // namespace

void DPICanvasScaler::Describe(Engine::TypeBuilder<DPICanvasScaler>& type)
{
    type.Base<Engine::CanvasScaler>();
    type.Fields<&DPICanvasScaler::m_minPhysicalLength>();
}

void DPICanvasScaler::HandleConstantPhysicalSize()
{
    const Engine::Device& device = Engine::Device::Current();
    const float screenDPI = Core::ScreenUtils::DPI();
    const float dpi = screenDPI == 0 ? m_fallbackScreenDPI : screenDPI;
    const auto shorterSide = float(std::min(device.m_screenWidth, device.m_screenHeight));
    const float fits = UnitsPerInch() * shorterSide / dpi / m_minPhysicalLength;
    GetCanvas().SetScale(
        dpi * std::min(fits, 1.0F) / UnitsPerInch(), UnitsPerInch() * m_referencePixelsPerUnit / m_defaultSpriteDPI);
}

void DPIDragThreshold::Describe(Engine::TypeBuilder<DPIDragThreshold>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&DPIDragThreshold::m_dragThresholdInInches>();
}

void DPIDragThreshold::OnWake()
{
    UpdateDragThreshold();
    Listen(Core::ScreenUtils::OnScreenResolutionChanged(), [this] { UpdateDragThreshold(); });
}

void DPIDragThreshold::UpdateDragThreshold()
{
    // Some screens don't know how large they are. With a threshold of 0 no finger could click there.
    const float dpi = Core::ScreenUtils::DPI();
    auto* events = GetComponent<Engine::EventSystem>();
    if (events && dpi > 0)
        events->m_pixelDragThreshold = int(dpi * m_dragThresholdInInches);
}

} // namespace UI
