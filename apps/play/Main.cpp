#include "apps/play/PlayOptions.h"
#include "engine/audio/openal/OpenAlDevice.h"
#include "engine/device/DeepLinks.h"
#include "engine/diagnostics/Console.h"
#include "engine/files/FolderLock.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/time/ClockSource.h"
#include "engine/window/Window.h"
#include "game/adverts/LiveAdverts.h"
#include "game/analytics/LiveAnalytics.h"
#include "game/cheats/GameCheats.h"
#include "game/cloudsave/LiveCloudSave.h"
#include "game/notifications/LiveNotifications.h"
#include "game/player/BoostManager.h"
#include "game/player/CourseManager.h"
#include "game/player/NUFManager.h"
#include "game/screens/boot/Boot.h"
#include "game/screens/start/GameScreens.h"
#include "game/store/RIROStore.h"
#include "packages/advertising/AdvertisingCheats.h"
#include "packages/core/cryptography/Cryptography.h"
#include "packages/script/Player.h"
#include "packages/sharing/SocialSharing_Android.h"
#include "packages/ui/cheats/CheatSystemScreen.h"
#include "services/backend/server/LocalServer.h"
#include "services/phone/Phone.h"
#include "services/phone/PhoneCheats.h"
#include "services/rooms/server/LocalServer.h"
#include "services/rooms/transport/TcpLink.h"

#include <atomic>
#include <cstdio>
#include <fstream>
#include <random>
#include <sstream>
#include <thread>

using namespace Game;

