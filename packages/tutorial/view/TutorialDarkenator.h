#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "packages/tutorial/view/TutorialView.h"

#include <array>

namespace Tutorial
{

enum class TargetShape : int
{
    Box,
    Circle,
    Box2 // Another look of the same.
};
constexpr auto EnumNames(TargetShape)
{
    return Engine::NamesBetween<TargetShape::Box, TargetShape::Box2>();
}

// Darkens the screen but for a hole over a target. Only what lies in the hole can be pressed:
//
//     darkenator.Show("StoreButton", -1, TargetShape::Box, true, false);
//
// With no such target all is dark. Without a Hide this lasts until the target goes.
class TutorialDarkenator : public ATargetedTutorialView
{
public:
    float m_borderPadding = 50; // From the target to the hole's edge.
    float m_pulseFadeDuration = 0.5F;
    float m_pulseHoldDuration = 0.5F;
    float m_pulseCooldown = 2;

    // A pulsing hole breathes, if it is a Box. A blocked one can't be pressed either.
    // With a delay, the player can look around before it gets dark, but press nothing else.
    void
    Show(std::string_view targetTag, int targetIndex, TargetShape shape, bool pulse, bool blockHole, float delay = 0);
    // Shows where a target is for a moment, and blocks nothing. False when the last one was just now.
    bool Pulse(std::string_view targetTag, int targetIndex, TargetShape shape, bool ignoreCooldown);
    void Hide() override;

    // Called for a press on what is blocked, until it hides.
    void AddOnClickHandler(std::function<void()> handler) { m_onClick.Add(std::move(handler)); }
    void ClearOnClickHandler() { m_onClick.Clear(); }

    static void Describe(Engine::TypeBuilder<TutorialDarkenator>& type);

protected:
    void Position() override;

private:
    void PositionHole(Engine::Rect hole);
    void PositionBlockers(const Engine::Rect& target);
    Engine::Tween FadeTo(float alpha, float seconds);
    Engine::Tween GrowTo(float lerp, float seconds);
    void RepeatedPulse();
    void HideTweens();
    void OnInputBlockerClicked() { m_onClick.Raise(); }

    // The holes, one for each shape. Each has all the darkness around it.
    Engine::Ref<Engine::RectTransform> m_darkenatorBoxHole;
    Engine::Ref<Engine::RectTransform> m_darkenatorCircleHole;
    Engine::Ref<Engine::RectTransform> m_darkenatorBoxHole2;
    Engine::Ref<Engine::CanvasGroup> m_colourGroup;

    // What takes the presses: over the target, and around it.
    Engine::Ref<Engine::GameObject> m_blocker;
    Engine::Ref<Engine::RectTransform> m_hole;
    Engine::Ref<Engine::RectTransform> m_above;
    Engine::Ref<Engine::RectTransform> m_below;
    Engine::Ref<Engine::RectTransform> m_left;
    Engine::Ref<Engine::RectTransform> m_right;

    TargetShape m_currentShape = TargetShape::Box;
    bool m_blockHole = false;
    float m_targetLerp = 0; // How far the hole is on its way to seven times its size.
    double m_nextPulse = 0;
    Engine::Tween m_fade;
    Engine::Tween m_repeatedPulse;
    Engine::Event<> m_onClick;
};

} // namespace Tutorial
