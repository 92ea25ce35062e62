/*
 * Gives each platform test a fresh application, current for the life of the test, with its device,
 * plugins and captured console.
 */
#pragma once

#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/plugins/Plugins.h"

#include <gtest/gtest.h>

// An application on an Android phone.
class PlatformTest : public testing::Test
{
protected:
    PlatformTest() { m_device.m_platform = Engine::Platform::Android; }

    void Step(int frames)
    {
        for (int i = 0; i < frames; ++i)
            m_application.Step();
    }

    Engine::Application m_application;
    // Must stand after the application and before the references below, which Current() looks up
    // in this context.
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::Device& m_device = Engine::Device::Current();
    Engine::Plugins& m_plugins = Engine::Plugins::Current();
    Engine::ConsoleCapture m_console;
};
