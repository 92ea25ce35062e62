#pragma once

#include "game/liveservices/RIROAdvertising.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/liveservices/RIROConsentManager.h"
#include "game/liveservices/RIROIAPManager.h"
#include "game/liveservices/RIRONotificationsManager.h"
#include "game/liveservices/RiroCloudSaveManager.h"
#include "game/liveservices/SocialAuthenticator.h"
#include "game/liveservices/SocialSharing.h"

namespace Game
{

// What a live game has around it, apart from its back-end and its rooms.
struct LiveServices
{
    RIROAnalytics& m_analytics;
    RIROAdvertising& m_advertising;
    RIROConsentManager& m_consent;
    RIRONotificationsManager& m_notifications;
    RiroCloudSaveManager& m_cloudSave;
    RIROIAPManager& m_store;
    SocialAuthenticator& m_phoneAccount;
    SocialSharing& m_sharing;
};

} // namespace Game
