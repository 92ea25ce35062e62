#pragma once

#include "engine/plugins/PluginObject.h"

#include <optional>
#include <string>
#include <string_view>

namespace Core
{

class IAlertViewPlatform
{
public:
    using Button = std::optional<std::string_view>;

    virtual ~IAlertViewPlatform() = default;

    virtual void Show(
        std::string_view title, std::string_view message, std::string_view button0, Button button1, Button button2,
        bool displayAlways) = 0;
    virtual bool IsVisible() const = 0;
    virtual void Hide() = 0;
};

// The app's plug-in, which sends its answers to a scene object.
class AlertViewPlatform_Android : public IAlertViewPlatform
{
public:
    explicit AlertViewPlatform_Android(std::string_view messageReceiver);

    void Show(
        std::string_view title, std::string_view message, std::string_view button0, Button button1, Button button2,
        bool displayAlways) override;
    bool IsVisible() const override;
    void Hide() override;

private:
    Engine::PluginPointer m_javaObject;
};

// Shows nothing.
class AlertViewPlatform_Stub : public IAlertViewPlatform
{
public:
    void Show(std::string_view, std::string_view, std::string_view, Button, Button, bool) override {}
    bool IsVisible() const override { return false; }
    void Hide() override {}
};

} // namespace Core
