#include "tools/hostile_peer/match/HonestPlayer.h"

#include "engine/device/Input.h"
#include "engine/diagnostics/Console.h"
#include "engine/text/Format.h"
#include "game/economy/Economy.h"
#include "game/followers/GameManager.h"
#include "game/match/GameModeManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/BoostManager.h"
#include "packages/script/Sight.h"

#include <cstdio>

using namespace Game;
using namespace std::chrono_literals;

namespace
{

constexpr auto Acts = 500ms;
constexpr auto LongestWay = 60s;    // Into a running match, or home. There may be an advert.
constexpr auto LongestLookOn = 75s; // Who comes when a level has just begun waits for the next one.
constexpr auto LongestBlock = 20s;  // When there is nothing to press.
constexpr auto LongestLook = 5s;
constexpr auto PaceWindow = 20s;
constexpr auto FarthestAhead = 2s;
constexpr auto FarthestBehind = 8s;  // They leave after waiting for 5 s for a host who lets others be late.
constexpr double ShortestLevel = 14; // Seconds. It goes on for 15 after its first goal.

int Seconds(std::chrono::nanoseconds time)
{
    return int(std::chrono::duration_cast<std::chrono::seconds>(time).count());
}

} // namespace

HonestPlayer::HonestPlayer(
    std::uint32_t seed, int userId, std::shared_ptr<const Engine::VirtualClockSource> clock,
    const Rooms::Connector& connector, bool hasLog)
    : m_random(seed),
      m_clock(std::move(clock)),
      m_conditions{std::chrono::milliseconds(m_random() % 100), std::chrono::milliseconds(m_random() % 50)},
      m_phone(
          {.m_clock = m_clock,
           .m_userId = userId,
           .m_alias = "Player " + std::to_string(userId),
           .m_randomSeed = seed + 1},
          Rooms::WithConditions(connector, m_conditions, *m_clock, seed))
{
    m_phone.m_game.Application().Do(
        [this, hasLog, userId]
        {
            Engine::Console::Current().SetSink(
                [hasLog, userId](Engine::MessageType, std::string_view text, const Engine::Object*)
                {
                    if (hasLog)
                        std::printf("%d %.*s\n", userId, int(text.size()), text.data());
                });
            for (const BoostType boost : AllBoosts)
                Managers().m_boosts.SaveBoostValue(boost, 3);
            Managers().m_economy.m_currency.AddCoins(1000);
            m_coins = Managers().m_economy.m_currency.Coins();
            Managers().m_simulation.OnSimulationSynchronised().Add([this] { m_synchronised = m_clock->Monotonic(); });
        });
    m_phone.Open();
}

void HonestPlayer::Come()
{
    m_wish = Wish::Match;
    m_lastMatch = m_lastPress = m_clock->Monotonic();
}

void HonestPlayer::GoHome()
{
    m_wish = Wish::Home;
    m_left = m_clock->Monotonic();
}

void HonestPlayer::Step()
try
{
    m_phone.Step();
    if (m_wish == Wish::None || m_clock->Monotonic() < m_nextAct)
        return;
    m_nextAct = m_clock->Monotonic() + Acts;
    m_phone.m_game.Application().Do(
        [this]
        {
            if (m_wish == Wish::Home)
                return Leave();
            Play();
            Watch();
        });
}
catch (const std::exception& error) // Their game would end here.
{
    Complain(Engine::Format("a frame failed: {0}", error.what()));
}

void HonestPlayer::Play()
{
    constexpr const char* Ways[] = {"MessageButton1", "PlayButton", "ContinueButton",
                                    "CollectButton",  "SkipButton", "CloseButton"};
    const bool isOver = Managers().m_game.CurrentStage() == GameManager::Stage::GameResults &&
                        Managers().m_rules.IsFinalLevel(Managers().m_simulation.State());
    if (IsInMatch() && !isOver)
        Shoot();
    else
        PressOn(Ways);
}

void HonestPlayer::Shoot()
{
    RIROSimulation& simulation = Managers().m_simulation;
    const Ball* ball = simulation.LocalBall();
    if (simulation.State().m_phase == GamePhase::Toy && ball && ball->IsBallAtRest() && m_random() % 4 == 0)
        simulation.QueueAction(
            {.m_type = PlayerInput::InputType::Hit,
             .m_velocity = {float(m_random() % 20) - 10, 0, float(m_random() % 20)}});
}

void HonestPlayer::Leave()
{
    constexpr const char* Ways[] = {"MessageButton2", "MessageButton1", "LeaveButton", "ContinueButton",
                                    "CollectButton",  "SkipButton",     "CloseButton"};
    const bool isStuck = m_clock->Monotonic() - m_left > LongestWay;
    if (isStuck)
        Complain("no way home: " + Describe());
    if (isStuck || m_phone.m_screens.State() == "MainMenu")
        m_wish = Wish::None;
    else
        PressOn(Ways);
}

