#include "packages/core/platform/alertview/AlertView.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"
#include "packages/core/logging/EngineLog.h"
#include "packages/core/logging/Log.h"
#include "packages/core/platform/alertview/AlertViewPlatform.h"

#include <charconv>
#include <stdexcept>

namespace Core
{

namespace
{

const int AlertViewCategory = EngineLog::CreateCategory("AlertView");
const Engine::ApplicationState<int> s_alertViewCount;

class AlertViewEventsComponent : public Engine::Component
{
public:
    void OnAlertResponse(const std::string& payload)
    {
        Log::Info(AlertViewCategory, "OnAlertResponse");
        int code = 0;
        const char* end = payload.data() + payload.size();
        if (const auto [last, error] = std::from_chars(payload.data(), end, code); error != std::errc() || last != end)
            throw std::invalid_argument("An alert's response is no number: " + payload);
        if (code >= 0 && code <= 2)
            m_alertView->ButtonPressed.Raise(code);
        else
            Log::Info(AlertViewCategory, "Unrecognised AlertView Response Code: {0}", code);
    }

    static void Describe(Engine::TypeBuilder<AlertViewEventsComponent>& type)
    {
        type.Base<Engine::Component>();
        type.Method<&AlertViewEventsComponent::OnAlertResponse>("OnAlertResponse");
    }

    AlertView* m_alertView = nullptr;
};

} // namespace

AlertView::AlertView(Engine::GameObject& parentObject)
{
    const std::string name = "AlertViewListener_" + std::to_string(++*s_alertViewCount);
    m_gameObject = &Engine::GameObject::Create(name, &parentObject.GetTransform());
    m_gameObject->AddComponent<AlertViewEventsComponent>().m_alertView = this;
    if (Engine::Device::Current().m_platform == Engine::Platform::Android)
        m_alertView = std::make_unique<AlertViewPlatform_Android>(name);
    else
        m_alertView = std::make_unique<AlertViewPlatform_Stub>();
}

AlertView::~AlertView()
{
    Engine::DestroyImmediate(m_gameObject.Get());
}

void AlertView::Show(
    std::string_view title, std::string_view message, std::string_view button0, std::optional<std::string_view> button1,
    std::optional<std::string_view> button2)
{
    m_alertView->Show(title, message, button0, button1, button2, false);
}

void AlertView::ShowAlways(std::string_view title, std::string_view message, std::string_view button0)
{
    m_alertView->Show(title, message, button0, {}, {}, true);
}

bool AlertView::IsVisible() const
{
    return m_alertView->IsVisible();
}

void AlertView::Hide()
{
    m_alertView->Hide();
}

} // namespace Core
