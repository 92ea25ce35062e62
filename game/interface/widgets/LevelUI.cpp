#include "game/interface/widgets/LevelUI.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/data/BalancingManager.h"
#include "game/economy/Economy.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/GainFlows.h"
#include "game/online/RealtimeManager.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<LevelShieldUI> s_shield;
const Engine::RegisteredType<CurrentLevelUI> s_level;

const PlayerLevelData* FindLevel(const ScreenServices& game, int level)
{
    return game.m_balancing.Get<PlayerLevelBalancingData>().GetPlayerLevelData(level);
}

void SetSprite(const Engine::Ref<Engine::UIImage>& image, Engine::Sprite* sprite)
{
    if (image && sprite)
        image->SetSprite(sprite);
}

} // namespace

// ---- The shield ----------------------------------------------------------------------------------------------------

void LevelShieldUI::UpdateShield(int playerLevel)
{
    const int before = std::exchange(m_cachedLevel, playerLevel);
    if (before == playerLevel)
        return;
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    if (const PlayerLevelData* level = FindLevel(game, playerLevel))
    {
        const IconVisualsData::Flourish flourish = game.m_icons.GetShieldFlourish(level->m_flourish);
        SetSprite(m_shieldBacking, game.m_icons.GetShieldingBacking(level->m_backing));
        SetSprite(m_shieldFlourish, flourish.m_flourish);
        SetSprite(m_shieldShadow, flourish.m_shadow);
    }
    if (m_levelText)
        m_levelText->SetText(std::to_string(playerLevel));
    if (before > 0)
        Pop();
}

void LevelShieldUI::Pop()
{
    Engine::Tween::KillAll(GetTransform());
    GetTransform().SetLocalScale(m_popScale * Engine::Vector3::One);
    Engine::ScaleTo(GetTransform(), Engine::Vector3::One, m_popTime).SetEase(Engine::Ease::OutBack);
}

// ---- The bar -------------------------------------------------------------------------------------------------------

void CurrentLevelUI::OnStart()
{
    ResetPlayerLevelUI();
}

void CurrentLevelUI::ResetPlayerLevelUI()
{
    m_cachedXP = PlayerLevelManager::PlayerXP();
    m_cachedLevel = PlayerLevelManager::PlayerLevel();
    m_isUpdating = false;
    ShowLevel();
    m_slider->SetValue(float(m_cachedXP));
}

// Without its experience.
void CurrentLevelUI::ShowLevel()
{
    const PlayerLevelData* next = FindLevel(RIROPopup::Of(*this).Game(), m_cachedLevel + 1);
    m_slider->SetMaxValue(next ? float(next->m_xpRequired) : 0);
    m_shieldUI->UpdateShield(m_cachedLevel);
}

void CurrentLevelUI::OnUpdate()
{
    const bool showsLevel = m_cachedLevel == PlayerLevelManager::PlayerLevel();
    if (showsLevel)
        RIROPopup::Of(*this).Game().m_economy.m_levels.ShowPopup();
    if (m_isUpdating || (showsLevel && m_cachedXP == PlayerLevelManager::PlayerXP()))
        return;
    m_isUpdating = true;
    UpdateXPBar().Forget();
}

Engine::Task<> CurrentLevelUI::UpdateXPBar()
{
    const int levelsToGoUp = PlayerLevelManager::PlayerLevel() - m_cachedLevel;
    if (levelsToGoUp < 0)
    {
        ResetPlayerLevelUI();
        co_return;
    }
    co_await WaitForStars();
    while (m_cachedLevel < PlayerLevelManager::PlayerLevel())
    {
        co_await LerpXPBar(m_slider->MaxValue(), std::max(levelsToGoUp, 1));
        ++m_cachedLevel;
        m_slider->SetValue(0);
        ShowLevel();
    }
    m_cachedXP = PlayerLevelManager::PlayerXP();
    co_await LerpXPBar(float(m_cachedXP), 1);
    m_isUpdating = false;
}

// Only a match has any.
Engine::Task<> CurrentLevelUI::WaitForStars()
{
    const RIROPopup& screen = RIROPopup::Of(*this);
    if (!screen.Game().m_realtime.Layer().IsConnected())
        co_return;
    const XPGainFlow* flow = screen.Find<XPGainFlow>();
    co_await Engine::Until([flow] { return flow && flow->HasParticleReachedTarget(); }, m_maxStarWaitTime);
}

Engine::Task<> CurrentLevelUI::LerpXPBar(float targetXP, int speedModifier)
{
    constexpr float Near = 0.01F;

    const float start = m_slider->Value();
    const float duration = m_xpFillTime / float(speedModifier);
    for (float elapsed = 0; elapsed < duration && std::abs(targetXP - m_slider->Value()) >= Near;)
    {
        elapsed += Engine::Clock::Current().DeltaTime();
        m_slider->SetValue(std::lerp(start, targetXP, std::min(elapsed / duration, 1.0F)));
        co_await Engine::NextFrame();
    }
}

void LevelShieldUI::Describe(Engine::TypeBuilder<LevelShieldUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LevelShieldUI::m_shieldBacking, &LevelShieldUI::m_shieldFlourish, &LevelShieldUI::m_shieldShadow,
        &LevelShieldUI::m_levelText, &LevelShieldUI::m_popScale, &LevelShieldUI::m_popTime>();
}

void CurrentLevelUI::Describe(Engine::TypeBuilder<CurrentLevelUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CurrentLevelUI::m_slider, &CurrentLevelUI::m_shieldUI, &CurrentLevelUI::m_xpFillTime,
        &CurrentLevelUI::m_maxStarWaitTime>();
}

} // namespace Game
