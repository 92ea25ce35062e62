#include "engine/device/Device.h"

#include "engine/context/Context.h"
#include "engine/text/EnumNames.h"

namespace Engine
{

namespace
{
const ApplicationState<Device> s_device;
} // namespace

std::string ToText(SystemLanguage language)
{
    constexpr auto Names = NamesBetween<SystemLanguage::Afrikaans, SystemLanguage::Hindi>();
    return std::string(Names.at(std::size_t(language)).first);
}

Device& Device::Current()
{
    return *s_device;
}

std::string Device::BuiltName()
{
    return APPLICATION_NAME;
}

std::string Device::BuiltVersion()
{
    return APPLICATION_VERSION;
}

} // namespace Engine
