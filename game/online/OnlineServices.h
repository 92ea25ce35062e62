#pragma once

#include "engine/async/Task.h"
#include "game/rooms/RequestResult.h"

#include <functional>
#include <memory>
#include <string>

namespace Game
{

// What meeting others in a room asks of the rest of the game. Whoever provides one of these sets it here. By default
// all is well and nobody looks, so that matches run without a back-end and without screens.
struct OnlineServices
{
    static OnlineServices& Current(); // The application's own.

    bool m_isBackEndReady = true;

    struct ConnectionIssue
    {
        Realtime::ErrorCode m_error;
        bool m_canRetry = false; // Besides giving up.
        std::string m_debugMessage{};
    };
    // Tells the player. Ends with whether they want to try again.
    std::function<Engine::Task<bool>(ConnectionIssue)> m_showConnectionIssue;

    // For analytics.
    std::function<void(std::string_view errorType, std::string_view errorReason)> m_reportError;

    // Keeps the player from doing anything until the answer is gone.
    using InputBlock = std::shared_ptr<const void>;
    std::function<InputBlock(std::string_view reason, bool showLoadingSpinner)> m_blockInput;

    std::function<bool()> m_isShowingInterstitial;

    OnlineServices();
};

} // namespace Game
