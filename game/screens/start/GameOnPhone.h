#pragma once

#include "engine/objects/Find.h"
#include "engine/ui/controls/Button.h"
#include "game/screens/start/GameScreens.h"
#include "services/phone/Phone.h"

namespace Game
{

// The whole game as players have it: on a phone, with all screens and live services, but for a window.
//
//     GameOnPhone device({.m_clock = clock}, connector);
//     device.Open();
//     while (...)
//         device.Step();
struct GameOnPhone
{
    struct Settings
    {
        std::shared_ptr<const Engine::ClockSource> m_clock;
        std::optional<Orvane::Deployment> m_backEnd = {};
        int m_userId = 100; // Without a back-end.
        std::string m_alias = {};
        std::filesystem::path m_dataFolder = {};
        Phones::PhoneSettings m_phone = {};
        Engine::SystemLanguage m_language = Engine::SystemLanguage::English;
        std::shared_ptr<const Engine::FontSource> m_fonts = {};
        std::uint64_t m_randomSeed = 1;
        bool m_isReturning = true; // And has answered the phone's questions long ago.
    };

    GameOnPhone(const Settings& settings, Rooms::Connector connector)
        : m_phone(settings.m_phone),
          m_screens(m_phone.GetSdks()),
          m_game(
              {.m_userId = PlayerId(settings.m_userId),
               .m_alias = settings.m_alias,
               .m_backEnd = settings.m_backEnd,
               .m_clock = settings.m_clock,
               .m_fonts = settings.m_fonts,
               .m_dataFolder = settings.m_dataFolder,
               .m_language = settings.m_language,
               .m_randomSeed = settings.m_randomSeed,
               .m_isReturning = settings.m_isReturning,
               .m_stage = &m_screens.Stage(),
               .m_connectionScreens = m_screens,
               .m_popups = m_screens,
               .m_live = m_screens.Services().All()},
              std::move(connector))
    {
        if (settings.m_isReturning)
            m_phone.m_permissions.Set(Phones::Permissions::Notices, Notifications::PermissionState::Granted);
        m_phone.Install(m_game.Application());
    }

    // From then on the game starts with each step.
    void Open()
    {
        m_game.Application().Do([this] { m_screens.Open(m_game); });
    }

    // A frame. The player closes adverts when their time is over.
    void Step()
    {
        m_game.Application().Step();
        m_game.Application().Do(
            []
            {
                if (!Phones::Phone::IsAsking())
                    return;
                for (const auto* button : Engine::FindObjects<Engine::Button>())
                    if (button->Name() == "AdvertClose")
                        return button->m_onClick.Raise();
            });
    }

    Phones::Phone m_phone;
    GameScreens m_screens;
    RiroGame m_game;
};

} // namespace Game
