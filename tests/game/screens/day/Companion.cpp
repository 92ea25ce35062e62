#include "tests/game/screens/day/Companion.h"

#include "engine/device/DeepLinks.h"
#include "engine/graphics/Camera.h"
#include "game/data/BalancingManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/LoadingScreenUI.h"
#include "game/match/GameModeManager.h"
#include "game/online/RealtimeManager.h"
#include "game/player/BoostManager.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "packages/script/Sight.h"
#include "packages/ui/input/SmartTextInputField.h"

using namespace std::chrono_literals;

namespace Game
{

namespace
{

// From whatever is open.
const std::set<std::string, std::less<>> WaysOut{"CloseButton",    "OkButton",      "Screen",     "PhoneCancel",
                                                 "ContinueButton", "CollectButton", "SkipButton", "LaterButton",
                                                 "HomeTab",        "MenuTab",       "MainMenuTab"};

constexpr const char* Boosts[] = {"SpeedButton", "FlightButton", "BounceButton"};

} // namespace

Companion::Companion(Surroundings& world, const std::string& name, bool seesAdverts)
    : PlayedPhone(world, name, world.m_folder / name / "account"),
      m_world(world),
      m_seesAdverts(seesAdverts)
{
    m_network.m_delay = std::chrono::milliseconds(world.m_chance.Range(5, 60));
    m_network.m_jitter = std::chrono::milliseconds(world.m_chance.Range(0, 20));
}

// They have played for a while.
void Companion::Prepare()
{
    if (!m_seesAdverts) // None are there for them.
        ThePhone().m_answers[Phones::Question::Adverts].m_manner = Phones::Answers::Manner::Fails;
    m_earnings.reset();
    if (std::exchange(m_isKnown, true))
        return;
    NUFManager::FriendsModeViewed.Set(true);
    NUFManager::ShareClicked.Set(true);
    RIROSave::PlayerAskedForName.Set(true);
    RIROSave::TotalGamesPlayed.Set(10);
    for (const BoostType boost : AllBoosts)
    {
        RIROSave::SaveBoost(boost, 20);
        m_boostsLeft += 20;
    }
}

void Companion::Hear(Engine::MessageType type, std::string_view text)
{
    PlayedPhone::Hear(type, text);
    if (type == Engine::MessageType::Exception)
        m_exception = text;
}

void Companion::Go(Way way, std::string room)
{
    m_way = way;
    m_roomToFind = std::move(room);
    m_nextTry = Now();
    m_startsMatch = false;
    m_isLeaving = false;
    m_trip.reset();
}

void Companion::PressLink(const std::string& room)
{
    m_world.m_diary.Write("{0} presses a link to {1} ({2})", Name(), room, Describe());
    m_progress.reset();
    Do([&] { Engine::DeepLinks::Current().Open("tavelu-parvolo://Join/" + room); });
}

// ---- Away -----------------------------------------------------------------------------------------------------------

bool Companion::SeesAdvert()
{
    return IsInUse() &&
           Do([this]
              { return Phones::Phone::IsAsking() && TheScreens().Flow().Game().m_live.m_advertising.IsShowing(); });
}

void Companion::GoAway(Absence absence)
{
    m_world.m_diary.Write("{0}: {1} ({2})", Name(), absence, Describe());
    const GameState& state = TheGame().State();
    m_tripsInARow = Now() - m_lastReturn < 1min ? m_tripsInARow + 1 : 1;
    m_trip = {
        .m_absence = absence,
        .m_room = IsInMatch() ? Room() : "",
        .m_points = std::min(m_pointsBefore, Points()), // Another match's, if this level had begun without them.
        .m_match = state.m_botNameShuffleSeed,
        .m_isPublic = state.m_mode != GameMode::FriendsBestOf,
        .m_wasInLobby = state.m_phase == GamePhase::Lobby || State() == "LobbyUI", // The start wasn't certain yet.
        .m_inARow = m_tripsInARow,
        .m_start = Now()};
    if (absence == Absence::NetworkGone)
        m_network.m_isDown = true;
    else if (absence == Absence::GameKilled)
        Kill("by the phone");
    else if (absence == Absence::PhoneAside || absence == Absence::Advert)
        PutDown();
}

void Companion::ComeBack()
{
    if (!IsAway())
        return;
    m_world.m_diary.Write("{0} is back after {1} s", Name(), (Now() - m_trip->m_start) / 1s);
    m_network.m_isDown = false;
    m_trip->m_end = m_lastReturn = m_enteredState = m_mayShootSince = m_isCoveredSince = m_unpaidSince = Now();
    m_way = Way::None;
    PickUp();
    if (!m_trip->m_isPublic && !m_trip->m_room.empty() && m_world.Happens(3)) // By the invitation.
        PressLink(m_trip->m_room);
}

// ---- Where they are -------------------------------------------------------------------------------------------------

bool Companion::IsInMenu()
{
    return IsInUse() && Do(
                            [this]
                            {
                                const ScreenServices& screens = TheScreens().Flow().Game();
                                return TheScreens().State() == "MainMenu" && !screens.m_messages.IsShowing() &&
                                       !screens.m_loadingScreen.ShowingLoadingScreen();
                            });
}

std::string Companion::Room()
{
    if (!IsOn())
        return {};
    Realtime::IRealtimeLayer& layer = TheGame().Managers().m_realtime.Layer();
    return layer.HasJoinedRoom() ? layer.GetRoom().RoomName() : std::string();
}

bool Companion::IsInMatch()
{
    return IsOn() && TheGame().Simulation().Session() && TheGame().Simulation().Session()->IsSynced() &&
           !Room().empty();
}

bool Companion::IsHost()
{
    return IsOn() && TheGame().Managers().m_realtime.Layer().GetLocalPlayer().m_isHost;
}

bool Companion::IsRoomOpen()
{
    return IsOn() && TheGame().Managers().m_realtime.Layer().GetRoom().IsOpen();
}

bool Companion::IsBetweenScreens()
{
    return IsInUse() && Do([this] { return TheScreens().State().empty(); });
}

bool Companion::CanGoOn()
{
    const auto isFree = [this]
    {
        const ScreenServices& screens = TheScreens().Flow().Game();
        const std::string state = TheScreens().State();
        if (screens.m_messages.IsShowing() || screens.m_live.m_advertising.IsShowing())
            return true;
        const GamePhase phase = TheGame().State().m_phase;
        if (state.empty() || (screens.m_loadingScreen.ShowingLoadingScreen() && phase != GamePhase::Loading))
            return false;
        const std::string_view screen = TheScreens().Flow().ActiveState()->Name();
        return (screen != "ToyUI" && screen != "LobbyUI") ||
               (IsInMatch() && (phase == GamePhase::Lobby) == (screen == "LobbyUI"));
    };
    return IsInUse() && Do(isFree);
}

int Companion::Points()
{
    const PlayerState* player = IsOn() ? TheGame().State().m_players.TryGetPlayerState(Id()) : nullptr;
    return player ? player->m_playerScore : 0;
}

bool Companion::HasBall()
{
    const Ball* ball = TheGame().Simulation().LocalBall();
    return ball && (ball->HasSunkBall() || TheGame().State().m_players.IsPlayerCurrentlyPlaying(Id()));
}

std::string Companion::Describe()
{
    if (!IsOn())
        return "off";
    return Do(
        [this]
        {
            const GameState& state = TheGame().State();
            const ScreenServices& screens = TheScreens().Flow().Game();
            const Flow::FlowState* screen = TheScreens().Flow().ActiveState();
            return Engine::Format(
                "{0}, {1} {2}, {3} of level {4}{5}{6}", screen ? screen->Name() : "no screen",
                IsInMatch() ? "in" : "not in", Room().empty() ? "a room" : Room(), state.m_phase,
                state.m_totalCompletedLevels + 1, screens.m_loadingScreen.ShowingLoadingScreen() ? ", loading" : "",
                screens.m_messages.IsShowing() ? ", a message" : "");
        });
}

std::string Companion::DescribePoints()
{
    const GameState& state = TheGame().State();
    std::string text = Engine::Format("level {0}", state.m_totalCompletedLevels + 1);
    for (const PlayerState& player : state.m_players.PlayerStates())
        if (player.IsActive())
            text += Engine::Format(", {0}: {1}", player.m_orvaneId, player.m_playerScore);
    return text;
}

// ---- Pay ------------------------------------------------------------------------------------------------------------

Companion::Earnings Companion::CountEarnings()
{
    Earnings earnings{.m_matches = RIROSave::TotalGamesPlayed.Get(), .m_experience = RIROSave::GetPlayerStars()};
    const auto& levels = BalancingManager::Instance()->Get<PlayerLevelBalancingData>();
    for (int level = 2; level <= RIROSave::GetPlayerLevel(); ++level)
        if (const auto* data = levels.GetPlayerLevelData(level))
            earnings.m_experience += data->m_xpRequired;
    return earnings;
}

// The last results pay everybody once, for the place that they see, even if they leave them at once.
void Companion::CheckPay()
{
    constexpr auto Patience = 3s;
    if (IsInMatch())
        m_lastRoom = Room();
    const bool isOver = TheGame().Simulation().GetMatch().IsOver();
    const std::uint32_t match = TheGame().State().m_botNameShuffleSeed;
    const bool isPaid = m_outcome && m_outcome->m_room == m_lastRoom && m_outcome->m_match == match;
    if (isOver && State() == "LevelResults")
        m_lastResults = match;
    if (!isOver || isPaid || (State() != "GameResults" && !(State() == "MainMenu" && m_lastResults == match)))
        m_unpaidSince = Now();
    else if (Now() - m_unpaidSince > Patience)
        Fail("The match doesn't pay");

    const Earnings now = CountEarnings();
    const Earnings before = std::exchange(m_earnings, now).value_or(now);
    const int experience = now.m_experience - before.m_experience;
    if (now.m_matches == before.m_matches && experience == 0)
        return;
    if (!isOver || isPaid || now.m_matches != before.m_matches + 1)
        Fail(Engine::Format("{0} experience, though no match is over", experience));
    m_paidMatches.insert(match);
    m_outcome = {.m_room = m_lastRoom, .m_match = match, .m_time = Now(), .m_payee = Id()};
    const std::span<const LeaderboardEntry> standings = TheGame().Managers().m_leaderboard.Entries();
    const bool isInStandings = std::ranges::count(standings, Id(), &LeaderboardEntry::m_orvaneId) > 0;
    for (const LeaderboardEntry& entry : standings)
        m_outcome->m_points[entry.m_orvaneId] = entry.m_currentPoints;
    for (const PlayerState& player : TheGame().State().m_players.PlayerStates())
        if (!isInStandings && player.IsActive()) // They have left, or just come back.
            m_outcome->m_points[player.m_orvaneId] = player.m_playerScore;
    for (const PlayerState& player : TheGame().State().m_players.Humans())
        if (player.IsActive() && !player.HasLeft())
            m_outcome->m_people.insert(player.m_orvaneId);
    if (experience != FindReward())
        Fail(Engine::Format("{0} experience in place of {1}, for {2}", experience, FindReward(), DescribePoints()));
}

int Companion::FindReward() const
{
    const auto& rules = TheGame().Managers().m_rules;
    if (!rules.CanEarnRewards(TheGame().State()))
        return 0;
    const int points = m_outcome->m_points.at(Id());
    const auto isBetter = [points](const auto& other) { return other.second > points; };
    const int place = 1 + int(std::ranges::count_if(m_outcome->m_points, isBetter));
    return BalancingManager::Instance()->GetSettings<BestOfGameModeSettings>().GetXPEarned(place);
}

// ---- The match ------------------------------------------------------------------------------------------------------

// Each frame.
void Companion::Play()
{
    if (!m_exception.empty())
        Fail(m_exception);
    const std::string state = State();
    PlayedPhone::Play();
    if (State() != state)
        m_enteredState = Now();
    if (TheGame().State().m_phase == GamePhase::Lobby || TheGame().State().m_phase == GamePhase::Loading)
        m_pointsBefore = Points();
    WatchScreen();
    WatchMatch();
    WatchBall();
    WatchBoosts();
    CheckPay();
}

bool Companion::MayShoot()
{
    RIROSimulation& simulation = TheGame().Simulation();
    const Ball* ball = simulation.LocalBall();
    return TheScreens().State() == "PlayerHittingBall" && IsInMatch() && simulation.State().m_phase == GamePhase::Toy &&
           ball && ball->IsVisible() && !ball->HasPendingHit() && ball->IsBallAtRest();
}

// It goes on for whoever stays, whatever others do.
void Companion::WatchMatch()
{
    constexpr auto LongestStandstill = 5s;
    const SubFrame frame = TheGame().Simulation().Session()->CurrentSubstepFrameNumber();
    if (m_trip || (m_progress && IsThrough(m_progress->m_room)))
        m_progress.reset();
    else if (IsInMatch() && (m_progress ? m_progress->m_room == Room() && m_progress->m_frame != frame : !m_isLeaving))
        m_progress = {Room(), frame, Now()};
    else if (m_progress && Now() - m_progress->m_time > LongestStandstill)
        Fail("The match in " + m_progress->m_room + " doesn't go on: " + Describe());
}

// The player shoots all the time.
void Companion::WatchBall()
{
    constexpr auto Patience = 12s;
    if (!MayShoot() || m_isLeaving)
        m_mayShootSince = Now();
    else if (Now() - m_mayShootSince > Patience)
        Fail("No shot goes: " + Describe());
}

// Each is used once at most.
void Companion::WatchBoosts()
{
    const std::vector<std::int32_t> boosts = BoostManager::Instance()->GetBoostCountArray();
    if (const int count = std::accumulate(boosts.begin(), boosts.end(), 0); count < m_boostsLeft)
        Fail(Engine::Format("{0} boosts are left of {1}", count, m_boostsLeft));
}

// Pulls back from the ball, roughly away from the goal.
void Companion::Shoot()
{
    using Phase = Engine::PointerEvent::Phase;
    Engine::Random& chance = m_world.m_chance;
    const Engine::Vector3 ball = TheGame().Simulation().LocalBall()->Body().m_position;
    const Engine::Vector3 way = TheGame().Simulation().GetMatch().CurrentLevel().m_goal - ball;
    const float turn = chance.Range(-0.25F, 0.25F);
    const Engine::Vector3 aim = Engine::Normalised(Engine::Vector3{way.x + turn * way.z, 0, way.z - turn * way.x});
    const float pull = std::clamp(Engine::Length(way) * chance.Range(0.18F, 0.3F) + 1.2F, 2.0F, 14.0F);
    const Engine::Camera& camera = *Engine::Camera::Main();
    const auto find = [&camera](const Engine::Vector3& place)
    {
        const Engine::Vector3 seen = camera.WorldToScreenPoint(place);
        const Engine::Vector2 size = camera.PixelSize();
        return Engine::Vector2{std::clamp(seen.x, 3.0F, size.x - 3), std::clamp(seen.y, 3.0F, size.y - 3)};
    };
    Touch(Phase::Down, find(ball));
    Touch(Phase::Move, find(ball - pull * aim), 100ms);
    Touch(Phase::Up, find(ball - pull * aim), 250ms);
}

// The loading screen goes when the match is there.
void Companion::WatchScreen()
{
    constexpr auto Patience = 14s;
    const Flow::FlowState* screen = TheScreens().Flow().ActiveState();
    if (!IsInMatch() || !screen || (screen->Name() != "ToyUI" && screen->Name() != "LobbyUI") ||
        !TheScreens().Flow().Game().m_loadingScreen.ShowingLoadingScreen())
        m_isCoveredSince = Now();
    else if (Now() - m_isCoveredSince > Patience)
        Fail("The loading screen stays: " + Describe());
}

// ---- Pressing -------------------------------------------------------------------------------------------------------

bool Companion::TryPress(const Controls& controls, std::string_view name)
{
    const auto found = std::ranges::find(controls, name, &Script::Control::m_name);
    if (found == controls.end())
        return false;
    Press(*found);
    return true;
}

void Companion::Act(const Controls& controls)
{
    if (TheScreens().Flow().Game().m_messages.IsShowing())
        return AnswerMessage(controls);
    m_message.clear();
    const Flow::FlowState* screen = TheScreens().Flow().ActiveState();
    if (!screen)
        return;
    if (!Room().empty() || screen->Name() == "LobbyUI" || screen->Name() == "ToyUI")
        PlayMatch(controls);
    else if (!TheScreens().State().empty())
        FollowWay(controls);
}

void Companion::AnswerMessage(const Controls& controls)
{
    std::string message;
    for (const auto* text :
         TheScreens().Flow().Game().m_messages.GetGameObject().GetComponentsInChildren<UI::SmartText>())
        message += text->GetText() + " | ";
    if (message != m_message)
        m_world.m_diary.Write("{0} reads: {1}", Name(), message);
    m_message = message;
    if (message.find("Something unexpected") != std::string::npos)
        Fail("The game doesn't know what to do: " + Describe());
    if (!m_isLeaving || !TryPress(controls, "MessageButton2"))
        TryPress(controls, "MessageButton1");
}

void Companion::FollowWay(const Controls& controls)
{
    constexpr auto Patience = 8s;
    if (State() == "JoinFriendsPopup" && (m_way == Way::OwnRoom || m_way == Way::Code))
        return JoinFriends(controls);
    if (State() != "MainMenu")
        return GoBack(controls);
    if (Now() < m_nextTry || controls.empty())
        return;
    bool isOnTheWay = m_way == Way::None;
    if (m_way == Way::Strangers)
        isOnTheWay = TryPress(controls, "PlayButton");
    else if (m_way == Way::Link)
    {
        PressLink(m_roomToFind);
        isOnTheWay = true;
    }
    else if (m_way != Way::None && TryPress(controls, "FriendsButton"))
        return;
    if (isOnTheWay)
        m_nextTry = Now() + Patience;
    else
        GoBack(controls); // Something lies over the menu.
}

void Companion::JoinFriends(const Controls& controls)
{
    if (m_way == Way::OwnRoom)
        TryPress(controls, "CreateButton");
    else if (TryPress(controls, "EnterCodeButton"))
        return;
    else if (auto* field = Engine::FindObject<UI::SmartTextInputField>(); field && field->GetText() != m_roomToFind)
        field->SetText(m_roomToFind);
    else
        TryPress(controls, "JoinButton");
}

void Companion::PlayMatch(const Controls& controls)
{
    constexpr auto LooksAtResults = 3s;
    if (IsInMatch())
        m_way = Way::None;
    const bool hasSeenThem = m_isLeaving || Now() - m_enteredState > LooksAtResults || m_world.Happens(9);
    const bool isOver = State() == "GameResults" && hasSeenThem;
    if (State().ends_with("Popup") || State() == "Settings")
        GoBack(controls);
    else if (isOver && TryPress(controls, "ContinueButton"))
        return;
    else if (m_isLeaving)
        TryPress(controls, "LeaveButton");
    else if (State() == "LobbyUI" && m_startsMatch)
        m_startsMatch = !TryPress(controls, "StartButton");
    else if (MayShoot() && m_world.Happens(4) && TryPress(controls, Boosts[m_world.m_chance.Range(0, 3)]))
        --m_boostsLeft;
    else if (MayShoot())
        Shoot();
}

void Companion::GoBack(const Controls& controls)
{
    const Script::Control* way = Draw(controls, [](const std::string& name) { return int(WaysOut.contains(name)); });
    if (way && !m_world.Happens(5))
        Press(*way);
    else if (!controls.empty())
        PressBackKey();
}

} // namespace Game
