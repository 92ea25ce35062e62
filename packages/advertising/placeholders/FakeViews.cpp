#include "packages/advertising/placeholders/FakeViews.h"

#include "engine/device/Device.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/Canvas.h"

#include <cmath>

namespace Adverts
{

namespace
{

const Engine::RegisteredType<FakeAdUI> s_fullScreen;
const Engine::RegisteredType<FakeBannerAdUI> s_banner;
const Engine::RegisteredType<FakeOfferwallUI> s_offerwall;

} // namespace

// ---- Full screen ---------------------------------------------------------------------------------------------------

void FakeAdUI::Describe(Engine::TypeBuilder<FakeAdUI>& type)
{
    type.Base<Engine::EventSystem>();
    type.Fields<&FakeAdUI::m_closeButton, &FakeAdUI::m_headerText, &FakeAdUI::m_timeText>();
    type.Method<&FakeAdUI::_OnForceSucceedButtonPressed>("_OnForceSucceedButtonPressed");
    type.Method<&FakeAdUI::_OnForceFailButtonPressed>("_OnForceFailButtonPressed");
}

void FakeAdUI::Show(float seconds, const std::string& title, std::function<void(bool)> onEnd)
{
    m_callback = std::move(onEnd);
    m_timeLeftInAd = seconds;
    m_headerText->SetText(title);
    ShowTimeLeft();
}

void FakeAdUI::OnUpdate()
{
    EventSystem::OnUpdate();
    m_timeLeftInAd -= Engine::Clock::Current().UnscaledDeltaTime();
    ShowTimeLeft();
}

void FakeAdUI::ShowTimeLeft()
{
    const bool isOver = m_timeLeftInAd <= 0;
    m_closeButton->SetActive(isOver);
    m_timeText->GetGameObject().SetActive(!isOver);
    m_timeText->SetText(std::to_string(int(std::ceil(m_timeLeftInAd))));
}

void FakeAdUI::End(bool succeeds)
{
    GetGameObject().SetActive(false);
    Engine::Destroy(&GetGameObject());
    m_callback(succeeds);
}

// ---- Banner --------------------------------------------------------------------------------------------------------

void FakeBannerAdUI::Describe(Engine::TypeBuilder<FakeBannerAdUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &FakeBannerAdUI::m_bannerRefreshTime, &FakeBannerAdUI::m_banner, &FakeBannerAdUI::m_bannerText,
        &FakeBannerAdUI::m_fakeBannerText>();
}

void FakeBannerAdUI::Show(Banner::AdPosition position, Banner::AdSize size)
{
    const Engine::Device& device = Engine::Device::Current();
    const Engine::Rect& seen = device.m_safeArea;
    const float scale = GetComponent<Engine::Canvas>()->ScaleFactor();
    const bool isTop = position == Banner::AdPosition::Top;
    const Engine::Vector2 edge{0.5F, isTop ? 1.0F : 0.0F};
    m_banner->SetAnchorMin(edge);
    m_banner->SetAnchorMax(edge);
    m_banner->SetPivot(edge);
    m_banner->SetAnchoredPosition({0, (isTop ? seen.y + seen.height - float(device.m_screenHeight) : seen.y) / scale});
    m_banner->SetSizeDelta(Banner::SizeInPoints(size) * (device.m_dpi / 160 / scale));
    GetGameObject().SetActive(true);
}

void FakeBannerAdUI::OnUpdate()
{
    m_delta -= Engine::Clock::Current().UnscaledDeltaTime();
    if (m_delta > 0 || m_fakeBannerText.empty())
        return;
    m_delta = m_bannerRefreshTime;
    m_bannerText->SetText(m_fakeBannerText[m_currentBannerIndex++ % m_fakeBannerText.size()]);
}

// ---- Offerwall -----------------------------------------------------------------------------------------------------

void FakeOfferwallUI::Describe(Engine::TypeBuilder<FakeOfferwallUI>& type)
{
    type.Base<Engine::EventSystem>();
    type.Fields<&FakeOfferwallUI::m_placementId, &FakeOfferwallUI::m_creditBalance>();
    type.Method<&FakeOfferwallUI::AddCredits>("AddCredits");
    type.Method<&FakeOfferwallUI::Close>("Close");
}

void FakeOfferwallUI::Show(
    const std::string& placementId, std::function<int()> credits, std::function<void(int)> addCredits,
    std::function<void()> onClose)
{
    m_credits = std::move(credits);
    m_addCredits = std::move(addCredits);
    m_closeCallback = std::move(onClose);
    m_placementId->SetText(placementId);
    AddCredits(0);
}

void FakeOfferwallUI::AddCredits(const int& credits)
{
    if (credits != 0)
        m_addCredits(credits);
    m_creditBalance->SetText(Engine::Format("{0:N0}", m_credits()));
}

void FakeOfferwallUI::Close()
{
    GetGameObject().SetActive(false);
    Engine::Destroy(&GetGameObject());
    m_closeCallback();
}

} // namespace Adverts
