#include "tests/game/screens/week/AuditedPhone.h"

#include "game/customization/CustomizationUtils.h"
#include "game/economy/Economy.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"
#include "packages/cloudsave/SyncRecord.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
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

// All that the player has won and bought but for the coins, as it is saved: the game takes up chests a little later.
std::string DescribeBelongings()
{
    std::string text =
        Engine::Format("level {0} with {1} stars, boosts", RIROSave::GetPlayerLevel(), RIROSave::GetPlayerStars());
    for (const BoostType boost : AllBoosts)
        text += " " + std::to_string(RIROSave::GetBoost(boost));
    text += ", chests";
    for (const ChestInstance& chest : RIROSave::ChestInstances.Get())
        text += " " + chest.ChestID();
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

// By the account of the phone's services. Nobody's while it is a copy of somebody else's.
std::string ReadOwner()
{
    const CloudSave::SyncRecord record = CloudSave::SyncRecord::Read();
    return record.m_isLent ? "" : record.m_user;
}

} // namespace

Person* World::OwnerOf(const Books::Account& account)
{
    const auto isIts = [&](const Person& person) { return person.m_books.All().contains(account.begin()->first); };
    const auto owner = account.empty() ? m_people.end() : std::ranges::find_if(m_people, isIts);
    return owner == m_people.end() ? nullptr : &*owner;
}

// ---- On and off -----------------------------------------------------------------------------------------------------

AuditedPhone::AuditedPhone(World& world, std::string name, Person& person)
    : PlayedPhone(world, std::move(name), person.m_accountFolder),
      m_world(world),
      m_person(&person),
      m_owner(&person)
{
    MakePeace();
    Travel();
}

void AuditedPhone::SignIn(Person& person)
{
    PutDown();
    if (IsOn())
        std::ranges::copy_if(
            ThePhone().m_purchases.Orders(), std::back_inserter(m_world.m_openOrders), &Phones::Order::IsHeld);
    m_world.m_diary.Write("{0} signs in on {1}", person.m_name, Name());
    m_person = &person;
    ChangeAccount(person.m_accountFolder);
}

void AuditedPhone::Prepare()
{
    m_now = {};
    if (!m_isKind)
        DrawAnswers();
    PlayerProfile::OnProgress().Add([this](bool isPaid) { m_now.m_isPaid = isPaid; });
    TheScreens().Services().CloudSave().OnChosen().Add([this](bool takesCloud, const CloudSave::CloudProfile& cloud)
                                                       { Decide(takesCloud, cloud); });
    ResumeBooks();
    TheGame().Managers().m_economy.m_currency.OnCurrencyCountChanged().Add([this](bool) { EnterCoins("coins"); });
}

void AuditedPhone::TurnOff()
{
    if (!IsOn())
        return;
    if (m_world.Happens(2))
    {
        DieWithBooks("while nobody looks");
        return BuryWithBooks();
    }
    m_world.m_diary.Write("{0} ends the game", Name());
    m_writesLeft.reset();
    m_world.m_active = this;
    const Tests::WatchedDisk disk([this](const std::filesystem::path& file) { return HasRoom(file); });
    End();
}

void AuditedPhone::MakeCopy()
{
    std::filesystem::remove_all(CopyFolder());
    if (std::filesystem::exists(GameFolder()))
        std::filesystem::copy(GameFolder(), CopyFolder(), std::filesystem::copy_options::recursive);
}

void AuditedPhone::Replace(const AuditedPhone& copied)
{
    if (!std::filesystem::exists(copied.CopyFolder()))
        return;
    m_world.m_diary.Write("A new phone takes the place of {0}, with the copy of {1}", Name(), copied.Name());
    TurnOff();
    ForgetAll();
    std::filesystem::copy(copied.CopyFolder(), GameFolder(), std::filesystem::copy_options::recursive);
    m_saved = m_unsaved = {};
    m_wasFull = false;
}

void AuditedPhone::KillSoon()
{
    constexpr int MostWrites = 12;
    constexpr int MostFrames = 200;
    m_writesLeft = m_world.m_chance.Range(0, MostWrites);
    m_framesLeft = m_world.m_chance.Range(1, MostFrames);
}

void AuditedPhone::DieWithBooks(const std::string& occasion)
{
    ++m_kills;
    if (m_now.m_hasChosen)
        m_mayAskAgain.insert(m_person);
    Die(occasion);
}

void AuditedPhone::BuryWithBooks()
{
    Bury();
    m_writesLeft.reset();
}

