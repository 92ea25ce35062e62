#include "engine/diagnostics/Console.h"
#include "engine/text/Format.h"
#include "packages/script/Player.h"
#include "tests/engine/ui/UITest.h"

namespace Script
{

namespace
{

using namespace Engine;
using namespace std::chrono_literals;

// Writes down what a person does to it.
class Toy : public Component,
            public IPointerClickHandler,
            public IBeginDragHandler,
            public IDragHandler,
            public IEndDragHandler,
            public IUpdateSelectedHandler
{
public:
    void OnPointerClick(PointerEventData& eventData) override
    {
        m_log += Engine::Format("click {0},{1} ", int(eventData.m_position.x), int(eventData.m_position.y));
        EventSystem::Current()->SetSelected(&GetGameObject());
    }
    void OnBeginDrag(PointerEventData&) override { m_log += "drag "; }
    void OnDrag(PointerEventData&) override { ++m_dragSteps; }
    void OnEndDrag(PointerEventData& eventData) override
    {
        m_log += Engine::Format("to {0},{1} ", int(eventData.m_position.x), int(eventData.m_position.y));
    }
    void OnUpdateSelected(EventData&) override
    {
        for (const KeyEvent& key : Input::Current().m_keys)
            m_log += key.m_key == Key::Return   ? "<Return>"
                     : key.m_key == Key::Escape ? "<Escape>"
                                                : std::string(1, char(key.m_character));
    }

    std::string m_log;
    int m_dragSteps = 0;
};

class ScriptTest : public UITest
{
protected:
    Toy& AddToy(const std::string& name, const Rect& place, Transform* parent = nullptr)
    {
        return AddImage(name, place, parent).GetGameObject().AddComponent<Toy>();
    }

    // Plays to the end, or for so long.
    Task<void> Run(std::string_view script, std::chrono::milliseconds longest = 60s)
    {
        const Task<void> playing = Play(Read(script), [this] { return m_state; });
        for (; longest > 0ms && !playing.IsComplete(); longest -= 16ms)
        {
            m_clock->Advance(16ms);
            m_application.Step();
        }
        return playing;
    }

    std::string m_state;
};

} // namespace

TEST_F(ScriptTest, DoesWhatAPersonWould)
{
    RectTransform& shop = AddRect("Shop", Rect{500, 1000, 400, 400});
    const Toy& other = AddToy("Buy", {0, 0, 100, 100});
    const Toy& toy = AddToy("Buy", {100, 100, 200, 100}, &shop);
    Run(R"(
        press Shop/Buy          # In the middle.
        type "Hi, Ann"
        key Return
        press 0.65,0.56
        pull Shop/Buy by -0.2,0.1 in 0.4
        release
    )")
        .Result();
    EXPECT_EQ(toy.m_log, "click 700,1150 Hi, Ann<Return>click 650,1120 drag to 500,1350 ");
    EXPECT_GT(toy.m_dragSteps, 20);
    EXPECT_EQ(other.m_log, "");
}

TEST_F(ScriptTest, WaitsForWhatIsNotThereYet)
{
    Toy& toy = AddToy("Play", {0, 0, 100, 100});
    GameObject& curtain = AddImage("Curtain", {0, 0, 1000, 2000}).GetGameObject();
    const Task<void> playing = Run("wait 1\npress Play\nwait for state Match\npress Play", 2s);
    EXPECT_EQ(toy.m_log, "");
    DestroyImmediate(&curtain);
    const auto goOn = [&](std::chrono::milliseconds time)
    {
        for (; time > 0ms; time -= 16ms)
        {
            m_clock->Advance(16ms);
            m_application.Step();
        }
        return std::exchange(toy.m_log, "");
    };
    EXPECT_EQ(goOn(1s), "click 50,50 ");
    m_state = "Match";
    EXPECT_EQ(goOn(1s), "click 50,50 ");
    EXPECT_TRUE(playing.IsComplete());
}

TEST_F(ScriptTest, PlaysAroundWithAllButWhatIsForbidden)
{
    const Toy& near = AddToy("Near", {100, 100, 50, 50});
    const Toy& far = AddToy("Far", {800, 1800, 50, 50});
    const Toy& forbidden = AddToy("Quit", {400, 900, 400, 400});
    const ConsoleCapture whims;
    Run("play around for 1500 without Quit", 1600s).Result();
    EXPECT_NE(near.m_log.find("click"), std::string::npos);
    EXPECT_NE(far.m_log.find("click"), std::string::npos);
    const std::string keys = near.m_log + far.m_log;
    EXPECT_NE(keys.find("<Escape>"), std::string::npos);
    EXPECT_NE(keys.find("Ann"), std::string::npos);
    EXPECT_EQ(forbidden.m_log, "");
}

TEST_F(ScriptTest, TellsWhatCouldNotBeDone)
{
    AddToy("Far", {2000, 0, 100, 100});
    AddToy("Hidden", {0, 0, 100, 100});
    AddImage("Curtain", {0, 0, 1000, 2000});
    m_state = "Menu";
    const ConsoleCapture whims;
    const std::pair<const char*, const char*> cases[] = {
        {"\npress Ball", "Line 2: 'Ball' isn't there"},
        {"press Hidden", "Line 1: 'Hidden' lies behind 'Curtain'"},
        {"wait for Far", "Line 1: 'Far' is outside the screen"},
        {"wait for state Match", "Line 1: the state is still 'Menu'"},
        {"wait for file none.png in 1", "Line 1: there is no 'none.png'"},
        {"picture nowhere/a.png", "Line 1: 'nowhere/a.png' can't be written"},
        // Before anything is done:
        {"wait 1\njump", "Line 2: nobody can 'jump'"},
        {"press", "Line 1: there should be an object or a point"},
        {"press A B", "Line 1: there is too much at the end"},
        {"drag A", "Line 1: a drag leads 'to' a place or 'by' a distance"},
        {"drag A by B", "Line 1: 'B' is no distance"},
        {"wait soon", "Line 1: 'soon' is no number of seconds"},
        {"wait for state Match in time", "Line 1: 'time' is no number of seconds"},
        {"leave for 3", "Line 1: nobody can leave here"},
        {"leave now", "Line 1: one can only leave 'for' a while"},
        {"play guitar", "Line 1: one can only play 'around'"},
        {"play around to Match in 3", "Line 1: the state is still 'Menu'"},
        {"type \"Ann", "Line 1: a quote doesn't end"},
        {"key Ctrl", "Line 1: there is no key 'Ctrl'"}};
    for (const auto& [script, message] : cases)
    {
        try
        {
            Run(script).Result();
            ADD_FAILURE() << script;
        }
        catch (const ScriptError& error)
        {
            EXPECT_STREQ(error.what(), message);
        }
    }
}

} // namespace Script
