#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "packages/tutorial/view/TutorialView.h"
#include "packages/ui/text/LocaliseText.h"

namespace Tutorial
{

// A text in the middle of the screen's width, above or below a target.
class CentredTutorialText : public ATargetedTutorialView
{
public:
    float m_padding = 0; // From the target.

    void Show(std::string_view targetTag, int targetIndex, std::string key, bool above);
    void Hide() override;

    static void Describe(Engine::TypeBuilder<CentredTutorialText>& type);

protected:
    void Position() override;

private:
    Engine::Ref<UI::SmartText> m_smartText;
    Engine::Ref<UI::LocaliseSmartText> m_localiseText;
    bool m_above = false;
};

// A text at a side of a target.
class TargetedTutorialText : public ATargetedTutorialView
{
public:
    void Show(std::string_view targetTag, int targetIndex, std::string key, HighlightOrientation orientation);
    void Hide() override;

    static void Describe(Engine::TypeBuilder<TargetedTutorialText>& type);

private:
    Engine::Ref<UI::LocaliseSmartText> m_text;
};

// A text that stands where the scene says.
class TutorialText : public ATutorialView
{
public:
    void Show(std::string key);
    void Hide() override;
    bool Visible() const override { return m_visible; }

    static void Describe(Engine::TypeBuilder<TutorialText>& type);

private:
    Engine::Ref<UI::LocaliseSmartText> m_text;
    bool m_visible = false;
};

// The ground behind a text, which it follows in place and size. It comes before the text, below the same parent.
class TutorialPlate : public Engine::UIImage
{
public:
    static constexpr int ExecutionOrder = 1; // Once the text has moved.

    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<TutorialPlate>& type);

private:
    Engine::Ref<UI::SmartText> m_text;
    Engine::Vector2 m_margin{36, 20};
};

} // namespace Tutorial
