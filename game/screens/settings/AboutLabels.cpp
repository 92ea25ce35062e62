#include "game/screens/settings/AboutLabels.h"

#include "engine/objects/Values.h"
#include "game/interface/RIROPopup.h"
#include "game/online/OnlineServiceManager.h"
#include "packages/core/platform/parameters/Parameters.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<VersionText> s_version;
const Engine::RegisteredType<OrvaneIDText> s_id;
} // namespace

void VersionText::OnWake()
{
    const std::string& build = Core::Parameters::BuildNumber();
    m_versionInfo->UpdateParameters({Core::Parameters::AppVersion() + (build.empty() ? "" : " (" + build + ")")});
}

void OrvaneIDText::OnStart()
{
    Refresh();
    if (OnlineServiceManager* account = RIROPopup::Of(*this).Game().m_account)
        Listen(account->OnReadyStateChanged(), [this] { Refresh(); });
}

void OrvaneIDText::Refresh()
{
    const OnlineServiceManager* account = RIROPopup::Of(*this).Game().m_account;
    const bool hasId = account && account->OrvaneUser();
    m_smartText->SetEnabled(hasId);
    if (hasId)
        m_localiseSmartText->UpdateParameters({account->OrvaneUser()->m_orvaneId});
}

void VersionText::Describe(Engine::TypeBuilder<VersionText>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&VersionText::m_versionInfo>();
}

void OrvaneIDText::Describe(Engine::TypeBuilder<OrvaneIDText>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&OrvaneIDText::m_smartText, &OrvaneIDText::m_localiseSmartText>();
}

} // namespace Game
