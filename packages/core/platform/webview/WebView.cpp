/*
 * Ties a web view of the platform to a hidden scene object, through which the phone's messages
 * come back. Commands go from WebView straight to the platform's view; answers reach the component
 * by object and method name, and it passes them to OnLoaded or OnClosed, which store the state and
 * raise the event. The scene object lives as long as its WebView.
 */
#include "packages/core/platform/webview/WebView.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/objects/Component.h"
#include "engine/objects/Scene.h"
#include "packages/core/logging/EngineLog.h"
#include "packages/core/logging/Log.h"
#include "packages/core/platform/webview/WebViewPlatform.h"

namespace Core
{

namespace
{
const int WebViewCategory = EngineLog::CreateCategory("WebView");
const Engine::ApplicationState<int> s_webViewCount;
} // namespace

// Takes what the phone tells.
class WebViewEventsComponent : public Engine::Component
{
public:
    void OnWebViewLoaded()
    {
        Log::Info(WebViewCategory, "OnWebViewLoaded");
        m_webView->OnLoaded(true);
    }
    void OnWebViewError(const std::string& error)
    {
        Log::Info(WebViewCategory, "OnWebViewError:{0}", error);
        m_webView->OnLoaded(false);
    }
    void OnWebViewClosed()
    {
        Log::Info(WebViewCategory, "OnWebViewClosed");
        m_webView->OnClosed();
    }

    // The names must equal those that WebView_Android hands to the plug-in, since messages are
    // addressed by text.
    static void Describe(Engine::TypeBuilder<WebViewEventsComponent>& type)
    {
        type.Base<Engine::Component>();
        type.Method<&WebViewEventsComponent::OnWebViewLoaded>("OnWebViewLoaded");
        type.Method<&WebViewEventsComponent::OnWebViewError>("OnWebViewError");
        type.Method<&WebViewEventsComponent::OnWebViewClosed>("OnWebViewClosed");
    }

    WebView* m_webView = nullptr;
};

WebView::WebView(
    std::string_view closeText, bool useOverlayHitbox, Engine::Vector2 landscapeHitboxScreenProportion,
    Engine::Vector2 portraitHitboxScreenProportion)
{
    // The counter goes up before each use, so two web views have different names and neither gets
    // the other's messages.
    const std::string name = "WebViewListener_" + std::to_string(++*s_webViewCount);
    m_gameObject = &Engine::GameObject::Create(name);
    m_gameObject->m_hideFlags = Engine::HideFlags(int(Engine::HideFlags::Hidden) | int(Engine::HideFlags::NeverSaved));
    m_gameObject->AddComponent<WebViewEventsComponent>().m_webView = this;
    Engine::KeepOnLoad(*m_gameObject);

    const Engine::Device& device = Engine::Device::Current();
    // Decided once, here: 1920 x 1080 takes the landscape hitbox, a square screen the portrait
    // one, and a later rotation changes nothing.
    const bool isLandscape = device.m_screenWidth > device.m_screenHeight;
    if (device.m_platform == Engine::Platform::Android)
        m_webview = std::make_unique<WebView_Android>(
            name, closeText, isLandscape ? landscapeHitboxScreenProportion : portraitHitboxScreenProportion,
            useOverlayHitbox);
    else
        m_webview = std::make_unique<WebView_Stub>();
}

WebView::~WebView()
{
    // The component holds a bare pointer to this WebView, so it goes at once and before m_webview,
    // whose removal comes after this body.
    Engine::DestroyImmediate(m_gameObject.Get());
}

void WebView::Show()
{
    // Cleared before the call, or a close reported from within Show would be overwritten.
    m_closed = false;
    m_webview->Show();
}

void WebView::Hide()
{
    m_webview->Hide();
}

void WebView::Load(std::string_view url)
{
    m_webview->Load(url);
}

void WebView::OnLoaded(bool succeeded)
{
    // Stored before the event, so that a handler that asks Loaded() gets the new answer.
    m_loaded = succeeded;
    WebViewLoaded.Raise(succeeded);
}

void WebView::OnClosed()
{
    m_closed = true;
    WebViewClosed.Raise();
}

} // namespace Core
