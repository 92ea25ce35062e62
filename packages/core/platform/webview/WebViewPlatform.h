/*
 * Separates the web view that the game uses from what the platform offers: one implementation
 * drives the app's plug-in, the other ignores all calls. As the stub sends no messages either, a
 * WebView on top of it raises neither of its events.
 */
#pragma once

#include "engine/maths/Vector.h"
#include "engine/plugins/PluginObject.h"

#include <string_view>

namespace Core
{

class IWebViewPlatform
{
public:
    // Virtual because WebView deletes its view through this interface, and the Android one must
    // then remove its Java object.
    virtual ~IWebViewPlatform() = default;

    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void Load(std::string_view url) = 0;
};

// The app's plug-in, which tells a scene object what happens.
class WebView_Android : public IWebViewPlatform
{
public:
    WebView_Android(
        std::string_view messageReceiver, std::string_view closeText, Engine::Vector2 hitboxProportion,
        bool useOverlayHitbox);
    ~WebView_Android() override;

    void Show() override;
    void Hide() override;
    void Load(std::string_view url) override;

private:
    Engine::PluginPointer m_javaObject;
};

// Shows nothing.
class WebView_Stub : public IWebViewPlatform
{
public:
    void Show() override {}
    void Hide() override {}
    void Load(std::string_view) override {}
};

} // namespace Core
