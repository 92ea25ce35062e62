#include "engine/plugins/Plugins.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"

namespace Engine
{

namespace
{

const ApplicationState<Plugins> s_plugins;

using Definition = void (*)(PluginObject&);
std::map<std::string_view, Definition>& Definitions()
{
    static std::map<std::string_view, Definition> s_definitions;
    return s_definitions;
}

PluginPointer MakeActivity()
{
    const auto context = std::make_shared<PluginObject>();
    context->Method("getPackageName", [] { return Device::Current().m_applicationIdentifier; });
    const auto activity = std::make_shared<PluginObject>();
    activity->Method("getApplicationContext", [context] { return context; });
    const auto activityClass = std::make_shared<PluginObject>();
    activityClass->Method("getName", [] { return Device::Current().m_applicationIdentifier + ".Activity"; });
    activity->Method("getClass", [activityClass] { return activityClass; });
    activity->Method("getCacheDir", [folder = std::make_shared<PluginObject>()]() -> PluginPointer { return folder; });
    return activity;
}

GameObject* FindByName(std::string_view name)
{
    GameObject* found = nullptr;
    const auto isOther = [&](GameObject& object)
    {
        if (object.Name() == name)
            found = &object;
        return !found;
    };
    for (const Transform* root : SceneList::Current().Roots())
        if (!root->GetGameObject().VisitTree(isOther))
            break;
    return found;
}

void Deliver(const std::string& objectName, const std::string& method, const std::string& text)
{
    bool isTaken = false;
    if (const GameObject* receiver = FindByName(objectName))
    {
        const auto components = receiver->Components();
        for (Component* component : std::vector(components.begin(), components.end()))
            isTaken |= Type::Invoke(*component, method, text);
    }
    if (!isTaken)
        Console::Current().Error("A plug-in's message has no receiver: " + objectName + ", " + method);
}

} // namespace

Plugins::Plugins() : m_loop(FrameLoop::Current()), m_currentActivity(MakeActivity()) {}

Plugins& Plugins::Current()
{
    return *s_plugins;
}

PluginObject& Plugins::Class(std::string_view name)
{
    if (const auto known = m_classes.find(name); known != m_classes.end())
        return *known->second;

    const auto definition = Definitions().find(name);
    if (definition == Definitions().end())
        throw PluginException("There is no plug-in class " + std::string(name));
    const auto made = std::make_shared<PluginObject>();
    definition->second(*made);
    return *m_classes.emplace(name, made).first->second;
}

void Plugins::SendMessage(std::string objectName, std::string method, std::string text)
{
    m_loop.Post([objectName = std::move(objectName), method = std::move(method), text = std::move(text)]
                { Deliver(objectName, method, text); });
}

RegisteredPlugin::RegisteredPlugin(std::string_view className, Definition define)
{
    if (!Definitions().emplace(className, define).second)
        throw std::logic_error("Plug-in class registered twice: " + std::string(className));
}

} // namespace Engine
