#pragma once

#include "engine/device/Device.h"
#include "engine/time/ClockSource.h"
#include "game/adverts/LiveAdverts.h"
#include "game/start/RiroGame.h"
#include "packages/script/Player.h"
#include "services/phone/Phone.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/services/backend/TestBackEnd.h"

#include <gtest/gtest.h>

namespace Game
{

// The game on a phone, up to where a player would see the menu. The question of the game itself is answered as a test
// says.
class AdvertsTest : public testing::Test, private Privacy::IConsentFlow
{
protected:
    // Without a network there are placeholders.
    explicit AdvertsTest(bool hasNetwork = true)
        : m_adverts(
              m_phone.m_consent, hasNetwork ? &m_phone.m_adverts : nullptr, m_phone.m_adverts, *this, AbsentAnalytics())
    {
        m_backEnd.Serve(m_game.Application());
        m_phone.Install(m_game.Application());
        Engine::Device& device = m_game.Application().Do([]() -> Engine::Device& { return Engine::Device::Current(); });
        device.m_platform = Engine::Platform::Android;
        m_isConnected = &device.m_isConnected;
        m_country = &device.m_country;
    }

    void Step(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += 0.05F)
            StepOnce();
    }
    template<class T>
    T Await(const Engine::Task<T>& task)
    {
        while (!task.IsComplete())
            StepOnce();
        return task.Result();
    }
    // While the player does something, see packages/script/Script.h.
    void Start(std::string_view script = {})
    {
        const Engine::Task<bool> starting = m_game.Application().Do([this] { return m_game.StartManagers(); });
        if (!script.empty())
            Do(script);
        ASSERT_TRUE(Await(starting));
        Step(1);
    }
    void Do(std::string_view script)
    {
        const Engine::Task<> doing =
            m_game.Application().Do([&] { return Script::Play(Script::Read(script), [] { return std::string(); }); });
        while (!doing.IsComplete())
            StepOnce();
        doing.Result();
    }

    // As analytics get it.
    std::string AdvertisingId()
    {
        return m_game.Application().Do([this] { return m_adverts.m_consent.GetConsent().m_advertisingId; });
    }
    const Phones::AdNetwork::Knowledge& Known() const { return m_phone.m_adverts.WhatIsKnown(); }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Backend::TestBackEnd m_backEnd{*m_clock};
    Rooms::LocalServer m_rooms{*m_clock};
    Phones::Phone m_phone;
    LiveAdverts m_adverts;
    RiroGame m_game{
        {.m_backEnd = m_backEnd.Deployment(),
         .m_clock = m_clock,
         .m_live = {.m_advertising = m_adverts.m_advertising, .m_consent = m_adverts.m_consent}},
        [this](const std::string&) { return m_rooms.Open(); }};

    bool* m_isConnected;
    std::string* m_country;
    Privacy::ConsentFlowResult m_answer = Privacy::ConsentFlowResult::None;
    int m_questions = 0; // By the game itself.

private:
    void StepOnce()
    {
        m_clock->Advance(std::chrono::milliseconds(50));
        m_rooms.Update();
        m_game.Application().Step();
    }

    Engine::Task<Privacy::ConsentFlowResult> DoConsentFlow(Privacy::ConsentContext /*context*/) override
    {
        ++m_questions;
        return Engine::CompletedTask(m_answer);
    }
};

} // namespace Game
