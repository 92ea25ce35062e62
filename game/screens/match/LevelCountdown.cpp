#include "game/screens/match/LevelCountdown.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "game/followers/GameManager.h"
#include "game/match/GameModeManager.h"
#include "game/match/RIROSimulation.h"
#include "game/stage/hand/ToyInputManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LevelCountdown> s_type;

constexpr std::int64_t Second = 1000;
} // namespace

void LevelCountdown::SimulationUpdated()
{
    const std::int64_t left = TimeLeftMS();
    const int lastStep = int(m_parvoloTexts.size()); // The title is step 0.
    const int step = left < 0 ? Over : std::max(lastStep - int(left / Second), 0);
    if (std::exchange(m_countdownTimerIndex, step) != step)
        ShowStep(step);
    if (step == Over)
        return;
    if (step == lastStep) // Players aim by now, and want to see the course.
    {
        if (ToyInputManager::Exists() && ToyInputManager::Instance()->HasTouch())
            m_countdownTextContainer->SetAlpha(0);
        return;
    }
    const float size = m_countdownAlphaCurve.Evaluate(float(left % Second) / float(Second));
    m_countdownTextContainer->SetAlpha(std::min(size, 1.0F));
    m_countdownTextContainer->GetTransform().SetLocalScale({size, size, size});
}

// Until the last step ends, a second after the start.
std::int64_t LevelCountdown::TimeLeftMS() const
{
    using Stage = GameManager::Stage;
    const GameManager& game = Game().m_game;
    const Stage stage = game.CurrentStage();
    if (stage < Stage::Countdown || stage > Stage::Spectating)
        return -1;
    const std::int64_t start = stage == Stage::Countdown ? game.NextPhaseTimeMS() : game.CurrentPhaseStartTimeMS();
    return start + Second - game.CurrentTimeMS();
}

void LevelCountdown::ShowStep(int step)
{
    m_countdownTextContainer->GetGameObject().SetActive(step != Over);
    if (step == Over)
        return;
    m_countdownTextContainer->SetAlpha(1);
    m_countdownTextContainer->GetTransform().SetLocalScale(Engine::Vector3::One);
    const bool isTitle = step == 0;
    const bool hasTitle = GameModeManager::RoundNumberVisible(Game().m_simulation.State());
    ShowTitle(isTitle && hasTitle);
    for (std::size_t i = 0; i < m_parvoloTexts.size(); ++i)
        m_parvoloTexts[i]->SetActive(int(i) + 1 == step);
    if (!isTitle || hasTitle)
        PlaySound(step);
}

void LevelCountdown::ShowTitle(bool isVisible)
{
    const GameState& state = Game().m_simulation.State();
    const bool isFinal = Game().m_rules.IsFinalLevel(state);
    m_numberedRoundObject->SetActive(isVisible && !isFinal);
    m_finalRoundObject->SetActive(isVisible && isFinal);
    if (isVisible)
        for (const auto& text : m_roundCounterTexts)
            text->UpdateParameters({std::int64_t(state.m_totalCompletedLevels + 1)});
}

void LevelCountdown::PlaySound(int step) const
{
    if (step == int(m_parvoloTexts.size()))
        m_startSound.PlayOneShot();
    else
        (step == 0 ? m_titleSound : m_stepSound).PlayOneShot();
}

void LevelCountdown::Describe(Engine::TypeBuilder<LevelCountdown>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LevelCountdown::m_countdownTextContainer, &LevelCountdown::m_countdownAlphaCurve,
        &LevelCountdown::m_numberedRoundObject, &LevelCountdown::m_finalRoundObject,
        &LevelCountdown::m_roundCounterTexts, &LevelCountdown::m_parvoloTexts, &LevelCountdown::m_titleSound,
        &LevelCountdown::m_stepSound, &LevelCountdown::m_startSound>();
}

} // namespace Game
