#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIText.h"
#include "packages/ui/button/SuperButtonVisual.h"
#include "packages/ui/text/SmartText.h"

namespace UI
{

class SuperButtonImageHandler : public SuperButtonContentHandler<SuperButtonImage>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonImageHandler>& type);

protected:
    void Apply(const SuperButtonImage& content) override;

private:
    Engine::Ref<Engine::UIImage> m_image;
};

class SuperButtonTextHandler : public SuperButtonContentHandler<SuperButtonText>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonTextHandler>& type);

protected:
    void Apply(const SuperButtonText& content) override;

private:
    // Either, or both.
    Engine::Ref<Engine::UIText> m_text;
    Engine::Ref<SmartText> m_smartText;
};

// Switches objects on and off by the button's state.
class ButtonStateToggleVisual : public SuperButtonVisualHandler
{
public:
    void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) override;
    static void Describe(Engine::TypeBuilder<ButtonStateToggleVisual>& type);

private:
    // On in any of some states, but for others.
    struct ToggleStateSet
    {
        int m_state = 0;
        int m_explicitOff = 0;
        Engine::Ref<Engine::GameObject> m_object;

        void Visit(Engine::Archive& archive);
    };
    std::vector<ToggleStateSet> m_toggleStateSet;
};

// Gives graphics the colour of the button's type.
class ButtonTypeGraphicTintVisual : public SuperButtonVisualHandler
{
public:
    void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) override;
    void OnDestroy() override { StopTweens(); }
    static void Describe(Engine::TypeBuilder<ButtonTypeGraphicTintVisual>& type);

private:
    void StopTweens();
    void Tint(const Engine::Colour& colour, bool immediate);

    struct TintColour
    {
        int m_buttonType = 0;
        Engine::Colour m_colour;

        void Visit(Engine::Archive& archive);
    };
    std::vector<TintColour> m_buttonTypeColourSet;
    std::vector<Engine::Ref<Engine::Graphic>> m_graphics;
    float m_tweenDuration = 0.25F;
    bool m_handleDisabledColour = false;
    Engine::Colour m_disabledColour{0.5F, 0.5F, 0.5F, 1};
    std::vector<Engine::Tween> m_currentTweens;
};

} // namespace UI
