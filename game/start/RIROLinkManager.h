#pragma once

#include "engine/objects/Asset.h"
#include "game/online/ToyRoomController.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/sharing/SocialSharing.h"
#include "packages/treeflowmanager/flow/UserData.h"

namespace Game
{

struct DeepLinkDefinition
{
    enum class DeepLinkType
    {
        Join, // Into a private room, whose code follows.
        Menu
    };
    friend constexpr auto EnumNames(DeepLinkType)
    {
        return Engine::NamesBetween<DeepLinkType::Join, DeepLinkType::Menu>();
    }

    DeepLinkType m_linkType = DeepLinkType::Menu;
    std::string m_flowTrigger;
    std::string m_additionalParameter{}; // Of the last link that had one.

    void Visit(Engine::Archive& archive);
};

// Where links lead, as data.
class DeepLinkList : public Engine::Asset
{
public:
    std::vector<DeepLinkDefinition> m_deepLinkDefinitions;
    std::vector<std::string> m_flowStateBlackList; // From these states, links lead nowhere.

    static void Describe(Engine::TypeBuilder<DeepLinkList>& type);
};

// Knows the links that open the game, "tavelu-parvolo://Join/CODE" and "tavelu-parvolo://Menu", and makes those that
// players send each other.
class RIROLinkManager : public Core::ISingletonInitialiser<>
{
public:
    // The sharing has to outlive it.
    explicit RIROLinkManager(Sharing::SocialSharing& sharing) : m_socialSharing(sharing) {}
    Engine::Task<bool> Initialise() override;

    // Whether the phone has opened the game by a link that leads somewhere from the active state. Each opening counts
    // once; one that comes at the wrong time counts later.
    bool CheckForDeepLink(std::string_view activeState);
    // One has been opened that doesn't count yet.
    bool IsWaiting() const;
    // The player is in that room, so an invitation there has nowhere to lead: they may have come back to the game by
    // it.
    void ForgetInvitation(std::string_view room);
    // Of the link that was found last.
    const std::string& DeepLinkTrigger() const { return m_lastDefinition->m_flowTrigger; }
    Flow::UserData GetDeepLinkContext() const;

    void ShareGameLink(const std::string& roomCode);

private:
    DeepLinkDefinition* GetDefinition(std::string_view linkName) const;

    Sharing::SocialSharing& m_socialSharing;
    Engine::Ref<DeepLinkList> m_links;
    int m_openingsUsed = 0;
    const DeepLinkDefinition* m_lastDefinition = nullptr;
};

} // namespace Game
