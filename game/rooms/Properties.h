#pragma once

#include "services/rooms/protocol/Room.h"

#include <optional>

// What rooms and their players tell about themselves, each property by its key and with its one type:
//
//     const Rooms::Properties properties = {RoomProperty::Version.Of("1.0")};
//     RoomProperty::Version.In(properties); // "1.0"
namespace Realtime
{

// Null when it is missing. One of another type is reported and counts as missing.
const Rooms::PropertyValue* FindProperty(const Rooms::Properties& properties, std::string_view key, std::size_t type);

// For the log; bytes by their number.
std::string Describe(const Rooms::PropertyValue& value);
std::string Describe(const Rooms::Properties& properties);

template<class T>
struct Property
{
    std::optional<T> In(const Rooms::Properties& properties) const
    {
        const Rooms::PropertyValue* value = FindProperty(properties, m_key, Rooms::PropertyValue(T()).index());
        return value ? std::optional<T>(std::get<T>(*value)) : std::nullopt;
    }
    Rooms::Properties::value_type Of(T value) const { return {std::string(m_key), std::move(value)}; }

    std::string_view m_key;
};

namespace RoomProperty
{
inline constexpr Property<std::string> Version{"v"};
inline constexpr Property<std::int32_t> GameMode{"gm"};
inline constexpr Property<std::string> MatchRules{"rules"};    // A hash of all data that matches are simulated by.
inline constexpr Property<std::int64_t> Created{"ts"};         // In seconds since 1970.
inline constexpr Property<Rooms::Bytes> SavedSession{"gs"};    // The match, for a host who comes when all have left.
inline constexpr Property<std::string> SessionName{"session"}; // For comparing what its players have simulated.
} // namespace RoomProperty

namespace PlayerProperty
{
inline constexpr Property<std::string> Version{"v"};
inline constexpr Property<std::int64_t> Id{"OrvaneID"};
inline constexpr Property<std::string> Profile{"RIROPlayer"}; // Name and items, as JSON.
} // namespace PlayerProperty

} // namespace Realtime
