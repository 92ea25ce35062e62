#include "packages/ui/debug/FPSCounter.h"

#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "engine/time/Clock.h"
#include "engine/ui/graphics/UIText.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<FPSCounter> s_type;
} // namespace

void FPSCounter::Describe(Engine::TypeBuilder<FPSCounter>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&FPSCounter::m_updateFrequency>();
    type.Method<&FPSCounter::ToggleDisplay>("ToggleDisplay");
}

void FPSCounter::OnEnable()
{
    m_lastTime = Engine::Clock::Current().RealtimeSinceStartup();
    m_nextTime = m_lastTime + m_updateFrequency;
    m_frameCount = 0;
}

void FPSCounter::OnUpdate()
{
    ++m_frameCount;
    const double now = Engine::Clock::Current().RealtimeSinceStartup();
    if (now < m_nextTime)
        return;
    if (auto* text = GetComponent<Engine::UIText>())
        text->SetText(Engine::Format("{0:f2} fps", double(m_frameCount) / (now - m_lastTime)));
    m_lastTime = now;
    // Readings keep to their grid, also after a long frame.
    m_nextTime += m_updateFrequency * std::ceil((now - m_nextTime) / m_updateFrequency);
    m_frameCount = 0;
}

} // namespace UI
