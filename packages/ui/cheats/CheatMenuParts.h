#pragma once

#include "packages/ui/button/SuperButton.h"
#include "packages/ui/cheats/Cheats.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "packages/ui/scrollgrid/ScrollGridObject.h"

namespace UI
{

// On a screen of the game: the page where the menu opens while that screen is there.
class CheatMenuContext : public Engine::Component
{
public:
    std::string m_path;

    static void Describe(Engine::TypeBuilder<CheatMenuContext>& type);
};

// A page of its own make, which lies below the menu.
class CustomCheatScreen : public Engine::Component, public ICreatesCheatButton
{
public:
    CustomCheatScreen() { m_label = "Custom Screen"; }

    void Show() { GetGameObject().SetActive(true); }
    void Hide() { GetGameObject().SetActive(false); }
    static void Describe(Engine::TypeBuilder<CustomCheatScreen>& type);
};

// Asks for the value that a cheat takes.
class CheatValueInput : public Engine::Component
{
public:
    using Check = std::function<bool(const std::string& value)>;
    // Only a value that passes can be submitted.
    void Ask(const std::string& label, Check check, std::function<void(const std::string& value)> onSubmit);
    void Hide() { GetGameObject().SetActive(false); }

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<CheatValueInput>& type);

private:
    void Submit();

    Engine::Ref<SmartText> m_label;
    Engine::Ref<SmartTextInputField> m_input;
    Engine::Ref<SuperButton> m_submitButton;
    Check m_check;
    std::function<void(const std::string& value)> m_onSubmit;
};

class BreadcrumbButton : public Engine::Component
{
public:
    Engine::Ref<SuperButton> m_button;

    static void Describe(Engine::TypeBuilder<BreadcrumbButton>& type);
};

// The buttons of a page: for its cheats, and for the pages below it.
class CheatButton : public ScrollGridObject
{
public:
    Engine::Ref<SuperButton> m_button;

    static void Describe(Engine::TypeBuilder<CheatButton>& type);
};
class NavigationButton : public CheatButton
{
};

} // namespace UI
