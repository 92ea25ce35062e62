#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/objects/GameObject.h"
#include "game/profile/Customization.h"
#include "game/rooms/IRealtimeLayerCallbacks.h"

namespace Game
{

// A piece of a cosmetic item, once it is loaded, and the field that names it.
template<class T>
struct LoadedCosmetic
{
    Engine::Ref<T> m_resource;
    std::int32_t m_hash = 0;
};

// Who a player is to the others in the room: a name and what they wear. Players tell each other as JSON.
struct RIROPlayer
{
    static constexpr std::int32_t NoSlot = -1;

    // What another player sent. Their id stays: the room knows better who they are. Data that makes no sense is
    // reported and changes nothing.
    void Import(std::string_view json, std::int32_t maxAliasLength);
    // Fits a name to be shown, of so many 16-bit units; without one, the id serves.
    void SetAlias(std::string_view alias, std::int32_t maxLength);

    void Visit(Engine::Archive& archive);

    PlayerId m_orvaneId; // A bot's is the number of its slot.
    std::string m_alias = "Alias";
    std::int32_t m_flagId = Customization::DEFAULT_ID;
    std::int32_t m_ballId = Customization::DEFAULT_ID;
    std::int32_t m_ballTrailId = Customization::DEFAULT_ID;
    std::int32_t m_goalVfxId = Customization::DEFAULT_ID;

    // For this device only.
    bool m_isLocal = false;
    std::int32_t m_playerSlot = NoSlot; // In the match.
    LoadedCosmetic<Engine::Sprite> m_playerIcon;
    LoadedCosmetic<Engine::GameObject> m_goalVfx;
    LoadedCosmetic<Engine::Material> m_flagMaterial;
    LoadedCosmetic<Engine::Texture> m_flagTexture;
    LoadedCosmetic<Engine::Sprite> m_flagIcon;
};

// News of a player in the room.
struct RIROPlayerEvent
{
    using PlayerEvent = Realtime::PlayerDataChange;

    PlayerEvent m_eventType;
    PlayerId m_playerId;
    const Realtime::PlayerEventData& m_data;
};

} // namespace Game
