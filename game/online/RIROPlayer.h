#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/objects/GameObject.h"
#include "game/profile/Customization.h"
#include "game/rooms/IRealtimeLayerCallbacks.h"

namespace Game
{

// An asset of a cosmetic item, and the hash of the reference that it was loaded by.
template<class T>
struct LoadedCosmetic
{
    Engine::Ref<T> m_resource;
    std::int32_t m_hash = 0;
};

// A player as others see them: a name and cosmetic items. Players in a room send this to each other as JSON.
struct RIROPlayer
{
    static constexpr std::int32_t NoSlot = -1;

    // Reads what another player sent, except for the id, which only the room can vouch for. Invalid data is logged, and
    // changes nothing.
    void Import(std::string_view json, std::int32_t maxAliasLength);
    // Trims the name, and cuts it to `maxLength` 16-bit units. An empty one is replaced by the id.
    void SetAlias(std::string_view alias, std::int32_t maxLength);

    void Visit(Engine::Archive& archive);

    PlayerId m_orvaneId; // A bot's is the number of its slot.
    std::string m_alias = "Alias";
    std::int32_t m_flagId = Customization::DEFAULT_ID;
    std::int32_t m_ballId = Customization::DEFAULT_ID;
    std::int32_t m_ballTrailId = Customization::DEFAULT_ID;
    std::int32_t m_goalVfxId = Customization::DEFAULT_ID;

    // Not sent.
    bool m_isLocal = false;
    std::int32_t m_playerSlot = NoSlot; // In the match.
    LoadedCosmetic<Engine::Sprite> m_playerIcon;
    LoadedCosmetic<Engine::GameObject> m_goalVfx;
    LoadedCosmetic<Engine::Material> m_flagMaterial;
    LoadedCosmetic<Engine::Texture> m_flagTexture;
    LoadedCosmetic<Engine::Sprite> m_flagIcon;
};

// A player joined or left the room, or changed their data.
struct RIROPlayerEvent
{
    using PlayerEvent = Realtime::PlayerDataChange;

    PlayerEvent m_eventType;
    PlayerId m_playerId;
    const Realtime::PlayerEventData& m_data;
};

} // namespace Game
