#include "packages/analytics/Analytics.h"

#include "packages/analytics/LogID.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"

namespace Telemetry
{

namespace
{

constexpr std::string_view PURCHASE_COUNT = "ov:PurchaseCount";
constexpr std::string_view PURCHASE_AMOUNT = "ov:PurchaseAmount"; // Whatever the currencies.
constexpr std::string_view PURCHASE_CURRENCY = "ov:PurchaseCurrency";

// A segment that can't be told is missing, and nothing else.
template<class Call>
void Guard(std::string_view problem, Call&& call)
{
    try
    {
        call();
    }
    catch (const std::exception& error)
    {
        Core::Log::Error(LogID::ANALYTICS, problem, error.what());
    }
}

void AttachPurchases(const AnalyticsStorage& storage, AnalyticEvent& event)
{
    event.Add(PURCHASE_COUNT, storage.GetInt(PURCHASE_COUNT));
    event.Add(PURCHASE_AMOUNT, storage.GetFloat(PURCHASE_AMOUNT));
    if (const std::string currency = storage.GetString(PURCHASE_CURRENCY); !currency.empty())
        event.Add(PURCHASE_CURRENCY, currency);
}

void AddIfKnown(AnalyticEvent& event, std::string_view name, const std::string& text)
{
    if (!text.empty())
        event.Add(name, text);
}

AnalyticEvent DescribePurchase(std::string name, const Purchase& purchase)
{
    AnalyticEvent event(std::move(name));
    event.Add("IAP_Name", purchase.m_productId).Add("Price", purchase.m_price);
    AddIfKnown(event, "CurrencyCode", purchase.m_currencyCode);
    return event;
}

} // namespace

Analytics::Analytics(Providers providers, AnalyticsStorage::Store store)
    : m_providers(std::move(providers)),
      m_storage(store)
{
    RegisterSegmentationProvider([this](AnalyticEvent& event) { m_session.AttachCommonSegmentationParams(event); });
    RegisterSegmentationProvider([this](AnalyticEvent& event) { AttachPurchases(m_storage, event); });
}

Engine::HandlerId Analytics::RegisterSegmentationProvider(SegmentationProvider provider)
{
    return m_commonSegmentation.Add(
        [attach = std::move(provider)](AnalyticEvent& event)
        { Guard("Could not attach segmentation provider parameters to AnalyticEvent {0}", [&] { attach(event); }); });
}

void Analytics::ForEachProvider(std::string_view problem, const std::function<void(AnalyticsProvider&)>& call) const
{
    for (const std::unique_ptr<AnalyticsProvider>& provider : m_providers)
        Guard(problem, [&] { call(*provider); });
}

void Analytics::Send(AnalyticEvent event)
{
    if (event.IncludeCommonSegmentation())
        m_commonSegmentation.Raise(event);
    ForEachProvider(
        "Could not send AnalyticEvent with provider {0}", [&](AnalyticsProvider& provider) { provider.Send(event); });
}

void Analytics::SetUserID(const std::string& id)
{
    ForEachProvider("Could not set the user {0}", [&](AnalyticsProvider& provider) { provider.SetUserID(id); });
}

// ---- Purchases -----------------------------------------------------------------------------------------------------

AnalyticEvent Analytics::ProductPurchasedEvent(const Purchase& purchase)
{
    ForEachProvider(
        "Analytics | Could not send MonetisationEvent with provider. Error: {0}",
        [&](AnalyticsProvider& provider) { provider.MonetisationEvent(purchase); });
    m_storage.IncrementFloat(PURCHASE_AMOUNT, purchase.m_price);
    m_storage.SetString(PURCHASE_CURRENCY, purchase.m_currencyCode);
    m_storage.IncrementInt(PURCHASE_COUNT, 1);

    AnalyticEvent event = DescribePurchase("RealPurchaseSuccess", purchase);
    AddIfKnown(event, "Receipt", purchase.m_receipt);
    if (purchase.m_isSubscription)
        event.Add("SubscriptionType", "FirstTime");
    AddIfKnown(event, "TransactionId", purchase.m_transactionId);
    return event;
}

AnalyticEvent Analytics::PaymentPendingEvent(const Purchase& purchase)
{
    ForEachProvider(
        "Analytics | Could not send PaymentPendingEvent with provider. Error: {0}",
        [&](AnalyticsProvider& provider) { provider.PaymentPendingEvent(purchase); });
    m_storage.SetString(PURCHASE_CURRENCY, purchase.m_currencyCode);

    AnalyticEvent event = DescribePurchase("PaymentPending", purchase);
    if (purchase.m_isSubscription)
        event.Add("SubscriptionType", "None");
    AddIfKnown(event, "TransactionId", purchase.m_transactionId);
    return event;
}

// ---- The application -----------------------------------------------------------------------------------------------

void Analytics::ResumeSession()
{
    m_session.Resume();
    ForEachProvider("Could not resume {0}", [](AnalyticsProvider& provider) { provider.ResumeSession(); });
}

void Analytics::PauseSession()
{
    m_session.Pause();
    m_storage.Flush();
    Core::DefaultSave::Instance().Save(); // Perhaps nobody else does before the phone ends the application.
    ForEachProvider("Could not pause {0}", [](AnalyticsProvider& provider) { provider.PauseSession(); });
}

void Analytics::Shutdown()
{
    ForEachProvider("Could not shut down {0}", [](AnalyticsProvider& provider) { provider.Shutdown(); });
}

} // namespace Telemetry
