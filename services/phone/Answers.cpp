/*
 * Answers a phone's questions in the manner and with the delay that a table holds for each. Draw
 * fills the table by chance; Give reads one entry when the question comes, then leaves the answer
 * to the frame loop or a delayed task. Later changes to the table don't touch answers already
 * under way.
 */
#include "services/phone/Answers.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Task.h"
#include "engine/random/Random.h"

namespace Phones
{

namespace
{

// In seconds.
constexpr float BetweenRepeats = 0.3F;
constexpr float Late = 3;
constexpr float VeryLate = 60;

using Answer = std::function<void()>;

Engine::Task<> Delay(float seconds, Answer answer)
{
    co_await Engine::DelayRealtime(seconds);
    answer();
}

// Whether the answer is something that the person sees. Nobody is shown the same thing twice.
bool IsShown(Question question)
{
    using enum Question;
    return question == ShopSheet || question == ConsentForm || question == AdvertsShow || question == Sharing;
}

} // namespace

void Answers::Draw(Engine::Random& chance)
{
    constexpr int Percent = 100;
    for (const auto& [name, question] : EnumNames(Question()))
    {
        const int mood = chance.Range(0, Percent);
        const int haste = chance.Range(0, Percent);
        // A haste of 80 allows up to 3 seconds and one of 98 up to 60, while anything below 75
        // leaves no delay.
        const float longest = haste < 75 ? 0 : haste < 97 ? Late : VeryLate;
        const float delay = chance.Range(0.0F, longest);
        Manner manner = Manner::Works;
        // A mood of 2 fails, 5 is silent, 10 repeats and 14 works; for a question that shows
        // something, 10 works too.
        if (mood < 4)
            manner = Manner::Fails;
        else if (mood < 6)
            manner = Manner::IsSilent;
        else if (mood < 14 && !IsShown(question))
            manner = Manner::Repeats;
        (*this)[question] = {manner, delay};
    }
}

void Answers::Give(Question question, std::function<void(bool works)> answer) const
{
    const Reply& reply = m_replies[std::size_t(question)];
    if (reply.m_manner == Manner::IsSilent)
        return;
    const Answer give = [answer = std::move(answer), works = reply.m_manner != Manner::Fails] { answer(works); };
    // With a delay of 2 seconds the answers come after 2 and 2.3 seconds.
    if (reply.m_manner == Manner::Repeats)
        Delay(reply.m_seconds + BetweenRepeats, give).Forget();
    if (reply.m_seconds > 0)
        Delay(reply.m_seconds, give).Forget();
    else
        Engine::FrameLoop::Current().Post(give);
}

} // namespace Phones
