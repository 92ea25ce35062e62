#include "tests/game/screens/support/PlayedPhone.h"

#include "engine/diagnostics/Console.h"
#include "packages/script/Sight.h"

using namespace std::chrono_literals;

namespace Game
{

// ---- On and off -----------------------------------------------------------------------------------------------------

PlayedPhone::Run::Run(PlayedPhone& phone)
    : GameOnPhone(
          {.m_clock = phone.m_clock,
           .m_backEnd = phone.m_world.m_backEnd.Deployment(),
           .m_dataFolder = phone.GameFolder(),
           .m_phone = {.m_folder = phone.PhoneFolder(), .m_accountFolder = phone.AccountFolder()},
           .m_randomSeed = std::uint64_t(phone.m_world.m_chance.Next()) + 1},
          Rooms::WithConditions(
              [&phone](const std::string&) { return phone.m_world.m_rooms.Open(phone.m_name, phone.m_network); },
              phone.m_network, *phone.m_clock, phone.m_world.m_chance.Next())),
      m_lastControl(phone.m_clock->Monotonic()),
      m_nextPress(phone.m_clock->Monotonic())
{
}

PlayedPhone::PlayedPhone(Surroundings& world, std::string name, std::filesystem::path accountFolder)
    : m_world(world),
      m_name(std::move(name)),
      m_folder(world.m_folder / m_name),
      m_accountFolder(std::move(accountFolder))
{
}

void PlayedPhone::TurnOn()
{
    m_world.m_diary.Write("{0} starts the game", m_name);
    m_run.emplace(*this);
    m_world.m_backEnd.Serve(m_run->m_game.Application());
    Do(
        [this]
        {
            Engine::Console::Current().SetSink([this](Engine::MessageType type, std::string_view text, auto*)
                                               { Hear(type, text); });
            Prepare();
        });
    m_run->Open();
}

void PlayedPhone::PickUp()
{
    if (!m_run)
        TurnOn();
    else if (m_isAway)
        SetAway(false);
}

void PlayedPhone::PutDown()
{
    if (m_run && !m_isAway)
        SetAway(true);
}

void PlayedPhone::SetAway(bool isAway)
{
    m_world.m_diary.Write("{0} {1}", m_name, isAway ? "is put down" : "is picked up");
    m_isAway = isAway;
    m_run->m_lastControl = m_clock->Monotonic();
    if (isAway && IsTouching())
        Do([this] { CancelTouch(); });
    Live([this, isAway] { m_run->m_game.Application().Pause(isAway); });
}

void PlayedPhone::ChangeAccount(std::filesystem::path folder)
{
    m_accountFolder = std::move(folder);
    if (m_run)
        ThePhone().ChangeAccount(m_accountFolder);
}

void PlayedPhone::End()
{
    m_run.reset();
    m_isAway = false;
}

void PlayedPhone::ForgetAll() const
{
    for (const std::filesystem::path& folder : {GameFolder(), PhoneFolder()})
        std::filesystem::remove_all(folder);
}

void PlayedPhone::Kill(const std::string& occasion)
{
    Die(occasion);
    Bury();
}

void PlayedPhone::Die(const std::string& occasion)
{
    m_world.m_diary.Write("{0} is killed {1}", m_name, occasion);
    m_isDead = true;
    namespace fs = std::filesystem;
    const auto copy = [](const fs::path& from, const fs::path& to)
    {
        if (fs::exists(from))
            fs::copy(from, to, fs::copy_options::recursive);
    };
    copy(GameFolder(), GameFolder() += ".killed");
    copy(AccountFolder(), std::filesystem::path(AccountFolder()) += ".killed");
}

void PlayedPhone::Bury()
{
    const auto delay = std::exchange(m_network.m_delay, 24h); // It can't take its leave of anybody.
    m_run.reset();
    m_network.m_delay = delay;
    for (const std::filesystem::path& folder : {GameFolder(), AccountFolder()})
    {
        std::filesystem::remove_all(folder);
        std::filesystem::path left = folder;
        if (std::filesystem::exists(left += ".killed"))
            std::filesystem::rename(left, folder);
    }
    m_isDead = false;
    m_isAway = false;
}

void PlayedPhone::Step(std::chrono::nanoseconds time)
{
    m_clock->Advance(time);
    if (!IsInUse())
        return;
    Live([this] { m_run->Step(); });
    if (m_run)
        Do([this] { Play(); });
}

// ---- Playing --------------------------------------------------------------------------------------------------------

void PlayedPhone::Fail(const std::string& fault) const
{
    throw std::runtime_error(m_world.m_diary.Time() + " " + m_name + ": " + fault);
}

void PlayedPhone::Hear(Engine::MessageType type, std::string_view text)
{
    if (type == Engine::MessageType::Error || type == Engine::MessageType::Exception)
        m_world.m_diary.Write("{0} says: {1}", m_name, text);
}

void PlayedPhone::Play()
{
    constexpr auto Patience = 30s;
    Run& run = *m_run;
    const std::chrono::nanoseconds now = m_clock->Monotonic();
    if (const std::string state = run.m_screens.State(); !state.empty() && state != run.m_state)
    {
        run.m_state = state;
        m_world.m_diary.Write("{0} is in {1}", m_name, state);
        Enter(state);
    }
    for (; IsTouching() && now >= run.m_finger.front().first; run.m_finger.pop_front())
        Engine::Input::Current().m_pointers.push_back(run.m_finger.front().second);
    if (IsTouching() || now < run.m_nextPress)
        return;
    run.m_nextPress = now + std::chrono::milliseconds(m_world.m_chance.Range(200, 1500));
    const Controls controls = Script::FindControls({});
    if (!controls.empty())
        run.m_lastControl = now;
    else if (now - run.m_lastControl > Patience)
        Fail("Nobody can press anything for so long, in " + run.m_state);
    Act(controls);
}

void PlayedPhone::Press(const Script::Control& control)
{
    m_world.m_diary.Write("{0} presses {1}", m_name, control.m_name);
    const Engine::Vector2 place = Script::ToPixels(control.m_point);
    Touch(Engine::PointerEvent::Phase::Down, place);
    Touch(Engine::PointerEvent::Phase::Up, place, 1ms);
}

void PlayedPhone::Touch(Engine::PointerEvent::Phase phase, Engine::Vector2 position, std::chrono::nanoseconds delay)
{
    m_run->m_finger.push_back({m_clock->Monotonic() + delay, {.m_phase = phase, .m_position = position}});
}

// The phone takes the finger away from the game.
void PlayedPhone::CancelTouch()
{
    Engine::PointerEvent event = m_run->m_finger.front().second;
    event.m_phase = Engine::PointerEvent::Phase::Cancelled;
    Engine::Input::Current().m_pointers.push_back(event);
    m_run->m_finger.clear();
}

void PlayedPhone::PressBackKey()
{
    Engine::Input::Current().m_keys.push_back({Engine::Key::Escape});
}

} // namespace Game
