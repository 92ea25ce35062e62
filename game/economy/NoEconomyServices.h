#pragma once

#include "game/economy/EconomyServices.h"
#include "game/utils/AbsentService.h"

namespace Game
{

class NoPopups : public IPopups, private AbsentService
{
public:
    NoPopups() : AbsentService("Popups of the economy") {}
    void Open(std::string /*trigger*/, Flow::UserData /*context*/) override { SayOnce(); }
    bool AreReady() const override { return true; }
    bool IsQuiet() const override { return true; }
};

class NoEconomyReports : public IEconomyReports, private AbsentService
{
public:
    NoEconomyReports() : AbsentService("Reports of the economy") {}
    void CurrencyGained(
        std::string_view /*source*/, std::span<const PrizeInstance> /*prizes*/,
        std::span<const std::int32_t> /*balances*/) override
    {
        SayOnce();
    }
    void ChestEquipped(bool /*hasStarted*/, std::string_view /*chestID*/, int /*minutesToOpen*/) override { SayOnce(); }
    void PlayerLevelUp(int /*level*/) override { SayOnce(); }
    void CustomisationUnlocked(int /*level*/, std::string_view /*item*/) override { SayOnce(); }
};

} // namespace Game
