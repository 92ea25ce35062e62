#include "game/online/OnlineServices.h"

#include "engine/context/Context.h"

namespace Game
{

namespace
{

const Engine::ApplicationState<OnlineServices> s_services;

Engine::Task<bool> GiveUp(OnlineServices::ConnectionIssue)
{
    co_return false;
}

} // namespace

OnlineServices::OnlineServices()
    : m_showConnectionIssue(GiveUp),
      m_reportError([](std::string_view, std::string_view) {}),
      m_blockInput([](std::string_view, bool) { return InputBlock(); }),
      m_isShowingInterstitial([] { return false; })
{
}

OnlineServices& OnlineServices::Current()
{
    return *s_services;
}

} // namespace Game
