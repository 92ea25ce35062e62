#include "engine/window/Window.h"

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Drawn.h"
#include "engine/text/Utf16.h"

#include <algorithm>
#include <array>

namespace Engine
{

namespace
{

void ThrowUnless(bool isGood, const char* what)
{
    if (!isGood)
        throw std::runtime_error(std::string(what) + ": " + SDL_GetError());
}

Key KeyOf(SDL_Keycode code)
{
    constexpr std::pair<SDL_Keycode, Key> Keys[] = {
        {SDLK_BACKSPACE, Key::Backspace},
        {SDLK_DELETE, Key::Delete},
        {SDLK_INSERT, Key::Insert},
        {SDLK_HOME, Key::Home},
        {SDLK_END, Key::End},
        {SDLK_LEFT, Key::Left},
        {SDLK_RIGHT, Key::Right},
        {SDLK_UP, Key::Up},
        {SDLK_DOWN, Key::Down},
        {SDLK_RETURN, Key::Return},
        {SDLK_KP_ENTER, Key::Return},
        {SDLK_TAB, Key::Tab},
        {SDLK_ESCAPE, Key::Escape},
        {SDLK_AC_BACK, Key::Escape},
        {SDLK_a, Key::A},
        {SDLK_c, Key::C},
        {SDLK_v, Key::V},
        {SDLK_x, Key::X}};
    const auto found = std::ranges::find(Keys, code, &std::pair<SDL_Keycode, Key>::first);
    return found != std::end(Keys) ? found->second : Key::None;
}

} // namespace

// ---- Life ----------------------------------------------------------------------------------------------------------

Window::Video::Video(bool isOffscreen)
{
    // Left to itself, SDL draws into nothing then.
    if (!isOffscreen && !std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))
        throw NoDisplay("There is no display");
    SDL_SetHint(SDL_HINT_VIDEODRIVER, isOffscreen ? "offscreen" : "");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        throw NoDisplay(std::string("There is no display: ") + SDL_GetError());
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
}

Window::Handle Window::Open(const WindowSettings& settings)
{
    const auto width = float(settings.m_width);
    const auto height = float(settings.m_height);
    float scale = 1;
    if (SDL_Rect free; !settings.m_isOffscreen && SDL_GetDisplayUsableBounds(0, &free) == 0)
        scale = std::min({scale, float(free.w) / width, float(free.h) * 0.9F / height}); // Its frame takes the rest.
    Handle window(
        SDL_CreateWindow(
            settings.m_title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(width * scale),
            int(height * scale), SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI),
        SDL_DestroyWindow);
    ThrowUnless(bool(window), "The window can't be opened");
    return window;
}

Window::GlesContext Window::MakeContext(SDL_Window& window)
{
    GlesContext context(SDL_GL_CreateContext(&window), SDL_GL_DeleteContext);
    ThrowUnless(bool(context), "The display can't draw");
    return context;
}

Window::Window(Application& application, WindowSettings settings)
    : m_application(application),
      m_settings(std::move(settings)),
      m_video(m_settings.m_isOffscreen),
      m_window(Open(m_settings)),
      m_context(MakeContext(*m_window))
{
    SDL_StopTextInput();
    application.Do(
        [this]
        {
            FollowSize();
            GraphicsDevice::SetCurrent(&m_device);
            if (m_settings.m_drawsOnlyToRead)
                m_device.m_drawScreen = [this] { Draw(); };
            else
                m_drawing = FrameLoop::Current().Add(FramePhase::Draw, [this] { Draw(); });
        });
}

Window::~Window()
{
    m_application.Do(
        [this]
        {
            FrameLoop::Current().Remove(FramePhase::Draw, m_drawing);
            GraphicsDevice::SetCurrent(nullptr);
        });
}

void Window::OpenPage(const std::string& address)
{
    if (SDL_OpenURL(address.c_str()) != 0)
        Console::Current().Warning(std::string("No page opens: ") + SDL_GetError());
}

