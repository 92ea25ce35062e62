#pragma once

#include "packages/analytics/cloud/CloudAnalyticsSdk.h"
#include "services/phone/analytics/LineRecorder.h"

#include <functional>
#include <optional>

namespace Phones
{

// In place of a service in the cloud it writes a file with a line for each event, in JSON:
//
//     {"event": "LevelStart", "session": 1, "values": {"LevelID": "LEVELS_STRIP_01~0", "BotsPlaying": 7, ...}}
class CloudAnalytics : public Telemetry::CloudAnalyticsSdk
{
public:
    explicit CloudAnalytics(std::filesystem::path file) : m_recorder(std::move(file)) {}

    void RecordEvent(const std::string& name, const Engine::JsonDictionary& values) override;
    void RecordPurchase(const Telemetry::Purchase& purchase) override;
    void PauseSession() override;
    void ResumeSession() override;
    void Shutdown() override { m_recorder.Finish(); }

    std::function<void(const std::string& name, const Engine::JsonDictionary& values)> m_onEvent; // None, or set.

private:
    LineRecorder m_recorder;
    int m_session = 1; // Of this run. A long pause ends it.
    std::optional<double> m_pausedAt;
};

} // namespace Phones
