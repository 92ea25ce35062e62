#pragma once

#include "engine/device/Input.h"
#include "game/screens/start/GameOnPhone.h"
#include "packages/script/Whim.h"
#include "services/rooms/transport/DelayedLink.h"
#include "tests/game/screens/support/Surroundings.h"

namespace Game
{

// A phone with the game, played by a person who presses what they see. The game may end at any moment: the next one
// finds what was on the disk.
//
// A fault is an exception.
class PlayedPhone
{
public:
    PlayedPhone(Surroundings& world, std::string name, std::filesystem::path accountFolder);
    virtual ~PlayedPhone() = default;
    PlayedPhone(const PlayedPhone&) = delete;
    PlayedPhone& operator=(const PlayedPhone&) = delete;

    // Begins the game, or comes back to it.
    void PickUp();
    // Goes on to something else. The game waits, unless the phone ends it.
    void PutDown();
    void Kill(const std::string& occasion);
    bool IsOn() const { return m_run.has_value(); }
    bool IsInUse() const { return m_run && !m_isAway; }

    // A frame, in which a game that has been put down doesn't go on. All phones' clocks pass by the same time.
    void Step(std::chrono::nanoseconds time);

    template<class F>
    auto Do(F&& action)
    {
        return m_run->m_game.Application().Do(std::forward<F>(action));
    }
    RiroGame& TheGame() { return m_run->m_game; }
    const RiroGame& TheGame() const { return m_run->m_game; }
    GameScreens& TheScreens() { return m_run->m_screens; }
    Phones::Phone& ThePhone() { return m_run->m_phone; }
    const std::string& Name() const { return m_name; }

protected:
    using Controls = std::vector<Script::Control>;

    // Of a new run, before it opens.
    virtual void Prepare() {}
    virtual void Hear(Engine::MessageType type, std::string_view text);
    // Whatever the game does.
    virtual void Live(const std::function<void()>& moment) { moment(); }
    // The screens have got there.
    virtual void Enter(const std::string& /*state*/) {}
    virtual void Play();
    // What can be pressed now, if anything.
    virtual void Act(const Controls& controls) = 0;

    // One of them, by weight. Null when all weigh nothing.
    template<class Weigh>
    const Script::Control* Draw(const Controls& controls, const Weigh& weigh)
    {
        int total = 0;
        for (const Script::Control& control : controls)
            total += weigh(control.m_name);
        int draw = m_world.m_chance.Range(0, total);
        for (const Script::Control& control : controls)
            if ((draw -= weigh(control.m_name)) < 0)
                return &control;
        return nullptr;
    }
    void Press(const Script::Control& control);
    // What the finger does next, when that time has passed. Nobody presses anything until it is up again.
    void Touch(Engine::PointerEvent::Phase phase, Engine::Vector2 position, std::chrono::nanoseconds delay = {});
    bool IsTouching() const { return !m_run->m_finger.empty(); }
    static void PressBackKey();
    const std::string& State() const { return m_run->m_state; }
    [[noreturn]] void Fail(const std::string& fault) const;

    std::filesystem::path GameFolder() const { return m_folder / "game"; }
    std::filesystem::path PhoneFolder() const { return m_folder / "phone"; }
    const std::filesystem::path& AccountFolder() const { return m_accountFolder; }
    // Somebody else is signed in. A game that waits isn't told.
    void ChangeAccount(std::filesystem::path folder);
    void ForgetAll() const;
    // What is on the disk now is all that stays. The rest of the frame has not happened.
    void Die(const std::string& occasion);
    void Bury();
    void End();
    bool IsDead() const { return m_isDead; }

    const std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LinkConditions m_network;

private:
    struct Run : GameOnPhone
    {
        explicit Run(PlayedPhone& phone);

        std::string m_state;                    // Of the screens.
        std::chrono::nanoseconds m_lastControl; // When there was something to press.
        std::chrono::nanoseconds m_nextPress;
        std::deque<std::pair<std::chrono::nanoseconds, Engine::PointerEvent>> m_finger; // What it is still to do.
    };

    void TurnOn();
    void SetAway(bool isAway);
    void CancelTouch();

    Surroundings& m_world;
    const std::string m_name;
    const std::filesystem::path m_folder;
    std::filesystem::path m_accountFolder;
    bool m_isAway = false;
    bool m_isDead = false; // The last frame is still to end.
    std::optional<Run> m_run;
};

} // namespace Game
