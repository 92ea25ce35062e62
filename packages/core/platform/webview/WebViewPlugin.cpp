/*
 * Answers in C++ to the plug-in class name that WebView_Android creates, and plays both the
 * browser and its user. Initialise stores whom to tell and by which method names; after that,
 * loading and showing may come in either order. Once a page was asked for and the view is visible,
 * the closing is sent without further input.
 */
#include "engine/device/Device.h"
#include "engine/plugins/Plugins.h"

namespace Core
{

namespace
{

// The phone's web view, where every page loads while the phone is connected, and a user who closes what he has seen.
class WebViewPlugin : public Engine::PluginObject
{
public:
    WebViewPlugin()
    {
        Method("Initialise", &WebViewPlugin::Initialise);
        Method("SetJavaScriptEnabled", [](bool /*enabled*/) {});
        Method("SetVisible", &WebViewPlugin::SetVisible);
        Method("LoadWebsite", &WebViewPlugin::LoadWebsite);
        Method("remove", [] {});
    }

private:
    // The parameters stand in the order in which WebView_Android passes them.
    bool Initialise(
        std::string receiver, std::string closed, std::string loaded, std::string error, bool /*useOverlayHitbox*/,
        float /*hitboxWidth*/, float /*hitboxHeight*/, std::string /*closeText*/)
    {
        m_receiver = std::move(receiver);
        m_closed = std::move(closed);
        m_loaded = std::move(loaded);
        m_error = std::move(error);
        return true;
    }

    void SetVisible(bool visible)
    {
        m_isVisible = visible;
        CloseWhenSeen();
    }

    void LoadWebsite(std::string /*url*/)
    {
        if (Engine::Device::Current().m_isConnected)
            Send(m_loaded);
        else
            Send(m_error, "The device is not connected");
        // Set after the result was sent, so the receiver hears of the loading before the closing.
        // A failed page counts too, and the flag stays set: a later Show closes again at once.
        m_hasPage = true;
        CloseWhenSeen();
    }

    void CloseWhenSeen()
    {
        if (!m_isVisible || !m_hasPage)
            return;
        // Cleared before sending, so each showing closes once, and a receiver that shows the view
        // again in its answer does not have that undone here.
        m_isVisible = false;
        Send(m_closed);
    }

    void Send(const std::string& method, std::string text = {})
    {
        Engine::Plugins::Current().SendMessage(m_receiver, method, std::move(text));
    }

    std::string m_receiver;
    std::string m_closed;
    std::string m_loaded;
    std::string m_error;
    bool m_isVisible = false;
    bool m_hasPage = false;
};

// Each call of "new" makes an object of its own, so views share neither receiver nor page state.
const Engine::RegisteredPlugin s_webView(
    "com.tavelu.web.WebView",
    [](Engine::PluginObject& webView) { webView.Method("new", [] { return std::make_shared<WebViewPlugin>(); }); });

} // namespace

} // namespace Core