void Window::Update()
{
    SDL_Event event;
    while (SDL_PollEvent(&event))
        m_application.Do([&] { HandleEvent(event); });
    m_application.Do(
        [this]
        {
            WriteClipboard();
            FollowTextInput();
        });
}

void Window::Draw()
{
    const auto takesPicture = [](const Camera* camera) { return bool(camera->m_target); };
    if ((SDL_GetWindowFlags(m_window.get()) & SDL_WINDOW_MINIMIZED) &&
        std::ranges::none_of(Drawn::Current().m_cameras, takesPicture))
        return; // Nobody sees it.
    const Device& device = Device::Current();
    m_device.SetSizes(device.m_screenWidth, device.m_screenHeight, m_width, m_height);
    m_drawer.Draw();
    SDL_GL_SwapWindow(m_window.get());
}

void Window::FollowSize()
{
    SDL_GL_GetDrawableSize(m_window.get(), &m_width, &m_height);
    const Vector2 size{float(m_width), float(m_height)};
    const Rect& safe = m_settings.m_safeArea;
    Device& device = Device::Current();
    device.m_screenWidth = m_width;
    device.m_screenHeight = m_height;
    device.m_dpi = std::min(size.x, size.y * 9 / 16) / m_settings.m_inchesAcross; // An upright phone fits in.
    device.m_safeArea = {safe.x * size.x, safe.y * size.y, safe.width * size.x, safe.height * size.y};
}

// ---- What the person does ------------------------------------------------------------------------------------------

void Window::HandleEvent(const SDL_Event& event)
{
    using Phase = PointerEvent::Phase;
    switch (event.type)
    {
    case SDL_QUIT:
        return m_application.Quit();
    case SDL_WINDOWEVENT:
        return HandleWindowEvent(event.window);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        return HandleMouseButton(event.button);
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID)
            AddPointer(Phase::Move, PointerEvent::Mouse, FromWindow(event.motion.x, event.motion.y));
        return;
    case SDL_MOUSEWHEEL:
        AddPointer(Phase::Scroll, PointerEvent::Mouse, FromWindow(event.wheel.mouseX, event.wheel.mouseY));
        Input::Current().m_pointers.back().m_scroll = {event.wheel.preciseX, event.wheel.preciseY};
        return;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        return HandleFinger(event.tfinger);
    case SDL_KEYDOWN:
        return HandleKey(event.key.keysym);
    case SDL_TEXTINPUT:
        for (std::string_view text = event.text.text; !text.empty();)
            Input::Current().m_keys.push_back({.m_character = TakeCodePoint(text)});
        return;
    case SDL_TEXTEDITING:
        Input::Current().m_composition = event.edit.text;
        return;
    case SDL_CLIPBOARDUPDATE:
        ReadClipboard();
        return;
    default:
        return;
    }
}

void Window::HandleWindowEvent(const SDL_WindowEvent& event)
{
    switch (event.event)
    {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        return FollowSize();
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        ReadClipboard(); // Others may have changed it.
        return m_application.Focus(true);
    case SDL_WINDOWEVENT_FOCUS_LOST:
        CancelPointers();
        return m_application.Focus(false);
    case SDL_WINDOWEVENT_MINIMIZED:
        CancelPointers();
        return m_application.Pause(true);
    case SDL_WINDOWEVENT_RESTORED:
        return m_application.Pause(false);
    default:
        return;
    }
}

// To pixels of the picture, from below.
Vector2 Window::FromWindow(int x, int y) const
{
    int width = 0;
    int height = 0;
    SDL_GetWindowSize(m_window.get(), &width, &height);
    return FromFraction((float(x) + 0.5F) / float(width), (float(y) + 0.5F) / float(height));
}

Vector2 Window::FromFraction(float x, float y)
{
    const Device& device = Device::Current();
    return {x * float(device.m_screenWidth), (1 - y) * float(device.m_screenHeight)};
}

void Window::AddPointer(PointerEvent::Phase phase, int id, Vector2 position)
{
    Input::Current().m_pointers.push_back({.m_phase = phase, .m_id = id, .m_position = position});
}

