#pragma once

#include "engine/context/Context.h"

#include <cstdint>
#include <filesystem>
#include <memory>

namespace Engine
{

class AssetSource;
class AudioDevice;
class ClockSource;
class FontSource;

struct ApplicationSettings
{
    std::shared_ptr<const ClockSource> m_clock = {};  // The machine's, when there is none.
    std::shared_ptr<const AssetSource> m_assets = {}; // No assets, when there is none.
    std::shared_ptr<AudioDevice> m_audio = {};        // Silence, when there is none.
    std::shared_ptr<const FontSource> m_fonts = {};   // Boxes for letters, when there is none.
    std::filesystem::path m_persistentFolder = {};    // Nothing is kept, when it is empty.
    std::uint64_t m_randomSeed = 0;                   // Another one each time, when it is 0.
    bool m_repeatable = false;                        // Work for other threads runs on this one.
};

// A running game: a value, not the process. Any number live side by side, each with its own objects, scenes, clocks,
// singletons and settings; nothing is shared and nothing is left behind when one goes.
//
//     Application application({.m_clock = time});
//     application.Do([] { GameObject::Create("Ball").AddComponent<Ball>(); });
//     application.Step();
//
// Use it from one thread at a time.
class Application
{
public:
    explicit Application(ApplicationSettings settings = {});
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    // Runs code that belongs to this application.
    template<class F>
    decltype(auto) Do(F&& code)
    {
        const Context::Scope current(m_context);
        return std::forward<F>(code)();
    }
    Context& GetContext() { return m_context; }

    // One frame.
    void Step();

    // What the phone tells its applications.
    void Pause(bool paused);
    void Focus(bool hasFocus);
    void Quit();
    bool HasQuit() const { return m_hasQuit; }

    // For the code of the running application: quits it when the frame is over.
    static void RequestQuit();

private:
    Context m_context;
    bool m_hasQuit = false;
};

} // namespace Engine
