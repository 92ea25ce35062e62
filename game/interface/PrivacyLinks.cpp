#include "game/interface/PrivacyLinks.h"

#include "game/liveservices/RIROConsentManager.h"

namespace Game
{

std::vector<GenericMessagePopup::LinkContext> PrivacyLinks(RIROConsentManager& consent)
{
    std::vector<GenericMessagePopup::LinkContext> links;
    links.push_back({"privacy.policy", [&consent] { consent.OpenPrivacyPolicyLink(); }});
    links.push_back({"privacy.data", [&consent] { consent.OpenManageDataLink(); }});
    return links;
}

} // namespace Game
