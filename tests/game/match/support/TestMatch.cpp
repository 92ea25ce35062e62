#include "tests/game/match/support/TestMatch.h"

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/Assets.h"
#include "game/data/BalancingManager.h"
#include "game/match/StateCheck.h"

namespace Game
{

using InputType = PlayerInput::InputType;

const MatchContent& ShippedContent()
{
    static const MatchContent Content = []
    {
        Engine::Application application;
        const Engine::Context::Scope current(application.GetContext());
        const Engine::ConsoleCapture console;
        Engine::Assets::Current().SetSource(std::make_shared<Engine::FolderSource>("content"));
        return MatchContent::Load(*BalancingManager::Instance());
    }();
    return Content;
}

TestRules::TestRules()
{
    m_timings.m_levelEndPeriodAfterGoal = 8;
    m_timings.m_nextLevelWaitPeriod = 1;
    m_timings.m_waitForPlayersTime = 1;
    m_timings.m_levelDuration = 20;
    m_timings.m_lobbyPlayerJoinTime = 1;
    m_timings.m_lobbyBotFillTime = 1;
    m_timings.m_finalResultsMaxWaitTime = 1;
    m_bots.m_initialBotCount = 6;
    m_bots.m_minRealPlayerThreshold = 6;
    m_bots.m_maxRealPlayerThreshold = 8;
    m_bots.m_botLifetimeInRounds = 3;
    m_bots.m_replaceLeavingPlayersWithBots = true;
}

PlayerInput TestBots::GetBotInputAtFrame(const Match& match, int slot, Frame frame)
{
    const Ball& ball = match.Balls()[std::size_t(slot)];
    std::mt19937 random(unsigned(int(frame) * 8 + slot) ^ match.State().m_levelShuffleSeed);
    const std::optional<PlayerInput> action = RandomAction(random, ball);
    PlayerInput input;
    if (ball.m_entry != InputType::Idle)
        input = PlayerInput::Of(ball.m_entry, ball.m_entrySubFrame, ball.Body());
    else if (action)
    {
        input = PlayerInput::Of(action->m_type, TestConfig.m_substeps.ToSubFrames(frame), ball.Body());
        input.m_velocity = action->m_velocity;
        input.m_boostType = action->m_boostType;
    }
    return input;
}

Engine::Task<LevelOverrideData> TestLocalGame::LoadLevel(const LevelOverrideData& level, Engine::CancellationToken)
{
    const LevelOverrideData loaded = level;
    co_await m_wait();
    co_return loaded;
}

std::optional<PlayerInput> RandomAction(std::mt19937& random, const Ball& ball)
{
    PlayerInput action;
    const unsigned choice = random() % 16;
    if (choice > 1 || !ball.IsVisible() || ball.HasPendingHit())
        return std::nullopt;
    action.m_type = choice == 0 ? InputType::Hit : InputType::BoostChanged;
    action.m_boostType = BoostType(random() % unsigned(BoostType::MAX));
    const auto part = [&random] { return float(random() % 201) / 100 - 1; };
    const float strength = float(5 + random() % 106);
    const Engine::Vector3 aim{part(), 0, part()};
    const Engine::Vector3 toGoal = ball.GetMatch().CurrentLevel().m_goal - ball.Body().m_position;
    action.m_velocity = strength * Engine::Normalised(aim + Engine::Normalised(Engine::Vector3{toGoal.x, 0, toGoal.z}));
    return action;
}

TestMatch::TestMatch(unsigned seed, GameMode mode, ILocalGame::MatchOptions options, const MatchContent& content)
{
    m_localGame.m_options = std::move(options);
    for (auto* simulation : {&m_simulation, &m_other})
    {
        *simulation = std::make_unique<RIROSimulation>(content, m_rules, m_bots, m_localGame, TestConfig);
        (*simulation)->GetMatch().m_eventHandler = &m_effects;
    }
    for (int i = 0; i <= TestConfig.m_maxPredictionFrames; ++i)
        m_frames.emplace_back(TestConfig);
    m_simulation->InitialiseNewGameState(int(mode));
    State().m_random = MatchRandom(seed);
}

PlayerInput TestMatch::InputOf(int slot)
{
    return PlayerInput::Decode(FrameAt(m_frameNumber).m_playerInputData[std::size_t(slot)].m_data.Bytes());
}

Rollback::PlayerData TestMatch::PlayerOf(int slot)
{
    return {std::to_string(100 + slot), {5, 4, 3}, slot, 10, "Player " + std::to_string(slot)};
}

void TestMatch::PlayFrame()
{
    Rollback::RollbackFrame& frame = FrameAt(++m_frameNumber);
    frame.m_frameNumber = m_frameNumber;
    frame.ClearEvents();
    m_simulation->SaveGameState(frame.m_gameStateData);
    if (m_frameNumber > Frame(0))
        frame.m_playerSlots = FrameAt(m_frameNumber - Frame(1)).m_playerSlots;
    frame.m_playerEvents = std::exchange(m_events, {});
    for (const Rollback::PlayerChange& change : frame.m_playerEvents)
        if (change.m_event == Rollback::PlayerEvent::Add)
            frame.m_playerSlots.AddPlayer(change.m_player.m_playerId);
        else
            frame.m_playerSlots.RemovePlayer(change.m_player.m_playerId, m_frameNumber);
    frame.m_hostEvent.Fill([this](ByteWriter& writer) { m_hostEvent.Save(writer); });
    m_hostEvent = {};

    for (int slot = 0; slot < TestConfig.m_maxPlayerSlots; ++slot)
    {
        Rollback::RollbackInput& input = frame.m_playerInputData[std::size_t(slot)];
        input.SetNoInput();
        if (frame.m_playerSlots[slot].empty())
            continue;
        m_localGame.m_localPlayer.SignIn(*PlayerId::Parse(frame.m_playerSlots[slot]), "");
        if (const auto action = m_inputs.extract(slot))
            m_simulation->QueueAction(action.mapped());
        m_simulation->SaveLocalInputState(input, slot);
    }
    Simulate(frame);
    m_effects.ProcessAndDispatchEvents(TestConfig.m_substeps.ToSubFrames(frame.m_frameNumber), std::nullopt);
}

void TestMatch::Simulate(Rollback::RollbackFrame& frame)
{
    m_simulation->LoadInputStates(frame.m_playerInputData);
    m_simulation->LoadHostEvent(frame.m_hostEvent);
    m_simulation->ApplyHostEvent(m_history, frame);
    const SubFrame end = TestConfig.m_substeps.ToSubFrames(frame.m_frameNumber + Frame(1));
    for (SubFrame substep = TestConfig.m_substeps.ToSubFrames(frame.m_frameNumber); substep < end; ++substep)
    {
        m_effects.SetCurrentSubstepFrameNumber(substep);
        m_simulation->AdvanceFrame(frame, substep);
    }
}

void TestMatch::PlayRandomFrame(std::mt19937& random)
{
    for (const PlayerState& player : State().m_players.Humans())
        if (player.IsActive() && State().m_phase == GamePhase::Loading && !player.m_isReady)
            Act(player.m_slotIndex, {.m_type = InputType::Ready});
        else if (const auto action = RandomAction(random, BallOf(player.m_slotIndex)))
            Act(player.m_slotIndex, *action);
    PlayFrame();
}

void TestMatch::PlaySeconds(double seconds)
{
    for (int i = int(m_simulation->GetMatch().Time().SecondsToFrameNumber(seconds)); i >= 0; --i)
        PlayFrame();
}

bool TestMatch::PlayUntil(const std::function<bool()>& isDone, double seconds)
{
    for (int i = int(m_simulation->GetMatch().Time().SecondsToFrameNumber(seconds)); i >= 0 && !isDone(); --i)
        PlayFrame();
    return isDone();
}

std::string TestMatch::PlayAgain(int frames, bool elsewhere)
{
    std::vector<Rollback::ByteField> fields;
    Rollback::RollbackDataBuffer again(TestConfig.m_maxGameStateBufferCapacity);
    Rollback::RollbackDataBuffer expected(TestConfig.m_maxGameStateBufferCapacity);
    again.NameFields(fields);
    m_simulation->SaveGameState(expected);
    if (elsewhere)
        std::swap(m_simulation, m_other);

    const Frame first = m_frameNumber + Frame(1 - frames);
    m_simulation->LoadGameState(FrameAt(first).m_gameStateData);
    if (elsewhere && !IsPossible(m_simulation->GetMatch(), TestConfig.m_substeps.ToSubFrames(first)))
        return Engine::Format("frame {0} would be refused", first);
    for (Frame number = first; number <= m_frameNumber + Frame(1); ++number)
    {
        const Rollback::RollbackDataBuffer& before =
            number > m_frameNumber ? expected : FrameAt(number).m_gameStateData;
        fields.clear();
        m_simulation->SaveGameState(again);
        if (again != before)
        {
            const auto difference = std::ranges::mismatch(again.Bytes(), before.Bytes()).in1 - again.Bytes().begin();
            const auto after = std::ranges::upper_bound(
                fields, std::size_t(difference), {}, [](const auto& field) { return field.m_offset; });
            return Engine::Format(
                "frame {0}, {1} frames after going back: {2} {3}", number, number - first, (after - 1)->m_name,
                (after - 1)->m_index);
        }
        if (number <= m_frameNumber)
            Simulate(FrameAt(number));
    }
    return {};
}

} // namespace Game
