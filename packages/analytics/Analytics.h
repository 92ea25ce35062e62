#pragma once

#include "packages/analytics/AnalyticEvent.h"
#include "packages/analytics/AnalyticsProvider.h"
#include "packages/analytics/AnalyticsSession.h"
#include "packages/analytics/AnalyticsStorage.h"

#include <functional>
#include <memory>
#include <vector>

namespace Telemetry
{

// The way of all events to the services that want them. A service that fails keeps nothing from the others.
//
//     Analytics analytics(std::move(providers));
//     analytics.Send(AnalyticEvent("LevelStart").Add("LevelID", level));
class Analytics
{
public:
    using Providers = std::vector<std::unique_ptr<AnalyticsProvider>>;
    explicit Analytics(Providers providers, AnalyticsStorage::Store store = AnalyticsStorage::Store::Save);
    Analytics(const Analytics&) = delete;
    Analytics& operator=(const Analytics&) = delete;

    // Adds something to each event that comes with common segmentation, after the session and the purchases.
    using SegmentationProvider = std::function<void(AnalyticEvent&)>;
    Engine::HandlerId RegisterSegmentationProvider(SegmentationProvider provider);
    void RemoveSegmentationProvider(Engine::HandlerId id) { m_commonSegmentation.Remove(id); }

    void Send(AnalyticEvent event);
    void SetUserID(const std::string& id);

    // Tell the providers and count, and give the event that is still to be sent.
    AnalyticEvent ProductPurchasedEvent(const Purchase& purchase);
    AnalyticEvent PaymentPendingEvent(const Purchase& purchase);

    // As the application comes to the front, goes, and ends.
    void ResumeSession();
    void PauseSession();
    void Shutdown();

    AnalyticsStorage& Storage() { return m_storage; }
    const AnalyticsStorage& Storage() const { return m_storage; }
    AnalyticsSession& Session() { return m_session; }

private:
    void ForEachProvider(std::string_view problem, const std::function<void(AnalyticsProvider&)>& call) const;

    Providers m_providers;
    AnalyticsStorage m_storage;
    AnalyticsSession m_session{m_storage};
    Engine::Event<AnalyticEvent&> m_commonSegmentation;
};

} // namespace Telemetry
