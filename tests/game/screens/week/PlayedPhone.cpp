#include "tests/game/screens/week/PlayedPhone.h"

#include "engine/device/Input.h"
#include "engine/diagnostics/Console.h"
#include "game/customization/CustomizationUtils.h"
#include "game/economy/Economy.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/script/Sight.h"
#include "tests/support/Disk.h"

using namespace std::chrono_literals;

namespace Game
{

namespace
{

// What a person presses more or less often than anything else.
constexpr int Common = 4;
const std::map<std::string, int, std::less<>> Tastes{// Where something is won or spent.
                                                     {"StoreTab", 12},
                                                     {"CoinPack1", 12},
                                                     {"CoinPack2", 12},
                                                     {"CoinPack3", 12},
                                                     {"CoinChest1", 12},
                                                     {"CoinChest2", 12},
                                                     {"CoinChest3", 12},
                                                     {"FreeChestButton", 12},
                                                     {"BuyButton", 20},
                                                     {"ContinueButton", 20},
                                                     {"PhoneBuy", 20},
                                                     {"PhonePayLater", 10},
                                                     {"SettingsButton", 8},
                                                     {"InboxButton", 20},
                                                     {"CollectButton", 40},
                                                     {"StartButton", 20},
                                                     {"OpenButton", 20},
                                                     {"PlayButton", 8},
                                                     // Where nothing is.
                                                     {"QuitButton", 0},
                                                     {"LeaveButton", 1},
                                                     {"LeaveMatchButton", 1},
                                                     {"NameButton", 1},
                                                     {"LanguageButton", 0},
                                                     {"CreditsButton", 1},
                                                     {"SupportButton", 1},
                                                     {"HelpButton", 1},
                                                     {"TermsButton", 1},
                                                     {"PrivacyButton", 1},
                                                     {"MoreGamesButton", 1},
                                                     {"Next", 1},
                                                     {"Previous", 1}};
// From whatever is open.
const std::set<std::string, std::less<>> WaysOut{"CloseButton", "OkButton",       "Screen",
                                                 "PhoneCancel", "ContinueButton", "MessageButton1"};
// To the question which game to keep.
const std::set<std::string, std::less<>> Choices{"CloudButton", "LocalButton", "KeepButton"};

std::int64_t Coins()
{
    return CurrencyManager::GetCurrencyValue(CurrencyTypes::PREMIUM);
}

// All that the player has won and bought but for the coins.
std::string DescribeBelongings(const Economy& economy)
{
    std::string text = Engine::Format(
        "level {0} with {1} stars, boosts {2} {3} {4}, chests", RIROSave::GetPlayerLevel(), RIROSave::GetPlayerStars(),
        RIROSave::GetBoost(BoostType::Speed), RIROSave::GetBoost(BoostType::Wings),
        RIROSave::GetBoost(BoostType::Bounce));
    for (const ChestManager::Chest& chest : economy.m_chests.ChestInstances())
        text += " " + chest->ChestID();
    text += ", items";
    for (const auto* items :
         {&RIROSave::BallsOwned, &RIROSave::FlagsOwned, &RIROSave::BallTrailsOwned, &RIROSave::GoalVFXOwned})
    {
        for (const int id : items->Get())
            text += Engine::Format(" {0}", id);
        text += ";";
    }
    for (const Customization& item : RIROSave::GetCustomizationsWithDuplicates())
        text += Engine::Format(" {0}-{1}: {2}", int(item.m_type), item.m_id, RIROSave::GetDuplicates(item));
    return text;
}

} // namespace

// ---- On and off -----------------------------------------------------------------------------------------------------

PlayedPhone::Run::Run(PlayedPhone& phone)
    : GameOnPhone(
          {.m_clock = phone.m_clock,
           .m_backEnd = phone.m_world.m_backEnd.Deployment(),
           .m_dataFolder = phone.GameFolder(),
           .m_phone = {.m_folder = phone.m_folder / "phone", .m_accountFolder = phone.m_world.AccountFolder()},
           .m_randomSeed = std::uint64_t(phone.m_world.m_chance.Next()) + 1},
          Rooms::WithConditions(
              [&rooms = phone.m_world.m_rooms](const std::string&) { return rooms.Open(); }, phone.m_network,
              *phone.m_clock, phone.m_world.m_chance.Next())),
      m_lastControl(phone.m_clock->Monotonic()),
      m_nextPress(phone.m_clock->Monotonic())
{
}

PlayedPhone::PlayedPhone(Surroundings& world, std::string name)
    : m_world(world),
      m_name(std::move(name)),
      m_folder(world.m_folder / m_name)
{
}

void PlayedPhone::TurnOn()
{
    m_world.m_diary.Write("{0} starts the game", m_name);
    m_run.emplace(*this);
    if (!m_isKind)
        m_run->m_phone.m_answers.Draw(m_world.m_chance);
    m_world.m_backEnd.Serve(m_run->m_game.Application());
    Do(
        [this]
        {
            Engine::Console::Current().SetSink(
                [this](Engine::MessageType type, std::string_view text, const Engine::Object*)
                {
                    if (type == Engine::MessageType::Error || type == Engine::MessageType::Exception)
                        m_world.m_diary.Write("{0} says: {1}", m_name, text);
                    for (const std::string_view chosen : {"cloud", "device"})
                        if (text.ends_with(Engine::Format("The player goes on with the progress of the {0}", chosen)))
                            Decide(chosen == "cloud");
                });
            PlayerProfile::OnProgress().Add([this](bool isPaid) { m_run->m_isPaid = isPaid; });
            ResumeBooks();
        });
    m_run->m_game.Managers().m_economy.m_currency.OnCurrencyCountChanged().Add([this](bool) { EnterCoins("coins"); });
    m_run->Open();
}

void PlayedPhone::PickUp()
{
    if (!m_run)
        TurnOn();
    else if (m_isAway)
        SetAway(false);
}

void PlayedPhone::PutDown()
{
    if (m_run && !m_isAway)
        SetAway(true);
}

void PlayedPhone::SetAway(bool isAway)
{
    m_world.m_diary.Write("{0} {1}", m_name, isAway ? "is put down" : "is picked up");
    m_isAway = isAway;
    m_run->m_lastControl = m_clock->Monotonic();
    Live([this, isAway] { m_run->m_game.Application().Pause(isAway); });
}

void PlayedPhone::TurnOff()
{
    if (!m_run)
        return;
    if (m_world.Happens(2))
    {
        Die("while nobody looks");
        return Bury();
    }
    m_world.m_diary.Write("{0} ends the game", m_name);
    m_writesLeft.reset();
    m_world.m_active = this;
    const Tests::WatchedDisk disk([this](const std::filesystem::path& file) { return HasRoom(file); });
    m_run.reset();
}

void PlayedPhone::KillSoon()
{
    constexpr int MostWrites = 12;
    constexpr int MostFrames = 200;
    m_writesLeft = m_world.m_chance.Range(0, MostWrites);
    m_framesLeft = m_world.m_chance.Range(1, MostFrames);
}

// What is on the disk now is all that stays. The rest of the frame has not happened.
void PlayedPhone::Die(const std::string& occasion)
{
    m_world.m_diary.Write("{0} is killed {1}", m_name, occasion);
    ++m_kills;
    m_isDead = true;
    m_mayAskAgain |= m_run->m_hasChosen;
    m_unsaved = Books::Subtract(m_run->m_account, m_saved);
    namespace fs = std::filesystem;
    const auto copy = [](const fs::path& from, const fs::path& to)
    {
        if (fs::exists(from))
            fs::copy(from, to, fs::copy_options::recursive);
    };
    copy(GameFolder(), GameFolder() += ".killed");
    copy(m_world.AccountFolder(), m_world.AccountFolder() += ".killed");
}

void PlayedPhone::Bury()
{
    m_run.reset();
    for (const std::filesystem::path& folder : {GameFolder(), m_world.AccountFolder()})
    {
        std::filesystem::remove_all(folder);
        std::filesystem::path left = folder;
        if (std::filesystem::exists(left += ".killed"))
            std::filesystem::rename(left, folder);
    }
    m_writesLeft.reset();
    m_isDead = false;
    m_isAway = false;
}

bool PlayedPhone::HasRoom(const std::filesystem::path& file)
{
    const auto isBelow = [&file](const std::filesystem::path& folder)
    { return file.native().starts_with(folder.native()); };
    if (!m_isDead && m_writesLeft && (isBelow(GameFolder()) || isBelow(m_world.AccountFolder())) && --*m_writesLeft < 0)
        Die("while it writes " + file.filename().string());
    return !m_isFull || !isBelow(GameFolder());
}

// Whatever the game does, it may not survive.
void PlayedPhone::Live(const std::function<void()>& moment)
{
    m_world.m_active = this;
    {
        const Tests::WatchedDisk disk([this](const std::filesystem::path& file) { return HasRoom(file); });
        moment();
        if (!m_isDead && m_writesLeft && --m_framesLeft < 0)
            Die("between two frames");
    }
    if (m_isDead)
        Bury();
    else
        Do([this] { KeepBooks(); });
}

void PlayedPhone::Step(std::chrono::nanoseconds time)
{
    m_clock->Advance(time);
    if (!m_run || m_isAway)
        return;
    Live([this] { m_run->Step(); });
    if (m_run)
        Do([this] { Play(); });
}

// ---- Trouble --------------------------------------------------------------------------------------------------------

void PlayedPhone::DrawTrouble()
{
    Engine::Random& chance = m_world.m_chance;
    m_isKind = false;
    m_isFull = chance.Range(0, 20) == 0;
    m_network.m_isDown = chance.Range(0, 8) == 0;
    m_network.m_delay = std::chrono::milliseconds(chance.Range(0, 300));
    if (m_run)
        m_run->m_phone.m_answers.Draw(chance);
    if (m_run && m_network.m_isDown)
        for (const Phones::Question question : {Phones::Question::SavedGamesOpen, Phones::Question::SavedGamesSave})
            m_run->m_phone.m_answers[question].m_manner = Phones::Answers::Manner::Fails;
    if (chance.Range(0, 20) == 0)
        m_clock->SetUtcNow(m_world.m_clock.UtcNow().AddTicks(
            std::int64_t(chance.Range(-1000, 1000)) * 24 * 3600 * Engine::DateTime::TicksPerSecond));
}

void PlayedPhone::MakePeace()
{
    m_isKind = true;
    m_isFull = false;
    m_network = {};
    m_clock->SetUtcNow(m_world.m_clock.UtcNow());
    if (m_run)
        m_run->m_phone.m_answers = {};
}

Backend::TestBackEnd::Way PlayedPhone::FindWay()
{
    Backend::TestBackEnd::Way way{.m_losesRequest = m_isDead || m_network.m_isDown};
    if (way.m_losesRequest || m_isKind)
        return way;
    constexpr int Percent = 100;
    constexpr float VeryLate = 1000;
    const int fate = m_world.m_chance.Range(0, Percent);
    way.m_losesRequest = fate < 4;
    way.m_losesAnswer = fate >= 4 && fate < 8;
    way.m_repeatsRequest = fate >= 8 && fate < 11;
    way.m_fails = fate >= 11 && fate < 14;
    const int haste = m_world.m_chance.Range(0, Percent);
    way.m_seconds = haste < 80 ? 0 : haste < 97 ? m_world.m_chance.Range(0.0F, 5.0F) : VeryLate;
    return way;
}

// ---- Books ----------------------------------------------------------------------------------------------------------

void PlayedPhone::Fail(const std::string& fault) const
{
    throw std::runtime_error(m_world.m_diary.Time() + " " + m_name + ": " + fault);
}

// What was there after the last frame that ended has to be there.
void PlayedPhone::ResumeBooks()
{
    const Books::Account found = Books::ReadProfile();
    Books& books = m_world.m_books;
    if (m_wasFull)
        books.Excuse(Books::Subtract(m_saved, found));
    books.Excuse(Books::Subtract(m_unsaved, found)); // The game ended in this moment.
    if (const std::string lost = books.FindMissing(m_saved, found); !lost.empty())
        Fail("The game has lost by its end:" + lost);
    m_run->m_account = found;
    m_run->m_coins = Coins();
}

void PlayedPhone::EnterCoins(const std::string& occasion)
{
    if (m_isDead)
        return;
    const std::int64_t coins = Coins() - m_run->m_coins;
    m_run->m_coins = Coins();
    const int entry = m_world.m_books.Enter(coins, m_world.m_diary.Time() + " " + m_name + ", " + occasion);
    m_world.m_diary.Write("{0} has {1} coins more: {2} ({3})", m_name, coins, m_run->m_coins, entry);
    m_run->m_account[entry] = coins;
    if (m_run->m_isPaid)
        m_world.m_books.LeaveToShop(entry);
}

void PlayedPhone::KeepBooks()
{
    Run& run = *m_run;
    Books::Account account = Books::ReadProfile();
    std::string belongings = DescribeBelongings(run.m_game.Managers().m_economy);
    const bool isAnother = account != run.m_account;
    if (isAnother)
        m_world.m_diary.Write("{0} goes on with the other phone's game", m_name);
    run.m_coins = Coins();
    run.m_account = std::move(account);
    if (run.m_coins != Books::Total(run.m_account))
        Fail(Engine::Format("{0} coins, though {1} were won and not spent", run.m_coins, Books::Total(run.m_account)));
    // What came along with coins is saved along with them, and shares their entry.
    const bool hasChanged = belongings != run.m_belongings && !run.m_belongings.empty() && !isAnother &&
                            run.m_account.size() == m_saved.size();
    m_saved = run.m_account;
    m_wasFull = m_isFull || (m_wasFull && Core::DefaultSave::Instance().HasWriteFailed());
    if (hasChanged)
    {
        m_world.m_diary.Write("{0} has {1}", m_name, belongings);
        EnterCoins("something else than coins");
    }
    run.m_belongings = std::move(belongings);
}

// ---- Playing --------------------------------------------------------------------------------------------------------

void PlayedPhone::Play()
{
    constexpr auto Patience = 30s;
    Run& run = *m_run;
    const std::chrono::nanoseconds now = m_clock->Monotonic();
    if (const std::string state = run.m_screens.State(); !state.empty() && state != run.m_state)
        Enter(state);
    if (const auto finger = std::exchange(run.m_finger, {}))
        Engine::Input::Current().m_pointers.push_back(
            {.m_phase = Engine::PointerEvent::Phase::Up, .m_position = *finger});
    if (now < run.m_nextPress)
        return;
    run.m_nextPress = now + std::chrono::milliseconds(m_world.m_chance.Range(200, 1500));
    HurryMatch();
    const std::vector<Script::Control> controls = Script::FindControls({});
    if (!controls.empty())
        run.m_lastControl = now;
    else if (now - run.m_lastControl > Patience)
        Fail("Nobody can press anything for so long, in " + run.m_state);
    if (const Script::Control* control = Choose(controls))
        Press(*control);
    else if (!controls.empty() && !run.m_screens.AreReady())
        Engine::Input::Current().m_keys.push_back({Engine::Key::Escape});
}

void PlayedPhone::Enter(const std::string& state)
{
    m_run->m_state = state;
    m_world.m_diary.Write("{0} is in {1}", m_name, state);
    if (state != "CloudConflict" || m_mayAskAgain)
        return;
    const Books::Account cloud = Books::ReadCloud(m_world.AccountFolder() / "games.json");
    const Books& books = m_world.m_books;
    if (!books.HasNews(m_run->m_account, cloud))
        Fail("\"Which game do you keep?\", though there is nothing new on this phone");
    if (!books.HasNews(cloud, m_run->m_account))
        Fail("\"Which game do you keep?\", though there is nothing new in the cloud");
}

// Nobody waits for the end of each level.
void PlayedPhone::HurryMatch()
{
    using EventType = HostEventInput::EventType;
    const bool isLobby = m_run->m_state == "LobbyUI";
    if (m_isResting && m_run->m_game.Managers().m_realtime.Layer().IsConnected())
        m_run->m_screens.Flow().QuitToMainMenu();
    else if (isLobby || m_run->m_state == "PlayerHittingBall" || m_run->m_state == "Spectating")
        if (m_world.Happens(8))
            m_run->m_game.Simulation().QueueHostEvent({.m_type = isLobby ? EventType::SkipLobby : EventType::EndRound});
}

const Script::Control* PlayedPhone::Choose(const std::vector<Script::Control>& controls)
{
    const bool isAsked = std::ranges::count(controls, "LocalButton", &Script::Control::m_name) > 0;
    const auto weigh = [this, isAsked](const Script::Control& control)
    {
        if (isAsked)
            return int(Choices.contains(control.m_name));
        if (m_isResting)
            return int(WaysOut.contains(control.m_name));
        const auto taste = Tastes.find(control.m_name);
        return taste == Tastes.end() ? Common : taste->second;
    };
    int total = 0;
    for (const Script::Control& control : controls)
        total += weigh(control);
    int draw = m_world.m_chance.Range(0, total);
    for (const Script::Control& control : controls)
        if ((draw -= weigh(control)) < 0)
            return &control;
    return nullptr;
}

void PlayedPhone::Press(const Script::Control& control)
{
    m_world.m_diary.Write("{0} presses {1}", m_name, control.m_name);
    m_run->m_finger = Script::ToPixels(control.m_point);
    Engine::Input::Current().m_pointers.push_back(
        {.m_phase = Engine::PointerEvent::Phase::Down, .m_position = *m_run->m_finger});
}

// The person has chosen between two games.
void PlayedPhone::Decide(bool takesCloud)
{
    if (m_isDead)
        return;
    const Books::Account cloud = Books::ReadCloud(m_world.AccountFolder() / "games.json");
    m_run->m_hasChosen = true;
    m_mayAskAgain = false;
    m_world.m_diary.Write("{0} has chosen the game of the {1}", m_name, takesCloud ? "cloud" : "phone");
    if (takesCloud)
        m_world.m_books.Choose(cloud, m_run->m_account);
    else
        m_world.m_books.Choose(m_run->m_account, cloud);
}

} // namespace Game
