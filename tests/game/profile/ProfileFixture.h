/*
 * Gives each test a temporary folder and an application that saves there, runs on a virtual clock
 * and is the current context. Restart takes all of it down and builds it again on the same folder
 * and clock.
 */
#pragma once

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/ClockSource.h"

#include <cstdlib>
#include <optional>

#include <gtest/gtest.h>

// A game on a phone of its own. Starting it again leaves only what was saved.
class ProfileFixture : public testing::Test
{
protected:
    ProfileFixture()
    {
        std::string pattern = std::filesystem::temp_directory_path() / "riro-profile-XXXXXX";
        // mkdtemp writes the chosen name over the X's, so it needs a buffer it may change.
        m_folder = mkdtemp(pattern.data());
        Restart();
    }
    ~ProfileFixture() override
    {
        Stop();
        std::filesystem::remove_all(m_folder);
    }

    void Restart()
    {
        Stop();
        m_application.emplace(Engine::ApplicationSettings{.m_clock = m_clock, .m_persistentFolder = m_folder});
        m_current.emplace(m_application->GetContext());
        m_console.emplace();
    }

    std::filesystem::path m_folder;
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    std::optional<Engine::Application> m_application;
    std::optional<Engine::Context::Scope> m_current;
    std::optional<Engine::ConsoleCapture> m_console;

private:
    void Stop()
    {
        // The reverse of the order in Restart: the scope refers to the application's context and
        // must end before it.
        m_console.reset();
        m_current.reset();
        m_application.reset();
    }
};
