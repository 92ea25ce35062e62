#include "game/match/Match.h"

#include "game/match/StateArchive.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <cassert>

namespace Game
{

namespace
{

const Level& EmptyLevel()
{
    static const Level Empty;
    return Empty;
}

// ---- The saved record: the parts that other systems know by their place come first ---------------------------------

void ForEachField(MatchRandom& random, StateWriter& archive)
{
    archive("random", random.State());
}
void ForEachField(MatchRandom& random, StateReader& archive)
{
    std::uint32_t state = 0;
    archive("random", state);
    random.SetState(state);
}

template<class Archive>
void ForEachField(BoostCounts& boosts, Archive& archive)
{
    auto count = std::int32_t(AllBoosts.size());
    archive("boost count", count);
    if (count != std::int32_t(AllBoosts.size()))
        throw std::out_of_range("Unknown boosts");
    for (std::int32_t& boost : boosts.m_values)
        archive("boosts", boost);
}

template<class Archive>
void ForEachField(PlayerState& player, Archive& archive)
{
    archive("player id", player.m_orvaneId);
    archive("has left", player.m_hasLeftTheGame);
    archive("play state", player.m_currentState);
    archive("is ready", player.m_isReady);
    ForEachField(player.m_playerBoosts, archive);
    archive("level", player.m_playerLevel);
    archive("xp", player.m_playerXp);
    archive("score", player.m_playerScore);
    archive("player seed", player.m_playerRandomSeed);
    archive("name", player.m_botPersonae.m_name);
    archive("rounds alive", player.m_botPersonae.m_roundsAlive);
}

template<class Archive>
void ForEachField(std::vector<LevelOverrideData>& overrides, Archive& archive)
{
    auto count = std::int32_t(overrides.size());
    archive("override count", count);
    if (count < 0 || count > 0xFFFF)
        throw std::out_of_range("Too many course overrides");
    overrides.resize(std::size_t(count));
    for (LevelOverrideData& entry : overrides)
        LevelOverrideData::ForEachField(entry, archive);
}

template<class Archive>
void ForEachField(GameState& state, Archive& archive)
{
    archive("phase", state.m_phase);
    ForEachField(state.m_random, archive);
    archive("mode", state.m_mode);
    archive("completed levels", state.m_totalCompletedLevels);
    archive("interstitial counter", state.m_interstitialCounter);
    archive("current level", state.m_currentLevel);
    archive("current environment", state.m_currentEnvironment);
    archive("current node", state.m_currentNode);
    archive("level seed", state.m_levelShuffleSeed);
    archive("environment seed", state.m_environmentShuffleSeed);
    archive("bot name seed", state.m_botNameShuffleSeed);
    archive("next phase at", state.m_nextPhaseAtFrame);
    archive("phase start", state.m_currentPhaseStartFrame);
    archive("round start frame", state.m_roundStartFrame);
    archive("round start", state.m_roundStartSubFrame);
    archive("play start", state.m_toyStartSubFrame);
    archive("bot name index", state.m_botNameIndex);
    archive("bots added", state.m_botsAddedThisRound);
    archive("bot mode", state.m_currentBotMode);
    for (std::size_t i = 0; i < state.m_players.PlayerStates().size(); ++i)
    {
        archive.Item(int(i));
        ForEachField(state.m_players.PlayerStates()[i], archive);
    }
    archive.Item(-1);
    archive("overrides changed", state.m_overridesChanged);
    archive("clear overrides", state.m_overrideClearOnComplete);
    ForEachField(state.m_overrideDataList, archive);
}

template<class Archive>
void ForEachField(BallState& ball, Engine::BallBody& body, Archive& archive)
{
    archive("visible", body.m_isVisible);
    archive("strokes", ball.m_totalStrokes);
    archive("bounces", ball.m_totalBounces);
    archive("sink frame", ball.m_frameBallSink);
    archive("drown frame", ball.m_frameBallDrown);
    archive("pending hit frame", ball.m_frameToHitBall);
    archive("hit velocity", ball.m_ballHitVelocity);
    archive("is bot", ball.m_isBot);
    archive("last hit position", ball.m_lastHitPosition);
    archive("position", body.m_position);
    archive("rotation", body.m_rotation);
    archive("velocity", body.m_velocity);
    archive("angular velocity", body.m_angularVelocity);
    archive("damping", body.m_damping);
    archive("boost", ball.m_currentBoost);
    archive("boost data", ball.m_boostData);
    archive("boost state", ball.m_boostState);
    archive("impulse multiplier", ball.m_impulseMultiplier);
    archive("ball's player", ball.m_orvaneId);
}

template<class Archive>
void ForEachLaterField(GameState& state, Archive& archive)
{
    archive("level name", state.m_currentLevelName);
    archive("environment name", state.m_currentEnvironmentName);
    archive("new-user part", state.m_nufPart);
}

template<class Archive>
void ForEachLaterField(BallState& ball, Archive& archive)
{
    archive("is moving", ball.m_isMoving);
    archive("rests since", ball.m_restsSince);
    archive("last hit frame", ball.m_frameLastHit);
    archive("time for first hit", ball.m_timeForFirstHit);
    archive("entry", ball.m_entry);
    archive("entry frame", ball.m_entrySubFrame);
    for (std::uint8_t& bounces : ball.m_bumperBounces)
        archive("bumper bounces", bounces);
}

template<class Archive>
void ForEachField(GameState& state, std::span<Ball> balls, Archive archive)
{
    ForEachField(state, archive);
    for (Ball& ball : balls)
    {
        archive.Item(ball.BallIndex());
        ForEachField(ball, ball.Body(), archive);
    }
    archive.Item(-1);
    ForEachLaterField(state, archive);
    for (Ball& ball : balls)
    {
        archive.Item(ball.BallIndex());
        ForEachLaterField(ball, archive);
    }
}

} // namespace

Match::Match(const MatchContent& content, const IGameModeRules& rules, int maxPlayerSlots, Rollback::Substeps substeps)
    : m_content(content),
      m_rules(rules),
      m_time(FrameLength / substeps.Count(), substeps),
      m_state(maxPlayerSlots),
      m_world([this](const Engine::PhysicsEvent& event) { OnPhysicsEvent(event); }),
      m_level(&EmptyLevel())
{
    if (maxPlayerSlots > Engine::PhysicsWorld::BallCount)
        throw std::invalid_argument("There are not so many balls");
    for (int i = 0; i < maxPlayerSlots; ++i)
        m_balls.emplace_back(*this, i).ResetSimulation();
}

void Match::Begin(GameState state)
{
    m_state = std::move(state);
    for (Ball& ball : m_balls)
    {
        ball.Body() = {};
        ball = Ball(*this, ball.BallIndex());
        ball.ResetSimulation();
    }
    m_world.Restored();
    ChangeLevel();
}

bool Match::IsLastLevel() const
{
    const int levels = m_rules.LevelsToPlay(m_state);
    return levels >= 0 && m_state.m_totalCompletedLevels + 1 >= levels;
}

void Match::ChangeLevel()
{
    if (m_level->m_node == m_state.m_currentNode && m_level->m_id == m_state.m_currentLevelName)
        return;
    const Level* level = m_content.FindLevel(m_state.m_currentLevelName, m_state.m_currentNode);
    if (!level)
        Core::Log::Error(
            LogID::GAME, "No Level meta data for {0} {1})", m_state.m_currentLevelName, m_state.m_currentNode);
    UseLevel(level);
}

void Match::UseLevel(const Level* level)
{
    m_level = level ? level : &EmptyLevel();
    m_world.SetLevel(m_level->m_collision);
}

LevelObject Match::ObjectAt(int collider) const
{
    if (collider >= Engine::PhysicsWorld::FirstBall)
        return LevelObject::Ground;
    assert(std::size_t(collider) < m_level->m_objects.size());
    return m_level->m_objects[std::size_t(collider)];
}

std::size_t Match::StartOf(int slot) const
{
    constexpr unsigned Step = 3; // To the other row, mostly.
    return (unsigned(slot) + Step * unsigned(m_state.m_totalCompletedLevels)) % Level::StartCount;
}

void Match::Step()
{
    for (Ball& ball : m_balls)
        ball.m_lastPhysicsPosition = ball.Body().m_position;
    m_world.Step(float(m_time.SubStepFrameNumberToTime(SubFrame(1))) * 0.001F);
    for (Ball& ball : m_balls)
    {
        if (ball.IsBallAtRest())
        {
            ball.Body().m_velocity = ball.Body().m_angularVelocity = Engine::Vector3::Zero;
            ball.m_isMoving = false;
        }
        if (!ball.IsVisible() || !ball.IsBallAtRest())
            ball.m_restsSince = SubFrame::None;
        else if (ball.m_restsSince.IsNone())
            ball.m_restsSince = m_subFrame;
        if (ball.m_currentBoost == BoostType::None || !ball.CurrentBoostEffect().BoostEndedThisFrame(ball, m_subFrame))
            continue;
        if (PlayerState* player = m_state.m_players.TryGetPlayerState(ball.m_orvaneId))
            player->ConsumeBoost(ball.m_currentBoost);
        ball.SetBoost(BoostType::None);
    }
}

void Match::OnPhysicsEvent(const Engine::PhysicsEvent& event)
{
    using Kind = Engine::PhysicsEvent::Kind;
    if (event.m_ball >= MaxPlayerSlots())
        return;
    Ball& ball = m_balls[std::size_t(event.m_ball)];
    if (event.m_kind == Kind::ContactBegan)
        ball.OnContact(event.m_collider);
    if (event.m_kind == Kind::TriggerEntered)
        ball.OnTriggerEntered(event.m_collider);
    if (event.m_kind == Kind::TriggerLeft)
        ball.OnTriggerLeft(event.m_collider);
}

std::optional<Engine::Vector3> Match::FindFreePlace(const Engine::Vector3& wished) const
{
    using Engine::Vector3;
    constexpr float Radius = Engine::PhysicsWorld::BallRadius;
    constexpr float Apart = 2.1F * Radius;
    constexpr int Rings = 5;         // As far as out of the middle of a pond, where wings may have carried a ball.
    constexpr float Pressed = 0.05F; // A ball that lies at a wall may have been pushed into it by so much.
    constexpr std::uint32_t EndsOfPlay = 1U << int(LevelObject::Water) | 1U << int(LevelObject::Goal);
    constexpr Vector3 Ways[] = {{1, 0, 0}, {-1, 0, 0},  {0, 0, 1},  {0, 0, -1},
                                {1, 0, 1}, {-1, 0, -1}, {1, 0, -1}, {-1, 0, 1}};

    const auto isFree = [this](const Vector3& place)
    {
        // What pushes the ball out of a wall may push it into the water.
        return !m_level->m_collision->IsTouched(place, Radius, EndsOfPlay) &&
               !m_level->m_collision->IsTouched(place, Radius - Pressed, SolidLayers) &&
               std::ranges::none_of(
                   m_balls, [&](const Ball& ball)
                   { return ball.IsVisible() && Engine::Distance(ball.Body().m_position, place) < 2 * Radius; });
    };
    if (isFree(wished))
        return wished;
    for (int ring = 1; ring <= Rings; ++ring)
        for (const Vector3& way : Ways)
        {
            const Vector3 step = float(ring) * Apart * way;
            if (isFree(wished + step) && !m_level->m_collision->RayCast(wished, way, Engine::Length(step) + Radius))
                return wished + step;
        }
    const auto start = std::ranges::find_if(m_level->m_startPositions, isFree);
    return start != m_level->m_startPositions.end() ? std::optional(*start) : std::nullopt;
}

int Match::GetBallSunkPosition(const Ball& ball) const
{
    const auto place = [](const Ball& b) { return std::pair(b.m_frameBallSink, b.BallIndex()); };
    return 1 + int(std::ranges::count_if(
                   m_balls, [&](const Ball& other) { return other.HasSunkBall() && place(other) < place(ball); }));
}

// Goals are told later than they happen: those behind the new one had one place better until now.
void Match::AwardGoal(PlayerState& player, const Ball& ball)
{
    const auto pointsOf = [this](int place) { return m_rules.GetPointsEarned(m_state, place); };
    const int newPlace = GetBallSunkPosition(ball);
    Core::Log::Info(
        LogID::GAME, "Increasing Player {0} Score from {1} by {2}", player.m_orvaneId, player.m_playerScore,
        pointsOf(newPlace));
    player.m_playerScore += pointsOf(newPlace);
    for (const Ball& other : m_balls)
    {
        const int place = other.HasSunkBall() ? GetBallSunkPosition(other) : 0;
        PlayerState* behind = m_state.m_players.TryGetPlayerState(other.m_orvaneId);
        if (behind && place > newPlace)
            behind->m_playerScore += pointsOf(place) - pointsOf(place - 1);
    }
}

void Match::ChangePlayerSlot(PlayerId player, int slot)
{
    const std::span<PlayerState> humans = m_state.m_players.Humans();
    const auto mover = std::ranges::find(humans, player, &PlayerState::m_orvaneId);
    if (player.IsNone() || mover == humans.end() || slot >= MaxPlayerSlots() || mover->m_slotIndex == slot)
        return;
    const int former = mover->m_slotIndex;

    const auto swapSlots = [&]<class T>(std::span<T> items)
    { std::swap(items[std::size_t(former)], items[std::size_t(slot)]); };
    swapSlots(humans);
    swapSlots(m_state.m_players.Bots());
    Ball& ball = m_balls[std::size_t(slot)];
    Ball& otherBall = m_balls[std::size_t(former)];
    std::swap(static_cast<BallState&>(ball), static_cast<BallState&>(otherBall));
    std::swap(ball.Body(), otherBall.Body());
    std::swap(ball.m_lastPhysicsPosition, otherBall.m_lastPhysicsPosition);

    for (const auto& [from, to] : {std::pair(former, slot), std::pair(slot, former)})
    {
        humans[std::size_t(to)].m_slotIndex = to;
        PlayerState& bot = m_state.m_players.Bots()[std::size_t(to)];
        bot.m_slotIndex = to;
        if (bot.m_orvaneId == PlayerId(from)) // Bots have the numbers of their slots.
            bot.m_orvaneId = m_balls[std::size_t(to)].m_orvaneId = PlayerId(to);
    }
    m_world.Restored();
}

void Match::Save(ByteWriter& writer) const
{
    // Only read.
    auto& match = const_cast<Match&>(*this);
    ForEachField(match.m_state, match.m_balls, StateWriter(writer));
}

void Match::Load(ByteReader& reader)
{
    ForEachField(m_state, m_balls, StateReader(reader));
    for (const Ball& ball : m_balls)
        ball.CurrentBoostEffect(); // Fails for an unknown one.
    ChangeLevel();
    m_world.Restored();
}

} // namespace Game
