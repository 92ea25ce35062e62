#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

namespace UI
{

// What gets a button in the developers' menu.
struct ICreatesCheatButton
{
    std::string m_label;
    std::string m_path = {};        // Its page. "Player/Chests" is reached through "Player"; the first one has no name.
    int m_priority = 0;             // Lower ones come first.
    std::string m_validator = {};   // The check of the menu that has to succeed before it can be used.
    std::string m_tint = "default"; // A colour of the menu.
};

// Something that a developer can do to a running game. It answers what the menu tells then.
struct Cheat : ICreatesCheatButton
{
    using Action = std::function<std::string()>;
    using ValueAction = std::function<std::string(const std::string& value)>; // Of what has been typed.
    struct Switch
    {
        std::function<bool()> m_isOn;
        std::function<void(bool)> m_set;
    };
    std::variant<Action, ValueAction, Switch> m_action;
};

// Whoever offers cheats, without knowing of the menu.
class HasCheats
{
public:
    virtual ~HasCheats() = default;
    virtual std::vector<Cheat> Cheats() = 0;
};

} // namespace UI
