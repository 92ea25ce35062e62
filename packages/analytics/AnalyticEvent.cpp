#include "packages/analytics/AnalyticEvent.h"

#include "packages/analytics/LogID.h"
#include "packages/core/logging/Log.h"

namespace Telemetry
{

AnalyticEvent& AnalyticEvent::Add(std::string_view name, Engine::JsonValue value)
{
    if (const auto* text = value.As<std::string>(); text && text->empty())
        Core::Log::Error(LogID::ANALYTICS, "{0} value was null - Ignoring", name);
    else
        m_attributes[std::string(name)] = std::move(value);
    return *this;
}

} // namespace Telemetry
