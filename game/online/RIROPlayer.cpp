#include "game/online/RIROPlayer.h"

#include "engine/text/Trim.h"
#include "engine/text/Utf16.h"
#include "game/utils/DataSerialisation.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"

namespace Game
{

namespace
{

std::u16string_view Trim(std::u16string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(Engine::WhiteSpace), text.size()));
    return text.substr(0, text.find_last_not_of(Engine::WhiteSpace) + 1);
}

// Never splits a surrogate pair.
std::u16string_view Cut(std::u16string_view text, std::size_t maxLength)
{
    if (text.size() <= maxLength)
        return text;
    const bool splitsPair = maxLength > 0 && Engine::IsHighSurrogate(text[maxLength - 1]);
    return text.substr(0, maxLength - (splitsPair ? 1 : 0));
}

} // namespace

void RIROPlayer::Import(std::string_view json, std::int32_t maxAliasLength)
{
    try
    {
        const Engine::JsonValue data = Core::ReadForeignJson(json);
        if (data.As<Engine::JsonDictionary>())
        {
            RIROPlayer player = *this;
            player.m_alias.clear();
            player.m_flagId = player.m_ballId = player.m_ballTrailId = player.m_goalVfxId = 0; // For missing fields.
            Engine::JsonRecordReader reader(data);
            player.Visit(reader);
            player.m_orvaneId = m_orvaneId;
            player.SetAlias(player.m_alias, maxAliasLength);
            *this = std::move(player);
            return;
        }
    }
    catch (const Engine::JsonError&) // A number that is no id.
    {
    }
    Core::Log::Error(LogID::PLAYER_MANAGER, "Cannot import RIROPlayer -- json is null.");
}

void RIROPlayer::SetAlias(std::string_view alias, std::int32_t maxLength)
{
    std::u16string text = Engine::ToUtf16(alias);
    if (Trim(text).empty())
        text = Engine::ToUtf16(ToText(m_orvaneId));
    m_alias = Engine::ToUtf8(Cut(Trim(text), std::size_t(maxLength)));
}

void RIROPlayer::Visit(Engine::Archive& archive)
{
    archive.Field("OrvaneID", m_orvaneId);
    archive.Field("Alias", m_alias);
    archive.Field("FlagID", m_flagId);
    archive.Field("BallID", m_ballId);
    archive.Field("BallTrailID", m_ballTrailId);
    archive.Field("GoalVFXID", m_goalVfxId);
}

} // namespace Game
