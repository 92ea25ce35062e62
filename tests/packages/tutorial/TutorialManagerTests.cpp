/*
 * Runs tutorials through the manager frame by frame and checks which steps begin, when they are
 * left and what is saved. Add puts tutorials into the data file, Start hands that file to the
 * manager, and Frame steps the application once and returns the log. MakeStep's steps share that
 * log: a name marks a beginning and a slash before it a leave, so their order shows too. Two tests
 * call steps and conditions directly, without a tutorial.
 */
#include "engine/application/Application.h"
#include "engine/preferences/Preferences.h"
#include "packages/tutorial/manager/TutorialManager.h"
#include "packages/tutorial/steps/Conditions.h"
#include "packages/tutorial/steps/StateActions.h"
#include "packages/tutorial/steps/WaitActions.h"

#include <gtest/gtest.h>

using namespace Tutorial;

namespace
{

// Writes down when it begins and when it is left.
class Step : public ATutorialAction
{
public:
    std::string* m_log = nullptr;
    // True keeps the step open after Perform, until a test calls Finish.
    bool m_waits = false;

    void Perform(TutorialManager&) override
    {
        *m_log += Name() + " ";
        if (!m_waits)
            Finished();
    }
    void TidyUp() override { *m_log += "/" + Name() + " "; }
    void Finish() { Finished(); }
};

class Flag : public ATutorialCondition
{
public:
    bool m_isSet = false;
    // Counts the calls, so that a test can tell whether a condition was asked at all. Mutable
    // because the method is const.
    mutable int m_asked = 0;

    bool IsConditionMet(const TutorialManager&) const override
    {
        ++m_asked;
        return m_isSet;
    }
};

class TutorialManagerTest : public testing::Test
{
protected:
    template<class T>
    static T& Make(std::string name = {})
    {
        T& asset = Engine::Asset::Create<T>();
        asset.SetName(std::move(name));
        return asset;
    }
    Step& MakeStep(const std::string& name, bool waits = false)
    {
        Step& step = Make<Step>(name);
        step.m_log = &m_log;
        step.m_waits = waits;
        return step;
    }
    // The order of the calls is the order of the tutorials. The reference lets a test set flags
    // and conditions before Start.
    TutorialData& Add(const std::string& name, std::vector<Engine::Ref<ATutorialAction>> steps)
    {
        TutorialData& data = Make<TutorialData>(name);
        data.m_actions = std::move(steps);
        m_file.m_allTutorials.emplace_back(&data);
        return data;
    }
    void Start()
    {
        m_manager.Initialise(m_file, std::make_unique<PreferencesTutorialSaveSystem>(), m_flow, m_views);
        m_manager.Load();
        m_manager.Activate();
    }
    // Empties the log as it returns it. Text logged between two frames comes at the front of the
    // next result.
    std::string Frame()
    {
        m_application.Step();
        return std::exchange(m_log, {});
    }
    // -1 means that nothing is stored for the tutorial, which differs from a stored 0.
    static int Saved(const std::string& tutorial)
    {
        return Engine::Preferences::Current().GetInt("tutorial." + tutorial, -1);
    }

    Engine::Application m_application{{.m_repeatable = true}};
    // Members are initialised in the order of their declaration, so this stands after the
    // application whose context it takes and before the objects and assets that are created below.
    Engine::Context::Scope m_current{m_application.GetContext()};
    Flow::FlowManager& m_flow = Engine::GameObject::CreateDetached("Flow").AddComponent<Flow::FlowManager>();
    TutorialViewController& m_views =
        Engine::GameObject::CreateDetached("Views").AddComponent<TutorialViewController>();
    TutorialManager& m_manager = *TutorialManager::Instance();
    TutorialDataFile& m_file = Make<TutorialDataFile>();
    std::string m_log;
};

} // namespace

TEST_F(TutorialManagerTest, TutorialsRunOneByOneInTheirOrder)
{
    Step& wait = MakeStep("b", true);
    Flag& later = Make<Flag>();
    Flag& skips = Make<Flag>();
    Add("First", {&MakeStep("a"), &wait, &MakeStep("c")});
    Add("Second", {&MakeStep("d")}).m_saveOnComplete = false;
    Add("Off", {&MakeStep("e")}).m_isEnabled = false;
    Add("Later", {&MakeStep("f")}).m_conditions = {&later};
    Add("Skipped", {&MakeStep("g")}).m_skipConditions = {&skips};
    skips.m_isSet = true;
    Start();

    // a ends within Perform, so b begins in the same frame and holds the tutorial there.
    EXPECT_EQ(Frame(), "a /a b ");
    EXPECT_TRUE(m_manager.IsInTutorial());
    // A met skip condition stores the tutorial as complete while First is still running, and g
    // never begins.
    EXPECT_EQ(Saved("Skipped"), 1);
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Saved("First"), -1);
    wait.Finish();
    EXPECT_EQ(m_log, "/b c /c ");
    EXPECT_EQ(Saved("First"), 1);
    // The log was compared but not emptied after Finish, so its text comes again here. Only d is
    // new: the next tutorial waits for a frame, though the next step did not.
    EXPECT_EQ(Frame(), "/b c /c d /d ");
    EXPECT_EQ(Saved("Second"), 0);
    EXPECT_EQ(Frame(), "");
    later.m_isSet = true;
    EXPECT_EQ(Frame(), "f /f ");
    // Off never ran and Second was stored as 0, yet both count as finished.
    for (const char* name : {"First", "Second", "Off", "Later", "Skipped"})
        EXPECT_TRUE(m_manager.IsTutorialFinished(name)) << name;
    EXPECT_FALSE(m_manager.IsTutorialFinished("None"));

    m_manager.ResetUnsaved();
    EXPECT_EQ(Frame(), "d /d ");
    Start(); // As another day.
    EXPECT_EQ(Frame(), "d /d ");
}

