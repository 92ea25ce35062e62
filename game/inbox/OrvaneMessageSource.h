#pragma once

#include "game/inbox/RIROInboxManager.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/services/MessagingService.h"

namespace Game
{

// The messages of the back-end's own service.
class OrvaneMessageSource : public IMessageSource
{
public:
    explicit OrvaneMessageSource(Orvane::OrvaneManager& online) : m_online(online) {}

    bool IsReady() const override { return m_online.IsReady() && m_online.GetService<Orvane::MessagingService>(); }
    // Nor are they refreshed when the game has started anew meanwhile: its services are others then.
    Engine::Task<bool> Refresh() override
    {
        Orvane::MessagingService& service = Service();
        bool isRefreshed = co_await service.RefreshMessages("android");
        isRefreshed &= m_online.GetService<Orvane::MessagingService>() == &service;
        co_return isRefreshed;
    }
    std::vector<std::shared_ptr<Orvane::Message>> AllMessages() const override { return Service().AllMessages(); }

private:
    Orvane::MessagingService& Service() const { return *m_online.GetService<Orvane::MessagingService>(); }

    Orvane::OrvaneManager& m_online;
};

} // namespace Game
