#pragma once

#include <string>
#include <vector>

namespace Telemetry
{
class AnalyticEvent;
} // namespace Telemetry

namespace Game
{

// What the service of attribution learns of an event, by the names that are known there. Of most it learns nothing.
std::vector<std::string> ProcessAppEvent(const Telemetry::AnalyticEvent& event);

} // namespace Game
