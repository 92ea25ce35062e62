/*
 * Checks the tutorial overlay by what a player meets: which hole shows and where, how dark the
 * screen is, and which taps reach a button. The fixture loads the overlay from the interface
 * content, AddTarget places tagged buttons, and the views find them by tag. Pass moves the clock
 * and steps the application together so that fades and pulses advance, while Hole and Darkness
 * read parts of the overlay by name. Other tests cover the registry of targets and the arrows.
 */
#include "engine/diagnostics/Console.h"
#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "engine/ui/controls/Button.h"
#include "packages/tutorial/view/TutorialViewController.h"
#include "tests/engine/ui/UITest.h"
#include "tests/support/InterfaceContent.h"

using namespace Tutorial;
using Engine::Rect;

namespace
{

// The game's overlay over a screen of 1080 by 1920 units.
class TutorialViewTest : public Engine::UITest
{
protected:
    TutorialViewTest()
    {
        Engine::Device::Current().m_screenWidth = 1080;
        Engine::Device::Current().m_screenHeight = 1920;
        // The source has to be set before LoadResource can find the overlay in it.
        Engine::Assets::Current().SetSource(Tests::OpenInterfaceContent());
        m_views = &Engine::Instantiate(*Engine::LoadResource<TutorialViewController>("Interface/Tutorial/Overlay"));
        // Adds 50 units on each side of a target: one of 200 by 100 at 400, 900 gets a hole of 300
        // by 200 at 350, 850.
        m_views->Darkenator().m_borderPadding = 50;
        m_application.Step();
    }

    // A button that counts its presses.
    TutorialTarget& AddTarget(const std::string& tag, const Rect& place, bool isArrayElement = false)
    {
        Engine::UIImage& image = AddImage(tag, place);
        image.GetGameObject().AddComponent<Engine::Button>().m_onClick.Add([this] { ++m_presses; });
        // The object is off while the target gets its tag and array flag, because it registers
        // under them when it becomes active.
        image.GetGameObject().SetActive(false);
        auto& target = image.GetGameObject().AddComponent<TutorialTarget>();
        target.m_targetTag = tag;
        target.m_isArrayElement = isArrayElement;
        image.GetGameObject().SetActive(true);
        return target;
    }

    // Goes in steps of 50 ms, so that animations are seen at many points and not in one jump.
    void Pass(float seconds)
    {
        for (float time = 0; time < seconds; time += 0.05F)
        {
            m_clock->Advance(std::chrono::milliseconds(50));
            m_application.Step();
        }
    }

    // Looks through inactive objects too, so hidden parts can be read. The first part with the
    // name is taken, and a missing one throws, since there is no reference to return.
    const Engine::RectTransform& Part(std::string_view name) const
    {
        for (const auto* part : m_views->GetGameObject().GetComponentsInChildren<Engine::RectTransform>(true))
            if (part->Name() == name)
                return *part;
        throw std::invalid_argument("The overlay has no such part");
    }
    // The holes that show, and the last one's place.
    std::pair<std::string, Rect> Hole() const
    {
        std::pair<std::string, Rect> shown;
        for (const std::string name : {"BoxHole", "CircleHole", "BoxHole2"})
            if (const Engine::RectTransform& hole = Part(name); hole.GetGameObject().ActiveInHierarchy())
            {
                // Place and size are rounded to whole units below, so that tests can compare them
                // exactly despite small float errors.
                const Engine::Vector2 place = hole.AnchoredPosition();
                const Engine::Vector2 size = hole.SizeDelta();
                shown = {
                    shown.first + name,
                    {std::round(place.x), std::round(place.y), std::round(size.x), std::round(size.y)}};
            }
        return shown;
    }
    float Darkness() const { return Part("Dark").GetComponent<Engine::CanvasGroup>()->Alpha(); }

    int m_presses = 0;
    Engine::Ref<TutorialViewController> m_views;
};

} // namespace

