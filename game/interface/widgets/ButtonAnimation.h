#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/layout/LayoutElement.h"
#include "packages/ui/button/SuperButton.h"

namespace Game
{

// How a family of buttons moves.
class ButtonUIData : public Engine::Asset
{
public:
    float m_pressedTime = 0.05F; // Also for being selected.
    Engine::Ease m_pressedEase = Engine::Ease::Linear;
    float m_releasedTime = 0.5F;
    Engine::Ease m_releasedEase = Engine::Ease::OutBounce;

    float m_yDistance = -10;        // Of the marked parts, while it is pressed.
    float m_heightDistance = 0;     // How much it grows while it is selected.
    bool m_setToCTSOnPress = false; // Whether it is a button of the type CTS while it is selected.

    static void Describe(Engine::TypeBuilder<ButtonUIData>& type);
};

// Marks a part of a button that gives way when the button is pressed.
class ButtonTweenRef : public Engine::Component
{
public:
    float LocalStartY() const { return m_localStartY; } // Where it rests.
    float LocalY() const { return Place().AnchoredPosition().y; }
    void SetLocalY(float y);

    void OnEnable() override { m_localStartY = LocalY(); }
    void OnDisable() override { SetLocalY(m_localStartY); } // It may serve another button next.
    static void Describe(Engine::TypeBuilder<ButtonTweenRef>& type) { type.Base<Engine::Component>(); }

private:
    // Which stays what it is when the button changes its size.
    Engine::RectTransform& Place() const { return static_cast<Engine::RectTransform&>(GetTransform()); }

    float m_localStartY = 0;
};

// Moves a button's parts as it is pressed, released and selected.
class ButtonAnimation : public Engine::Component
{
public:
    enum class States
    {
        Idle,
        Pressed,
        Released // From then on until the next press.
    };
    void SetState(States state, bool skipTween);
    void SetSelected(bool selected, bool skipTween);

    void OnWake() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<ButtonAnimation>& type);

private:
    Engine::Ref<ButtonUIData> m_animationData;
    Engine::Ref<Engine::LayoutElement> m_layoutElement; // For a height that changes.
    Engine::Ref<UI::SuperButton> m_superButton;         // For a type that changes.

    float m_startHeight = 0;
    States m_currentState = States::Idle;
    bool m_currentlySelected = false;
    std::vector<Engine::Tween> m_stateTweens;
    Engine::Tween m_selectedTween;
};

} // namespace Game
