#pragma once

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/ClockSource.h"
#include "game/online/NoOnlineServices.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "tests/game/match/support/TestMatch.h"
#include "tests/game/online/support/TestLayer.h"

namespace Game
{

// One player's device, without screens, on a virtual clock.
class OnlineGame : private IConnectionScreens, private IBackEnd, private IInterstitials
{
public:
    using AddLayer = std::function<void(Engine::GameObject&)>;

    OnlineGame(std::int64_t userId, std::shared_ptr<Engine::VirtualClockSource> clock, const AddLayer& addLayer);
    ~OnlineGame();

    RIROSimulation& Simulation() { return m_simulation; }
    TestLocalGame& LocalGame() { return m_localGame; }
    TestRules& Rules() { return m_rules; }

private:
    Engine::Task<bool> ShowIssue(ConnectionIssue issue) override;
    InputBlock BlockInput(std::string_view, bool) override { return {}; }
    bool IsReady() const override { return m_isBackEndReady; }
    void Cache(std::string_view) override {}
    Engine::Task<> Play(std::string_view, std::string_view) override { co_return; }
    bool IsShowing() const override { return m_isShowingInterstitial; }

    NoErrorReports m_reports;
    OnlineServices m_services{*this, *this, *this, m_reports};
    TestRules m_rules;
    TestBots m_bots;
    TestLocalGame m_localGame;
    RIROSimulation m_simulation;

public:
    Engine::Application m_application;
    std::unique_ptr<Engine::ConsoleCapture> m_console;
    RealtimeManager* m_realtime = nullptr;

    // What the player was told, with their answers: whether to try again. Without one they give up.
    std::deque<bool> m_answers;
    std::vector<ConnectionIssue> m_issues;
    bool m_isReading = false; // And answers later.

    bool m_isBackEndReady = true;
    bool m_isShowingInterstitial = false;
};

// The game of the player 100, alone with a room service that does what the test says, and current for all of the test.
class LoneGame : public OnlineGame
{
public:
    LoneGame();

    void Run(float seconds);
    // What a request comes to.
    bool Await(const Engine::Task<bool>& request, float seconds = 60);
    double Now() const;

private:
    void Step();

    std::shared_ptr<Engine::VirtualClockSource> m_clock;
    Engine::Context::Scope m_current{m_application.GetContext()};

public:
    TestLayer* m_layer = m_realtime->GetComponent<TestLayer>();

private:
    explicit LoneGame(std::shared_ptr<Engine::VirtualClockSource> clock);
};

} // namespace Game