namespace
{

constexpr std::chrono::microseconds FrameLength{16'667};
constexpr Engine::Rect BelowNotch{0, 0.025F, 1, 0.93F};

// The back-end's time, which passes with the machine's, but for what has been left out.
class BackEndClock : public Engine::SystemClockSource
{
public:
    std::chrono::nanoseconds Monotonic() const override { return SystemClockSource::Monotonic() + Skipped(); }
    Engine::DateTime UtcNow() const override { return SystemClockSource::UtcNow().AddTicks(Skipped().count() / 100); }
    void Skip(std::chrono::nanoseconds time) { m_skipped += time.count(); }

private:
    std::chrono::nanoseconds Skipped() const { return std::chrono::nanoseconds(m_skipped); }

    std::atomic<std::int64_t> m_skipped = 0;
};

// Time as it passes in the game: the machine's, or frames of equal length.
class Time
{
public:
    explicit Time(bool isFast) : m_virtual(isFast ? std::make_shared<Engine::VirtualClockSource>() : nullptr) {}

    std::shared_ptr<const Engine::ClockSource> Source() const
    {
        return m_virtual ? std::shared_ptr<const Engine::ClockSource>(m_virtual) : m_machine;
    }

    const std::shared_ptr<BackEndClock>& BackEnd() const { return m_backEnd; }

    // A new match draws its chances from how long its first device has run.
    void Begin(std::chrono::milliseconds time)
    {
        if (m_virtual)
            m_virtual->Advance(time);
    }

    // Nothing happens on the device meanwhile.
    void Pass(std::chrono::milliseconds time)
    {
        if (!m_virtual)
            return std::this_thread::sleep_for(time);
        m_virtual->Advance(time);
        m_backEnd->Skip(time);
    }

    // The back-end answers the game's start in its own time, which must not count where all is to be repeatable.
    void NextFrame(bool isStarting)
    {
        if (m_virtual && isStarting)
            return std::this_thread::sleep_for(std::chrono::microseconds(100));
        if (m_virtual)
            return m_virtual->Advance(FrameLength);
        m_due = std::max(m_due + FrameLength, std::chrono::steady_clock::now());
        std::this_thread::sleep_until(m_due);
    }

private:
    std::shared_ptr<Engine::VirtualClockSource> m_virtual;
    std::shared_ptr<const Engine::ClockSource> m_machine = std::make_shared<Engine::SystemClockSource>();
    std::shared_ptr<BackEndClock> m_backEnd = std::make_shared<BackEndClock>();
    std::chrono::steady_clock::time_point m_due;
};

std::vector<Script::Line> ReadScript(const std::string& path)
{
    std::ostringstream text;
    if (const std::ifstream file(path); !file || !(text << file.rdbuf()))
        throw std::runtime_error("'" + path + "' can't be read");
    return Script::Read(text.str());
}

class PlayedGame
{
public:
    explicit PlayedGame(const PlayOptions& options)
        : m_options(options),
          m_time(options.m_isFast),
          m_rooms(*m_time.Source()),
          m_backEnd(OpenBackEnd()),
          m_phone({.m_folder = PhoneFolder(), .m_accountFolder = AccountFolder()}),
          m_game(
              {.m_userId = PlayerId(UserId()),
               .m_alias = options.m_name,
               .m_backEnd = m_backEnd,
               .m_clock = m_time.Source(),
               .m_audio = options.m_isFast ? nullptr : Engine::OpenAlDevice::Open(),
               .m_fonts = std::make_shared<Engine::FreeTypeFonts>(),
               .m_dataFolder = DataFolder(),
               .m_language = options.m_language,
               .m_randomSeed = options.m_seed,
               .m_isReturning = options.m_isReturning,
               .m_stage = &m_screens.Stage(),
               .m_connectionScreens = m_screens,
               .m_popups = m_screens,
               .m_live =
                   {.m_analytics = m_analytics,
                    .m_advertising = m_adverts.m_advertising,
                    .m_consent = m_adverts.m_consent,
                    .m_notifications = m_notifications,
                    .m_cloudSave = m_cloudSave,
                    .m_store = m_store,
                    .m_phoneAccount = m_cloudSave,
                    .m_sharing = m_sharing},
               .m_matchReports = m_analytics,
               .m_economyReports = m_analytics,
               .m_errorReports = m_analytics,
               .m_catalogue = m_store},
              Connector()),
          m_window(
              m_game.Application(), {.m_title = "Riro",
                                     .m_width = options.m_width,
                                     .m_height = options.m_height,
                                     .m_isOffscreen = options.m_isOffscreen,
                                     .m_safeArea = options.m_hasNotch ? BelowNotch : Engine::Rect{0, 0, 1, 1},
                                     .m_drawsOnlyToRead = options.m_isFast})
    {
        if (options.m_isReturning) // They have answered this long ago.
            m_phone.m_permissions.Set(Phones::Permissions::Notices, Notifications::PermissionState::Granted);
        m_phone.Install(m_game.Application());
        if (!options.m_isOffscreen && options.m_script.empty()) // Somebody is there to read it.
            m_phone.m_browser.m_show = Engine::Window::OpenPage;
        m_game.Application().Do([&] { Engine::Device::Current().m_country = options.m_country; });
    }

    void Run()
    {
        m_time.Begin(std::chrono::milliseconds(m_options.m_seed));
        const Engine::Task<> script = m_game.Application().Do([this] { return Start(); });
        while (!m_game.Application().HasQuit())
        {
            m_time.NextFrame(m_game.Application().Do([this] { return IsStarting(); }));
            m_rooms.Update();
            m_window.Update();
            m_game.Application().Step();
            if (const auto absence = std::exchange(m_absence, std::nullopt))
                Leave(*absence);
            if (!script.IsComplete())
                continue;
            script.Result();
            if (!m_options.m_script.empty())
                return;
        }
    }

private:
    void Leave(std::chrono::milliseconds absence)
    {
        Engine::Application& application = m_game.Application();
        application.Focus(false);
        application.Pause(true);
        m_time.Pass(absence);
        application.Pause(false);
        application.Focus(true);
    }

    // Players who meet on a server need one in common, and are strangers otherwise.
    std::optional<Orvane::Deployment> OpenBackEnd()
    {
        if (!m_options.m_backEnd.empty())
            return Orvane::Deployment::Read(m_options.m_backEnd);
        if (!m_options.m_server.empty())
            return std::nullopt;
        std::filesystem::path folder =
            m_options.m_accountFolder.empty() ? m_options.m_dataFolder : m_options.m_accountFolder;
        if (!folder.empty())
        {
            folder /= "back-end";
            std::filesystem::create_directories(folder);
            if (!Engine::FolderLock::Try(folder)) // Another phone of the player is on, and runs it.
                return Orvane::Deployment::Read(folder / "deployment.json");
        }
        m_ownBackEnd.emplace(Backend::ServerSettings{.m_folder = folder}, m_time.BackEnd());
        return m_ownBackEnd->Deployment();
    }

    // No back-end knows the players of another one, so each has folders of its own.
    std::filesystem::path ForBackEnd(const std::filesystem::path& folder) const
    {
        const std::string& key = m_backEnd->m_appKey;
        return folder / Core::Cryptography::ToHex({reinterpret_cast<const std::uint8_t*>(key.data()), key.size()});
    }
    std::filesystem::path DataFolder() const
    {
        const std::filesystem::path folder = m_options.m_dataFolder;
        const bool isPhonesOwn = m_options.m_backEnd.empty() && m_options.m_accountFolder.empty();
        return folder.empty() || isPhonesOwn || !m_backEnd ? folder : ForBackEnd(folder);
    }
    std::filesystem::path PhoneFolder() const
    {
        const std::filesystem::path folder = m_options.m_dataFolder;
        return folder.empty() ? folder : folder / "phone";
    }
    std::filesystem::path AccountFolder() const
    {
        const std::filesystem::path folder = m_options.m_accountFolder;
        if (m_options.m_backEnd.empty())
            return folder;
        const std::filesystem::path own = folder.empty() ? PhoneFolder() : folder;
        return own.empty() ? own : ForBackEnd(own);
    }

    // Strangers on a server may not have the same.
    std::int64_t UserId() const
    {
        constexpr std::int64_t First = 100;
        return First + (m_options.m_server.empty() ? 0 : std::random_device()() / 2);
    }

    Rooms::Connector Connector()
    {
        if (m_options.m_server.empty())
            return [this](const std::string&) { return m_rooms.Open(); };
        return [server = m_options.m_server](const std::string&) { return Rooms::OpenTcpLink(server); };
    }

    // By itself, without waiting for the player.
    bool IsStarting() const { return !Boot::HasInitialized() && !Phones::Phone::IsAsking() && !m_screens.IsAsking(); }

    Engine::Task<> Start()
    {
        std::vector<Script::Line> script;
        if (!m_options.m_script.empty())
            script = ReadScript(m_options.m_script);
        if (m_options.m_hasLog)
            Engine::Console::Current().SetSink(nullptr);
        if (!m_options.m_link.empty())
            Engine::DeepLinks::Current().Open(m_options.m_link);
        if (m_options.m_course)
        {
            CourseManager::Instance()->SaveOverrides({*m_options.m_course}, true);
            m_screens.SetFirstRoom({.m_gameMode = GameMode::BestOf});
        }
        m_screens.Open(m_game);
        if (m_options.m_hasCheats)
            OfferCheats();
        const Script::StateReader state = [this] { return m_screens.State(); };
        const Script::Absence leave = [this](float seconds)
        { m_absence = std::chrono::milliseconds(std::int64_t(double(seconds) * 1000)); };
        co_await Script::Play(std::move(script), state, leave);
    }

    void OfferCheats()
    {
        GameCheats::OfferMenu(m_game.Managers());
        Phones::PhoneCheats phone(m_phone);
        Adverts::AdvertisingCheats_Offerwall adverts(m_adverts.m_adverts);
        UI::CheatSystemScreen::Instance()->AddCheats(phone);
        UI::CheatSystemScreen::Instance()->AddCheats(adverts);
    }

    const PlayOptions& m_options;
    Time m_time;
    std::optional<std::chrono::milliseconds> m_absence; // That comes after this frame.
    Rooms::LocalServer m_rooms;
    std::optional<Backend::LocalServer> m_ownBackEnd;
    const std::optional<Orvane::Deployment> m_backEnd;
    Phones::Phone m_phone;
    LiveAnalytics m_analytics{m_phone.m_cloudAnalytics, m_phone.m_attribution};
    Sharing::SocialSharing_Android m_sharing;
    GameScreens m_screens;
    LiveAdverts m_adverts{
        m_phone.m_consent, m_options.m_hasPlaceholderAdverts ? nullptr : &m_phone.m_adverts, m_phone.m_adverts,
        m_screens, m_analytics};
    LiveCloudSave m_cloudSave{m_phone.m_games, m_screens};
    RIROStore m_store{
        {.m_popups = m_screens,
         .m_screens = m_screens,
         .m_consent = m_adverts.m_consent,
         .m_advertising = m_adverts.m_advertising,
         .m_cloudSave = m_cloudSave,
         .m_reports = m_analytics}};
    LiveNotifications m_notifications{m_phone.m_permissions, m_phone.m_messenger};
    RiroGame m_game;
    Engine::Window m_window;
};

} // namespace

int main(int count, char** arguments)
try
{
    std::string error;
    const auto options = PlayOptions::Read(std::span(arguments + 1, std::size_t(count - 1)), error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n\n%s", error.c_str(), PlayOptions::Help);
        return 2;
    }
    if (options->m_wantsHelp)
        return std::fputs(PlayOptions::Help, stdout) < 0;
    PlayedGame(*options).Run();
}
catch (const Engine::NoDisplay& error)
{
    std::fprintf(stderr, "%s: ./simulate plays a match without one, and --offscreen WxH draws one\n", error.what());
    return 1;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "play: %s\n", error.what());
    return 1;
}
