#include "packages/script/Player.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/Input.h"
#include "engine/diagnostics/Console.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scenes/SceneManager.h"
#include "engine/text/Utf16.h"
#include "engine/time/Clock.h"
#include "packages/script/Sight.h"
#include "packages/script/Whim.h"

#include <filesystem>
#include <fstream>

namespace Script
{

using namespace Engine;

namespace
{

constexpr float PressLength = 0.08F; // In seconds.

// What is done between frames counts in the next one.
FrameWait NextInput()
{
    return {FramePhase::Input, [] { return true; }, {}};
}

void Point(PointerEvent::Phase phase, Vector2 position)
{
    Input::Current().m_pointers.push_back({.m_phase = phase, .m_position = position});
}

// Each thing that a person does begins where a frame takes its input, and shows its effect in that frame.
class Person
{
public:
    Person(int line, const StateReader& state, const Absence& leave, Vector2& finger)
        : m_line(line),
          m_state(state),
          m_leave(leave),
          m_finger(finger)
    {
    }

    Task<void> Do(const Press& press) const
    {
        const Vector2 place = co_await Find(press.m_place, true);
        Point(PointerEvent::Phase::Down, place);
        co_await Do(Wait{PressLength});
        Point(PointerEvent::Phase::Up, place);
    }

    Task<void> Do(const Drag& drag) const
    {
        const Vector2 from = co_await Find(drag.m_from, true);
        const Vector2 to = drag.m_isRelative ? from + ToPixels(drag.m_to.m_point) : co_await Find(drag.m_to, false);
        const Clock& clock = Clock::Current();
        const double start = clock.UnscaledTime();
        Point(PointerEvent::Phase::Down, from);
        for (float way = 0; way < 1;)
        {
            co_await NextInput();
            way = std::min(float(clock.UnscaledTime() - start) / std::max(drag.m_seconds, 0.001F), 1.0F);
            Point(PointerEvent::Phase::Move, from + way * (to - from));
        }
        m_finger = to;
        if (!drag.m_letsGo)
            co_return;
        co_await NextInput();
        co_await Do(Release());
    }

    Task<void> Do(const Release& /*release*/) const
    {
        Point(PointerEvent::Phase::Up, m_finger);
        co_return;
    }

    Task<void> Do(const Type& type) const
    {
        for (std::string_view text = type.m_text; !text.empty();)
            Input::Current().m_keys.push_back({.m_character = TakeCodePoint(text)});
        co_return;
    }

    Task<void> Do(const PressKey& press) const
    {
        Input::Current().m_keys.push_back(
            {.m_key = press.m_key, .m_character = press.m_key == Key::Return ? U'\n' : U'\0'});
        co_return;
    }

    Task<void> Do(const Wait& wait) const
    {
        const Clock& clock = Clock::Current();
        for (const double end = clock.UnscaledTime() + wait.m_seconds; clock.UnscaledTime() < end;)
            co_await NextInput();
    }

    Task<void> Do(const WaitForObject& wait) const
    {
        const Place place{wait.m_name, {}};
        co_await Find(place, false, wait.m_seconds);
    }

    Task<void> Do(const WaitForState& wait) const
    {
        const double end = Clock::Current().UnscaledTime() + wait.m_seconds;
        while (m_state() != wait.m_name)
        {
            if (Clock::Current().UnscaledTime() > end)
                throw ScriptError(m_line, "the state is still '" + m_state() + "'");
            co_await NextInput();
        }
    }

    Task<void> Do(const WaitForFile& wait) const
    {
        const double end = Clock::Current().UnscaledTime() + wait.m_seconds;
        while (!std::filesystem::exists(wait.m_name))
        {
            if (Clock::Current().UnscaledTime() > end)
                throw ScriptError(m_line, "there is no '" + wait.m_name + "'");
            co_await NextInput();
        }
    }

    Task<void> Do(const PlayAround& play) const
    {
        Engine::Random random(Engine::Random::Current().Next());
        const Clock& clock = Clock::Current();
        const auto isThereNow = [&] { return !play.m_state.empty() && m_state() == play.m_state; };
        bool isThere = isThereNow();
        for (const double end = clock.UnscaledTime() + play.m_seconds; !isThere && clock.UnscaledTime() < end;
             isThere |= isThereNow())
        {
            const Whim whim = FollowWhim(random, play.m_without);
            Console::Current().Log(whim.m_line);
            const Task<void> doing = std::visit([this](const auto& action) { return Do(action); }, whim.m_action);
            // A state may pass during one of them.
            for (; !doing.IsComplete(); co_await NextInput())
                isThere |= isThereNow();
            doing.Result();
            co_await NextInput();
        }
        if (!isThere && !play.m_state.empty())
            throw ScriptError(m_line, "the state is still '" + m_state() + "'");
    }

    Task<void> Do(const Leave& leave) const
    {
        if (!m_leave)
            throw ScriptError(m_line, "nobody can leave here");
        m_leave(leave.m_seconds);
        co_return;
    }

    Task<void> Do(const ShowScene& show) const
    {
        try
        {
            SceneManager::Current().LoadAdditiveNow(show.m_name);
        }
        catch (const std::exception& error)
        {
            throw ScriptError(m_line, error.what());
        }
        co_return;
    }

    Task<void> Do(const TakePicture& picture) const
    {
        Image seen = GraphicsDevice::Current().Read(nullptr);
        if (seen.Width() == 0) // Nothing has been drawn yet.
        {
            co_await NextFrame();
            seen = GraphicsDevice::Current().Read(nullptr);
        }
        std::ofstream file(picture.m_file, std::ios::binary);
        file << WritePng(seen);
        file.close();
        if (!file)
            throw ScriptError(m_line, "'" + picture.m_file + "' can't be written");
        co_return;
    }

private:
    Task<Vector2> Find(const Place& place, bool forPress, float patience = Patience) const
    {
        if (place.m_object.empty())
            co_return ToPixels(place.m_point);
        for (const double end = Clock::Current().UnscaledTime() + patience;;)
        {
            const Sight sight = LookFor(place.m_object, forPress);
            if (sight.m_obstacle.empty())
                co_return sight.m_point;
            if (Clock::Current().UnscaledTime() > end)
                throw ScriptError(m_line, "'" + place.m_object + "' " + sight.m_obstacle);
            co_await NextInput();
        }
    }

    int m_line;
    const StateReader& m_state;
    const Absence& m_leave;
    Vector2& m_finger; // While it stays down after a line.
};

} // namespace

Task<void> Play(std::vector<Line> script, StateReader state, Absence leave)
{
    Vector2 finger;
    for (const Line& line : script)
    {
        co_await NextInput(); // The last line may quit the application.
        const Person person(line.m_number, state, leave, finger);
        co_await std::visit([&](const auto& action) { return person.Do(action); }, line.m_action);
    }
}

} // namespace Script
