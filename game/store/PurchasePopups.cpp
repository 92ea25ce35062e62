#include "game/store/PurchasePopups.h"

#include "engine/async/FrameLoop.h"

namespace Game
{

namespace
{

template<class Context>
Engine::Task<bool> Ask(IPopups& popups, const char* trigger, Context makeContext)
{
    const auto answer = std::make_shared<std::optional<bool>>();
    popups.Open(trigger, makeContext(PopupAnswer(answer)));
    co_await Engine::Until([&answer] { return answer->has_value(); });
    co_return **answer;
}

} // namespace

Engine::Task<bool> AskForPurchase(IPopups& popups, RIROStoreProduct product)
{
    return Ask(
        popups, "PurchaseConfirmationPopup",
        [&product](PopupAnswer answer) {
            return PurchaseConfirmationContext{std::move(product), std::move(answer)};
        });
}

Engine::Task<> ShowPurchaseMessage(IPopups& popups, PurchaseMessageContext::PurchaseState state)
{
    co_await Ask(
        popups, "PurchaseMessagePopup",
        [state](PopupAnswer answer) {
            return PurchaseMessageContext{state, std::move(answer)};
        });
}

} // namespace Game
