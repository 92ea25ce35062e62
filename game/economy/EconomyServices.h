#pragma once

#include "game/data/PrizeInstance.h"
#include "packages/treeflowmanager/flow/UserData.h"

#include <span>
#include <string>
#include <string_view>

namespace Game
{

// Opens popups by the trigger that leads there, as soon as the screens are ready for one.
class IPopups
{
public:
    virtual ~IPopups() = default;
    virtual void Open(std::string trigger, Flow::UserData context) = 0;
    // Whether one would open at once, and over nothing but a screen. One that has to wait may never be seen.
    virtual bool AreReady() const = 0;
    // The same, and the player isn't in a match, nor led through the game: a moment for what can wait.
    virtual bool IsQuiet() const = 0;
};

// What analytics learn of the player's progress.
class IEconomyReports
{
public:
    virtual ~IEconomyReports() = default;
    // Each prize with what the player has of it now.
    virtual void CurrencyGained(
        std::string_view source, std::span<const PrizeInstance> prizes, std::span<const std::int32_t> balances) = 0;
    virtual void ChestEquipped(bool hasStarted, std::string_view chestID, int minutesToOpen) = 0;
    virtual void PlayerLevelUp(int level) = 0;
    virtual void CustomisationUnlocked(int level, std::string_view item) = 0;
};

// What the economy asks of the rest of the game. All have to outlive it.
struct EconomyServices
{
    IPopups& m_popups;
    IEconomyReports& m_reports;
};

} // namespace Game
