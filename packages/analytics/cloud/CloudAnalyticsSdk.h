#pragma once

#include "engine/json/JsonValue.h"

namespace Telemetry
{

struct Purchase;

// The phone's way to a service that collects events. It delivers them in its own time.
class CloudAnalyticsSdk
{
public:
    virtual ~CloudAnalyticsSdk() = default;

    // The values are numbers, and texts of at most 255 characters.
    virtual void RecordEvent(const std::string& name, const Engine::JsonDictionary& values) = 0;
    virtual void RecordPurchase(const Purchase& purchase) = 0;

    virtual void PauseSession() = 0;
    virtual void ResumeSession() = 0;
    // Ends when all is delivered.
    virtual void Shutdown() = 0;
};

} // namespace Telemetry
