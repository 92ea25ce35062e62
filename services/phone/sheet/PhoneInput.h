#pragma once

#include "engine/async/Task.h"
#include "engine/ui/events/EventSystem.h"

namespace Phones
{

// On the root of what the phone shows: takes all that the person does before the application can see it, even if that
// one takes no input now.
class PhoneInput : public Engine::EventSystem
{
public:
    static constexpr int ExecutionOrder = -32000;

    // Makes a button of an object, which needs a graphic.
    void Listen(Engine::GameObject& object, std::string name);
    void OnUpdate() override;

    // Opens what the function makes, until somebody presses a button, and tells its name; an empty one for the key to
    // go back. One at a time shows, the others wait for their turn.
    static Engine::Task<std::string> ShowUntilPressed(std::function<PhoneInput&()> make);
    static bool IsShowing();

private:
    Engine::Completion<std::string> m_pressed;
};

} // namespace Phones
