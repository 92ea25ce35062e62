#pragma once

#include "engine/collections/Dictionary.h"
#include "engine/time/DateTime.h"
#include "packages/orvane/services/LeaderboardSubmitResult.h"
#include "packages/orvane/services/MessagingService.h"
#include "packages/orvane/services/RewardService.h"

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

// Something that players or alliances can take part in for some time.
struct LimitedTimeEvent
{
    enum class LTEType : std::int32_t
    {
        Unknown = 0,
        AllianceEvent = 257,
        UserEvent = 258
    };
    struct LTELeaderboard
    {
        std::int32_t m_id = 0;
        std::string m_name;
    };

    // None when something is missing.
    static std::optional<LimitedTimeEvent> CreateFromDataTree(const Engine::JsonDictionary& data);
    // For the device's copy.
    Engine::JsonDictionary GenerateDataTree() const;

    Engine::DateTime StartTime() const;
    Engine::DateTime EndTime() const;

    std::int32_t m_id = 0;
    LTEType m_type = LTEType::Unknown;
    std::int64_t m_startTimeRaw = 0; // Seconds since 1970.
    std::int64_t m_endTimeRaw = 0;
    Engine::JsonDictionary m_data;
    std::string m_hash; // Changes with the content.
    std::vector<LTELeaderboard> m_leaderboards;
    std::vector<Reward> m_rewards;
};

// Knows the events that the back-end ever told of, also after a restart, until they are purged.
class LimitedTimeEventService : public AUserBasedService
{
public:
    static constexpr std::string_view StorageKey = "orvn.lte.all";

    using Events = std::vector<LimitedTimeEvent>;
    using Ids = std::vector<std::int32_t>;

    struct RankedRewardResult
    {
        std::int64_t m_score = 0;
        std::int64_t m_rank = 0;
        std::optional<std::int32_t> m_partition;
        std::string m_scoreMetaData;
        std::optional<Reward> m_reward; // None when the player has no place in the event, nor any of the above.
    };

    LimitedTimeEventService() : AUserBasedService("event", "v1") {}
    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;

    const Engine::Dictionary<std::int32_t, LimitedTimeEvent>& CurrentEvents() const { return m_events; }

    // Gets those events that are new or have changed; forced, all. Ends with all that were asked for, or none without
    // an answer.
    Engine::Task<std::optional<Events>> RefreshEvents(Ids eventIds, bool force = false);
    // Those that the inbox's messages speak of.
    Engine::Task<std::optional<Events>> RefreshInboxEvents(bool force = false);

    // What anybody may know, before signing in. It doesn't make an event known for good.
    Engine::Task<std::optional<Events>> GetCurrentEventsUnAuthed();
    Engine::Task<std::optional<Events>> GetUpcomingEventsUnAuthed();
    // A time of 0 doesn't count.
    Engine::Task<std::optional<Events>> GetPastEventsUnAuthed(std::int64_t startTime, std::int64_t endTime);

    // None while nobody is signed in, or without an answer.
    Engine::Task<std::optional<RankedRewardResult>> GetRankedRewardData(std::int32_t eventId);
    Engine::Task<std::optional<LeaderboardSubmitResult>>
    SubmitScoreForEvent(std::int32_t eventId, std::int64_t score, std::string scoreMetaData = {});

    void PurgeEvents(const Ids& eventIds);
    // Those that ended so many days ago. False, and nothing happens, while the back-end's time isn't known for sure.
    bool PurgeAllExpiredEvents(int withDaysGrace, const std::set<std::int32_t>& excluded = {});

private:
    Engine::Task<std::optional<Events>> Fetch(Ids eventIds, Ids known);
    Engine::Task<std::optional<Events>> FetchUnAuthed(std::string_view subPath, Engine::JsonDictionary arguments = {});
    void LoadEventsFromDisc();
    void StoreEventsOnDisc();

    Engine::Dictionary<std::int32_t, LimitedTimeEvent> m_events;
    const MessagingService* m_messagingService = nullptr;
};

} // namespace Orvane
