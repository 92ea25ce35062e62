#include "apps/play/Time.h"

#include <thread>

namespace
{

constexpr std::chrono::microseconds FrameLength{16'667};

} // namespace

std::shared_ptr<const Engine::ClockSource> Time::Source() const
{
    return m_virtual ? std::shared_ptr<const Engine::ClockSource>(m_virtual) : m_machine;
}

void Time::Begin(std::chrono::milliseconds time)
{
    if (m_virtual)
        m_virtual->Advance(time);
}

void Time::Pass(std::chrono::milliseconds time)
{
    if (!m_virtual)
        return std::this_thread::sleep_for(time);
    m_virtual->Advance(time);
    m_backEnd->Skip(time);
}

void Time::NextFrame()
{
    if (m_virtual)
        return m_virtual->Advance(FrameLength);
    m_due = std::max(m_due + FrameLength, std::chrono::steady_clock::now());
    std::this_thread::sleep_until(m_due);
}
