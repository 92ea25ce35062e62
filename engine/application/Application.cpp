/*
 * Runs a game frame by frame within its own context. The constructor hands the settings to the
 * context's services, Step takes services and components through one frame in a fixed order, and
 * the destructor ends tasks, scenes and objects. These and the calls for pause, focus and quitting
 * open a Context::Scope first, so that Current() finds what belongs to this application.
 */
#include "engine/application/Application.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Workers.h"
#include "engine/audio/Audio.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/fonts/Font.h"
#include "engine/objects/ComponentLoop.h"
#include "engine/objects/ObjectTable.h"
#include "engine/objects/Scene.h"
#include "engine/random/Random.h"
#include "engine/scenes/Assets.h"
#include "engine/time/Clock.h"

namespace Engine
{

namespace
{
const ApplicationState<bool> s_quitRequested;
} // namespace

Application::Application(ApplicationSettings settings)
{
    const Context::Scope current(m_context);
    if (settings.m_clock)
        Clock::Current().SetSource(std::move(settings.m_clock));
    if (settings.m_assets)
        Assets::Current().SetSource(std::move(settings.m_assets));
    if (settings.m_audio)
        Audio::Current().SetDevice(std::move(settings.m_audio));
    if (settings.m_fonts)
        SetFontSource(std::move(settings.m_fonts));
    Device::Current().m_persistentFolder = std::move(settings.m_persistentFolder);
    if (settings.m_randomSeed != 0)
        Random::Current().SetSeed(settings.m_randomSeed);
    Workers::Current().SetInline(settings.m_repeatable);
}

Application::~Application()
{
    // Components hear OnQuit while their scenes still stand. If the application has quit before,
    // this does nothing.
    Quit();
    const Context::Scope current(m_context);
    Workers::Current().Stop();
    // Tasks first: they may hold on to objects. Objects that go may start new ones.
    Detail::UnfinishedTask::DestroyAll();
    SceneList::Current().RemoveAll();
    Detail::UnfinishedTask::DestroyAll();
    ObjectTable::Current().CollectRemoved();
}

void Application::Step()
{
    const Context::Scope current(m_context);
    Clock& clock = Clock::Current();
    FrameLoop& loop = FrameLoop::Current();
    ComponentLoop& components = ComponentLoop::Current();

    clock.BeginFrame();
    CallGuarded([] { Console::Current().TellListeners(); });
    loop.Run(FramePhase::Input);
    // May run not at all, once or several times in a frame, as the clock has steps to take.
    while (clock.TakeFixedStep())
        components.Run(Component::FixedUpdate);
    components.Run(Component::Update);
    loop.Run(FramePhase::Update);
    // Tweens move here, so their values win over those set in Update, and LateUpdate already sees
    // them.
    loop.Run(FramePhase::Animation);
    components.Run(Component::LateUpdate);
    components.StartNew();
    components.DestroyDue();
    loop.Run(FramePhase::SaveState);
    loop.Run(FramePhase::Canvas);
    loop.Run(FramePhase::Draw);
    loop.Run(FramePhase::EndOfFrame);
    loop.Run(FramePhase::EndOfLoop);
    ObjectTable::Current().CollectRemoved();
    // Looked at last, so that a request lets the frame finish.
    if (*s_quitRequested)
        Quit();
}

void Application::Pause(bool paused)
{
    const Context::Scope current(m_context);
    ComponentLoop::Current().Broadcast([paused](Component& component) { component.OnPause(paused); });
    Audio::Current().SetPaused(paused);
}

void Application::Focus(bool hasFocus)
{
    const Context::Scope current(m_context);
    ComponentLoop::Current().Broadcast([hasFocus](Component& component) { component.OnFocus(hasFocus); });
}

void Application::Quit()
{
    // Set before the broadcast, so that a Quit from within OnQuit returns at once.
    if (std::exchange(m_hasQuit, true))
        return;
    const Context::Scope current(m_context);
    ComponentLoop::Current().Broadcast([](Component& component) { component.OnQuit(); });
}

// Opens no scope of its own: it marks the application whose context is current, so it has to be
// called from within Step or Do.
void Application::RequestQuit()
{
    *s_quitRequested = true;
}

} // namespace Engine
