#pragma once

#include "game/interface/GenericMessagePopup.h"

namespace Game
{

class RIROConsentManager;

// For messages that speak of the player's data. The manager has to outlive them.
std::vector<GenericMessagePopup::LinkContext> PrivacyLinks(RIROConsentManager& consent);

} // namespace Game
