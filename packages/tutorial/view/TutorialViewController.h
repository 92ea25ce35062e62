#pragma once

#include "packages/core/singletons/Singleton.h"
#include "packages/tutorial/view/TutorialArrow.h"
#include "packages/tutorial/view/TutorialDarkenator.h"
#include "packages/tutorial/view/TutorialTexts.h"

namespace Flow
{
class FlowManager;
} // namespace Flow

namespace Tutorial
{

// The overlay with which any screen points its player at something that has a TutorialTarget:
//
//     tutorial.Darkenator().Show("Coins", -1, TargetShape::Box, false, true);
//     tutorial.CentredText().Show("Coins", -1, "nuf.coins", false);
//
// All of it hides when the target goes, and makes way for popups that open above the target.
class TutorialViewController : public Core::SceneSingleton<TutorialViewController>
{
public:
    // The first view of that kind; a std::logic_error when there is none.
    template<class T>
    T& GetView() const
    {
        for (const Engine::Ref<ATutorialView>& view : m_views)
            if (T* found = dynamic_cast<T*>(view.Get()))
                return *found;
        throw std::logic_error("The tutorial's overlay has no such view");
    }
    TutorialDarkenator& Darkenator() const { return GetView<TutorialDarkenator>(); }
    TutorialArrowController& Arrows() const { return GetView<TutorialArrowController>(); }
    CentredTutorialText& CentredText() const { return GetView<CentredTutorialText>(); }
    TargetedTutorialText& TargetedText() const { return GetView<TargetedTutorialText>(); }

    // What would cover a tutorial waits until this is false.
    bool AnyVisible() const;
    void HideAll();
    // Whose popups these are. It has to outlive this.
    void Follow(const Flow::FlowManager& flow) { m_flow = &flow; }

    void OnWake() override;
    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<TutorialViewController>& type);

private:
    std::vector<Engine::Ref<ATutorialView>> m_views;
    const Flow::FlowManager* m_flow = nullptr;
};

} // namespace Tutorial
