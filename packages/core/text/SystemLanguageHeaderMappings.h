#pragma once

#include "engine/device/Device.h"

#include <string>
#include <string_view>

// What HTTP requests tell about the device's language. Languages that the back-end doesn't know count as English.
namespace Core::SystemLanguageHeaderMappings
{

// The language's code: "fr".
std::string_view GetCodeFromSystemLanguage(Engine::SystemLanguage language);

// The Accept-Language value: "fr,en;q=0.7,*;q=0.5".
std::string GetHeaderStringFromSystemLanguage(Engine::SystemLanguage language);

} // namespace Core::SystemLanguageHeaderMappings
