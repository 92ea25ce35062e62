#pragma once

#include "game/interface/RIROPopup.h"
#include "packages/ui/scrollgrid/ScrollGrid.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Offers the game's languages, each under its own name. The choice shows at once, and stays for the next start.
class LanguagePopup : public RIROPopup, private UI::IScrollGridProvider
{
public:
    struct SupportedLanguage
    {
        int m_index = 1; // Of the text that has its name.
        std::string m_name;

        void Visit(Engine::Archive& archive);
        std::string NameKey() const;
    };

    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // One after the other, when the player picks several quickly.
    Engine::Task<> AsyncSelectLanguage(std::string language);

    static void Describe(Engine::TypeBuilder<LanguagePopup>& type);

private:
    int ScrollGridItemCount() override { return int(m_supportedLanguages.size()); }
    UI::ScrollGridObject& ScrollGridTemplate(int) override { return *m_buttonTemplate; }
    void UpdateScrollGridObject(UI::ScrollGridObject& object, int itemIndex) override;
    void ShowCurrentLanguage();
    std::vector<SupportedLanguage>::const_iterator FindCurrentLanguage() const; // The end when it isn't offered.

    std::vector<SupportedLanguage> m_supportedLanguages; // In the order of the list.
    Engine::Ref<UI::LocaliseSmartText> m_currentLanguageText;
    Engine::Ref<UI::ScrollGrid> m_grid;
    Engine::Ref<UI::ScrollGridObject> m_buttonTemplate; // A RIROSuperButton.
};

} // namespace Game