bool AuditedPhone::HasRoom(const std::filesystem::path& file)
{
    const auto isBelow = [&file](const std::filesystem::path& folder)
    { return file.native().starts_with(folder.native()); };
    if (!IsDead() && m_writesLeft && (isBelow(GameFolder()) || isBelow(AccountFolder())) && --*m_writesLeft < 0)
        DieWithBooks("while it writes " + file.filename().string());
    return !m_isFull || !isBelow(GameFolder());
}

// Whatever the game does, it may not survive.
void AuditedPhone::Live(const std::function<void()>& moment)
{
    m_world.m_active = this;
    {
        const Tests::WatchedDisk disk([this](const std::filesystem::path& file) { return HasRoom(file); });
        moment();
        if (!IsDead() && m_writesLeft && --m_framesLeft < 0)
            DieWithBooks("between two frames");
    }
    if (const std::string user = ThePhone().m_games.UserId(); !user.empty())
        m_world.m_users[user] = m_person;
    if (IsDead())
        BuryWithBooks();
    else
        Do([this] { KeepBooks(); });
}

// ---- Trouble --------------------------------------------------------------------------------------------------------

void AuditedPhone::Travel()
{
    const std::chrono::minutes zone(15 * m_world.m_chance.Range(-48, 57));
    m_clock->SetLocalOffset(zone);
    m_world.m_diary.Write("{0} is where clocks are {1} minutes ahead", Name(), zone.count());
}

void AuditedPhone::DrawTrouble()
{
    Engine::Random& chance = m_world.m_chance;
    m_isKind = false;
    m_isFull = chance.Range(0, 20) == 0;
    m_network.m_isDown = chance.Range(0, 8) == 0;
    m_network.m_delay = std::chrono::milliseconds(chance.Range(0, 300));
    if (IsOn())
        DrawAnswers();
    if (IsOn() && m_network.m_isDown)
        for (const Phones::Question question : {Phones::Question::SavedGamesOpen, Phones::Question::SavedGamesSave})
            ThePhone().m_answers[question].m_manner = Phones::Answers::Manner::Fails;
    if (chance.Range(0, 20) == 0)
        m_clock->SetUtcNow(m_world.m_clock.UtcNow().AddTicks(
            std::int64_t(chance.Range(-1000, 1000)) * 24 * 3600 * Engine::DateTime::TicksPerSecond));
}

// Several people are signed in sooner or later: else the game takes each of them for the last who was.
void AuditedPhone::DrawAnswers()
{
    Phones::Answers& answers = ThePhone().m_answers;
    answers.Draw(m_world.m_chance);
    if (m_world.m_people.size() > 1)
        answers[Phones::Question::GamesSignIn].m_manner = Phones::Answers::Manner::Works;
}

void AuditedPhone::MakePeace()
{
    m_isKind = true;
    m_isFull = false;
    m_network = {};
    m_clock->SetUtcNow(m_world.m_clock.UtcNow());
    if (IsOn())
        ThePhone().m_answers = {};
}

