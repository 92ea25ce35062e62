#pragma once

#include "engine/objects/Asset.h"

#include <span>
#include <string>
#include <vector>

namespace UI
{

// Who made the game.
class CreditsData : public Engine::Asset
{
public:
    std::vector<std::string> m_coreTeam;
    std::vector<std::string> m_management;
    std::vector<std::string> m_supportAndPublishing;
    std::vector<std::string> m_specialThanks;

    // Those that are built into the game; none, with an error in the log, when there are no such.
    static CreditsData* LoadFromResources();
    // Each entry as a line.
    static std::string BlockFormat(std::span<const std::string> list);

    static void Describe(Engine::TypeBuilder<CreditsData>& type);
};

} // namespace UI
