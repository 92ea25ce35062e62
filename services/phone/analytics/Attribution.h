#pragma once

#include "packages/analytics/attribution/AttributionSdk.h"
#include "services/phone/analytics/LineRecorder.h"

namespace Phones
{

class Phone;

// In place of a service that knows which advert has brought a player: nobody's has. What it is told it writes to a
// file, a line for each event. The phone's id stands there only as long as the player allows it.
//
//     {"event": "game_completed", "device": "5f0c...", "values": {}}
class Attribution : public Telemetry::AttributionSdk
{
public:
    // The phone has to outlive it.
    Attribution(Phone& phone, std::filesystem::path file);

    void SetConsent(const Telemetry::AttributionConsent& consent) override { m_consent = consent; }
    void Start(Receiver receiver) override;
    std::string AttributionId() const override;
    void SendEvent(const std::string& name, const Values& values) override;
    void Shutdown() { m_recorder.Finish(); } // All is in the file then.

private:
    Phone& m_phone;
    LineRecorder m_recorder;
    Telemetry::AttributionConsent m_consent;
};

} // namespace Phones
