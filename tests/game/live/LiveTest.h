#pragma once

#include "engine/time/ClockSource.h"
#include "game/live/PhoneServices.h"
#include "game/start/RiroGame.h"
#include "packages/script/Player.h"
#include "services/phone/Phone.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/services/backend/TestBackEnd.h"

#include <gtest/gtest.h>

namespace Game
{

// Nothing is seen, and no question answered.
class UnseenScreens : public ILiveScreens
{
public:
    Engine::Task<bool> ShowIssue(ConnectionIssue /*issue*/) override { return Engine::CompletedTask(false); }
    InputBlock BlockInput(std::string_view /*reason*/, bool /*showLoadingSpinner*/) override { return {}; }
    void Open(std::string /*trigger*/, Flow::UserData /*context*/) override {}
    bool AreReady() const override { return true; }
    bool IsQuiet() const override { return true; }
    Engine::Task<Privacy::ConsentFlowResult> DoConsentFlow(Privacy::ConsentContext /*context*/) override
    {
        ++m_consentQuestions;
        return Engine::CompletedTask(m_consentAnswer);
    }
    bool IsSettled() const override { return true; }
    bool CanAskForSave() const override { return false; }
    bool CanStartAnew() const override { return false; }
    void AskForSave(CloudConflictData /*question*/) override {}
    Engine::Task<> ResetFlowCloudSave() override { co_return; }
    Engine::Event<>& OnToyLeft() override { return m_onToyLeft; }

    Privacy::ConsentFlowResult m_consentAnswer = Privacy::ConsentFlowResult::None;
    int m_consentQuestions = 0;

private:
    Engine::Event<> m_onToyLeft;
};

// The game with its live services on a phone, up to where a player would see the menu.
class LiveTest : public testing::Test
{
protected:
    explicit LiveTest(Engine::SystemLanguage language = Engine::SystemLanguage::English, bool hasAdverts = true)
        : m_services(ChooseSdks(hasAdverts), m_screens),
          m_game(
              {.m_backEnd = m_backEnd.Deployment(),
               .m_clock = m_clock,
               .m_language = language,
               .m_live = m_services.All()},
              [this](const std::string&) { return m_rooms.Open(); })
    {
        m_backEnd.Serve(m_game.Application());
        m_phone.Install(m_game.Application());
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
    template<class F>
    decltype(auto) DoInGame(F&& action)
    {
        return m_game.Application().Do(std::forward<F>(action));
    }
    // While the player does something, see packages/script/Script.h.
    void Start(std::string_view script = {})
    {
        const Engine::Task<bool> starting = DoInGame([this] { return m_game.StartManagers(); });
        if (!script.empty())
            Do(script);
        ASSERT_TRUE(Await(starting));
        Step(1);
    }
    void Do(std::string_view script)
    {
        Await(DoInGame([&] { return Script::Play(Script::Read(script), [] { return std::string(); }); }));
    }
    const LiveServices& Live() const { return m_game.Managers().m_live; }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Backend::TestBackEnd m_backEnd{*m_clock};
    Rooms::LocalServer m_rooms{*m_clock};
    Phones::Phone m_phone;
    UnseenScreens m_screens;
    PhoneServices m_services;
    RiroGame m_game;

private:
    Phones::Sdks ChooseSdks(bool hasAdverts)
    {
        Phones::Sdks sdks = m_phone.GetSdks();
        if (!hasAdverts)
            sdks.m_adverts = nullptr;
        return sdks;
    }
    void StepOnce()
    {
        m_clock->Advance(std::chrono::milliseconds(50));
        m_rooms.Update();
        m_game.Application().Step();
    }
};

} // namespace Game
