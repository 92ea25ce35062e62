#include "game/live/PhoneServices.h"

namespace Game
{

PhoneServices::PhoneServices(const Phones::Sdks& phone, ILiveScreens& screens)
    : m_analytics(phone.m_analytics, phone.m_attribution),
      m_adverts(phone.m_consent, phone.m_adverts, phone.m_advertiser, screens, m_analytics),
      m_cloudSave(phone.m_games, screens),
      m_store(
          {.m_popups = screens,
           .m_screens = screens,
           .m_consent = m_adverts.m_consent,
           .m_advertising = m_adverts.m_advertising,
           .m_cloudSave = m_cloudSave,
           .m_reports = m_analytics}),
      m_notifications(phone.m_permissions, phone.m_messages)
{
}

LiveServices PhoneServices::All()
{
    return {
        .m_analytics = m_analytics,
        .m_matchReports = m_analytics,
        .m_economyReports = m_analytics,
        .m_errorReports = m_analytics,
        .m_advertising = m_adverts.m_advertising,
        .m_consent = m_adverts.m_consent,
        .m_notifications = m_notifications,
        .m_cloudSave = m_cloudSave,
        .m_phoneAccount = m_cloudSave,
        .m_store = m_store,
        .m_catalogue = m_store,
        .m_sharing = m_sharing};
}

} // namespace Game
