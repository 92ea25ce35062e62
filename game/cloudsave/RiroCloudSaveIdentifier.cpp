#include "game/cloudsave/RiroCloudSaveIdentifier.h"

#include "game/customization/CustomizationUtils.h"
#include "game/economy/CurrencyManager.h"
#include "game/profile/RIROSave.h"

#include <compare>
#include <tuple>

namespace Game
{

using Engine::DateTime;
using Engine::JsonDictionary;

namespace
{

// A time is kept as its ticks in UTC, with a mark in the highest bit that it is to be read as a local one.
constexpr std::uint64_t LocalMark = std::uint64_t(1) << 63;
constexpr std::uint64_t TickBits = (std::uint64_t(1) << 62) - 1;

std::int64_t WriteTime(DateTime time)
{
    return time.Ticks() == 0 ? 0 : std::int64_t(std::uint64_t(time.Ticks()) | LocalMark);
}

DateTime ReadTime(std::int64_t binary)
{
    return DateTime(std::min(std::int64_t(std::uint64_t(binary) & TickBits), DateTime::MaxTicks), DateTime::Kind::Utc);
}

// Numbers are kept as texts, but not by everybody.
template<class T>
void Read(const JsonDictionary& data, std::string_view key, T& number)
{
    if (const auto* text = data.Find<std::string>(key))
        number = Engine::ParseInteger<T>(*text).value_or(number);
    else
        number = data.Get(key, number);
}

} // namespace

void RiroCloudSaveIdentifier::PopulateValuesFromGame(std::int64_t orvaneId)
{
    m_saveTimestamp = RIROSave::LastPlayed.Get();
    m_orvaneId = orvaneId;
    m_level = RIROSave::GetPlayerLevel();
    m_pc = CurrencyManager::GetCurrencyValue(CurrencyTypes::PREMIUM);
    m_customisationCount = CustomizationUtils::UnlockedCustomizationsCount();
}

int RiroCloudSaveIdentifier::CompareTo(const CloudSave::ICloudSaveIdentifier& other) const
{
    const auto& theirs = dynamic_cast<const RiroCloudSaveIdentifier&>(other);
    const std::strong_ordering order = std::tie(m_level, m_pc) <=> std::tie(theirs.m_level, theirs.m_pc);
    return order < 0 ? -1 : order > 0;
}

JsonDictionary RiroCloudSaveIdentifier::ToDictionary() const
{
    return {
        {"Timestamp", std::to_string(WriteTime(m_saveTimestamp))},
        {"OrvaneID", std::to_string(m_orvaneId)},
        {"Level", std::to_string(m_level)},
        {"PC", std::to_string(m_pc)},
        {"Customisation", std::to_string(m_customisationCount)}};
}

void RiroCloudSaveIdentifier::PopulateFromData(const JsonDictionary& data)
{
    std::int64_t time = WriteTime(m_saveTimestamp);
    Read(data, "Timestamp", time);
    m_saveTimestamp = ReadTime(time);
    m_orvaneId = -1;
    Read(data, "OrvaneID", m_orvaneId);
    Read(data, "Level", m_level);
    Read(data, "PC", m_pc);
    Read(data, "Customisation", m_customisationCount);
}

} // namespace Game
