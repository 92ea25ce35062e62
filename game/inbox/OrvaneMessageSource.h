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
    Engine::Task<bool> Refresh() override { return Service().RefreshMessages("android"); }
    std::vector<std::shared_ptr<Orvane::Message>> AllMessages() const override { return Service().AllMessages(); }

private:
    Orvane::MessagingService& Service() const { return *m_online.GetService<Orvane::MessagingService>(); }

    Orvane::OrvaneManager& m_online;
};

} // namespace Game
