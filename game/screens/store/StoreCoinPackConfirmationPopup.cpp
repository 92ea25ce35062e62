/*
 * Plays the arrival of coins that are already in the balance. OnPush sets the counter back by the
 * pack's amount, OnEnter sends the coins off, and OnUpdate closes the popup after a delay in which
 * no coins fly and no message shows.
 */
#include "game/screens/store/StoreCoinPackConfirmationPopup.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/economy/Economy.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/widgets/GainFlows.h"
#include "game/store/PurchasePopups.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<StoreCoinPackConfirmationPopup> s_type;
} // namespace

Engine::Task<> StoreCoinPackConfirmationPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    const auto* pack = context.UserDataOrNull<CoinPackContext>();
    if (!pack)
        co_return ClosePopup();
    m_amount = pack->m_coins;
    m_quantityText->UpdateParameters({std::int64_t(m_amount)});
    const auto picture = std::ranges::find(m_pictures, pack->m_rewardID, &Picture::m_rewardID);
    if (picture != m_pictures.end())
        m_icon->SetSprite(picture->m_sprite.Get());
    // With 500 coins after a pack of 100 the counter starts at 400, and the flight makes up the
    // rest.
    m_coinDisplay->SetCurrentValue(Game().m_economy.m_currency.Coins() - m_amount);
}

Engine::Task<> StoreCoinPackConfirmationPopup::OnEnter(Flow::FlowContext& context)
{
    // Taking the amount out leaves 0, so entering again doesn't play the flight twice.
    if (m_amount > 0)
        Find<CoinGainFlow>()->PlayerGainedCoins(std::exchange(m_amount, 0), m_icon->GetTransform());
    m_landedTime = Engine::Clock::Current().Time();
    return RIROPopup::OnEnter(context);
}

void StoreCoinPackConfirmationPopup::OnUpdate()
{
    const double now = Engine::Clock::Current().Time();
    // The time moves along while coins fly or a message is up, so the delay starts over after
    // either. With the last such frame at 10.0 and a delay of 2.5, the popup closes on the first
    // update after 12.5 that falls outside a transition.
    if (!Find<CoinGainFlow>()->HasCompleted() || Game().m_messages.IsShowing()) // Over it.
        m_landedTime = now;
    else if (m_landedTime > 0 && now - m_landedTime > m_closeDelay && !Flow().IsTransitioning())
        ClosePopup();
}

void StoreCoinPackConfirmationPopup::Picture::Visit(Engine::Archive& archive)
{
    archive.Field("RewardID", m_rewardID);
    archive.Field("Sprite", m_sprite);
}

void StoreCoinPackConfirmationPopup::Describe(Engine::TypeBuilder<StoreCoinPackConfirmationPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &StoreCoinPackConfirmationPopup::m_icon, &StoreCoinPackConfirmationPopup::m_pictures,
        &StoreCoinPackConfirmationPopup::m_quantityText, &StoreCoinPackConfirmationPopup::m_coinDisplay,
        &StoreCoinPackConfirmationPopup::m_closeDelay>();
}

} // namespace Game
