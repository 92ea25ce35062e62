#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/Console.h"
#include "engine/plugins/Plugins.h"

namespace Core
{

namespace
{

// The phone's alert, and a user who reads it on the console and presses the first button at once.
class AlertViewPlugin : public Engine::PluginObject, public std::enable_shared_from_this<AlertViewPlugin>
{
public:
    AlertViewPlugin()
    {
        Method("Initialise", &AlertViewPlugin::Initialise);
        Method("Show", &AlertViewPlugin::Show);
        Method("IsVisible", [this] { return m_isVisible; });
        Method("Hide", [this] { m_isVisible = false; });
    }

private:
    using Button = std::optional<std::string>;

    void Initialise(std::string receiver, std::string method)
    {
        m_receiver = std::move(receiver);
        m_method = std::move(method);
    }

    void Show(std::string title, std::string message, Button button0, Button button1, Button button2, bool /*always*/)
    {
        std::string text = "Alert: " + title + ": " + message;
        for (const Button& button : {button0, button1, button2})
            if (button)
                text += " [" + *button + "]";
        Engine::Console::Current().Log(text);

        m_isVisible = true;
        Engine::FrameLoop::Current().Post(
            [alert = weak_from_this()]
            {
                if (const auto shown = alert.lock())
                    shown->Press();
            });
    }

    void Press()
    {
        if (std::exchange(m_isVisible, false))
            Engine::Plugins::Current().SendMessage(m_receiver, m_method, "0");
    }

    std::string m_receiver;
    std::string m_method;
    bool m_isVisible = false;
};

const Engine::RegisteredPlugin s_alertView(
    "com.tavelu.AlertView", [](Engine::PluginObject& alertView)
    { alertView.Method("new", [] { return std::make_shared<AlertViewPlugin>(); }); });

} // namespace

} // namespace Core
