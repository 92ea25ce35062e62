/*
 * Runs one device: a game of its own, someone who plays it, and the hashes of its states. What
 * touches the game's managers goes through Application().Do, so that it happens within this
 * device's application. Each NextFrame lets the player act and then steps the application. When
 * the game wants to load another match, PlayElsewhere looks for a new room; m_isOut is set once
 * the menu loads, joining fails or Leave is called.
 */
#include "apps/simulate/SimulatedPlayer.h"

#include "engine/json/JSON.h"
#include "game/bots/BotController.h"
#include "game/data/BalancingManager.h"
#include "game/online/RealtimeManager.h"
#include "game/online/ToyRoomController.h"

using namespace Game;

namespace
{

// Writes the tried values into the built-in balancing data: the settings become JSON, values are
// replaced in the first version's first entry of "ab_versions", and the result is loaded back.
// Without settings, the game's data stays untouched.
void Use(std::span<const TriedSetting> settings)
{
    if (settings.empty())
        return;
    BalancingData data;
    data.LoadBuiltIn();
    data.RemoveDataNotForVersion(ClientVersion::Current());
    Engine::JsonValue versions = data.Settings().Serialize();
    const auto firstOf = [](Engine::JsonValue& list) -> Engine::JsonDictionary&
    { return *list.As<Engine::JsonList>()->front().As<Engine::JsonDictionary>(); };
    Engine::JsonValue& values = firstOf(firstOf(versions)["ab_versions"])["balancing_settings"];
    for (const TriedSetting& setting : settings)
    {
        Engine::JsonValue* value = values.As<Engine::JsonDictionary>()->Find(setting.m_name);
        // A misspelt name ends the run with an error instead of adding a setting that nothing
        // reads.
        if (!value)
            throw std::invalid_argument("there is no setting " + setting.m_name);
        // Only the first value is used. A text setting takes it as it stands, others parse it as
        // JSON, so "4" becomes a number.
        const std::string& tried = setting.m_values.front();
        *value = value->Kind() == Engine::JsonKind::Text ? tried : Engine::JSON::Parse(tried);
    }
    data.LoadSettings(versions);
    BalancingManager::Instance()->Use(std::move(data));
}

} // namespace

SimulatedPlayer::SimulatedPlayer(
    World& world, std::int64_t userId, std::string alias, int index, std::uint64_t seed, const Skill* skill,
    std::span<const TriedSetting> settings, std::filesystem::path dataFolder, StateHashes::Listener hashes)
    : m_game(
          {.m_userId = PlayerId(userId),
           .m_alias = std::move(alias),
           .m_roomServers = world.Servers(),
           .m_clock = world.Clock(),
           .m_dataFolder = std::move(dataFolder),
           .m_randomSeed = seed},
          world.Connect(index)),
      m_player(m_game.Simulation(), *m_game.Application().Do([] { return BotController::Instance(); })),
      m_hashes(*m_game.Application().Do([] { return RealtimeManager::Instance(); }), std::move(hashes))
{
    if (skill)
        m_aimingPlayer.emplace(m_game.Simulation(), *skill, seed);
    // Before Start, so the game starts with the tried values.
    m_game.Application().Do([settings] { Use(settings); });
    m_game.Start();
    m_game.Application().Do(
        [this]
        {
            // The handlers below keep a pointer to this object, so it must not move while they can
            // be called.
            m_game.Simulation().Session()->StartRecordingSession(m_hashes);
            ToyRoomController::Instance().OnLoadMenu().Add([this](bool) { m_isOut = true; });
            ToyRoomController::Instance().OnLoadMatch().Add([this](GameMode mode) { PlayElsewhere(mode).Forget(); });
        });
}

Engine::Task<> SimulatedPlayer::PlayElsewhere(GameMode mode)
{
    ToyRoomController::Instance().OnPop();
    // Joining a new room keeps the player in, even if the menu had set the flag meanwhile.
    m_isOut = !co_await m_game.JoinRoom(mode);
}

void SimulatedPlayer::Leave()
{
    m_game.Application().Do([] { ToyRoomController::Instance().SilentDisconnect(); });
    m_isOut = true;
}

void SimulatedPlayer::NextFrame()
{
    // Acts before the step, so that a shot queued now is there for this frame.
    m_game.Application().Do([this] { m_aimingPlayer ? m_aimingPlayer->Update() : m_player.Update(); });
    m_game.Application().Step();
}
