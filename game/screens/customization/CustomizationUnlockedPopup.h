#pragma once

#include "game/interface/RIROPopup.h"
#include "game/interface/customization/ACustomizationElement.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Announces new items, one after the other, each of which can be worn at once. Comes with a std::vector<Customization>.
class CustomizationUnlockedPopup : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // For buttons.
    void Equip();
    void ContinueOrClose();

    static void Describe(Engine::TypeBuilder<CustomizationUnlockedPopup>& type);

private:
    void DisplayCustomization(std::size_t index);
    void PopUp() const;

    Engine::Ref<UI::LocaliseSmartText> m_titleText;
    Engine::Ref<UI::LocaliseSmartText> m_rarityText;
    Engine::Ref<CustomizationInformationComposite> m_informationComposite;

    std::vector<Customization> m_customizations;
    std::size_t m_displayIndex = 0;
};

} // namespace Game
