#include "apps/play/PlayedGame.h"

#include "engine/audio/openal/OpenAlDevice.h"
#include "engine/device/DeepLinks.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "game/cheats/GameCheats.h"
#include "game/player/CourseManager.h"
#include "packages/advertising/AdvertisingCheats.h"
#include "packages/script/Player.h"
#include "packages/ui/cheats/CheatSystemScreen.h"
#include "services/phone/PhoneCheats.h"

#include <fstream>
#include <sstream>

using namespace Game;

namespace
{

constexpr Engine::Rect BelowNotch{0, 0.025F, 1, 0.93F};

std::vector<Script::Line> ReadScript(const std::string& path)
{
    std::ostringstream text;
    if (const std::ifstream file(path); !file || !(text << file.rdbuf()))
        throw std::runtime_error("'" + path + "' can't be read");
    return Script::Read(text.str());
}

Phones::Sdks Choose(Phones::Sdks sdks, const PlayOptions& options)
{
    if (options.m_hasPlaceholderAdverts)
        sdks.m_adverts = nullptr;
    return sdks;
}

} // namespace

PlayedGame::PlayedGame(const PlayOptions& options)
    : m_options(options),
      m_time(options.m_isFast),
      m_servers(options, m_time),
      m_phone({.m_folder = m_servers.PhoneFolder(), .m_accountFolder = m_servers.AccountFolder()}),
      m_screens(Choose(m_phone.GetSdks(), options)),
      m_game(
          {.m_userId = m_servers.UserId(),
           .m_alias = options.m_name,
           .m_backEnd = m_servers.BackEnd(),
           .m_roomServers = options.m_servers,
           .m_clock = m_time.Source(),
           .m_audio = options.m_isFast ? nullptr : Engine::OpenAlDevice::Open(),
           .m_fonts = std::make_shared<Engine::FreeTypeFonts>(),
           .m_dataFolder = m_servers.DataFolder(),
           .m_language = options.m_language,
           .m_country = options.m_country,
           .m_randomSeed = options.m_seed,
           .m_isReturning = options.m_isReturning,
           .m_hasLog = options.m_hasLog,
           .m_stage = &m_screens.Stage(),
           .m_connectionScreens = m_screens,
           .m_popups = m_screens,
           .m_live = m_screens.Services().All()},
          m_servers.Connector()),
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
}

void PlayedGame::Run()
{
    m_time.Begin(std::chrono::milliseconds(m_options.m_seed));
    const Engine::Task<> script = m_game.Application().Do([this] { return Start(); });
    while (!m_game.Application().HasQuit())
    {
        m_time.NextFrame();
        m_servers.Update();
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
    if (!m_options.m_script.empty())
        throw std::runtime_error("The game has quit before the script was through");
}

void PlayedGame::Leave(std::chrono::milliseconds absence)
{
    Engine::Application& application = m_game.Application();
    application.Focus(false);
    application.Pause(true);
    m_time.Pass(absence);
    application.Pause(false);
    application.Focus(true);
}

Engine::Task<> PlayedGame::Start()
{
    std::vector<Script::Line> script;
    if (!m_options.m_script.empty())
        script = ReadScript(m_options.m_script);
    if (!m_options.m_link.empty())
        Engine::DeepLinks::Current().Open(m_options.m_link);
    if (m_options.m_course)
    {
        RequireCourse(*m_options.m_course);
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

void PlayedGame::OfferCheats()
{
    GameCheats::OfferMenu(m_game.Managers(), m_screens);
    Phones::PhoneCheats phone(m_phone);
    Adverts::AdvertisingCheats adverts(m_screens.Services().Adverts());
    UI::CheatSystemScreen::Instance()->AddCheats(phone);
    UI::CheatSystemScreen::Instance()->AddCheats(adverts);
    UI::CheatSystemScreen::Instance()->AddCheats(m_screens.Services().Notifications());
}
