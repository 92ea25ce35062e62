#pragma once

#include "engine/time/DateTime.h"
#include "packages/cloudsave/ICloudSaveFactory.h"

namespace Game
{

// What counts of a saved state, for the player who has to choose between two.
class RiroCloudSaveIdentifier : public CloudSave::ICloudSaveIdentifier
{
public:
    Engine::DateTime m_saveTimestamp; // When it was last played, in UTC. The zero time when nobody knows.
    std::int64_t m_orvaneId = 0;
    std::int32_t m_level = 0;
    std::int64_t m_pc = 0; // Coins.
    std::int32_t m_customisationCount = 0;

    // By the profile, apart from whose it is.
    void PopulateValuesFromGame(std::int64_t orvaneId);

    // By level, then by coins. With both in common it is the same progress.
    int CompareTo(const CloudSave::ICloudSaveIdentifier& other) const override;
    Engine::JsonDictionary ToDictionary() const override;
    void PopulateFromData(const Engine::JsonDictionary& data) override;
};

} // namespace Game
