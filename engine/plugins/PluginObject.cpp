#include "engine/plugins/PluginObject.h"

namespace Engine
{

void PluginObject::SetMethod(std::string name, Function function)
{
    m_methods.insert_or_assign(std::move(name), std::move(function));
}

PluginValue PluginObject::Invoke(std::string_view method, std::span<const PluginValue> arguments) const
{
    const auto found = m_methods.find(method);
    if (found == m_methods.end())
        throw PluginException("A plug-in has no method " + std::string(method));
    return found->second(arguments);
}

} // namespace Engine
