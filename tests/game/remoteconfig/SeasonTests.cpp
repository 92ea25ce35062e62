/*
 * Checks how season windows are worked out from day/month/year texts and which season a config
 * makes current. A virtual clock supplies today's date, which the tests move by SetDate. TimeFrame
 * is tested by itself first, then through SeasonConfig.
 */
#include "engine/application/Application.h"
#include "engine/time/ClockSource.h"
#include "game/remoteconfig/SeasonConfig.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::DateTime;
using Season = SeasonConfig::Season;

namespace
{

class SeasonTest : public testing::Test
{
protected:
    void SetDate(int month, int day, int year = 2025)
    {
        // Noon lies after the midnight at which an end date is given, so a test on the last day
        // shows whether that whole day counts.
        m_clock->SetUtcNow(DateTime::FromParts({year, month, day, 12, 0, 0, 0}, DateTime::Kind::Utc));
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application{{.m_clock = m_clock}};
    Engine::Context::Scope m_current{m_application.GetContext()};
};

std::string Describe(const TimeFrame& time)
{
    return Engine::Format("{0} {1}{2}", time.StartDate(), time.EndDate(), time.IsActive() ? " now" : "");
}

} // namespace

TEST_F(SeasonTest, AWindowIsFixedOrComesEveryYear)
{
    SetDate(6, 15);
    struct Case
    {
        std::string_view m_start;
        std::string_view m_end;
        std::string m_expected;
    };
    // Year 0001 stands for every year. On 15 June 2025 the window of 1 to 5 January is over and
    // moves to 2026, while that of late December is still to come in 2025. An end in year 0002
    // falls in the year after the start. Real years stay as given, even when past.
    for (const Case& c :
         {Case{"29/12/0001", "30/12/0001", "12/29/2025 00:00:00 12/30/2025 00:00:00"},
          Case{"01/01/0001", "05/01/0001", "01/01/2026 00:00:00 01/05/2026 00:00:00"},
          Case{"01/01/0001", "30/12/0001", "01/01/2025 00:00:00 12/30/2025 00:00:00 now"},
          Case{"01/12/0001", "05/01/0002", "12/01/2025 00:00:00 01/05/2026 00:00:00"},
          Case{"01/01/2023", "05/01/2023", "01/01/2023 00:00:00 01/05/2023 00:00:00"},
          Case{"01/06/2025", "15/06/2025", "06/01/2025 00:00:00 06/15/2025 00:00:00 now"}})
        EXPECT_EQ(Describe(TimeFrame(c.m_start, c.m_end)), c.m_expected) << c.m_start;
    // 2025 has no 29 February, so the start goes back to that of 2024.
    EXPECT_EQ(Describe(TimeFrame("29/02/0001", "31/12/9999")), "02/29/2024 00:00:00 12/31/2025 00:00:00 now");
    // Unreadable texts and impossible days give the default date instead of an error.
    for (const std::string_view text : {"01/1/0001", "30/02/2025", "-1/01/2025", "nonsense"})
        EXPECT_EQ(TimeFrame::Parse(text), DateTime()) << text;
}

TEST_F(SeasonTest, TheFirstSeasonThatGoesOnIsCurrent)
{
    SeasonConfig seasons;
    EXPECT_EQ(seasons.CurrentSeason(), Season::None);
    SetDate(10, 31);
    // The first two entries cannot be read and must not stop the rest. The lower-case name must
    // not match, or its window would cover the whole year. Halloween and Christmas overlap in
    // October, and Halloween has to win.
    seasons.ReadKeyValueConfig(
        {{"Easter", "nonsense"},
         {"Thanksgiving", R"({"start": "\u")"},
         {"halloween", R"({"start": "01/01/0001", "end": "31/12/0001"})"},
         {"Halloween", R"({"start": "18/10/0001", "end": "02/11/0001"})"},
         {"Christmas", R"({"start": "01/10/0001", "end": "05/01/0002"})"}});
    EXPECT_EQ(seasons.CurrentSeason(), Season::Halloween);
    EXPECT_EQ(seasons.EndDate().ToParts().m_day, 2);
    SetDate(11, 2);
    EXPECT_EQ(seasons.CurrentSeason(), Season::Halloween);
    SetDate(11, 3);
    EXPECT_EQ(seasons.CurrentSeason(), Season::Christmas);
    // The Christmas window began in 2025 and must still hold after New Year, up to and including
    // its last day.
    SetDate(1, 5, 2026);
    EXPECT_EQ(seasons.CurrentSeason(), Season::Christmas);
    SetDate(1, 6, 2026);
    EXPECT_EQ(seasons.CurrentSeason(), Season::None);
}
