#pragma once

#include "engine/async/Task.h"
#include "packages/analytics/attribution/AttributionSdk.h"

namespace Telemetry
{

// Starts the service of attribution, and keeps what it says of this install.
class AttributionSdkManager
{
public:
    // The SDK has to outlive it, and it has to outlive the application.
    explicit AttributionSdkManager(AttributionSdk& sdk) : m_sdk(sdk) {}

    // Before it starts, and whenever it has changed.
    void SetConsent(const AttributionConsent& consent) { m_sdk.SetConsent(consent); }
    // Once. Ends when the service has answered, or after a while.
    Engine::Task<> Init();

    // Events may be sent.
    bool IsReady() const { return m_isReady; }
    void SendEvent(const std::string& name, const AttributionSdk::Values& values);

    struct Install
    {
        std::string m_mediaSource;
        std::string m_siteID;
        std::string m_campaign;
        std::string m_adsetID;
        std::string m_adsetName;
    };
    // "Unknown" as long as nobody says anything else.
    const Install& GetInstall() const { return m_install; }
    std::string AttributionSdkID() const;

private:
    static constexpr const char* DEFAULT_UNKNOWN = "Unknown";

    void Receive(std::string_view message, const std::string& text);
    void ReadConversionData(const std::string& text);

    AttributionSdk& m_sdk;
    bool m_isReady = false;
    bool m_hasAnswered = false;
    Install m_install{DEFAULT_UNKNOWN, DEFAULT_UNKNOWN, DEFAULT_UNKNOWN, DEFAULT_UNKNOWN, DEFAULT_UNKNOWN};
};

} // namespace Telemetry
