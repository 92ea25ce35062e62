#pragma once

#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/window/GlesDevice.h"

#include <stdexcept>

#include <SDL2/SDL.h>

namespace Engine
{

class Application;

struct WindowSettings
{
    std::string m_title = {};
    int m_width = 540;
    int m_height = 1170;
    bool m_isOffscreen = false;     // Draws without a display.
    float m_inchesAcross = 2.57F;   // Of the phone that the window stands for.
    Rect m_safeArea = {0, 0, 1, 1}; // The part that nothing covers, in fractions of the window.
    bool m_drawsOnlyToRead = false; // Saves the frames whose picture nobody reads.
};

class NoDisplay : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// Shows an application: draws its frames, and hands it what the person does. It acts as the application's device, a
// phone as wide as the window, whatever that has in pixels, or in a wide window, as high. It begins no larger than the
// display has room for.
//
//     Window window(application, {.m_title = "Balls"});
//     while (!application.HasQuit())
//     {
//         window.Update();
//         application.Step();
//     }
class Window
{
public:
    // Without a display it is a NoDisplay, and another error if that can't draw.
    Window(Application& application, WindowSettings settings);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // In the browser of the machine.
    static void OpenPage(const std::string& address);

    // Before each step.
    void Update();

private:
    // In this order they come, and go in the other.
    struct Video
    {
        explicit Video(bool isOffscreen);
        ~Video() { SDL_QuitSubSystem(SDL_INIT_VIDEO); }
        Video(const Video&) = delete;
        Video& operator=(const Video&) = delete;
    };
    using Handle = std::unique_ptr<SDL_Window, decltype(&SDL_DestroyWindow)>;
    using GlesContext = std::unique_ptr<void, decltype(&SDL_GL_DeleteContext)>;
    static Handle Open(const WindowSettings& settings);
    static GlesContext MakeContext(SDL_Window& window);

    void Draw();
    void FollowSize();

    void HandleEvent(const SDL_Event& event);
    void HandleWindowEvent(const SDL_WindowEvent& event);
    void HandleMouseButton(const SDL_MouseButtonEvent& event);
    void HandleFinger(const SDL_TouchFingerEvent& event);
    static void HandleKey(const SDL_Keysym& key);
    void CancelPointers();
    static void AddPointer(PointerEvent::Phase phase, int id, Vector2 position);
    Vector2 FromWindow(int x, int y) const;
    static Vector2 FromFraction(float x, float y);

    void ReadClipboard();
    void WriteClipboard();
    void FollowTextInput();

    Application& m_application;
    WindowSettings m_settings;
    Video m_video;
    Handle m_window;
    GlesContext m_context;
    GlesDevice m_device;
    FrameDrawer m_drawer;
    HandlerId m_drawing;

    int m_width = 0; // In pixels.
    int m_height = 0;
    static constexpr SDL_FingerID NoFinger = -1;
    struct Finger
    {
        SDL_FingerID m_id = NoFinger;
        Vector2 m_position;
    };
    std::vector<Finger> m_fingers; // By pointer id.
    std::string m_clipboard;       // As both sides had it last.
    Vector2 m_caret;
};

} // namespace Engine
