#include "services/phone/Answers.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Task.h"

namespace Phones
{

namespace
{

Engine::Task<> Delay(float seconds, std::function<void()> answer)
{
    co_await Engine::DelayRealtime(seconds);
    answer();
}

} // namespace

void Answers::Give(Question question, std::function<void(bool works)> answer) const
{
    const Reply& reply = m_replies[std::size_t(question)];
    if (reply.m_manner == Manner::IsSilent)
        return;
    auto give = [answer = std::move(answer), works = reply.m_manner == Manner::Works] { answer(works); };
    if (reply.m_seconds > 0)
        Delay(reply.m_seconds, std::move(give)).Forget();
    else
        Engine::FrameLoop::Current().Post(std::move(give));
}

} // namespace Phones
