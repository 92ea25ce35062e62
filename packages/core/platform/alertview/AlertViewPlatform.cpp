#include "packages/core/platform/alertview/AlertViewPlatform.h"

#include "engine/plugins/Plugins.h"

namespace Core
{

AlertViewPlatform_Android::AlertViewPlatform_Android(std::string_view messageReceiver)
    : m_javaObject(Engine::Plugins::Current().Create("com.tavelu.AlertView"))
{
    m_javaObject->Call("Initialise", messageReceiver, "OnAlertResponse");
}

void AlertViewPlatform_Android::Show(
    std::string_view title, std::string_view message, std::string_view button0, Button button1, Button button2,
    bool displayAlways)
{
    m_javaObject->Call("Show", title, message, button0, button1, button2, displayAlways);
}

bool AlertViewPlatform_Android::IsVisible() const
{
    return m_javaObject->Call<bool>("IsVisible");
}

void AlertViewPlatform_Android::Hide()
{
    m_javaObject->Call("Hide");
}

} // namespace Core
