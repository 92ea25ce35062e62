#include "game/liveservices/NoLiveServices.h"

#include "engine/device/Device.h"
#include "game/economy/NoEconomyServices.h"
#include "game/followers/NoServices.h"
#include "game/liveservices/LiveServices.h"
#include "game/offers/IStoreCatalogue.h"
#include "game/online/NoOnlineServices.h"

using Engine::Task;

namespace Game
{

NoAnalytics::NoAnalytics() : AbsentService("Analytics") {}
NoAdvertising::NoAdvertising() : AbsentService("Adverts") {}
NoConsentManager::NoConsentManager() : AbsentService("Questions for consent") {}
NoNotifications::NoNotifications() : AbsentService("Notifications") {}
NoCloudSave::NoCloudSave() : AbsentService("Cloud saves") {}
NoStore::NoStore() : AbsentService("Purchases") {}
NoPhoneAccount::NoPhoneAccount() : AbsentService("Games services") {}
NoSharing::NoSharing() : AbsentService("Share sheets") {}

Task<bool> NoAnalytics::Initialise()
{
    SayOnce();
    co_return true;
}

Task<bool> NoAdvertising::Initialise(AudioManager& /*audio*/)
{
    SayOnce();
    co_return true;
}

Task<bool> NoConsentManager::Initialise()
{
    SayOnce();
    co_return true;
}

Task<bool> NoNotifications::Initialise(NUFManager& /*newUsers*/, ChestManager& /*chests*/)
{
    SayOnce();
    co_return true;
}

Task<> NoCloudSave::FetchProfile()
{
    co_return;
}

Task<bool> NoCloudSave::Initialise()
{
    SayOnce();
    co_return true;
}

Task<bool> NoAdvertising::PlayVideo(std::string_view /*adPurpose*/, std::string_view /*placement*/)
{
    SayOnce();
    co_return false;
}

Task<> NoAdvertising::Play(std::string_view /*adPurpose*/, std::string_view /*placementId*/)
{
    SayOnce();
    co_return;
}

Task<> NoStore::PurchaseProduct(std::string /*productID*/)
{
    SayOnce();
    co_return;
}

Task<> NoStore::RestorePurchases(bool /*silent*/)
{
    SayOnce();
    co_return;
}

Task<bool> NoPhoneAccount::Authenticate()
{
    SayOnce();
    co_return false;
}

void NoSharing::ShareMessage(const std::string& message, const std::string& appUrl)
{
    SayOnce();
    Engine::Device::Current().m_clipboard = message + " " + appUrl;
}

RIROAnalytics& AbsentAnalytics()
{
    return Absent<NoAnalytics>();
}

IMatchReports& AbsentMatchReports()
{
    return Absent<NoMatchReports>();
}

IEconomyReports& AbsentEconomyReports()
{
    return Absent<NoEconomyReports>();
}

IErrorReports& AbsentErrorReports()
{
    return Absent<NoErrorReports>();
}

RIROAdvertising& AbsentAdvertising()
{
    return Absent<NoAdvertising>();
}

RIROConsentManager& AbsentConsentManager()
{
    return Absent<NoConsentManager>();
}

RIRONotificationsManager& AbsentNotifications()
{
    return Absent<NoNotifications>();
}

RiroCloudSaveManager& AbsentCloudSave()
{
    return Absent<NoCloudSave>();
}

SocialAuthenticator& AbsentPhoneAccount()
{
    return Absent<NoPhoneAccount>();
}

RIROIAPManager& AbsentStore()
{
    return Absent<NoStore>();
}

IStoreCatalogue& AbsentCatalogue()
{
    return Absent<NoStoreCatalogue>();
}

Sharing::SocialSharing& AbsentSharing()
{
    return Absent<NoSharing>();
}

} // namespace Game
