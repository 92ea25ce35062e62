/*
 * Passes the calls of the web view interface on to a Java object of the app, which answers by
 * messages to a named scene object.
 */
#include "packages/core/platform/webview/WebViewPlatform.h"

#include "engine/async/FrameLoop.h"
#include "engine/plugins/Plugins.h"

namespace Core
{

WebView_Android::WebView_Android(
    std::string_view messageReceiver, std::string_view closeText, Engine::Vector2 hitboxProportion,
    bool useOverlayHitbox)
    : m_javaObject(Engine::Plugins::Current().Create("com.tavelu.web.WebView"))
{
    // The plug-in takes these by position: first the receiver, then the method names for closed,
    // loaded and error, which WebViewEventsComponent must describe under the same names.
    m_javaObject->Call(
        "Initialise", messageReceiver, "OnWebViewClosed", "OnWebViewLoaded", "OnWebViewError", useOverlayHitbox,
        hitboxProportion.x, hitboxProportion.y, closeText);
    m_javaObject->Call("SetJavaScriptEnabled", true);
}

WebView_Android::~WebView_Android()
{
    // An exception that leaves a destructor ends the program, hence the guarded call.
    Engine::CallGuarded([this] { m_javaObject->Call("remove"); });
}

void WebView_Android::Show()
{
    m_javaObject->Call("SetVisible", true);
}

void WebView_Android::Hide()
{
    m_javaObject->Call("SetVisible", false);
}

void WebView_Android::Load(std::string_view url)
{
    m_javaObject->Call("LoadWebsite", url);
}

} // namespace Core
