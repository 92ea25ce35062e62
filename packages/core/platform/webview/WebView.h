#pragma once

#include "engine/events/Event.h"
#include "engine/maths/Vector.h"
#include "engine/objects/Object.h"

#include <memory>
#include <string_view>

namespace Engine
{
class GameObject;
} // namespace Engine

namespace Core
{

class IWebViewPlatform;

// A web page of the phone's own browser over the game, which the user can close.
class WebView
{
public:
    // The part of the screen beside the page that closes it, when there is such a part.
    static constexpr Engine::Vector2 LandscapeHitbox{0.25F, 0.5F};
    static constexpr Engine::Vector2 PortraitHitbox{1, 0.33333334F};

    explicit WebView(
        std::string_view closeText = {}, bool useOverlayHitbox = false,
        Engine::Vector2 landscapeHitboxScreenProportion = LandscapeHitbox,
        Engine::Vector2 portraitHitboxScreenProportion = PortraitHitbox);
    ~WebView();
    WebView(const WebView&) = delete;
    WebView& operator=(const WebView&) = delete;

    void Show();
    void Hide();
    void Load(std::string_view url);

    bool Loaded() const { return m_loaded; }
    // By the user, since it was last shown.
    bool Closed() const { return m_closed; }

    // With false when the page could not be loaded.
    Engine::Event<bool> WebViewLoaded;
    Engine::Event<> WebViewClosed;

private:
    friend class WebViewEventsComponent;

    void OnLoaded(bool succeeded);
    void OnClosed();

    Engine::Ref<Engine::GameObject> m_gameObject;
    std::unique_ptr<IWebViewPlatform> m_webview;
    bool m_closed = false;
    bool m_loaded = false;
};

} // namespace Core
