#include "tools/servers/RandomCall.h"

#include <iterator>
#include <string_view>

namespace Tools
{

namespace
{

constexpr std::string_view Paths[] = {
    "/achievement/v2/user/add",
    "/blob/delete",
    "/blob/get",
    "/blob/get_new",
    "/consent/v1/update",
    "/device/set",
    "/device/register/apn",
    "/event/v1/get_ranked_reward",
    "/event/v1/hashes/valid",
    "/event/v1/ids/get",
    "/event/v1/submit_score",
    "/inbox/set_message_read",
    "/inbox/v1.1/send_message/user",
    "/leaderboard/v2/score/get",
    "/leaderboard/v2/static/score/submit",
    "/leaderboards/get",
    "/leaderboards/post",
    "/match_making/v1/find_match_with_users",
    "/match_making/v1/find_matches",
    "/match_making/v1/refresh_matches",
    "/match_making/v1/submit_result",
    "/poll/v1.2/user/vote",
    "/poll/v1.2/user/status",
    "/public/user/state/get",
    "/public/user/state/update",
    "/receipt/v2/product/close",
    "/remote_app_config/v2/get",
    "/reward/create",
    "/subscription/v1/sign",
    "/user/alias",
    "/user/login/attach",
    "/user/login/create",
    "/user/login/login",
    "/user/state/resolve",
    "/user/state/update",
    "/user/v1/create",
    "/user/v1/device/find",
    "/user/v1/upgrade"};
constexpr std::string_view Keys[] = {
    "achievement_id",
    "achievement_name",
    "action",
    "alias",
    "aws_identity",
    "bundle_id",
    "channel",
    "content",
    "data",
    "device",
    "device_id_type",
    "device_identifier",
    "event_id",
    "excluded_ids",
    "expiry_days",
    "expiry_mins",
    "guid",
    "hashes",
    "id",
    "ids",
    "lb_name",
    "lb_type",
    "leaderboard_size",
    "leaderboards",
    "level",
    "limit_results",
    "login",
    "match_id",
    "match_ids",
    "max_results",
    "name",
    "num_lb_results",
    "num_matchups",
    "offer",
    "opponent_ids",
    "partition",
    "payload",
    "platform",
    "product",
    "push_token",
    "ranks",
    "ranks_partition",
    "receipt",
    "resource_versions",
    "response",
    "result",
    "reward",
    "score",
    "score_metadata",
    "state",
    "token",
    "transaction_id",
    "type",
    "user",
    "user_id",
    "users",
    "version",
    "with_public_user_state"};
constexpr std::string_view Values[] = {
    "null",
    "true",
    "0",
    "1",
    "-1",
    "7",
    "1000",
    "9223372036854775807",
    "-9223372036854775808",
    "1e300",
    "0.5",
    "\"\"",
    R"("weekly_points")",
    R"("the_long_run")",
    R"("guid")",
    R"("facebook")",
    R"("all")",
    R"("ranks")",
    R"("full")",
    R"("android")",
    R"("opt_in")",
    R"("[1000, 1001]")",
    R"("{\"purchaseToken\": 5}")",
    R"("'; DROP TABLE users; --")",
    "[]",
    "[1, null, \"a\", {}, [1000]]",
    "{}"};

template<std::size_t Size>
std::string Pick(const std::string_view (&list)[Size], std::mt19937& random)
{
    return std::string(list[random() % Size]);
}

std::string MakeObject(std::mt19937& random, int depth)
{
    std::string object = "{";
    for (std::size_t i = random() % std::size(Keys); i < std::size(Keys); i += 1 + random() % 3)
    {
        object += object.size() > 1 ? ", \"" : "\"";
        object += std::string(Keys[i]) + "\": ";
        object += depth > 0 && random() % 4 == 0 ? MakeObject(random, depth - 1) : Pick(Values, random);
    }
    return object + "}";
}

} // namespace

RandomCall RandomCall::Make(std::mt19937& random)
{
    std::string path = Pick(Paths, random);
    return {std::move(path), MakeObject(random, 1)};
}

} // namespace Tools
