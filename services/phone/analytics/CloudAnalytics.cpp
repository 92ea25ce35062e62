#include "services/phone/analytics/CloudAnalytics.h"

#include "engine/json/JSON.h"
#include "engine/time/Clock.h"
#include "packages/analytics/AnalyticsProvider.h"

namespace Phones
{

using Engine::JsonDictionary;

void CloudAnalytics::RecordEvent(const std::string& name, const JsonDictionary& values)
{
    if (m_onEvent)
        m_onEvent(name, values);
    m_recorder.Write(
        Engine::JSON::Serialise(JsonDictionary{{"event", name}, {"session", m_session}, {"values", values}}));
}

void CloudAnalytics::RecordPurchase(const Telemetry::Purchase& purchase)
{
    RecordEvent(
        "Monetisation", {{"ProductId", purchase.m_productId},
                         {"ItemPrice", double(purchase.m_price)},
                         {"FormattedItemPrice", purchase.m_localisedPrice},
                         {"Quantity", 1.0},
                         {"Currency", purchase.m_currencyCode},
                         {"TransactionId", purchase.m_transactionId},
                         {"Store", "Google Play"}});
}

void CloudAnalytics::PauseSession()
{
    m_pausedAt = Engine::Clock::Current().RealtimeSinceStartup();
}

void CloudAnalytics::ResumeSession()
{
    constexpr double Timeout = 60;
    if (m_pausedAt && Engine::Clock::Current().RealtimeSinceStartup() - *m_pausedAt > Timeout)
        ++m_session;
    m_pausedAt.reset();
}

} // namespace Phones
