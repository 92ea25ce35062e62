#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Object.h"

#include <memory>
#include <optional>
#include <string_view>

namespace Engine
{
class GameObject;
} // namespace Engine

namespace Core
{

class IAlertViewPlatform;

// The phone's own alert over the game: a title, a message and up to three buttons.
class AlertView
{
public:
    // The alert's answers come through a scene object of its own below the parent.
    explicit AlertView(Engine::GameObject& parentObject);
    ~AlertView();
    AlertView(const AlertView&) = delete;
    AlertView& operator=(const AlertView&) = delete;

    void Show(
        std::string_view title, std::string_view message, std::string_view button0,
        std::optional<std::string_view> button1 = {}, std::optional<std::string_view> button2 = {});
    void ShowAlways(std::string_view title, std::string_view message, std::string_view button0);
    bool IsVisible() const;
    void Hide();

    // With the button's index.
    Engine::Event<int> ButtonPressed;

private:
    Engine::Ref<Engine::GameObject> m_gameObject;
    std::unique_ptr<IAlertViewPlatform> m_alertView;
};

} // namespace Core
