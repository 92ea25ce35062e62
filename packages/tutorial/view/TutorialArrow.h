#pragma once

#include "packages/tutorial/view/TutorialView.h"

#include <vector>

namespace Tutorial
{

// Points at a target from one of its sides, perhaps with a few words.
class TutorialArrow : public ATargetedTutorialView
{
public:
    void
    Show(HighlightOrientation direction, std::string_view targetTag, int targetIndex, const std::string& localisedText);
    void Hide() override;

    static void Describe(Engine::TypeBuilder<TutorialArrow>& type);

private:
    // The first two are named for where they point, the others for where they stand.
    Engine::Ref<Engine::GameObject> m_upArrow;
    Engine::Ref<Engine::GameObject> m_downArrow;
    Engine::Ref<Engine::GameObject> m_leftArrow;
    Engine::Ref<Engine::GameObject> m_rightArrow;
};

// Shows any number of arrows at once.
class TutorialArrowController : public ATutorialView
{
public:
    // One more arrow, on that side of the target. The text is a key, or empty.
    void
    Show(HighlightOrientation direction, std::string_view targetTag, int targetIndex, const std::string& localisedText);
    void Hide() override;
    bool Visible() const override { return m_visible; }
    const ITarget* CurrentTarget() const override { return m_visible ? m_highlightTemplate->CurrentTarget() : nullptr; }

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<TutorialArrowController>& type);

private:
    TutorialArrow& GetHighlight();

    Engine::Ref<TutorialArrow> m_highlightTemplate;
    std::vector<Engine::Ref<TutorialArrow>> m_instances;
    bool m_visible = false;
};

} // namespace Tutorial
