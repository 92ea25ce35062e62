#include "game/screens/match/LevelTimer.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "game/audio/AudioManager.h"
#include "game/followers/GameManager.h"
#include "game/match/Ball.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LevelTimer> s_type;

constexpr std::int64_t Second = 1000;
} // namespace

void LevelTimer::SimulationUpdated()
{
    const GameManager& game = Game().m_game;
    const Match& match = Game().m_simulation.GetMatch();
    const bool isVisible = game.CurrentState() == GamePhase::Toy && GameModeManager::TimerVisible(match.State());
    GetGameObject().SetActive(isVisible);
    // Who is in the hole has all the time in the world, and their own music.
    const Ball* ball = Game().m_simulation.LocalBall();
    Game().m_audio.MuteTimers(isVisible && ball && ball->HasSunkBall());
    if (!isVisible)
    {
        m_end = 0;
        return;
    }

    const std::int64_t now = game.CurrentTimeMS();
    const std::int64_t left = std::max(game.NextPhaseTimeMS() - now, std::int64_t(0));
    if (const std::int64_t seconds = game.SecondsUntilNextPhase(); std::exchange(m_shownSeconds, seconds) != seconds)
        m_playingTimerText->UpdateParameters({seconds});

    LookForAlarm(game.NextPhaseTimeMS(), now);
    const bool isAlarmed = now < m_alarmEnd;
    if (std::exchange(m_isAlarmed, isAlarmed) != isAlarmed)
        SwapColours();
    const std::int64_t almostUp =
        isAlarmed ? now + Second - m_alarmEnd : match.Content().m_course.m_levelTimeIsAlmostUp * Second - left;
    const float scale = almostUp < 0 ? 1 : m_timesAlmostUpScaleCurve.Evaluate(float(almostUp % Second) / float(Second));
    if (std::exchange(m_shownScale, scale) != scale)
        GetTransform().SetLocalScale({scale, scale, scale});
}

void LevelTimer::LookForAlarm(std::int64_t end, std::int64_t now)
{
    if (std::exchange(m_end, end) <= end + Second)
        return;
    m_alarmEnd = now + Second;
    m_alarmSound.PlayOneShot();
}

void LevelTimer::SwapColours()
{
    const auto swap = [](Engine::Graphic& graphic, Engine::Colour& colour)
    {
        const Engine::Colour usual = graphic.GetColour();
        graphic.SetColour(std::exchange(colour, usual));
    };
    swap(*m_plate, m_otherPlateColour);
    swap(*m_playingTimerText->TextComponent(), m_otherTextColour);
}

void LevelTimer::Describe(Engine::TypeBuilder<LevelTimer>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LevelTimer::m_playingTimerText, &LevelTimer::m_timesAlmostUpScaleCurve, &LevelTimer::m_plate,
        &LevelTimer::m_otherPlateColour, &LevelTimer::m_otherTextColour, &LevelTimer::m_alarmSound>();
}

} // namespace Game