TEST_F(TutorialManagerTest, AResetOrSkippedTutorialLetsGoOfItsStep)
{
    Step& wait = MakeStep("a", true);
    auto& frames = Make<WaitForFramesAction>();
    frames.m_frames = 3;
    Add("First", {&wait, &frames, &MakeStep("b", true)});
    Start();
    EXPECT_EQ(Frame(), "a ");
    m_manager.ResetTutorial("First");
    wait.Finish();
    // The reset and the late Finish log the leave twice between them, but the frame wait and b do
    // not follow, and the tutorial is stored as 0.
    EXPECT_EQ(std::exchange(m_log, {}), "/a /a ");
    EXPECT_EQ(Saved("First"), 0);

    EXPECT_EQ(Frame(), "a ");
    wait.Finish();
    Frame();
    m_manager.ResetTutorial("First"); // Amid its three frames, which begin anew.
    EXPECT_EQ(Frame(), "a ");
    wait.Finish();
    EXPECT_EQ(std::exchange(m_log, {}), "/a ");
    // Finish began the wait for three frames, so two frames log nothing and b begins in the third.
    // A count left over from before the reset would bring it sooner.
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "b ");

    m_manager.Skip();
    EXPECT_EQ(std::exchange(m_log, {}), "/b ");
    EXPECT_EQ(Saved("First"), 1);
    EXPECT_EQ(Frame(), "");
    EXPECT_THROW(m_manager.ResetTutorial("None"), std::out_of_range);
}

TEST_F(TutorialManagerTest, StepsWaitAsLongAsTheySay)
{
    const auto frames = [](int count) -> ATutorialAction&
    {
        auto& step = Make<WaitForFramesAction>();
        step.m_frames = count;
        return step;
    };
    const auto simple = [](SimpleCoroutineAction::CoroutineTypes type) -> ATutorialAction&
    {
        auto& step = Make<SimpleCoroutineAction>();
        step.m_type = type;
        return step;
    };
    const auto condition = [](bool isMet) -> ATutorialAction&
    {
        auto& step = Make<WaitForConditionAction>();
        Flag& flag = Make<Flag>();
        flag.m_isSet = isMet;
        step.m_condition = &flag;
        return step;
    };
    using Types = SimpleCoroutineAction::CoroutineTypes;
    // The number is how many application steps pass before the step reports its end; 0 means that
    // it ended within Perform.
    const std::tuple<const char*, ATutorialAction*, int> cases[] = {
        {"no frame", &frames(0), 0},
        {"three frames", &frames(3), 3},
        {"nothing", &simple(Types::None), 0},
        {"the end of the frame", &simple(Types::WaitForEndOfFrame), 1}, // The next one's, from between two.
        {"the next frame", &simple(Types::WaitForNextFrame), 1},
        {"a condition that is met", &condition(true), 0},
        {"one that never is", &condition(false), 5}};
    for (const auto& [name, step, expected] : cases)
    {
        bool isOver = false;
        // Has to listen before Perform, or the cases that end at once would go unheard.
        step->OnComplete().Add([&] { isOver = true; });
        step->Perform(m_manager);
        int waited = 0;
        // Five steps are the limit, so a result of 5 stands for a step that is still waiting.
        for (; !isOver && waited < 5; ++waited)
            m_application.Step();
        EXPECT_EQ(waited, expected) << name;
        step->TidyUp();
    }
}

TEST_F(TutorialManagerTest, ConditionsAskNoMoreThanTheyNeed)
{
    Flag& yes = Make<Flag>();
    Flag& no = Make<Flag>();
    yes.m_isSet = true;
    auto& either = Make<OrCondition>();
    either.m_condition1 = &yes;
    either.m_condition2 = &no;
    // The first condition is met, so the second must not be asked; its count stays 0.
    EXPECT_TRUE(either.IsConditionMet(m_manager));
    EXPECT_EQ(no.m_asked, 0);
    yes.m_isSet = false;
    EXPECT_FALSE(either.IsConditionMet(m_manager));

    auto& inverted = Make<InvertCondition>();
    inverted.m_condition = &either;
    EXPECT_TRUE(inverted.IsConditionMet(m_manager));
}

TEST_F(TutorialManagerTest, ATutorialCanBeSavedBeforeItsLastStep)
{
    // Names the tutorial that it is itself a step of: First is stored as complete while a still
    // waits and the tutorial still runs.
    auto& complete = Make<CompleteTutorialAction>();
    complete.m_tutorialId = "First";
    Add("First", {&complete, &MakeStep("a", true)});
    Start();
    EXPECT_EQ(Frame(), "a ");
    EXPECT_EQ(Saved("First"), 1);
    EXPECT_TRUE(m_manager.IsInTutorial());
}
