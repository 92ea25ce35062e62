#include "tests/game/online/support/OnlineGame.h"

#include "engine/objects/Scene.h"
#include "engine/scenes/Assets.h"
#include "engine/time/Clock.h"
#include "game/online/LatencyTracker.h"
#include "game/online/ToyRoomController.h"

namespace Game
{

OnlineGame::OnlineGame(std::int64_t userId, std::shared_ptr<Engine::VirtualClockSource> clock, const AddLayer& addLayer)
    : m_simulation(ShippedContent(), m_rules, m_bots, m_localGame, TestConfig),
      m_application(
          {.m_clock = std::move(clock),
           .m_assets = std::make_shared<Engine::FolderSource>("content"),
           .m_randomSeed = std::uint64_t(userId),
           .m_repeatable = true})
{
    m_localGame.m_localPlayer.SignIn(PlayerId(userId), " Player " + std::to_string(userId));
    const Engine::Context::Scope current(m_application.GetContext());
    m_console = std::make_unique<Engine::ConsoleCapture>();
    Engine::GameObject& object = Engine::GameObject::CreateDetached("Realtime");
    addLayer(object);
    m_realtime = &object.AddComponent<RealtimeManager>();
    m_realtime->m_config = Engine::LoadResource<Realtime::RealtimeConfig>("Realtime/RealtimeConfig");
    m_realtime->m_simulator = &m_simulation;
    m_realtime->m_localPlayer = &m_localGame.m_localPlayer;
    m_realtime->m_services = &m_services;
    m_realtime->m_players = RIROPlayerManager::Instance();
    m_realtime->m_latency = LatencyTracker::Instance();
    object.Place(Engine::SceneList::Current().Active());
    ToyRoomController::Instance().Follow(*m_realtime);
}

Engine::Task<bool> OnlineGame::ShowIssue(ConnectionIssue issue)
{
    m_issues.push_back(std::move(issue));
    while (m_isReading)
        co_await Engine::NextFrame();
    const bool answer = !m_answers.empty() && m_answers.front();
    if (!m_answers.empty())
        m_answers.pop_front();
    co_return answer;
}

OnlineGame::~OnlineGame()
{
    m_application.Do([this] { m_console.reset(); });
}

LoneGame::LoneGame() : LoneGame(std::make_shared<Engine::VirtualClockSource>()) {}

LoneGame::LoneGame(std::shared_ptr<Engine::VirtualClockSource> clock)
    : OnlineGame(100, clock, [](Engine::GameObject& object) { object.AddComponent<TestLayer>(); }),
      m_clock(std::move(clock))
{
}

void LoneGame::Step()
{
    m_clock->Advance(std::chrono::milliseconds(20));
    m_layer->AdvanceMatch(20);
    m_application.Step();
}

void LoneGame::Run(float seconds)
{
    for (const double end = Now() + double(seconds); Now() < end;)
        Step();
}

bool LoneGame::Await(const Engine::Task<bool>& request, float seconds)
{
    for (const double end = Now() + double(seconds); !request.IsComplete() && Now() < end;)
        Step();
    return request.Result();
}

double LoneGame::Now() const
{
    return Engine::Clock::Current().RealtimeSinceStartup();
}

} // namespace Game
