#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

namespace Engine
{

// An instant or a wall-clock reading: 100 ns ticks since 1 January 0001, 00:00. The kind says what the reading
// means; it is not part of comparisons.
class DateTime
{
public:
    enum class Kind : std::uint8_t
    {
        Unspecified,
        Utc,
        Local
    };

    struct Parts
    {
        int m_year;
        int m_month; // 1 to 12
        int m_day;   // 1 to 31
        int m_hour;
        int m_minute;
        int m_second;
        int m_millisecond;
    };

    static constexpr std::int64_t TicksPerMillisecond = 10'000;
    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static constexpr std::int64_t UnixEpochTicks = 621'355'968'000'000'000;
    static constexpr std::int64_t MaxTicks = 3'155'378'975'999'999'999; // The last of the year 9999.

    constexpr DateTime() = default;
    constexpr explicit DateTime(std::int64_t ticks, Kind kind = Kind::Unspecified) : m_ticks(ticks), m_kind(kind) {}
    static DateTime FromParts(Parts parts, Kind kind = Kind::Unspecified);

    // "2024-01-31T12:00:00.5Z", "2024-01-31 13:00+01:00", "01/31/2024 12:00:00": a time of day and a time zone may be
    // there or not. One with a zone becomes UTC.
    static std::optional<DateTime> Parse(std::string_view text);

    constexpr std::int64_t Ticks() const { return m_ticks; }
    constexpr Kind GetKind() const { return m_kind; }
    Parts ToParts() const;

    constexpr DateTime AddTicks(std::int64_t ticks) const { return DateTime(m_ticks + ticks, m_kind); }

    constexpr bool operator==(const DateTime& other) const { return m_ticks == other.m_ticks; }
    constexpr auto operator<=>(const DateTime& other) const { return m_ticks <=> other.m_ticks; }

private:
    std::int64_t m_ticks = 0;
    Kind m_kind = Kind::Unspecified;
};

} // namespace Engine
