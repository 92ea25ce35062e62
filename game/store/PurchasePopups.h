#pragma once

#include "game/economy/EconomyServices.h"
#include "game/liveservices/RIROIAPManager.h"

#include <functional>
#include <memory>

namespace Game
{

// How a popup tells whoever has opened it that the player has closed it. Copies are one answer. When none is left, it
// counts as "no", so that nobody waits for a popup that is gone.
class PopupAnswer
{
public:
    // Calls it at most once, with what the player says.
    explicit PopupAnswer(std::shared_ptr<std::optional<bool>> answer)
        : m_answer(
              answer.get(),
              [answer](std::optional<bool>* given)
              {
                  if (!*given)
                      *given = false;
              })
    {
    }

    // Only the first one counts.
    void Give(bool continues) const
    {
        if (!*m_answer)
            *m_answer = continues;
    }

private:
    std::shared_ptr<std::optional<bool>> m_answer;
};

// What the popups of the store are opened with. They take input while they are open, though nothing else may.

// "PurchaseConfirmationPopup": whether the player wants to go on.
struct PurchaseConfirmationContext
{
    RIROStoreProduct m_product;
    PopupAnswer m_answer;
};

// "PurchaseMessagePopup".
struct PurchaseMessageContext
{
    enum class PurchaseState
    {
        Unknown = 0,
        GeneralSuccess = 1,
        GeneralFailure = 2,
        CoinFailure = 3, // Not enough of them.
        RestoreSuccess = 4,
        PreRegisterGift = 5,
        PaymentPending = 6
    };

    PurchaseState m_state;
    std::optional<PopupAnswer> m_answer = {}; // None when nobody waits.
};

// "CoinPackConfirmationPopup".
struct CoinPackContext
{
    std::string m_rewardID;   // Of the pack.
    std::int32_t m_coins = 0; // That it has brought. Who pays late gets what it had when they ordered.
};

// These end when the player has closed the popup.
Engine::Task<bool> AskForPurchase(IPopups& popups, RIROStoreProduct product);
Engine::Task<> ShowPurchaseMessage(IPopups& popups, PurchaseMessageContext::PurchaseState state);

} // namespace Game
