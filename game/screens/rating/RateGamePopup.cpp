#include "game/screens/rating/RateGamePopup.h"

#include "engine/objects/Values.h"
#include "game/interface/RateGameManager.h"
#include "game/match/RIROSimulation.h"
#include "game/utils/Links.h"
#include "packages/core/links/Links.h"

namespace Game
{

using CountType = RIROAnalytics::CountType;

namespace
{
const Engine::RegisteredType<RateGamePopup> s_type;
} // namespace

Engine::Task<> RateGamePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    Show(m_defaultPanel);
    m_currentScreen = "rateGame";
    Report("likeGame", CountType::Impression);
}

void RateGamePopup::OnThumbsUpPressed()
{
    Report("thumbsUp", CountType::Click);
    Show(m_thumbsUpPanel);
    m_currentScreen = "thumbsUp";
    Report("rateNow", CountType::Impression);
}

void RateGamePopup::OnThumbsDownPressed()
{
    Report("thumbsDown", CountType::Click);
    Show(m_thumbsDownPanel);
    m_currentScreen = "thumbsDownScreen";
    Report("sorry", CountType::Impression);
}

void RateGamePopup::OnRateGame()
{
    Leave("rateNow", Core::Links::RateGame());
}

void RateGamePopup::OnFeedbackPressed()
{
    Leave("contactUs", Core::Links::CustomerSupport());
}

void RateGamePopup::OnSkipPressed()
{
    Report("noThanks", CountType::Click);
    Game().m_rating.DelayNextPrompt();
    ClosePopup();
}

void RateGamePopup::Leave(std::string_view impression, std::string link)
{
    Report(impression, CountType::Click);
    Utils::OpenURL(std::move(link), Game().m_simulation.GetMatch().LocalPlayerId());
    RateGameManager::BlockFuturePrompts();
    ClosePopup();
}

void RateGamePopup::Show(const Engine::Ref<Engine::GameObject>& panel)
{
    for (const auto& each : {m_defaultPanel, m_thumbsUpPanel, m_thumbsDownPanel})
        each->SetActive(each == panel);
}

void RateGamePopup::Report(std::string_view impression, CountType type) const
{
    Game().m_live.m_analytics.RateGame(impression, type, m_currentScreen);
}

void RateGamePopup::Describe(Engine::TypeBuilder<RateGamePopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&RateGamePopup::m_defaultPanel, &RateGamePopup::m_thumbsUpPanel, &RateGamePopup::m_thumbsDownPanel>();
    type.Method<&RateGamePopup::OnThumbsUpPressed>("_OnThumbsUpPressed");
    type.Method<&RateGamePopup::OnThumbsDownPressed>("_OnThumbsDownPressed");
    type.Method<&RateGamePopup::OnRateGame>("_OnRateGame");
    type.Method<&RateGamePopup::OnFeedbackPressed>("_OnFeedbackPressed");
    type.Method<&RateGamePopup::OnSkipPressed>("_OnSkipPressed");
}

} // namespace Game
