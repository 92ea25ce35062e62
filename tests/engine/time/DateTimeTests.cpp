/*
 * Reads dates from several notations, prints them in one fixed form to compare, and checks which
 * kind they get.
 */
#include "engine/text/Format.h"
#include "engine/time/DateTime.h"

#include <gtest/gtest.h>

using Engine::DateTime;

TEST(DateTime, IsReadFromText)
{
    // An empty result means that Parse must refuse the text. Offsets are taken off to reach UTC:
    // 00:30+01:30 is 23:00 of the day before, and 23:30-01:00 passes the leap day into March.
    const std::pair<const char*, const char*> cases[] = {
        {"2024-02-29T12:30:05Z", "2024-02-29 12:30:05.000"},
        {"2024-02-29 12:30:05.25", "2024-02-29 12:30:05.250"},
        {"2024-02-29T00:30+01:30", "2024-02-28 23:00:00.000"},
        {"2024-02-29T23:30-01:00", "2024-03-01 00:30:00.000"},
        {"02/29/2024 12:30:05", "2024-02-29 12:30:05.000"},
        {"2024-02-29", "2024-02-29 00:00:00.000"},
        {"2023-02-29", ""},
        {"0000-01-01", ""},
        {"2024-02-29T24:00", ""},
        {"2024-02-29T12", ""},
        {"2024-2-29", ""},
        {"2024-02-29 x", ""},
        {"", ""}};
    for (const auto& [text, expected] : cases)
    {
        const std::optional<DateTime> read = DateTime::Parse(text);
        EXPECT_EQ(read ? Engine::Format("{0:yyyy-MM-dd HH:mm:ss.fff}", *read) : "", expected) << text;
    }
    // A text with an offset counts as UTC, one without stays unspecified.
    EXPECT_EQ(DateTime::Parse("2024-02-29T00:30+01:30")->GetKind(), DateTime::Kind::Utc);
    EXPECT_EQ(DateTime::Parse("2024-02-29")->GetKind(), DateTime::Kind::Unspecified);
}
