#pragma once

#include "packages/core/logging/EngineLog.h"

// The categories of the game's own log lines.
namespace Game::LogID
{

using Core::EngineLog;

inline const int UI = EngineLog::CreateCategory("UI", {0, 1, 0.5F, 1});
inline const int GAME = EngineLog::CreateCategory("GAME", {0.75F, 0, 1, 1});
inline const int EDITOR = EngineLog::CreateCategory("EDITOR", {0.5F, 0, 0.5F, 1});
inline const int BALANCING = EngineLog::CreateCategory("BALANCING", {0, 0.5F, 0.5F, 1});
inline const int CORE = EngineLog::CreateCategory("CORE", {0.5F, 0.5F, 0, 1});
inline const int REALTIME = EngineLog::CreateCategory("REALTIME", {0.25F, 0.25F, 1, 1});
inline const int REALTIME_REQUEST = EngineLog::CreateCategory("REALTIME_REQUEST", {0.25F, 0.25F, 1, 1});
inline const int SIMULATION = EngineLog::CreateCategory("SIMULATION", {0, 0.75F, 1, 1});
inline const int ROOM_HANDLER = EngineLog::CreateCategory("ROOM HANDLER", {0.55F, 0.3F, 1, 1});
inline const int ONLINE = EngineLog::CreateCategory("ONLINE", {0.25F, 1, 0.5F, 1});
inline const int PLAYER_MANAGER = EngineLog::CreateCategory("PLAYER MANAGER", {0.25F, 0.9F, 0.9F, 1});
inline const int BOOST = EngineLog::CreateCategory("BOOST", {0.95F, 0.4F, 0.4F, 1});
inline const int LEADERBOARD = EngineLog::CreateCategory("LEADERBOARD", {0.95F, 0.8F, 0.4F, 1});
inline const int REWARDS = EngineLog::CreateCategory("REWARDS", {0.95F, 0.75F, 0.5F, 1});
inline const int BOTS = EngineLog::CreateCategory("BOTS", {0.35F, 0.65F, 0.75F, 1});
inline const int BOOT = EngineLog::CreateCategory("BOOT", {0.25F, 0.65F, 0.25F, 1});
inline const int DEEPLINK = EngineLog::CreateCategory("DEEP LINK", {0.25F, 0.35F, 0.75F, 1});
inline const int INBOX = EngineLog::CreateCategory("INBOX", {0.25F, 0.25F, 0.75F, 1});
inline const int PLAYER_LEVEL = EngineLog::CreateCategory("PLAYER LEVEL", {0, 0.85F, 0, 1});
inline const int CUSTOMIZATION = EngineLog::CreateCategory("CUSTOMIZATION", {0, 0.25F, 1, 1});
inline const int NUF = EngineLog::CreateCategory("NUF", {0.25F, 0.25F, 1, 1});
inline const int CLOUD_SAVE = EngineLog::CreateCategory("CLOUD_SAVE", {0.8F, 1, 1, 1});
inline const int SEASONAL_CONTENT = EngineLog::CreateCategory("SEASONAL_CONTENT", {0.75F, 0.75F, 1, 1});

} // namespace Game::LogID
