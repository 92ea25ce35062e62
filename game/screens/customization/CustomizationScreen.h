#pragma once

#include "engine/animation/Tween.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/customization/ACustomizationElement.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/screens/customization/CustomizationContext.h"
#include "game/screens/customization/CustomizationTab.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Where the player chooses what to wear: a tab for each type of item. What is pressed is worn at once.
class CustomizationScreen : public RIROPopup
{
public:
    using IContext = ICustomizationContext;

    Engine::Task<> OnEnter(Flow::FlowContext& context) override;
    void OnDestroy() override { m_tip.Kill(); }

    // For the tabs.
    void OnTabPressedSetType(CustomizationType type);
    // After the player has got other items, or wears another one.
    void RefreshOptions();

    static void Describe(Engine::TypeBuilder<CustomizationScreen>& type);

private:
    void MakeProvider(CustomizationTab& tab);
    void ShowTab(CustomizationType type);
    CustomizationTab& CurrentTab() const { return *m_tabContent.at(std::size_t(m_currentTab)); }
    void ShowCount() const;
    Engine::Task<> EndAnimation(CustomizationTab& tab) const;
    void OnButtonPressed(const AVisualDefinition& definition);
    void TellWhereFrom(const AVisualDefinition& definition);

    Engine::Ref<UI::ScrollGridObject> m_buttonTemplate;
    Engine::Ref<RIROSuperToggle> m_ballsToggle;
    std::vector<Engine::Ref<CustomizationTab>> m_tabContent; // By their types.
    Engine::Ref<UI::LocaliseSmartText> m_countText;
    Engine::Ref<CustomizationInformationComposite> m_whereFrom; // Over the count, for a while.
    float m_gridObjectAnimationTime = 0.25F;
    float m_gridObjectAnimationDelay = 0.1F; // From each cell to the next.

    CustomizationType m_currentTab = CustomizationType::Balls;
    Engine::Tween m_tip;
};

} // namespace Game
