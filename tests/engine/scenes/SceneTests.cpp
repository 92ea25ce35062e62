/*
 * Checks how JSON files become scenes, templates and assets and how those are written back. Door
 * and Palette are registered test types whose described fields cover references, lists, enums and
 * events; the SceneTest fixture serves files for them from memory and makes its application's
 * context current. Calls such as SceneManager::Current() then reach that application, and work
 * meant for later frames moves on when a test calls m_application.Step().
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/BoundEvent.h"
#include "engine/objects/Find.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/IPalette.h"
#include "engine/scenes/SceneManager.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace SceneTesting
{

enum class Mood
{
    Calm,
    Cross
};
constexpr auto EnumNames(Mood)
{
    return std::to_array<std::pair<std::string_view, Mood>>({{"Calm", Mood::Calm}, {"Cross", Mood::Cross}});
}

class Palette : public Asset, public IPalette
{
public:
    const Colour* FindColour(std::string_view name) const override
    {
        // The pointer leads into m_colours, so it holds only until that vector grows or dies. Null
        // makes the loader report an unknown colour.
        return name == "warm" ? m_colours.data() : nullptr;
    }

    std::vector<Colour> m_colours;
    Ref<Palette> m_next;

    static void Describe(TypeBuilder<Palette>& type)
    {
        type.Base<Asset>();
        type.Fields<&Palette::m_colours, &Palette::m_next>();
    }
};

struct Prize
{
    std::string m_name;
    // Stays 1 when a file leaves out the count, as Hall does for its cup.
    int m_count = 1;

    void Visit(Archive& archive)
    {
        archive.Field("name", m_name);
        archive.Field("count", m_count);
    }
};

class Door : public Component
{
public:
    Ref<Door> m_next;
    Ref<GameObject> m_template;
    Ref<Palette> m_palette;
    Mood m_mood = Mood::Calm;
    std::vector<Prize> m_prizes;
    float m_speed = 0.1F;
    BoundEvent m_opened;
    // Left out of Describe, so files don't carry it and a door read from one starts with an empty
    // log.
    std::string m_log;

    void Open() { m_log += "open "; }
    void Say(std::string_view text) { m_log += text; }
    // The whole number 90 in Hall has to become a float for this call; the cast turns it back for
    // the log.
    void Turn(float angle) { m_log += "turn" + std::to_string(int(angle)) + " "; }
    void Follow(Door* other) { m_log += "follow " + other->Name() + " "; }

    static void Describe(TypeBuilder<Door>& type)
    {
        type.Base<Component>();
        type.Fields<
            &Door::m_next, &Door::m_template, &Door::m_palette, &Door::m_mood, &Door::m_prizes, &Door::m_speed,
            &Door::m_opened>();
        type.Method<&Door::Open>("Open");
        type.Method<&Door::Say>("Say");
        type.Method<&Door::Turn>("Turn");
        type.Method<&Door::Follow>("Follow");
    }
};

// Constructed before the tests run, these make the types known under the full names that files
// use, such as SceneTesting::Door.
const RegisteredType<Door> s_door;
const RegisteredType<Palette> s_palette;

} // namespace SceneTesting

using namespace SceneTesting;

namespace
{

// References with # name an id in the same file and may point ahead, as m_next does to the inner
// door; the others are paths without the .json. The last call hands Say a number in place of text,
// so it must fail while the four before it run.
constexpr const char* Hall = R"({"objects": [
    {"name": "hall", "layer": 2, "transform": {"position": [0, 1.5, 0]},
     "components": [{"type": "SceneTesting::Door", "id": "door", "m_next": "#inner", "m_template": "Templates/Ball",
                     "m_palette": "Templates/Warm", "m_mood": "Cross", "m_prizes": [{"name": "cup"}],
                     "m_opened": [{"target": "#inner", "method": "Open"},
                                  {"target": "#inner", "method": "Say", "text": "hi "},
                                  {"target": "#inner", "method": "Turn", "int": 90},
                                  {"target": "#inner", "method": "Follow", "object": "#door"},
                                  {"target": "#inner", "method": "Say", "int": 1}]}],
     "children": [{"name": "inner", "active": false, "components": [{"id": "inner", "type": "SceneTesting::Door"}]}]}
]})";

class SceneTest : public testing::Test
{
protected:
    // Warm and Cold refer to each other, so loading either must cope with a circle. Warm's colour
    // "warm" is looked up in Resources/Palette, whose first colour is 1, 0.5, 0, 1. In Ball, "#1"
    // means the numeric id 1, so that door's m_next is itself.
    Application m_application{
        {.m_assets = std::make_shared<MemorySource>(std::map<std::string, std::string, std::less<>>{
             {"Scenes/Hall.json", Hall},
             {"Scenes/Empty.json", "{}"},
             {"Templates/Ball.json", R"({"objects": [{"name": "ball", "components": [
                 {"id": 1, "type": "SceneTesting::Door", "m_next": "#1", "m_palette": "Templates/Warm"}]}]})"},
             {"Templates/Gate.json", R"({"objects": [{"name": "old", "layer": 3, "transform": {"position": [0, 1, 0]},
                 "components": [{"type": "SceneTesting::Door", "m_next": "#2", "m_speed": 5, "m_mood": "Cross"}],
                 "children": [{"name": "bell", "components": [
                     {"id": 2, "type": "SceneTesting::Door", "m_speed": 7}]}]}]})"},
             {"Resources/Palette.json",
              R"({"asset": {"type": "SceneTesting::Palette", "m_colours": [[1, 0.5, 0, 1]]}})"},
             {"Templates/Warm.json", R"({"asset": {"type": "SceneTesting::Palette", "m_colours": ["warm"],
                                                   "m_next": "Templates/Cold"}})"},
             {"Templates/Cold.json", R"({"asset": {"type": "SceneTesting::Palette", "m_next": "Templates/Warm"}})"}}),
         .m_repeatable = true}};
    // Declared after the application so that it ends first, while the context still exists.
    Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(SceneTest, ASceneFileBecomesObjectsAndBack)
{
    SceneManager::Current().LoadAdditiveNow("Hall");
    Door& door = *FindObject<Door>();
    Door& inner = *door.m_next;
    EXPECT_EQ(inner.Name(), "inner");
    EXPECT_FALSE(inner.GetGameObject().ActiveInHierarchy());
    EXPECT_EQ(door.GetTransform().Position(), Vector3(0, 1.5F, 0));
    EXPECT_EQ(door.m_mood, Mood::Cross);
    EXPECT_EQ(door.m_prizes[0].m_count, 1);
    EXPECT_EQ(door.m_speed, 0.1F);
    // Going from Warm to Cold and back arrives at the same object, so the circle is closed without
    // a second copy.
    EXPECT_EQ(door.m_palette->m_next->m_next, door.m_palette);
    EXPECT_EQ(door.m_palette->m_colours[0], Colour(1, 0.5F, 0, 1));

    const ConsoleCapture console;
    door.m_opened.Invoke();
    // Four calls reach the inner door, though it is inactive, and the fifth logs the one error.
    EXPECT_EQ(inner.m_log, "open hi turn90 follow hall ");
    EXPECT_EQ(console.Count(MessageType::Error), 1U);

    GameObject* root = &door.GetGameObject();
    const std::string text = WriteObjectFile(std::span(&root, 1));
    ObjectFile::Contents again;
    ObjectFile("again", text).Load(again);
    // Two written texts are compared, not one with Hall, so layout doesn't matter. What the first
    // writing lost would be missing from both, hence the checks on the copy below.
    EXPECT_EQ(WriteObjectFile(again.m_roots), text);
    const auto* copy = again.m_roots[0]->GetComponent<Door>();
    EXPECT_EQ(copy->m_next->Name(), "inner");
    EXPECT_EQ(copy->m_template, door.m_template);
    copy->m_opened.Invoke();
    // The copied door's log starts empty and its hall has the same name, so the same four calls
    // give the same text.
    EXPECT_EQ(copy->m_next->m_log, inner.m_log);
}

TEST_F(SceneTest, ATemplateServesManyCopies)
{
    const Door* original = Assets::Current().Load<Door>("Templates/Ball");
    EXPECT_FALSE(original->GetGameObject().ActiveInHierarchy());
    const Door& first = Instantiate(*original);
    const Door& second = Instantiate(*original);
    // The original's m_next is itself; in a copy that must become the copy, while m_palette,
    // outside the copied tree, stays shared.
    EXPECT_EQ(first.m_next.Get(), &first);
    EXPECT_EQ(second.m_next.Get(), &second);
    EXPECT_EQ(second.m_palette, original->m_palette);
    EXPECT_TRUE(second.IsActiveAndEnabled());
    EXPECT_EQ(Assets::Current().Load<Door>("Templates/None"), nullptr);
    EXPECT_EQ(Assets::Current().Load<Palette>("Templates/Ball"), nullptr);
}

// The object starts from Templates/Gate and then applies its own entries. Components are matched
// by type and children by name, so "bell" changes the template's bell, while "new" is added as a
// second child. What the object doesn't mention, such as layer 3 and speed 5, remains.
TEST_F(SceneTest, ObjectsMaySayOnlyHowTheyDifferFromATemplate)
{
    ObjectFile::Contents contents;
    ObjectFile("test", R"({"objects": [{"template": "Templates/Gate", "name": "gate", "transform": {"scale": [2, 2, 2]},
        "components": [{"type": "SceneTesting::Door", "id": 1, "m_mood": "Calm"}],
        "children": [{"name": "bell", "components": [{"type": "SceneTesting::Door", "m_next": "#1"}]},
                     {"name": "new"}]}]})")
        .Load(contents);
    const GameObject& gate = *contents.m_roots.at(0);
    const auto& door = *gate.GetComponent<Door>();
    EXPECT_EQ(gate.Name(), "gate");
    EXPECT_EQ(gate.m_layer, 3);
    EXPECT_EQ(gate.GetTransform().LocalPosition(), Vector3(0, 1, 0));
    EXPECT_EQ(gate.GetTransform().LocalScale(), Vector3(2, 2, 2));
    EXPECT_EQ(door.m_speed, 5);
    EXPECT_EQ(door.m_mood, Mood::Calm);
    ASSERT_EQ(gate.GetTransform().Children().size(), 2U);
    // The ids of both files meet here: the template's #2 leads from the gate to the bell, the
    // object's #1 from the bell back to the gate.
    EXPECT_EQ(door.m_next->Name(), "bell");
    EXPECT_EQ(door.m_next->m_speed, 7);
    EXPECT_EQ(door.m_next->m_next.Get(), &door);
    EXPECT_EQ(Assets::Current().Load<Door>("Templates/Gate")->m_mood, Mood::Cross);
    // Assets gives null for a missing file, but an object can't be built without its template, so
    // this throws.
    EXPECT_THROW(
        ObjectFile("test", R"({"objects": [{"template": "Templates/None"}]})").Load(contents), ObjectFileError);
}

TEST_F(SceneTest, AnAssetArrivesInALaterFrameAlsoWhenItIsThere)
{
    // The second round asks for an asset that is already loaded. It must still wait for a Step, so
    // callers see the same order of events either way.
    for (int i = 0; i < 2; ++i)
    {
        const Task<Object*> load = Assets::Current().LoadAsync("Templates/Cold");
        EXPECT_FALSE(load.IsComplete());
        m_application.Step();
        EXPECT_EQ(load.Result(), Assets::Current().Load<Palette>("Templates/Cold"));
    }
}

TEST_F(SceneTest, AnAssetCanBeCopiedAndWritten)
{
    const Palette& original = *Assets::Current().Load<Palette>("Templates/Warm");
    Palette& copy = Instantiate(original);
    // The copy owns its list, so this must leave the original's one colour alone.
    copy.m_colours.push_back({0, 0, 1, 1});
    EXPECT_EQ(original.m_colours.size(), 1U);

    ObjectFile::Contents again;
    ObjectFile("again", WriteObjectFile(copy)).Load(again);
    EXPECT_EQ(dynamic_cast<Palette&>(*again.m_asset).m_colours, copy.m_colours);
    EXPECT_EQ(dynamic_cast<Palette&>(*again.m_asset).m_next, original.m_next);
}

TEST_F(SceneTest, ScenesReplaceEachOtherInLaterFrames)
{
    GameObject& old = GameObject::Create("old");
    GameObject& kept = GameObject::Create("kept");
    KeepOnLoad(kept);
    // A Ref turns false once its object is destroyed, which the plain reference can't tell; old
    // must not be used after that.
    const Ref<GameObject> oldReference = &old;

    SceneLoad load = SceneManager::Current().Load("Hall", LoadMode::Single);
    // Held back, the load waits at 0.9 through two frames, and the old scene stays until
    // activation is allowed.
    load.SetActivationAllowed(false);
    EXPECT_FALSE(load.IsComplete());
    m_application.Step();
    m_application.Step();
    EXPECT_FLOAT_EQ(load.Progress(), 0.9F);
    EXPECT_TRUE(oldReference);
    load.SetActivationAllowed(true);
    m_application.Step();
    EXPECT_EQ(load.End().Result(), &SceneList::Current().Active());
    EXPECT_FALSE(oldReference);
    EXPECT_EQ(SceneList::Current().Roots().back()->Name(), "kept");

    // Three requests overlap: a load that fails, an unload, and a scene loaded at once. The
    // failure is kept until Result() throws it and doesn't stop the unload behind it.
    const SceneLoad missing = SceneManager::Current().Load("None", LoadMode::Additive);
    const Task<bool> unload = SceneManager::Current().Unload("Hall");
    SceneManager::Current().LoadAdditiveNow("Empty");
    m_application.Step();
    EXPECT_THROW(missing.End().Result(), ObjectFileError);
    EXPECT_TRUE(unload.Result());
    EXPECT_EQ(SceneList::Current().Active().Name(), "Empty");
}

TEST_F(SceneTest, ABadFileNamesThePlace)
{
    // Pairs a text with a part of the message it must cause. Indexes count from 0, so the second
    // object is objects[1].
    const std::pair<const char*, const char*> cases[] = {
        {"{", "bad: "},
        {R"({"objects": [{"nmae": "x"}]})", "bad: objects[0]: unknown field 'nmae'"},
        {R"({"objects": [{"components": [{"type": "Nothing"}]}]})", "bad: objects[0].components[0]: 'Nothing' is no"},
        {R"({"objects": [{"components": [{"type": "SceneTesting::Door", "m_speed": "x"}]}]})",
         "bad: objects[0].components[0].m_speed: expected a number"},
        {R"({"objects": [{"components": [{"type": "SceneTesting::Door", "m_prizes": [{"cuont": 1}]}]}]})",
         "bad: objects[0].components[0].m_prizes[0]: unknown field 'cuont'"},
        {R"({"objects": [{"components": [{"type": "SceneTesting::Door", "m_next": "#9"}]}]})",
         "m_next: '#9' refers to no SceneTesting::Door"},
        {R"({"objects": [{"id": "door"}, {"components": [{"type": "SceneTesting::Door", "id": "door"}]}]})",
         "objects[1].components[0].id: 'door' is taken"},
        {R"({"asset": {"type": "SceneTesting::Palette", "m_colours": ["warm", "wram"]}})",
         "bad: asset.m_colours[1]: 'wram' is no colour of Resources/Palette"},
        {R"({"objects": [{"components": [{"type": "SceneTesting::Door", "m_mood": "Sad"}]}]})", "unknown name 'Sad'"},
        {R"({"objects": [{"layer": 99999999999}]})", "objects[0].layer: the number is out of range"}};
    for (const auto& [text, message] : cases)
    {
        try
        {
            ObjectFile::Contents contents;
            ObjectFile("bad", text).Load(contents);
            ADD_FAILURE() << text;
        }
        catch (const ObjectFileError& error)
        {
            // Searched for anywhere, since some cases leave out the beginning or the end of the
            // message.
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
        }
    }
}
