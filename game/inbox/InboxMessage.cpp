#include "game/inbox/InboxMessage.h"

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "game/customization/CustomizationUtils.h"
#include "game/utils/ServerTime.h"
#include "packages/core/text/DateTimeExtensions.h"

namespace Game
{

namespace
{

struct Item
{
    std::int32_t m_type = PrizeInstance::NONE;
    std::int32_t m_id = PrizeInstance::NONE;
};

std::string_view FieldOf(BoostType boost)
{
    switch (boost)
    {
    case BoostType::Speed:
        return "Speed Boosts";
    case BoostType::Wings:
        return "Wing Boosts";
    case BoostType::Bounce:
        return "Bounce Boosts";
    case BoostType::None:
    case BoostType::MAX:
        break;
    }
    throw std::out_of_range("No boost");
}

// What stands in a message. content/Backend/Inbox.json has an example.
struct Payload
{
    std::int32_t m_type = 0;
    std::int32_t m_icon = 0;
    std::string m_title;
    std::string m_text;
    std::string m_link;
    BoostCounts m_boosts;
    std::int32_t m_levels = 0;
    std::int32_t m_coins = 0;
    Item m_item;
    Item m_itemOfParts;
    std::int32_t m_parts = 0;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("type", m_type);
        archive.Field("Icon", m_icon);
        archive.Field("title", m_title);
        archive.Field("text", m_text);
        archive.Field("External Link", m_link);
        for (const BoostType boost : AllBoosts)
            archive.Field(FieldOf(boost), m_boosts[boost]);
        archive.Field("Player Levels", m_levels);
        archive.Field("Currency Quantity", m_coins);
        archive.Field("Customisation Type", m_item.m_type);
        archive.Field("Customisation ID", m_item.m_id);
        archive.Field("Duplicates Type", m_itemOfParts.m_type);
        archive.Field("Duplicates ID", m_itemOfParts.m_id);
        archive.Field("Duplicates Quantity", m_parts);
    }
};

struct Letter
{
    Payload m_data;

    void Visit(Engine::Archive& archive) { archive.Require("data", m_data); }
};

Payload Read(const Engine::JsonDictionary& data, bool isByStaff)
{
    const Engine::JsonValue written = Engine::JsonDictionary{{"data", data}};
    Engine::JsonRecordReader reader(written, isByStaff);
    Letter letter;
    letter.Visit(reader);
    return letter.m_data;
}

RewardInstance ReadReward(const Payload& payload)
{
    std::vector<PrizeInstance> prizes;
    const auto add = [&prizes](int quantity, auto create)
    {
        if (quantity > 0)
            prizes.push_back(create(quantity));
    };
    const auto addItem = [&prizes](PrizeType prize, const Item& item, int quantity)
    {
        if (item.m_type < 0 || item.m_id < 0 || quantity <= 0)
            return;
        const Customization customization{CustomizationType(item.m_type), item.m_id};
        const bool isPart = prize == PrizeType::Duplicate;
        prizes.push_back(
            {prize, item.m_type, item.m_id, quantity, CustomizationUtils::GetANXString(customization, isPart)});
    };
    for (const BoostType boost : AllBoosts)
        add(payload.m_boosts[boost], [boost](int quantity) { return Prizes::Boost(boost, quantity); });
    add(payload.m_levels, Prizes::PlayerLevel);
    addItem(PrizeType::Customisation, payload.m_item, 1);
    add(payload.m_coins, Prizes::SoftCurrency);
    addItem(PrizeType::Duplicate, payload.m_itemOfParts, payload.m_parts);
    return RewardInstance(prizes);
}

// What players would see, but could do nothing with.
void CheckSense(const Payload& payload, const RewardInstance& reward)
{
    using enum InboxMessageData::MessageType;
    const auto require = [](bool isRight, const char* fault)
    {
        if (!isRight)
            throw std::invalid_argument(std::string("data: ") + fault);
    };
    const auto type = InboxMessageData::MessageType(payload.m_type);
    require(Gift <= type && type <= ExternalLinkAndGift, "the type is none from 1 to 5");
    require(0 <= payload.m_icon && payload.m_icon <= int(InboxMessageData::MessageIcon::Link), "there is no such Icon");
    require(type != Gift || reward.IsNotEmpty(), "type 1 brings a gift");
    require(type != ExternalLink || !payload.m_link.empty(), "type 4 needs an External Link");
    require(type != ExternalLinkAndGift || (reward.IsNotEmpty() && !payload.m_link.empty()), "type 5 needs both");
    const auto isBelowZero = [](int quantity) { return quantity < 0; };
    require(
        std::ranges::none_of(payload.m_boosts.m_values, isBelowZero) &&
            std::ranges::none_of(std::array{payload.m_levels, payload.m_coins, payload.m_parts}, isBelowZero),
        "nothing can be given below 0 times");
    const auto isWhole = [](const Item& item) { return (item.m_type < 0) == (item.m_id < 0); };
    require(isWhole(payload.m_item) && isWhole(payload.m_itemOfParts), "an item needs both its Type and its ID");
    require((payload.m_itemOfParts.m_id >= 0) == (payload.m_parts > 0), "parts need their item and their Quantity");
}

} // namespace

InboxMessageData::InboxMessageData(const Orvane::Message& message, bool isByStaff)
{
    const Payload payload = Read(message.m_data.value(), isByStaff);
    m_type = MessageType(payload.m_type);
    m_icon = MessageIcon(payload.m_icon);
    m_externalLink = payload.m_link;
    m_title = payload.m_title;
    m_body = payload.m_text;
    m_reward = ReadReward(payload);
    if (isByStaff)
        CheckSense(payload, m_reward);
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