// What leads there, or away from what is in front of it.
void HonestPlayer::PressOn(std::span<const char* const> ways)
{
    if (std::ranges::any_of(ways, [this](const char* button) { return TryPress(button); }))
        m_lastPress = m_clock->Monotonic();
    else if (m_phone.m_screens.IsSettled() && m_clock->Monotonic() - m_lastPress > LongestLook)
        Engine::Input::Current().m_keys.push_back({Engine::Key::Escape});
}

bool HonestPlayer::TryPress(const std::string& button)
{
    if (!Script::LookFor(button, true).m_obstacle.empty())
        return false;
    for (const auto* control : Engine::FindObjects<Engine::Button>())
        if (control->Name() == button && control->Enabled())
        {
            control->m_onClick.Raise();
            return true;
        }
    return false;
}

bool HonestPlayer::IsInMatch() const
{
    return Managers().m_simulation.Session()->IsSynced() &&
           Managers().m_game.CurrentStage() != GameManager::Stage::Unknown;
}

bool HonestPlayer::IsPlaying() const
{
    RIROSimulation& simulation = Managers().m_simulation;
    return IsInMatch() && simulation.State().m_phase == GamePhase::Toy && simulation.LocalBall();
}

void HonestPlayer::Watch()
{
    const auto now = m_clock->Monotonic();
    WatchPace();
    WatchLevel();
    WatchBelongings();
    if (IsInMatch())
        m_lastPress = now;
    if (IsPlaying())
        m_lastMatch = now;
    else if (now - m_lastMatch > (IsInMatch() ? LongestLookOn : LongestWay))
    {
        Complain("no running match: " + Describe());
        m_lastMatch = now;
    }
    if (!IsInMatch() && now - m_lastPress > LongestBlock)
    {
        Complain("nothing to press: " + Describe());
        m_lastPress = now;
    }
}

void HonestPlayer::WatchPace()
{
    const auto now = m_clock->Monotonic();
    if (!IsInMatch() || now - m_synchronised < 1s)
        return m_pace.clear();
    const RIROSimulation& simulation = Managers().m_simulation;
    m_pace.push_back({now, std::chrono::milliseconds(simulation.FramePacer()->SimFixedTime())});
    while (now - m_pace.front().m_time > PaceWindow)
        m_pace.pop_front();
    const Moment& first = m_pace.front();
    const auto ahead = m_pace.back().m_matchTime - first.m_matchTime - (now - first.m_time);
    if (ahead >= -FarthestBehind && ahead <= FarthestAhead)
        return;
    Complain(Engine::Format(
        "{0} ms ahead of the time within {1} s", std::chrono::duration_cast<std::chrono::milliseconds>(ahead).count(),
        Seconds(now - first.m_time)));
    m_pace.clear();
}

void HonestPlayer::WatchLevel()
{
    RIROSimulation& simulation = Managers().m_simulation;
    const bool isOver = IsInMatch() && simulation.State().m_phase == GamePhase::Results;
    const Ball* ball = simulation.LocalBall();
    if (std::exchange(m_isLevelOver, isOver) || !isOver || !ball || ball->HasSunkBall())
        return;
    const Match& match = simulation.GetMatch();
    const double seconds =
        match.Time().SubStepFrameNumberToTimeInSeconds(match.CurrentSubFrame() - simulation.State().m_toyStartSubFrame);
    if (seconds < ShortestLevel)
        Complain(Engine::Format("the level was over after {0} s", int(seconds)));
}

void HonestPlayer::WatchBelongings()
{
    for (const BoostType boost : AllBoosts)
        if (Managers().m_boosts.GetBoostCount(boost) < 3)
        {
            Complain(Engine::Format("lost a boost: {0}", boost));
            Managers().m_boosts.SaveBoostValue(boost, 3);
        }
    const std::int64_t coins = Managers().m_economy.m_currency.Coins();
    if (coins < std::exchange(m_coins, coins))
        Complain("lost coins");
}

std::string HonestPlayer::Room()
{
    return m_phone.m_game.Application().Do(
        [this] { return IsInMatch() ? Managers().m_realtime.Layer().GetRoom().RoomName() : std::string(); });
}

std::string HonestPlayer::Describe() const
{
    RIROSimulation& simulation = Managers().m_simulation;
    return Engine::Format(
        "{0}, {1}, phase {2}, frame {3}", m_phone.m_screens.State(),
        simulation.Session()->IsSynced() ? "in a session" : "in no session", simulation.State().m_phase,
        simulation.Session()->CurrentFrameNumber());
}

void HonestPlayer::Complain(std::string complaint)
{
    m_complaints.push_back(Engine::Format("{0} s: {1}", Seconds(m_clock->Monotonic()), complaint));
}
