#pragma once

#include "packages/core/collections/SerializableDictionary.h"
#include "packages/core/singletons/Singleton.h"
#include "packages/ui/cheats/CheatMenuParts.h"
#include "packages/ui/cheats/Cheats.h"
#include "packages/ui/scrollgrid/ScrollGrid.h"

#include <map>

namespace UI
{

// The developers' menu: pages of buttons, one below the other as their paths say. What it offers is handed in:
//
//     CheatSystemScreen& menu = *CheatSystemScreen::Instance();
//     menu.m_validators["number"] = [](const std::string& value) { ... };
//     menu.AddCheats(provider);
class CheatSystemScreen : public Core::SceneSingleton<CheatSystemScreen>, private IScrollGridProvider
{
public:
    // By name: whether an entry can be used now, with the value typed if it takes one.
    std::map<std::string, std::function<bool(const std::string& value)>, std::less<>> m_validators;

    void AddCheats(HasCheats& provider);

    // The page that belongs to what the game shows, or else the last one.
    void Show();
    void Hide();
    bool IsShown() const;
    Engine::Event<>& OnCheatScreenShown() { return m_onCheatScreenShown; }
    Engine::Event<>& OnCheatScreenHidden() { return m_onCheatScreenHidden; }

    void OpenPage(const std::string& path);
    // A page up; hides the first one.
    void GoBack();
    // Below the buttons.
    void Tell(const std::string& text);

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<CheatSystemScreen>& type);

private:
    // A button of the current page.
    struct Entry
    {
        std::string m_label;
        std::function<void()> m_press;
        const ICreatesCheatButton* m_button = nullptr; // None for a page below.
        const Cheat* m_cheat = nullptr;                // The same, unless it leads to a screen.
    };

    void ListEntries();
    void Add(const ICreatesCheatButton& button, const Cheat* cheat, std::function<void()> press);
    void Press(const Cheat& cheat);
    void ShowCustomScreen(CustomCheatScreen* screen);
    void ShowBreadcrumbs();
    void AddBreadcrumb(const std::string& label, const std::string& path);
    bool IsValid(const ICreatesCheatButton& button, const std::string& value) const;

    int ScrollGridItemCount() override { return int(m_entries.size()); }
    ScrollGridObject& ScrollGridTemplate(int itemIndex) override;
    void UpdateScrollGridObject(ScrollGridObject& object, int itemIndex) override;

    Core::SerializableDictionary<std::string, Engine::Colour> m_tints;
    Engine::Ref<Engine::GameObject> m_panel; // All that is seen of the menu.
    Engine::Ref<Engine::GameObject> m_generalParent;
    Engine::Ref<SmartText> m_textOutputArea;
    Engine::Ref<ScrollGrid> m_buttonParent;
    Engine::Ref<CheatButton> m_cheatButtonTemplate;
    Engine::Ref<NavigationButton> m_navigationButtonTemplate;
    Engine::Ref<Engine::Transform> m_breadcrumbParent;
    Engine::Ref<BreadcrumbButton> m_breadcrumbButtonTemplate;
    Engine::Ref<CheatValueInput> m_cheatValueInput;
    std::vector<Engine::Ref<CustomCheatScreen>> m_customCheatScreens;
    std::string m_path;

    std::vector<std::vector<Cheat>> m_cheats; // By provider.
    std::vector<Entry> m_entries;
    std::vector<BreadcrumbButton*> m_breadcrumbs;
    Engine::Event<> m_onCheatScreenShown;
    Engine::Event<> m_onCheatScreenHidden;
};

} // namespace UI