Backend::TestBackEnd::Way AuditedPhone::FindWay()
{
    Backend::TestBackEnd::Way way{.m_losesRequest = IsDead() || m_network.m_isDown};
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

// What was there after the last frame that ended has to be there.
void AuditedPhone::ResumeBooks()
{
    const Books::Account found = Books::ReadProfile();
    for (Person& person : m_world.m_people)
        person.m_books.Excuse(Books::Subtract(m_unsaved, found));
    m_unsaved = {};
    if (const Person* its = m_world.OwnerOf(found))
        m_owner = its;
    const Person* owner = m_world.OwnerOf(m_saved);
    const bool isSame = m_savedFor == ReadOwner(); // It may have ended as somebody signed in.
    if (owner && isSame && !m_wasFull)
        if (const std::string lost = owner->m_books.FindMissing(m_saved, found); !lost.empty())
            Fail("The game has lost by its end:" + lost);
    m_now.m_account = found;
}

void AuditedPhone::EnterCoins(const std::string& occasion)
{
    if (IsDead())
        return;
    const Books::Account before = Books::ReadProfile(); // The game may have changed in this moment, too.
    const std::int64_t coins = Coins() - Books::Total(before);
    const bool isSignedIn = !ThePhone().m_games.UserId().empty();
    // Until then they are the last one who was, maybe somebody new with a copy of another person's game.
    const auto last = m_world.m_users.find(CloudSave::SyncRecord::Read().m_user);
    Books& books = (isSignedIn || last == m_world.m_users.end() ? m_person : last->second)->m_books;
    if (books.All().empty())
        m_owner = m_person;
    const int entry = ++m_world.m_lastEntry;
    books.Enter(entry, coins, m_world.m_diary.Time() + " " + Name() + ", " + occasion);
    m_world.m_diary.Write("{0} has {1} coins more: {2} ({3})", Name(), coins, Coins(), entry);
    m_now.m_account[entry] = coins;
    m_unsaved[entry] = coins;
    if (m_now.m_isPaid)
        books.LeaveToShop(entry);
    else if (m_owner != m_person || ReadOwner().empty())
        books.Excuse({{entry, coins}}); // Their own game is still to come.
}

void AuditedPhone::KeepBooks()
{
    Books::Account account = Books::ReadProfile();
    std::string belongings = DescribeBelongings();
    const bool isAnother = account != m_now.m_account;
    if (isAnother)
    {
        m_world.m_diary.Write("{0} goes on with another game", Name());
        m_owner = m_person;
    }
    m_now.m_account = std::move(account);
    if (Coins() != Books::Total(m_now.m_account))
        Fail(Engine::Format("{0} coins, though {1} were won and not spent", Coins(), Books::Total(m_now.m_account)));
    // What came along with coins is saved along with them, and shares their entry.
    const bool hasChanged = belongings != m_now.m_belongings && !m_now.m_belongings.empty() && !isAnother &&
                            m_now.m_account.size() == m_saved.size();
    m_savedFor = ReadOwner();
    m_saved = m_now.m_account;
    m_wasFull = m_isFull || (m_wasFull && Core::DefaultSave::Instance().HasWriteFailed());
    if (!m_wasFull)
        m_unsaved = {};
    if (hasChanged)
    {
        m_world.m_diary.Write("{0} has {1}", Name(), belongings);
        EnterCoins("something else than coins");
    }
    m_now.m_belongings = std::move(belongings);
}

// ---- Playing --------------------------------------------------------------------------------------------------------

void AuditedPhone::Act(const Controls& controls)
{
    HurryMatch();
    if (const Script::Control* control = Choose(controls))
        Press(*control);
    else if (!controls.empty() && !TheScreens().AreReady())
        PressBackKey();
}

void AuditedPhone::Enter(const std::string& state)
{
    if (state != "CloudConflict" || m_mayAskAgain.contains(m_person))
        return;
    const Books::Account cloud = m_person->ReadCloud();
    const Books& books = m_person->m_books;
    if (!books.HasNews(m_now.m_account, cloud))
        Fail("\"Which game do you keep?\", though there is nothing new on this phone");
    if (!books.HasNews(cloud, m_now.m_account))
        Fail("\"Which game do you keep?\", though there is nothing new in the cloud");
}

// Nobody waits for the end of each level.
void AuditedPhone::HurryMatch()
{
    using EventType = HostEventInput::EventType;
    const bool isLobby = State() == "LobbyUI";
    if (m_isResting && TheGame().Managers().m_realtime.Layer().IsConnected())
        TheScreens().Flow().QuitToMainMenu();
    else if (isLobby || State() == "PlayerHittingBall" || State() == "Spectating")
        if (m_world.Happens(8))
            TheGame().Simulation().QueueHostEvent({.m_type = isLobby ? EventType::SkipLobby : EventType::EndRound});
}

const Script::Control* AuditedPhone::Choose(const Controls& controls)
{
    const bool isAsked = std::ranges::count(controls, "LocalButton", &Script::Control::m_name) > 0;
    const auto weigh = [this, isAsked](const std::string& name)
    {
        if (isAsked)
            return int(Choices.contains(name));
        if (m_isResting)
            return int(WaysOut.contains(name));
        const auto taste = Tastes.find(name);
        return taste == Tastes.end() ? Common : taste->second;
    };
    const Script::Control* control = Draw(controls, weigh);
    if (control && control->m_name == "KeepButton" && HasOthersGame())
        Fail("\"Which game do you keep?\", though one is somebody else's");
    return control;
}

// The person has chosen between two games. Another phone may have saved more, which this one couldn't see just then.
void AuditedPhone::Decide(bool takesCloud, const CloudSave::CloudProfile& its)
{
    if (IsDead())
        return;
    const Books::Account cloud = Books::ReadSave(its.m_profileSaveData);
    m_now.m_hasChosen = true;
    m_mayAskAgain.erase(m_person);
    m_world.m_diary.Write("{0} has chosen the game of the {1}", Name(), takesCloud ? "cloud" : "phone");
    if (takesCloud)
        m_person->m_books.Choose(cloud, m_now.m_account);
    else
        m_person->m_books.Choose(m_now.m_account, cloud);
}

} // namespace Game
