#pragma once

#include "engine/async/Task.h"
#include "packages/consent/PlatformConsentForm.h"

#include <optional>

namespace Privacy
{

enum class ConsentType
{
    Any,
    DoNotSell, // The one whose "true" refuses.
    PersonalisedAds,
    DataUsage
};

// One who knows what the player has to be asked, asks it, and keeps the answer.
class ConsentProvider
{
public:
    ConsentProvider() = default;
    ConsentProvider(const ConsentProvider&) = delete;
    ConsentProvider& operator=(const ConsentProvider&) = delete;
    virtual ~ConsentProvider() = default;

    virtual std::string Name() const = 0;
    virtual bool IsApprovedCMP() const = 0; // Whether advertisers trust it without further proof.
    virtual bool GetGDPR() const = 0;

    // Ends with whether it is known now what the player has to be asked.
    virtual Engine::Task<bool> RequestLatestConsentInformation() = 0;
    virtual ConsentGatheringStatus ConsentStatus() const = 0;

    // Asks the player, also once more. Without an answer nothing changes.
    virtual Engine::Task<> DoConsentFlow() = 0;
    // Hands on an answer that was obtained.
    virtual void ReportConsentStatus() {}

    // None where the player has said nothing about it.
    virtual std::optional<bool> GetConsentStatus(ConsentType type) const = 0;
    // "OptIn~Authorized": by which law, and with which outcome.
    virtual std::string GetAnalyticsUserStatus() const = 0;

    virtual std::string DebugOutput() const = 0;
};

} // namespace Privacy
