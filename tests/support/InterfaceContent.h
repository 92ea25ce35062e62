#pragma once

#include "engine/scenes/AssetSource.h"

namespace Tests
{

// The game's content without its settings, which need the game's types.
inline std::shared_ptr<const Engine::AssetSource> OpenInterfaceContent()
{
    const std::map<std::string, std::string, std::less<>> settings{
        {"Resources/ConfigManagerData.json", R"({"asset": {"type": "Core::ConfigManager"}})"}};
    return std::make_shared<Engine::JoinedSource>(std::vector<std::shared_ptr<const Engine::AssetSource>>{
        std::make_shared<Engine::MemorySource>(settings), Engine::OpenContent()});
}

} // namespace Tests
