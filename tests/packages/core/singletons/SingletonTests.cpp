/*
 * Checks how the kinds of singleton come into being, are found and go away. Component singletons
 * live on game objects: some are made on demand, while a SceneSingleton must already be in the
 * scene. A SimpleSingleton is a plain object. Instances belong to the current application, so each
 * test starts with none.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "packages/core/singletons/SimpleSingleton.h"
#include "packages/core/singletons/Singleton.h"

#include <gtest/gtest.h>

using namespace Core;
using Engine::GameObject;

namespace
{

class Finder : public Singleton<Finder>
{
};
class Maker : public SingletonBehaviour<Maker>
{
};
class Placed : public SceneSingleton<Placed>
{
};

std::string ErrorOf(auto&& call)
{
    try
    {
        call();
    }
    catch (const std::logic_error& error)
    {
        return error.what();
    }
    return "none";
}

// Wakes before the managers and asks for one.
class Early : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = -32000;
    void OnWake() override
    {
        // The error is kept as text so that the test can check it after the object has woken.
        m_error = ErrorOf([this] { m_found = Finder::Instance(); });
    }
    Finder* m_found = nullptr;
    std::string m_error;
};

// Two that take leave of each other.
template<int Number>
class Partner : public Singleton<Partner<Number>>
{
public:
    void OnDestroy() override
    {
        // The base gives up this instance before the partner is asked for. 1 - Number turns 0 into
        // 1 and 1 into 0, so each asks for the other.
        Singleton<Partner>::OnDestroy();
        Partner<1 - Number>::Instance();
    }
};

class SingletonTest : public testing::Test
{
protected:
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace

TEST_F(SingletonTest, IsMadeOnceAndSurvivesSceneLoads)
{
    EXPECT_FALSE(Maker::Exists());
    Maker* maker = Maker::Instance();
    EXPECT_EQ(maker->Name(), "Maker");
    // The persistent scene is what keeps the object through scene loads.
    EXPECT_EQ(maker->GetGameObject().GetScene(), &Engine::SceneList::Current().Persistent());
    EXPECT_EQ(Maker::Instance(), maker);

    // A second application sees nothing of the first one's instance.
    Engine::Application other;
    EXPECT_FALSE(other.Do([] { return Maker::Exists(); }));
}

TEST_F(SingletonTest, ARejectedDuplicateLeavesTheFirst)
{
    Maker* maker = Maker::Instance();
    // The duplicate is logged, and must not take the place of the first or clear it.
    GameObject::Create("second").AddComponent<Maker>();
    EXPECT_TRUE(m_console.Contains("Multiple instances of singleton (type:Maker) detected! Very strange!"));
    EXPECT_EQ(Maker::Instance(), maker);
    Engine::DestroyImmediate(maker);
    EXPECT_FALSE(Maker::Exists());
    // Once the first is destroyed, asking again makes a new one.
    EXPECT_NE(Maker::Instance(), nullptr);
}

TEST_F(SingletonTest, FindsWhatTheSceneHasOrRefuses)
{
    GameObject& object = GameObject::Create("managers");
    // While inactive, neither component wakes, so both are in place when Early asks. Finder has
    // not woken by then and has to be found by searching the scene.
    object.SetActive(false);
    Finder& finder = object.AddComponent<Finder>();
    Early& early = object.AddComponent<Early>();
    object.SetActive(true);
    EXPECT_EQ(early.m_found, &finder);
    EXPECT_EQ(Finder::Instance(), &finder);
    EXPECT_TRUE(m_console.Lines().empty());

    EXPECT_EQ(
        ErrorOf([] { Placed::Instance(); }),
        "Creating Singleton: Placed these should be instantiated in the scene not at runtime");
    // The object is active, so the component wakes at once and is known to the next call.
    Placed& placed = object.AddComponent<Placed>();
    EXPECT_EQ(Placed::Instance(), &placed);
}

TEST_F(SingletonTest, TwoInTheSceneAreAnError)
{
    GameObject& root = GameObject::Create("root");
    root.SetActive(false);
    for (const char* name : {"a", "b"})
        GameObject::Create(name, &root.GetTransform()).AddComponent<Finder>();
    // Early asks before either Finder has woken, so the search meets both and names their objects.
    const Early& early = root.AddComponent<Early>();
    root.SetActive(true);
    EXPECT_EQ(early.m_error, "Multiple instances of Finder attached to a, b objects: ");
}

TEST_F(SingletonTest, APlainOneIsMadeOnFirstUse)
{
    struct Plain : SimpleSingleton<Plain>
    {
        void Dispose() override { Engine::Console::Current().Log("disposed"); }
    };
    // Constructing one directly does not make it the instance. Once Instance() has made one, a
    // further construction throws.
    const Plain early;
    EXPECT_FALSE(Plain::Exists());
    Plain& plain = Plain::Instance();
    EXPECT_EQ(&Plain::Instance(), &plain);
    EXPECT_NE(ErrorOf([] { Plain second; }).find("already exist! Are you trying to"), std::string::npos);
    Plain::Destroy();
    EXPECT_FALSE(Plain::Exists());
    EXPECT_TRUE(m_console.Contains("disposed"));
}

TEST_F(SingletonTest, AskingForEachOtherAtTheEndComesToAnEnd)
{
    Engine::Application application;
    // The application ends with this test. Each partner asks for the other while being destroyed,
    // and the test passes if that comes to an end.
    application.Do([] { Partner<0>::Instance(); });
}
