#include "engine/objects/Transform.h"
#include "engine/ui/events/EventSystem.h"
#include "tests/services/phone/PhoneTest.h"

namespace Phones
{

namespace
{

// An application that shows adverts, and writes down what it hears.
class Showing final : public Running, private Adverts::AdMediationListener
{
public:
    explicit Showing(Phone& phone) : Running(phone), m_network(phone.m_adverts)
    {
        m_network.Initialise("key", {Adverts::AdUnit::RewardedVideo, Adverts::AdUnit::Interstitial}, *this);
        EXPECT_EQ(m_heard, "");
        Step(3);
    }

    std::string Hear(std::string_view script = {})
    {
        Step(3);
        if (!script.empty())
            Do(script);
        Step(40);
        return std::exchange(m_heard, "");
    }

    AdNetwork& m_network;

private:
    void OnInitialised(bool succeeded) override { m_heard += succeeded ? "started " : "not started "; }
    void OnImpression(const Impression& impression) override { m_heard += "seen:" + impression.m_adUnit + " "; }
    void OnInterstitialReady() override { m_heard += "ready "; }
    void OnInterstitialLoadFailed(const Error& error) override { Tell("none", error); }
    void OnInterstitialOpened() override { m_heard += "opened "; }
    void OnInterstitialShowFailed(const Error& error) override { Tell("failed", error); }
    void OnInterstitialClosed() override { m_heard += "closed "; }
    void OnVideoAvailabilityChanged(bool areAvailable) override { m_heard += areAvailable ? "videos " : "no videos "; }
    void OnVideoOpened() override { m_heard += "opened "; }
    void OnVideoShowFailed(const Error& error) override { Tell("failed", error); }
    void OnVideoRewarded(const Placement& placement) override { m_heard += "paid:" + placement.m_name + " "; }
    void OnVideoClosed() override { m_heard += "closed "; }
    void OnBannerDisplayed() override { m_heard += "banner "; }
    void OnBannerFailed(const Error& error) override { Tell("no banner", error); }
    void Tell(const std::string& what, const Error& error)
    {
        m_heard += what + ":" + std::to_string(error.m_code) + " ";
    }

    std::string m_heard;
};

constexpr const char* Video = "DefaultRewardedVideo";

} // namespace

TEST_F(PhoneTest, AdvertsAreSeenAndPayWhenTheyWereWatched)
{
    Phone phone;
    Showing showing(phone);
    EXPECT_EQ(showing.Hear(), "started videos ");

    showing.m_network.LoadInterstitial();
    EXPECT_EQ(showing.Hear(), "ready ");
    showing.m_network.ShowInterstitial("DefaultInterstitial");
    EXPECT_EQ(showing.Hear("wait 5.2\npress AdvertClose"), "opened seen:interstitial closed ");

    showing.m_network.ShowVideo(Video);
    EXPECT_EQ(showing.Hear("press AdvertSkip"), "opened seen:rewarded_video closed ");
    showing.m_network.ShowVideo(Video);
    EXPECT_EQ(
        showing.Hear("wait 20.2\npress AdvertClose"), "opened seen:rewarded_video paid:DefaultRewardedVideo closed ");
    phone.m_adverts.m_paysLate = true;
    showing.m_network.ShowVideo(Video);
    EXPECT_EQ(
        showing.Hear("wait 20.2\npress AdvertClose"), "opened seen:rewarded_video closed paid:DefaultRewardedVideo ");
}

TEST_F(PhoneTest, ThereMayBeNoAdverts)
{
    Phone phone;
    phone.m_answers[Question::Adverts] = {Answers::Manner::Fails};
    phone.m_answers[Question::AdvertsShow] = {Answers::Manner::Fails};
    Showing showing(phone);
    EXPECT_EQ(showing.Hear(), "started no videos ");
    showing.m_network.LoadInterstitial();
    showing.m_network.LoadBanner({});
    showing.m_network.ShowVideo(Video);
    EXPECT_EQ(showing.Hear(), "none:509 no banner:509 failed:510 ");
}

TEST_F(PhoneTest, ABannerThatIsDestroyedBeforeItComesStaysAway)
{
    Phone phone;
    Showing showing(phone);
    showing.Hear();
    showing.m_network.LoadBanner({});
    showing.m_network.DestroyBanner();
    EXPECT_EQ(showing.Hear(), "");
    showing.m_network.LoadBanner({});
    EXPECT_EQ(showing.Hear(), "banner seen:banner ");
}

TEST_F(PhoneTest, TheBannerFollowsAWindowThatGrows)
{
    Phone phone;
    Showing showing(phone);
    showing.Hear();
    showing.m_network.LoadBanner({});
    showing.Hear();
    Engine::Device& device = Engine::Device::Current();
    device.m_screenWidth = 1920;
    showing.Step();
    const Engine::GameObject* picture = Engine::EventSystem::Raycast({1900, 1165}).m_object;
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetTransform().Root().Name(), "PhoneBanner");
}

} // namespace Phones
