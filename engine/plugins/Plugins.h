#pragma once

#include "engine/plugins/PluginObject.h"

namespace Engine
{

class FrameLoop;

// The phone's own classes, as far as an application calls them. On a phone they would be Java; here stand-ins in C++
// answer in their place, each under the class's full name, beside the code that calls it.
//
//     const PluginPointer alert = Plugins::Current().Create("com.tavelu.AlertView");
//     alert->Call("Hide");
class Plugins
{
public:
    Plugins();
    static Plugins& Current();

    // The class itself: its static methods, and "new", which makes an object. Changing them changes what this
    // application alone meets. A name without a stand-in is a PluginException.
    PluginObject& Class(std::string_view name);

    template<class... A>
    PluginPointer Create(std::string_view className, A... arguments)
    {
        return Class(className).Call<PluginPointer>("new", std::move(arguments)...);
    }

    // What Android's own classes take to know the application.
    const PluginPointer& CurrentActivity() const { return m_currentActivity; }

    // How plug-ins answer: calls the method of a scene object's components, as their types describe it, with one text.
    // It arrives on the main thread in a later frame, in the order of sending. The only operation here that any thread
    // may use.
    void SendMessage(std::string objectName, std::string method, std::string text = {});

private:
    FrameLoop& m_loop;
    std::map<std::string, PluginPointer, std::less<>> m_classes;
    PluginPointer m_currentActivity;
};

// Gives every application a class of the phone's; the function adds the class's methods. At namespace scope:
//
//     const RegisteredPlugin s_alertView(
//         "com.tavelu.AlertView",
//         [](PluginObject& alertView) { alertView.Method("new", [] { return std::make_shared<AlertView>(); }); });
class RegisteredPlugin
{
public:
    RegisteredPlugin(std::string_view className, void (*define)(PluginObject& pluginClass));
};

} // namespace Engine