TEST_F(TutorialViewTest, OnlyTheTargetCanBePressed)
{
    AddTarget("Play", {400, 900, 200, 100});
    int blocked = 0;
    const auto show = [&](bool blockHole)
    {
        m_views->Darkenator().Show("Play", -1, TargetShape::Box2, false, blockHole);
        m_views->Darkenator().AddOnClickHandler([&] { ++blocked; });
        // Long enough for the darkness to fade in fully.
        Pass(0.3F);
    };
    show(false);
    EXPECT_EQ(Hole(), std::pair(std::string("BoxHole2"), Rect{350, 850, 300, 200}));
    EXPECT_EQ(Darkness(), 1);
    Tap({500, 950});
    EXPECT_EQ(m_presses, 1);
    // The first four places lie inside the hole, which spans 350 to 650 by 850 to 1050, but
    // outside the button at 400 to 600 by 900 to 1000. They are blocked all the same: the padding
    // is for show.
    for (const Engine::Vector2 place : {Engine::Vector2{390, 950}, {610, 950}, {500, 890}, {500, 1010}, {5, 5}})
        Tap(place);
    EXPECT_EQ(m_presses, 1);
    EXPECT_EQ(blocked, 5);

    m_views->HideAll();
    show(true);
    Tap({500, 950});
    EXPECT_EQ(m_presses, 1);
    // One tap adds one, so the handler from the first show no longer listens; with both it would
    // be 7.
    EXPECT_EQ(blocked, 6);

    m_views->HideAll();
    Pass(0.3F);
    EXPECT_EQ(Darkness(), 0);
    Tap({500, 950});
    EXPECT_EQ(m_presses, 2);
    EXPECT_EQ(blocked, 6);
}

TEST_F(TutorialViewTest, ViewsFollowTheirTargetAndGoWithIt)
{
    TutorialTarget& target = AddTarget("Play", {400, 900, 200, 100});
    // Shows each view twice, so that a listener added by the first round and forgotten by the
    // second would turn up in the last check.
    for (int again = 0; again < 2; ++again)
    {
        m_views->Darkenator().Show("Play", -1, TargetShape::Circle, false, false);
        m_views->CentredText().Show("Play", -1, "key", true);
        m_views->TargetedText().Show("Play", -1, "key", HighlightOrientation::Left);
    }
    target.GetRectTransform().SetAnchoredPosition({100, 200});
    Pass(0.1F);
    // The hole follows without another Show: 100, 200 less the padding of 50 is 50, 150.
    EXPECT_EQ(Hole(), std::pair(std::string("CircleHole"), Rect{50, 150, 300, 200}));
    EXPECT_EQ(m_views->TargetedText().GetRectTransform().AnchoredPosition(), Engine::Vector2(100, 200));
    EXPECT_TRUE(m_views->AnyVisible());

    target.GetGameObject().SetActive(false);
    // The views go at once, without a frame, and the target's return does not bring them back;
    // that takes a new Show.
    EXPECT_FALSE(m_views->AnyVisible());
    target.GetGameObject().SetActive(true);
    EXPECT_FALSE(m_views->AnyVisible());

    // Nobody listens any more, whatever has been shown before.
    m_views->Darkenator().Show("Play", -1, TargetShape::Circle, false, false);
    // Destroyed while the darkenator is showing, when it still has a target to listen for.
    Engine::DestroyImmediate(&m_views->GetGameObject());
    EXPECT_TRUE(TutorialTargets::TargetRemovedEvent().Empty());
}

TEST_F(TutorialViewTest, APulseShowsAPlaceAndBlocksNothing)
{
    AddTarget("Play", {400, 900, 200, 100});
    TutorialDarkenator& darkenator = m_views->Darkenator();
    darkenator.Show("Play", -1, TargetShape::Box, true, false);
    float widest = 0;
    // Two seconds in frames of 50 ms. The widest hole is 1.18 times the padded width of 300, so
    // 354; the tolerance of 3 allows for a peak that falls between two frames.
    for (int frame = 0; frame < 40; ++frame)
    {
        Pass(0.05F);
        widest = std::max(widest, Hole().second.width);
    }
    EXPECT_NEAR(widest, 1.18F * 300, 3);

    EXPECT_TRUE(darkenator.Pulse("Play", -1, TargetShape::Box, false));
    // A second pulse is refused while the first one runs.
    EXPECT_FALSE(darkenator.Pulse("Play", -1, TargetShape::Box, false));
    Pass(0.75F);
    EXPECT_EQ(Darkness(), 1);
    Tap({5, 5});
    Tap({500, 950});
    EXPECT_EQ(m_presses, 1);
    Pass(1);
    EXPECT_EQ(Darkness(), 0);
    EXPECT_FALSE(m_views->AnyVisible());
    // The pulse is over after 1.75 seconds, but a new one is still refused. Two seconds later it
    // is accepted, so there is a pause between pulses.
    EXPECT_FALSE(darkenator.Pulse("Play", -1, TargetShape::Box, false));
    Pass(2);
    EXPECT_TRUE(darkenator.Pulse("Play", -1, TargetShape::Box, false));

    // What is shown meanwhile stays.
    darkenator.Show("Play", -1, TargetShape::Box, false, false);
    Pass(3);
    EXPECT_EQ(Darkness(), 1);
}

