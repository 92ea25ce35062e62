#include "game/inbox/InboxMessage.h"

#include "engine/json/JsonValue.h"
#include "engine/objects/Values.h"
#include "game/customization/CustomizationUtils.h"
#include "game/utils/ServerTime.h"
#include "packages/core/text/DateTimeExtensions.h"

namespace Game
{

namespace
{

using Engine::JsonDictionary;

void AddItem(
    std::vector<PrizeInstance>& prizes, const JsonDictionary& data, PrizeType prize, const std::string& name,
    std::int32_t quantity)
{
    const auto type = data.Get<std::int32_t>(name + " Type", PrizeInstance::NONE);
    const auto id = data.Get<std::int32_t>(name + " ID", PrizeInstance::NONE);
    if (type < 0 || id < 0 || quantity <= 0)
        return;
    const Customization item{CustomizationType(type), id};
    prizes.push_back(
        {prize, type, id, quantity, CustomizationUtils::GetANXString(item, prize == PrizeType::Duplicate)});
}

RewardInstance ReadReward(const JsonDictionary& data)
{
    std::vector<PrizeInstance> prizes;
    const auto add = [&](const char* key, auto create)
    {
        if (const auto quantity = data.Get<std::int32_t>(key); quantity > 0)
            prizes.push_back(create(quantity));
    };
    const auto boost = [](BoostType type) { return [type](int quantity) { return Prizes::Boost(type, quantity); }; };
    add("Speed Boosts", boost(BoostType::Speed));
    add("Wing Boosts", boost(BoostType::Wings));
    add("Bounce Boosts", boost(BoostType::Bounce));
    add("Player Levels", Prizes::PlayerLevel);
    AddItem(prizes, data, PrizeType::Customisation, "Customisation", 1);
    add("Currency Quantity", Prizes::SoftCurrency);
    AddItem(prizes, data, PrizeType::Duplicate, "Duplicates", data.Get<std::int32_t>("Duplicates Quantity"));
    return RewardInstance(prizes);
}

} // namespace

InboxMessageData::InboxMessageData(const Orvane::Message& message)
{
    const JsonDictionary& data = message.m_data.value();
    m_type = MessageType(data.Get<std::int32_t>("type"));
    m_icon = MessageIcon(data.Get<std::int32_t>("Icon"));
    m_externalLink = data.Get<std::string>("External Link");
    m_title = data.Get<std::string>("title");
    m_body = data.Get<std::string>("text");
    m_reward = ReadReward(data);
    for (const auto& texts : message.m_localisation)
    {
        if (const auto title = texts.find("title"); title != texts.end())
            m_title = title->second;
        if (const auto body = texts.find("body"); body != texts.end())
            m_body = body->second;
    }
}

void InboxMessageSavedData::Visit(Engine::Archive& archive)
{
    archive.Field("GUID", m_guid);
    archive.Field("IsSeen", m_isSeen);
    archive.Field("IsRead", m_isRead);
}

std::chrono::seconds InboxMessage::GetTimeLeft() const
{
    return std::chrono::seconds(m_baseMessage->m_expiryTime - Core::ToEpochTimestamp(Utils::GetServerTime()));
}

} // namespace Game
