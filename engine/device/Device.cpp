#include "engine/device/Device.h"

#include "engine/context/Context.h"

#include <array>
#include <string_view>
#include <utility>

namespace Engine
{

namespace
{

const ApplicationState<Device> s_device;

template<SystemLanguage Language>
constexpr std::string_view NameOf()
{
    // "... NameOf() [with SystemLanguage Language = Engine::SystemLanguage::French; ...]"
    std::string_view name = __PRETTY_FUNCTION__;
    name = name.substr(0, name.find_first_of(";]"));
    return name.substr(name.rfind(':') + 1);
}

template<std::size_t... I>
constexpr auto NamesOf(std::index_sequence<I...>)
{
    return std::array{NameOf<SystemLanguage(I)>()...};
}

} // namespace

std::string ToText(SystemLanguage language)
{
    constexpr auto Names = NamesOf(std::make_index_sequence<std::size_t(SystemLanguage::Hindi) + 1>());
    return std::string(Names[std::size_t(language)]);
}

Device& Device::Current()
{
    return *s_device;
}

} // namespace Engine
