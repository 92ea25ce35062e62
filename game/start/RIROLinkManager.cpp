#include "game/start/RIROLinkManager.h"

#include "engine/device/DeepLinks.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "engine/text/Format.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/StringUtils.h"
#include "packages/localisation/LocalisationManager.h"

namespace Game
{

using Core::Log;
using DeepLinkType = DeepLinkDefinition::DeepLinkType;
using LogID::DEEPLINK;

namespace
{

const Engine::RegisteredType<DeepLinkList> s_list;

constexpr std::string_view GameURL = "tavelu-parvolo://";
constexpr std::string_view RedirectURL = "http://content.riro.example/PVL/"; // A page that opens the game.

} // namespace

Engine::Task<bool> RIROLinkManager::Initialise()
{
    m_links = Engine::LoadResource<DeepLinkList>("DeepLinks");
    co_return true;
}

bool RIROLinkManager::CheckForDeepLink(std::string_view activeState)
{
    const Engine::DeepLinks& links = Engine::DeepLinks::Current();
    if (!IsWaiting() || std::ranges::count(m_links->m_flowStateBlackList, activeState) > 0)
        return false;
    m_openingsUsed = links.TimesOpened();

    std::string_view link = links.LastUrl();
    if (link.starts_with(GameURL))
        link.remove_prefix(GameURL.size());
    const std::size_t slash = std::min(link.find('/'), link.size());
    const std::string_view name = link.substr(0, slash);
    DeepLinkDefinition* definition = GetDefinition(name);
    if (!definition)
    {
        Log::Info(DEEPLINK, "No matching DeepLinkDefinition for link name: {0}", name);
        return false;
    }
    if (slash < link.size())
    {
        const std::string_view parameter = link.substr(slash + 1);
        definition->m_additionalParameter = parameter.substr(0, parameter.find('/'));
    }
    // Without the parameter: it may be the code of a friends' room.
    Log::Info(DEEPLINK, "Url validated: Link {0} found for {1}", definition->m_linkType, name);
    m_lastDefinition = definition;
    return true;
}

bool RIROLinkManager::IsWaiting() const
{
    return Engine::DeepLinks::Current().TimesOpened() != m_openingsUsed;
}

void RIROLinkManager::ForgetInvitation(std::string_view room)
{
    const Engine::DeepLinks& links = Engine::DeepLinks::Current();
    if (IsWaiting() && !room.empty() && links.LastUrl().ends_with(room))
        m_openingsUsed = links.TimesOpened();
}

DeepLinkDefinition* RIROLinkManager::GetDefinition(std::string_view linkName) const
{
    const std::string wanted = Core::StringUtils::ToLower(linkName);
    for (DeepLinkDefinition& definition : m_links->m_deepLinkDefinitions)
        if (Core::StringUtils::ToLower(Engine::EnumToText(definition.m_linkType)) == wanted)
            return &definition;
    return nullptr;
}

Flow::UserData RIROLinkManager::GetDeepLinkContext() const
{
    if (m_lastDefinition->m_linkType == DeepLinkType::Menu)
        return {};
    return ToyRoomController::JoinRoomContext{
        .m_isPrivateRoom = true,
        .m_privateRoomName = m_lastDefinition->m_additionalParameter,
        .m_createRoomIfMissing = false,
        .m_gameMode = GameMode::Endless};
}

void RIROLinkManager::ShareGameLink(const std::string& roomCode)
{
    const Localisation::LocalisedValue message{"friends.sendcode", {roomCode}};
    m_socialSharing.ShareMessage(
        message.ToString(*Localisation::LocalisationManager::Instance()),
        Engine::Format("{0}?join={1}", RedirectURL, roomCode));
}

void DeepLinkDefinition::Visit(Engine::Archive& archive)
{
    archive.Require("LinkType", m_linkType);
    archive.Require("FlowTrigger", m_flowTrigger);
    archive.Field("AdditionalParameter", m_additionalParameter);
}

void DeepLinkList::Describe(Engine::TypeBuilder<DeepLinkList>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&DeepLinkList::m_deepLinkDefinitions, &DeepLinkList::m_flowStateBlackList>();
}

} // namespace Game