void Window::HandleMouseButton(const SDL_MouseButtonEvent& event)
{
    using Button = PointerEvent::Button;
    if (event.which == SDL_TOUCH_MOUSEID || event.button > SDL_BUTTON_RIGHT)
        return;
    AddPointer(
        event.type == SDL_MOUSEBUTTONDOWN ? PointerEvent::Phase::Down : PointerEvent::Phase::Up, PointerEvent::Mouse,
        FromWindow(event.x, event.y));
    Input::Current().m_pointers.back().m_button = event.button == SDL_BUTTON_LEFT    ? Button::Left
                                                  : event.button == SDL_BUTTON_RIGHT ? Button::Right
                                                                                     : Button::Middle;
}

void Window::HandleFinger(const SDL_TouchFingerEvent& event)
{
    const auto find = [this](SDL_FingerID finger) { return std::ranges::find(m_fingers, finger, &Finger::m_id); };
    auto place = find(event.fingerId);
    if (place == m_fingers.end())
        place = find(NoFinger);
    if (place == m_fingers.end())
        place = m_fingers.insert(place, Finger());
    *place = {event.type == SDL_FINGERUP ? NoFinger : event.fingerId, FromFraction(event.x, event.y)};
    AddPointer(
        event.type == SDL_FINGERDOWN ? PointerEvent::Phase::Down
        : event.type == SDL_FINGERUP ? PointerEvent::Phase::Up
                                     : PointerEvent::Phase::Move,
        int(place - m_fingers.begin()), place->m_position);
}

// A call comes, say: what the player was about to do doesn't happen.
void Window::CancelPointers()
{
    for (Finger& finger : m_fingers)
        if (std::exchange(finger.m_id, NoFinger) != NoFinger)
            AddPointer(PointerEvent::Phase::Cancelled, int(&finger - m_fingers.data()), finger.m_position);
    int x = 0;
    int y = 0;
    if (SDL_GetMouseState(&x, &y) & SDL_BUTTON_LMASK)
        AddPointer(PointerEvent::Phase::Cancelled, PointerEvent::Mouse, FromWindow(x, y));
}

void Window::HandleKey(const SDL_Keysym& key)
{
    const Key known = KeyOf(key.sym);
    if (known == Key::None) // It types, or means nothing here.
        return;
    Input::Current().m_keys.push_back(
        {.m_key = known,
         .m_character = known == Key::Return ? U'\n'
                        : known == Key::Tab  ? U'\t'
                                             : U'\0',
         .m_shift = (key.mod & KMOD_SHIFT) != 0,
         .m_control = (key.mod & KMOD_CTRL) != 0,
         .m_alt = (key.mod & KMOD_ALT) != 0});
}

// ---- What both sides share -----------------------------------------------------------------------------------------

void Window::ReadClipboard()
{
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    m_clipboard = text.get();
    Device::Current().m_clipboard = m_clipboard;
}

void Window::WriteClipboard()
{
    const std::string& text = Device::Current().m_clipboard;
    if (text == m_clipboard)
        return;
    m_clipboard = text;
    SDL_SetClipboardText(text.c_str());
}

void Window::FollowTextInput()
{
    const Input& input = Input::Current();
    if (input.m_wantsText != (SDL_IsTextInputActive() == SDL_TRUE))
        (input.m_wantsText ? SDL_StartTextInput : SDL_StopTextInput)();
    if (!input.m_wantsText || input.m_caret == m_caret)
        return;
    m_caret = input.m_caret;
    int width = 0;
    int height = 0;
    SDL_GetWindowSize(m_window.get(), &width, &height);
    const Device& device = Device::Current();
    const SDL_Rect place{
        int(m_caret.x / float(device.m_screenWidth) * float(width)),
        int((1 - m_caret.y / float(device.m_screenHeight)) * float(height)), 1, 1};
    SDL_SetTextInputRect(&place);
}

} // namespace Engine
