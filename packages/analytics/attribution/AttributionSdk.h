#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace Telemetry
{

// What the player allows a service to keep of them.
struct AttributionConsent
{
    // The phone's form has asked, and the service reads the answers there.
    bool m_isApprovedCMP = false;
    bool m_isGDPR = false; // The law wants consent.
    bool m_dataUsage = false;
    bool m_personalisedAds = false;
};

// The phone's way to the service that knows which advert has brought a player.
class AttributionSdk
{
public:
    virtual ~AttributionSdk() = default;

    // Before it starts, and whenever it has changed.
    virtual void SetConsent(const AttributionConsent& consent) = 0;

    // "onConversionDataSuccess" comes later with what is known of the install, as JSON, or "onConversionDataFail" with
    // an error; or nothing.
    using Receiver = std::function<void(std::string_view message, const std::string& text)>;
    virtual void Start(Receiver receiver) = 0;

    virtual std::string AttributionId() const = 0; // By which the service knows this phone.

    using Values = std::map<std::string, std::string>;
    virtual void SendEvent(const std::string& name, const Values& values) = 0;
};

} // namespace Telemetry
