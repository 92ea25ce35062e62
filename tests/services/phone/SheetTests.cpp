#include "engine/graphics/Jpeg.h"
#include "engine/ui/events/EventSystem.h"
#include "packages/sharing/SocialSharing_Android.h"
#include "services/phone/PhoneCheats.h"
#include "services/phone/sharing/ShareSheet.h"
#include "services/phone/sheet/Sheet.h"
#include "tests/services/phone/PhoneTest.h"

#include <fstream>

namespace Phones
{

namespace
{

class BackKey : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = -31997;
    void OnUpdate() override { m_count += int(Engine::Input::Current().m_keys.size()); }
    int m_count = 0;
};

} // namespace

TEST_F(PhoneTest, SheetsTakeAllInputWhateverTheApplicationDoes)
{
    Phone phone;
    Running application(phone);
    auto& events = Engine::GameObject::Create("Events").AddComponent<Engine::EventSystem>();
    const auto& back = Engine::GameObject::Create("Back").AddComponent<BackKey>();
    const Sheet sheet{.m_from = "Test", .m_title = "First", .m_buttons = {{"PhoneYes", "Yes"}, {"PhoneNo", "No"}}};
    for (const bool takesInput : {true, false})
    {
        events.SetEnabled(takesInput);
        const Engine::Task<std::string> first = ShowSheet(sheet);
        const Engine::Task<std::string> second = ShowSheet(sheet);
        application.Do("press PhoneNo");
        EXPECT_EQ(first.Result(), "PhoneNo");
        EXPECT_FALSE(second.IsComplete());
        application.Do("key Escape");
        EXPECT_EQ(second.Result(), "");
        EXPECT_EQ(Engine::EventSystem::Current(), takesInput ? &events : nullptr);
    }
    EXPECT_EQ(back.m_count, 0);
    events.SetEnabled(true);
    application.Do("key Escape");
    EXPECT_EQ(back.m_count, 1);
}

TEST_F(PhoneTest, WhoPlaysAroundFindsTheWayOutOfASheet)
{
    Phone phone;
    Running application(phone);
    const Engine::Task<std::string> answer = ShowSheet({.m_from = "Test", .m_title = "?", .m_buttons = {{"A", "A"}}});
    application.Do("wait 0.2\nplay around for 60");
    EXPECT_TRUE(answer.IsComplete());
}

TEST_F(PhoneTest, WhatIsSharedIsKeptAsItWasGiven)
{
    const std::string picture = Engine::WritePng(Engine::Image(4, 3, {200, 80, 30, 255}));
    const auto read = [&](const char* file)
    {
        std::ifstream stream(m_folder / "shared" / file);
        return std::string(std::istreambuf_iterator<char>(stream), {});
    };
    Phone phone({.m_folder = m_folder});
    Running application(phone);
    Share("Not this", picture);
    application.Do("press PhoneCancel");
    EXPECT_FALSE(std::filesystem::exists(m_folder / "shared"));
    Share("Look!", picture);
    application.Do("press PhoneShare");
    EXPECT_EQ(read("message.txt"), "Look!");
    EXPECT_EQ(read("picture.png"), picture);
    Share("Words only");
    application.Do("press PhoneShare");
    EXPECT_EQ(read("message.txt"), "Words only");
    EXPECT_EQ(read("picture.png"), "");
    EXPECT_THROW(Share("Look!", "no picture"), std::invalid_argument);
}

TEST_F(PhoneTest, PicturesAreLentOrLinkedAsThePhoneKnowsIt)
{
    using enum Sharing::SocialSharingFileTypes;
    const Engine::Image picture(40, 30, {200, 80, 30, 255});
    Phone phone({.m_folder = m_folder});
    Running application(phone);
    Sharing::SocialSharing_Android sharing;
    for (const int version : {25, 26})
        for (const auto& [type, name] : {std::pair(PNG, "picture.png"), std::pair(JPG, "picture.jpg")})
        {
            phone.m_androidVersion = version;
            sharing.ShareImage(picture, "Look!", "", "test", type);
            application.Do("press PhoneShare");
            std::ifstream stream(m_folder / "shared" / name);
            const std::string file(std::istreambuf_iterator<char>(stream), {});
            const auto shared = type == PNG ? Engine::ReadPng(file) : Engine::ReadJpeg(file);
            ASSERT_TRUE(shared) << name << version;
            EXPECT_EQ(shared->Height(), 30);
            EXPECT_NEAR(shared->Pixel(7, 7).r, 200, 3);
            EXPECT_FALSE(Engine::ReadJpeg(file.substr(0, file.size() / 2)));
        }
}

TEST(SocialSharingTests, FilesHaveNamesThatAnyPhoneTakes)
{
    using Sharing::SocialSharing;
    EXPECT_EQ(SocialSharing::GetValidLocalStorageName("My 1. match", "match"), "My1match");
    EXPECT_EQ(SocialSharing::GetValidLocalStorageName("mine/yours", "match"), "match");
}

TEST_F(PhoneTest, DevelopersMakeTheServicesFail)
{
    Phone phone;
    const std::vector<UI::Cheat> cheats = PhoneCheats(phone).Cheats();
    const auto press = [&](const std::string& path, const std::string& label, bool on)
    {
        for (const UI::Cheat& cheat : cheats)
            if (cheat.m_path == path && cheat.m_label == label)
                std::get<UI::Cheat::Switch>(cheat.m_action).m_set(on);
    };
    press("Phone/Answers/ShopPrices", "Fails", true);
    press("Phone/Answers/ShopPrices", "Late", true);
    press("Phone/Answers/Sharing", "Silent", true);
    press("Phone/Answers/Sharing", "Silent", false);
    EXPECT_EQ(phone.m_answers[Question::ShopPrices].m_manner, Answers::Manner::Fails);
    EXPECT_EQ(phone.m_answers[Question::ShopPrices].m_seconds, 5);
    EXPECT_EQ(phone.m_answers[Question::Sharing].m_manner, Answers::Manner::Works);
}

} // namespace Phones