TEST_F(TutorialViewTest, TagsNameOneTargetOrAList)
{
    Engine::ConsoleCapture console;
    TutorialTarget& first = AddTarget("Play", {0, 0, 10, 10});
    TutorialTarget& second = AddTarget("Play", {0, 0, 10, 10});
    // A second target with the same tag is reported on the console and does not replace the first.
    // Switching it off must not remove the first one's entry either.
    EXPECT_EQ(console.Count(Engine::MessageType::Exception), 1);
    second.GetGameObject().SetActive(false);
    EXPECT_EQ(TutorialTargets::GetTarget("Play", -1, true), &first);
    // Set while the target is off, because the tag is claimed when it becomes active.
    second.m_overwriteExisting = true;
    second.GetGameObject().SetActive(true);
    EXPECT_EQ(TutorialTargets::GetTarget("Play", -1, true), &second);
    // The replaced target goes, and must not take its successor's entry with it.
    first.GetGameObject().SetActive(false);
    EXPECT_EQ(TutorialTargets::GetTarget("Play", -1, true), &second);

    TutorialTarget* rows[3];
    for (TutorialTarget*& row : rows)
        row = &AddTarget("Row", {0, 0, 10, 10}, true);
    EXPECT_EQ(TutorialTargets::GetTarget("Row", 2, true), rows[2]);
    rows[1]->GetGameObject().SetActive(false);
    // Places in a list close up: without the row at 1, the row from 2 moves there and index 2 is
    // free.
    EXPECT_EQ(rows[2]->TargetIndex(), 1);
    EXPECT_EQ(TutorialTargets::GetTarget("Row", 1, true), rows[2]);
    EXPECT_EQ(console.Count(Engine::MessageType::Error), 0);
    EXPECT_EQ(TutorialTargets::GetTarget("Row", 2, false), nullptr);
    EXPECT_EQ(console.Count(Engine::MessageType::Error), 1);
}

TEST_F(TutorialViewTest, ArrowsPointFromAnySideAndAreUsedAgain)
{
    AddTarget("Play", {400, 900, 200, 100});
    // Lists the sides that are switched on, arrow by arrow, so a side left on by mistake shows up
    // in the text.
    const auto shown = [&]
    {
        std::string arrows;
        for (const auto* arrow : m_views->GetGameObject().GetComponentsInChildren<TutorialArrow>())
            for (const Engine::Transform* side : arrow->GetTransform().Children())
                if (side->GetGameObject().ActiveSelf())
                    arrows += side->Name() + " ";
        return arrows;
    };
    EXPECT_EQ(shown(), "");
    m_views->Arrows().Show(HighlightOrientation::Above, "Play", -1, "");
    m_views->Arrows().Show(HighlightOrientation::Below, "Play", -1, "");
    // The arrow above the target shows its side named Down and the one below shows Up.
    EXPECT_EQ(shown(), "Down Up ");
    m_views->HideAll();
    EXPECT_EQ(shown(), "");
    m_views->Arrows().Show(HighlightOrientation::Left, "Play", -1, "");
    // An arrow that is used again must have its former side switched off, or Down or Up would
    // appear here as well.
    EXPECT_EQ(shown(), "Left ");
    EXPECT_TRUE(m_views->AnyVisible());
}
