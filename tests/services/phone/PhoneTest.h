#pragma once

#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/objects/Component.h"
#include "engine/objects/Values.h"
#include "engine/time/ClockSource.h"
#include "packages/script/Player.h"
#include "services/phone/Phone.h"

#include <filesystem>

#include <gtest/gtest.h>

namespace Phones
{

// An application that runs on a phone, for as long as nobody kills it.
class Running
{
public:
    explicit Running(Phone& phone, std::filesystem::path folder = {})
        : m_application({.m_clock = m_clock, .m_persistentFolder = std::move(folder), .m_repeatable = true})
    {
        phone.Install(m_application);
        Engine::Device::Current().m_screenWidth = 540;
        Engine::Device::Current().m_screenHeight = 1170;
        Engine::Device::Current().m_safeArea = {0, 0, 540, 1170};
    }

    void Step(int frames = 1)
    {
        for (; frames > 0; --frames)
        {
            m_clock->Advance(std::chrono::milliseconds(20));
            m_application.Step();
        }
    }

    // Nothing happens meanwhile.
    void Pass(std::chrono::seconds time) { m_clock->Advance(time); }
    void Leave(std::chrono::seconds time)
    {
        m_application.Pause(true);
        Pass(time);
        m_application.Pause(false);
    }
    void Quit() { m_application.Quit(); }

    // What a person does, see packages/script/Script.h.
    void Do(std::string_view script)
    {
        const Engine::Task<> doing = Script::Play(Script::Read(script), [] { return std::string(); });
        while (!doing.IsComplete())
            Step();
        doing.Result();
        Step(5);
    }

private:
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
};

class PhoneTest : public testing::Test
{
protected:
    PhoneTest() { std::filesystem::remove_all(m_folder); }

    const std::filesystem::path m_folder = std::filesystem::path(testing::TempDir()) / "phone";
};

} // namespace Phones
