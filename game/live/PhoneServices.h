#pragma once

#include "game/adverts/LiveAdverts.h"
#include "game/analytics/LiveAnalytics.h"
#include "game/cloudsave/LiveCloudSave.h"
#include "game/live/ILiveScreens.h"
#include "game/notifications/LiveNotifications.h"
#include "game/store/RIROStore.h"
#include "packages/sharing/SocialSharing_Android.h"
#include "services/phone/Sdks.h"

namespace Game
{

// The live services of a game on a phone, which know one another:
//
//     PhoneServices services(phone.GetSdks(), screens);
//     RiroGame game({..., .m_live = services.All()}, connector);
//
// GameScreens has them already; programs and tests without screens make their own. A service is put together here and
// nowhere else.
class PhoneServices
{
public:
    // Phone and screens have to outlive it, and it the game.
    PhoneServices(const Phones::Sdks& phone, ILiveScreens& screens);

    LiveServices All();
    Adverts::Advertising& Adverts() { return m_adverts.m_adverts; }
    LiveCloudSave& CloudSave() { return m_cloudSave; }
    LiveNotifications& Notifications() { return m_notifications; }

private:
    // Each is made of those above it.
    LiveAnalytics m_analytics;
    LiveAdverts m_adverts;
    LiveCloudSave m_cloudSave;
    RIROStore m_store;
    LiveNotifications m_notifications;
    Sharing::SocialSharing_Android m_sharing;
};

} // namespace Game
