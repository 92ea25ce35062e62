#pragma once

#include "engine/ui/events/EventSystem.h"
#include "packages/advertising/Adverts.h"
#include "packages/ui/text/SmartText.h"

#include <functional>

namespace Adverts
{

// A placeholder that fills the screen. It takes all input, as an advert would, and closes when somebody says how it
// ends.
class FakeAdUI : public Engine::EventSystem
{
public:
    static constexpr int ExecutionOrder = -31000; // Before the game's own.

    void Show(float seconds, const std::string& title, std::function<void(bool succeeds)> onEnd);

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<FakeAdUI>& type);

private:
    void _OnForceSucceedButtonPressed() { End(true); }
    void _OnForceFailButtonPressed() { End(false); }
    void End(bool succeeds);
    void ShowTimeLeft();

    Engine::Ref<Engine::GameObject> m_closeButton; // When the time is over.
    Engine::Ref<UI::SmartText> m_headerText;
    Engine::Ref<UI::SmartText> m_timeText;
    float m_timeLeftInAd = 0;
    std::function<void(bool)> m_callback;
};

// A strip at an edge of what can be seen of the screen, with another text now and then.
class FakeBannerAdUI : public Engine::Component
{
public:
    void Show(Banner::AdPosition position, Banner::AdSize size);

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<FakeBannerAdUI>& type);

private:
    float m_bannerRefreshTime = 10; // In seconds.
    Engine::Ref<Engine::RectTransform> m_banner;
    Engine::Ref<UI::SmartText> m_bannerText;
    std::vector<std::string> m_fakeBannerText;
    float m_delta = 0;
    std::size_t m_currentBannerIndex = 0;
};

// Gives credits for nothing.
class FakeOfferwallUI : public Engine::EventSystem
{
public:
    static constexpr int ExecutionOrder = FakeAdUI::ExecutionOrder;

    void Show(
        const std::string& placementId, std::function<int()> credits, std::function<void(int)> addCredits,
        std::function<void()> onClose);

    static void Describe(Engine::TypeBuilder<FakeOfferwallUI>& type);

private:
    void AddCredits(const int& credits);
    void Close();

    Engine::Ref<UI::SmartText> m_placementId;
    Engine::Ref<UI::SmartText> m_creditBalance;
    std::function<int()> m_credits;
    std::function<void(int)> m_addCredits;
    std::function<void()> m_closeCallback;
};

} // namespace Adverts
