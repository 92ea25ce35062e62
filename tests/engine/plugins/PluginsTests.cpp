/*
 * Tests calls of plugin methods by name, the lookup of classes in each application, and messages
 * to components. A static object registers Counter with its class methods, while each Counter adds
 * the methods of its instance. Listener exposes its methods through Describe, so that messages can
 * find them by name. PluginsTest gives each test an application of its own, makes its context
 * current and captures the console.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Component.h"
#include "engine/plugins/Plugins.h"

#include <thread>

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class Counter : public PluginObject
{
public:
    explicit Counter(int count) : m_count(count) { Method("Add", &Counter::Add); }

private:
    int Add(int number) { return m_count += number; }

    int m_count;
};

const RegisteredPlugin s_counter(
    "test.Counter",
    [](PluginObject& counter)
    {
        // Create hands its arguments to this method, so the 40 in the test below becomes the first
        // count.
        counter.Method("new", [](int count) { return std::make_shared<Counter>(count); });
        counter.Method("GetName", [] { return "counter"; });
    });

class Listener : public Component
{
public:
    void OnText(const std::string& text) { m_heard += text; }
    void OnSignal() { m_heard += "!"; }
    void OnFailure() { throw std::runtime_error("failed"); }

    static void Describe(TypeBuilder<Listener>& type)
    {
        type.Base<Component>();
        type.Method<&Listener::OnText>("OnText");
        type.Method<&Listener::OnSignal>("OnSignal");
        type.Method<&Listener::OnFailure>("OnFailure");
    }

    std::string m_heard;
};

class PluginsTest : public testing::Test
{
protected:
    // The order matters: m_current takes its context from m_application and is destroyed before
    // it.
    Application m_application;
    Context::Scope m_current{m_application.GetContext()};
    ConsoleCapture m_console;
};

} // namespace

TEST_F(PluginsTest, PassValuesBothWays)
{
    using Texts = std::vector<std::string>;
    PluginObject plugin;
    plugin.Method("Same", [](PluginValue value) { return value; });
    plugin.Method("Length", [](std::optional<std::string> text) { return text ? int(text->size()) : -1; });
    plugin.Method(
        "Join", [](Texts texts, float number, bool flag) { return texts[1] + (flag && number == 0.5F ? "+" : ""); });

    EXPECT_EQ(plugin.Call<std::int64_t>("Same", std::int64_t(1) << 40), std::int64_t(1) << 40);
    EXPECT_EQ(plugin.Call<Texts>("Same", Texts{"a", "b"}), (Texts{"a", "b"}));
    EXPECT_EQ(plugin.Call<std::string>("Join", Texts{"a", "b"}, 0.5F, true), "b+");
    EXPECT_EQ(plugin.Call<int>("Length", "abc"), 3);
    // An empty value becomes whatever means nothing in the type asked for: an empty optional, an
    // empty string or a null pointer.
    EXPECT_EQ(plugin.Call<int>("Length", PluginValue()), -1);
    EXPECT_EQ(plugin.Call<std::string>("Same", PluginValue()), "");
    EXPECT_EQ(plugin.Call<PluginPointer>("Same", PluginValue()), nullptr);

    // Values are not bent to fit: a number too large for int and a text that holds a number both
    // throw.
    EXPECT_THROW(plugin.Call<int>("Same", std::int64_t(1) << 40), PluginException);
    EXPECT_THROW(plugin.Call<int>("Same", "1"), PluginException);
    EXPECT_THROW(plugin.Call("Length"), PluginException);
    EXPECT_THROW(plugin.Call("Missing"), PluginException);
}

TEST_F(PluginsTest, KnowClassesByNameInEachApplication)
{
    const PluginPointer counter = Plugins::Current().Create("test.Counter", 40);
    counter->Call("Add", 1);
    // The object keeps its count between calls: 40 + 1 + 1.
    EXPECT_EQ(counter->Call<int>("Add", 1), 42);
    EXPECT_THROW(Plugins::Current().Class("test.Missing"), PluginException);

    // Class returns the application's own object, so the new GetName replaces the old one here,
    // while the second application still has the registered one.
    PluginObject& replaced = Plugins::Current().Class("test.Counter");
    replaced.Method("GetName", [] { return "other"; });
    EXPECT_EQ(Plugins::Current().Class("test.Counter").Call<std::string>("GetName"), "other");
    Application second;
    second.Do([] { EXPECT_EQ(Plugins::Current().Class("test.Counter").Call<std::string>("GetName"), "counter"); });
}

TEST_F(PluginsTest, SendMessagesToSceneObjectsInALaterFrame)
{
    GameObject& parent = GameObject::Create("parent");
    const Listener& listener = GameObject::Create("listener", &parent.GetTransform()).AddComponent<Listener>();
    Plugins& plugins = Plugins::Current();
    std::thread(
        [&]
        {
            for (const char* text : {"a", "b", "c"})
                plugins.SendMessage("listener", "OnText", text);
            // The exception is logged, and the message after it still arrives.
            plugins.SendMessage("listener", "OnFailure");
            // OnSignal takes no parameter; the argument is dropped and the call goes through.
            plugins.SendMessage("listener", "OnSignal", "ignored");
        })
        .join();
    // The thread is done, yet nothing is heard: messages wait for the next Step, which delivers
    // them in the order they were sent.
    EXPECT_EQ(listener.m_heard, "");
    m_application.Step();
    EXPECT_EQ(listener.m_heard, "abc!");
    EXPECT_TRUE(m_console.Contains("failed"));

    plugins.SendMessage("nobody", "OnText");
    // This object exists but has no component with OnText, which is reported in the same way as a
    // missing object.
    plugins.SendMessage("parent", "OnText");
    m_application.Step();
    EXPECT_TRUE(m_console.Contains("no receiver: nobody, OnText"));
    EXPECT_TRUE(m_console.Contains("no receiver: parent, OnText"));
}
