#include "game/screens/match/guidance/TutorialPopup.h"

#include "engine/objects/Values.h"
#include "game/liveservices/RIROAnalytics.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<TutorialPopup> s_type;
} // namespace

Engine::Task<> TutorialPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    const auto* opening = context.UserDataOrNull<IContext>();
    m_fromMenu = opening && opening->TutorialPopup_FromMenu();
    m_index = 0;
    UpdateImages();
}

void TutorialPopup::UpdateImages()
{
    for (std::size_t page = 0; page < m_containers.size(); ++page)
        m_containers[page]->SetActive(page <= m_index);
}

void TutorialPopup::OnTap()
{
    ++m_index;
    UpdateImages();
    if (m_index != m_containers.size()) // Once is enough.
        return;
    if (m_fromMenu)
        ClosePopup();
    else
        ContinueToMatch();
}

void TutorialPopup::ContinueToMatch()
{
    Game().m_live.m_analytics.FunnelNufEvent(FunnelStep::GameplayTutorialDismiss);
    Flow().CreateGuidedMatch().Forget();
}

void TutorialPopup::Describe(Engine::TypeBuilder<TutorialPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&TutorialPopup::m_containers>();
    type.Method<&TutorialPopup::OnTap>("OnTap");
}

} // namespace Game
