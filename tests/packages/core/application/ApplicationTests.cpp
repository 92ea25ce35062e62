#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/graphics/GraphicsDevice.h"
#include "packages/core/application/Application.h"
#include "packages/core/application/ScreenUtils.h"
#include "packages/core/application/Screenshot.h"
#include "packages/core/application/SleepSupressionScope.h"

#include <gtest/gtest.h>

using namespace Core;

namespace
{

class CoreApplicationTest : public testing::Test
{
protected:
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::Device& m_device = Engine::Device::Current();
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(CoreApplicationTest, PassesOnWhatThePhoneTells)
{
    std::string heard;
    Application::ApplicationPaused().Add([&](bool paused) { heard += paused ? "paused " : "resumed "; });
    Application::ApplicationFocused().Add([&](bool focus) { heard += focus ? "focus " : "blur "; });
    Application::ApplicationQuit().Add([&] { heard += "quit"; });
    m_application.Focus(false);
    m_application.Pause(true);
    m_application.Pause(false);
    m_application.Focus(true);
    m_application.Quit();
    EXPECT_EQ(heard, "blur paused resumed focus quit");
}

TEST_F(CoreApplicationTest, CapsTheResolutionAndReturnsToTheNativeOne)
{
    m_device.m_screenWidth = 1440;
    m_device.m_screenHeight = 2960;
    m_device.m_dpi = 500;
    int changes = 0;
    ScreenUtils::OnScreenResolutionChanged().Add([&] { ++changes; });

    ScreenUtils::SetMaxWidthScreenResolution(1440);
    ScreenUtils::ResetToNativeResolution();
    EXPECT_EQ(changes, 0);
    ScreenUtils::SetMaxWidthScreenResolution(720);
    EXPECT_EQ(m_device.m_screenHeight, 1480);
    EXPECT_EQ(ScreenUtils::DPI(), 250);
    EXPECT_EQ(ScreenUtils::NativeWidth(), 1440);
    ScreenUtils::SetMaxHeightScreenResolution(740);
    EXPECT_EQ(m_device.m_screenWidth, 360);
    ScreenUtils::ResetToNativeResolution();
    EXPECT_EQ(m_device.m_screenHeight, 2960);
    EXPECT_EQ(ScreenUtils::DPI(), 500);
    EXPECT_EQ(changes, 3);
}

TEST_F(CoreApplicationTest, StaysAwakeWhileAScopeLives)
{
    m_device.m_sleepTimeout = 30;
    {
        const SleepSupressionScope outer;
        {
            const SleepSupressionScope inner;
        }
        EXPECT_EQ(m_device.m_sleepTimeout, Engine::Device::NeverSleep);
    }
    EXPECT_EQ(m_device.m_sleepTimeout, 30);
    SleepSupressionScope::Pop();
    EXPECT_TRUE(m_console.Contains("Sleep Suppression is < 0! -1"));
    const SleepSupressionScope again;
    EXPECT_EQ(m_device.m_sleepTimeout, Engine::Device::NeverSleep);
}

TEST_F(CoreApplicationTest, TakesAScreenshotOnceTheFrameIsDrawn)
{
    m_device.m_screenWidth = 8;
    m_device.m_screenHeight = 4;
    std::vector<Engine::Image> shots;
    const auto keep = [&](Engine::Image shot) { shots.push_back(std::move(shot)); };
    Screenshot::Instance()->GetScreenShot({0, 0, 1, 1}, 0, keep);
    Screenshot::Instance()->GetScreenShot({0.5F, 0, 0.5F, 1}, 2, keep);
    struct Drawn : Engine::GraphicsDevice
    {
        void Draw(const Engine::DrawPass&) override {}
        void Present() override {}
        Engine::Image Read(const Engine::RenderTexture*) override
        {
            Engine::Image image(8, 4);
            image.Pixel(4, 1).r = 200;
            return image;
        }
    } device;
    Engine::GraphicsDevice::SetCurrent(&device);
    EXPECT_TRUE(shots.empty());
    m_application.Step();
    ASSERT_EQ(shots.size(), 2U);
    EXPECT_EQ(shots[0].Width() * 10 + shots[0].Height(), 84);
    EXPECT_EQ(shots[0].Pixel(4, 1).r, 200);
    EXPECT_EQ(shots[1].Width() * 10 + shots[1].Height(), 42);
    EXPECT_EQ(shots[1].Pixel(0, 0).r, 200);
    EXPECT_TRUE(m_console.Contains("Constrain ratio from 1 to 2 : height 4 to 2"));
}
