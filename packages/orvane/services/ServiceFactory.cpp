#include "packages/orvane/services/ServiceFactory.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "packages/orvane/services/AchievementService.h"
#include "packages/orvane/services/ConsentService.h"
#include "packages/orvane/services/LeaderboardService.h"
#include "packages/orvane/services/LimitedTimeEventService.h"
#include "packages/orvane/services/MatchMakingService.h"
#include "packages/orvane/services/MessagingService.h"
#include "packages/orvane/services/PollService.h"
#include "packages/orvane/services/ReceiptService.h"
#include "packages/orvane/services/RemoteConfigService.h"
#include "packages/orvane/services/RewardService.h"
#include "packages/orvane/services/SubscriptionService.h"
#include "packages/orvane/services/TimeService.h"
#include "packages/orvane/users/AuthService.h"
#include "packages/orvane/users/BlobService.h"
#include "packages/orvane/users/DeviceService.h"
#include "packages/orvane/users/PrivateUserStateService.h"
#include "packages/orvane/users/PublicUserStateService.h"
#include "packages/orvane/users/UserService.h"

namespace Orvane
{

namespace
{

const Engine::RegisteredType<ServiceVersionConfig> s_type;
const Engine::ApplicationState<ServiceFactory> s_factory;

template<class T>
std::shared_ptr<OnlineService> Make()
{
    return std::make_shared<T>();
}

} // namespace

void ServiceVersion::Visit(Engine::Archive& archive)
{
    archive.Field("Service", m_service);
    archive.Field("Version", m_version);
}

void ServiceVersionConfig::Describe(Engine::TypeBuilder<ServiceVersionConfig>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&ServiceVersionConfig::m_selectedServices>("SelectedServices");
}

std::vector<ServiceVersion> ServiceVersionConfig::DefaultServices()
{
    return {
        {"User", "1.0"},
        {"Auth", "1.0"},
        {"Time", "1.0"},
        {"Leaderboard", "1.0"},
        {"Leaderboard", "1.1"},
        {"Leaderboard", "2.0"},
        {"Reward", "1.0"},
        {"RemoteConfig", "1.0"},
        {"PublicUserState", "1.0"},
        {"PrivateUserState", "1.0"},
        {"Device", "1.0"},
        {"Blob", "1.0"},
        {"AWSServices", "1.0"},
        {"Messaging", "1.1"},
        {"Messaging", "1.2"},
        {"Receipt", "1.2"},
        {"Receipt", "2.0"},
        {"Poll", "1.2"},
        {"Consent", "1.0"}};
}

ServiceFactory::ServiceFactory()
    : m_constructors{
          {{"User", "1.0"}, Make<UserService>},
          {{"Auth", "1.0"}, Make<AuthService>},
          {{"Time", "1.0"}, Make<TimeService>},
          {{"Achievement", "2.0"}, Make<AchievementService>},
          {{"Leaderboard", "1.0"}, Make<Deprecated::V1::LeaderboardService>},
          {{"Leaderboard", "1.1"}, Make<Deprecated::V1_1::LeaderboardService>},
          {{"Leaderboard", "2.0"}, Make<Leaderboard::LeaderboardService>},
          {{"Reward", "1.0"}, Make<RewardService>},
          {{"RemoteConfig", "1.0"}, Make<RemoteConfigService>},
          {{"PublicUserState", "1.0"}, Make<PublicUserStateService>},
          {{"PublicUserStorage", "1.0"}, Make<PublicUserStorageService>},
          {{"PrivateUserState", "1.0"}, Make<PrivateUserStateService>},
          {{"Device", "1.0"}, Make<DeviceService>},
          {{"Blob", "1.0"}, Make<BlobService>},
          {{"AWSServices", "1.0"}, Make<AWSServicesService>},
          {{"Messaging", "1.0"}, Make<Deprecated::V1::MessagingService>},
          {{"Messaging", "1.1"}, Make<Deprecated::V1_1::MessagingService>},
          {{"Messaging", "1.2"}, Make<MessagingService>},
          {{"LimitedTimeEvent", "1.0"}, Make<LimitedTimeEventService>},
          {{"Poll", "1.2"}, Make<PollService>},
          {{"Receipt", "1.2"}, Make<Deprecated::V1_2::ReceiptService>},
          {{"Receipt", "2.0"}, Make<Receipt::ReceiptService>},
          {{"Subscription", "1.0"}, Make<Subscription::SubscriptionService>},
          {{"Consent", "1.0"}, Make<ConsentService>},
          {{"MatchMaking", "1.0"}, Make<MatchMaking::MatchMakingService>}}
{
}

ServiceFactory& ServiceFactory::Current()
{
    return *s_factory;
}

std::shared_ptr<OnlineService> ServiceFactory::ConstructService(const ServiceVersion& key) const
{
    const auto found = m_constructors.find(key);
    return found == m_constructors.end() ? nullptr : found->second();
}

void ServiceFactory::RegisterServiceConstructor(ServiceVersion key, Constructor constructor)
{
    m_constructors[std::move(key)] = std::move(constructor);
}

} // namespace Orvane
