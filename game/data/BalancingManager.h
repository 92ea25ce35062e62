#pragma once

#include "game/data/BalancingData.h"
#include "game/data/IRemoteConfig.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

// Where the whole game gets its design data:
//
//     const auto& balancing = *BalancingManager::Instance();
//     const ChestDefinition* chest = balancing.Get<ChestBalancingData>().GetChest(chestID);
//     const float drag = balancing.GetSettings<TerrainObstaclesSettings>().m_iceDrag;
//
// It has the application's own data from the start. The back-end may replace that once, while the game starts; what is
// read before must be read again.
class BalancingManager : public Core::Singleton<BalancingManager>, public Core::ISingletonInitialiser<IRemoteConfig>
{
public:
    template<class Table>
    const Table& Get() const
    {
        return m_data.Get<Table>();
    }
    template<class Category>
    const Category& GetSettings() const
    {
        return std::get<Category>(m_data.Settings().CurrentVersion().m_settings);
    }

    void OnWake() override;
    // Data of the back-end that can't be used is reported, and changes nothing.
    Engine::Task<bool> Initialise(IRemoteConfig& remoteConfig) override;

    // Any other data, as it is.
    void Use(BalancingData data);

private:
    BalancingData m_data;
};

} // namespace Game
