#pragma once

#include "engine/async/Task.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/UIImage.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

// A player's level on its shield, which grows more splendid with it. A new level pops.
class LevelShieldUI : public Engine::Component
{
public:
    void UpdateShield(int playerLevel);

    static void Describe(Engine::TypeBuilder<LevelShieldUI>& type);

private:
    void Pop();

    Engine::Ref<Engine::UIImage> m_shieldBacking;
    Engine::Ref<Engine::UIImage> m_shieldFlourish;
    Engine::Ref<Engine::UIImage> m_shieldShadow;
    Engine::Ref<UI::SmartText> m_levelText;
    float m_popScale = 1.5F;
    float m_popTime = 0.45F;

    int m_cachedLevel = 0;
};

// The player's own level, with a bar of the experience towards the next one. What the player gains fills it, over as
// many levels as it is enough for; then the popup with their rewards opens.
class CurrentLevelUI : public Engine::Component
{
public:
    // As it is, at once.
    void ResetPlayerLevelUI();

    void OnStart() override;
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<CurrentLevelUI>& type);

private:
    Engine::Task<> UpdateXPBar();
    Engine::Task<> WaitForStars();
    Engine::Task<> LerpXPBar(float targetXP, int speedModifier);
    void ShowLevel();

    Engine::Ref<Engine::Slider> m_slider;
    Engine::Ref<LevelShieldUI> m_shieldUI;
    float m_xpFillTime = 2;
    float m_maxStarWaitTime = 2;

    int m_cachedLevel = -1;
    int m_cachedXP = -1;
    bool m_isUpdating = false;
};

} // namespace Game
