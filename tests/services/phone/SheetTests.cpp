#include "engine/ui/events/EventSystem.h"
#include "services/phone/sheet/Sheet.h"
#include "tests/services/phone/PhoneTest.h"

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

} // namespace Phones
