#include "packages/ui/safearea/ScreenSafeAreaChecker.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "packages/core/application/ScreenUtils.h"

namespace UI
{

namespace
{
const Engine::ApplicationState<ScreenSafeAreaChecker> s_checker;
} // namespace

ScreenSafeAreaChecker& ScreenSafeAreaChecker::Current()
{
    return *s_checker;
}

ScreenSafeAreaChecker::ScreenSafeAreaChecker()
    : m_resolutionChanged(Core::ScreenUtils::OnScreenResolutionChanged(), [this] { m_ignoreSafeAreaChange = true; })
{
    UpdateSafeAreaRatio();
    Engine::FrameLoop::Current().Add(Engine::FramePhase::Update, [this] { Look(); });
}

void ScreenSafeAreaChecker::Look()
{
    const Engine::Rect& safeArea = Engine::Device::Current().m_safeArea;
    if (safeArea == m_lastSafeAreaRect)
        return;
    if (std::exchange(m_ignoreSafeAreaChange, false))
    {
        m_lastSafeAreaRect = safeArea;
        return;
    }
    UpdateSafeAreaRatio();
    m_safeAreaChanged.Raise();
}

void ScreenSafeAreaChecker::UpdateSafeAreaRatio()
{
    const Engine::Device& device = Engine::Device::Current();
    m_lastSafeAreaRect = device.m_safeArea;
    const auto width = float(device.m_screenWidth);
    const auto height = float(device.m_screenHeight);
    const Engine::Rect& safe = m_lastSafeAreaRect;
    const float point = device.m_dpi / 160;
    m_safeAreaRatio = {
        (safe.x + m_covered.m_leftOffset * point) / width, 1 - (safe.XMax() - m_covered.m_rightOffset * point) / width,
        1 - (safe.YMax() - m_covered.m_topOffset * point) / height,
        (safe.y + m_covered.m_bottomOffset * point) / height};
}

void ScreenSafeAreaChecker::SetCovered(const SafeAreaEdges& covered)
{
    m_covered = covered;
    UpdateSafeAreaRatio();
    m_safeAreaChanged.Raise();
}

} // namespace UI
