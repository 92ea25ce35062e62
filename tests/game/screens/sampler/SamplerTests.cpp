#include "engine/application/Application.h"
#include "engine/device/Input.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/window/Window.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/script/Player.h"
#include "tests/pictures/Pictures.h"
#include "tests/support/InterfaceContent.h"

#include <fstream>

using namespace Engine;

namespace
{

const std::string Folder = "tests/game/screens/sampler/";

// The scenes in this folder show all that the interface can draw.
class SamplerTest : public testing::Test
{
protected:
    void Press(Vector2 place)
    {
        Input::Current().m_pointers.push_back({PointerEvent::Phase::Down, 0, place});
        m_application.Step();
    }

    void Load(const std::string& scene)
    {
        ObjectFile::Contents contents;
        ObjectFile(scene, FolderSource(Folder).Read(scene + ".json").value()).Load(contents);
        GameObject::Place(contents.m_roots, SceneList::Current().Active());
    }

    Image Draw()
    {
        m_clock->Advance(std::chrono::milliseconds(330)); // Fades are over then.
        m_application.Step();
        m_application.Step();
        return GraphicsDevice::Current().Read(nullptr);
    }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{
        {.m_clock = m_clock, .m_assets = Tests::OpenInterfaceContent(), .m_fonts = std::make_shared<FreeTypeFonts>()}};
    Context::Scope m_current{m_application.GetContext()};
    Window m_window{
        m_application, {.m_width = 540, .m_height = 960, .m_isOffscreen = true, .m_safeArea = {0, 0.03F, 1, 0.97F}}};
};

} // namespace

TEST_F(SamplerTest, GraphicsMasksAndEffects)
{
    Load("Graphics");
    EXPECT_TRUE(Tests::LooksLike(Draw(), Folder + "Graphics.png"));
}

TEST_F(SamplerTest, LayoutsAndControls)
{
    Load("Layouts");
    GameObject::Create("events").AddComponent<EventSystem>();
    Draw();
    Press({204, 468});
    EXPECT_TRUE(Tests::LooksLike(Draw(), Folder + "Layouts.png"));
}

TEST_F(SamplerTest, ButtonsAndSoftMasks)
{
    Load("Buttons");
    GameObject::Create("events").AddComponent<EventSystem>();
    Draw();
    Press({112, 558});
    EXPECT_TRUE(Tests::LooksLike(Draw(), Folder + "Buttons.png"));
}

TEST_F(SamplerTest, TheGalleryInUse)
{
    GameObject::Create("events").AddComponent<EventSystem>();
    GameObject::Create("pool").AddComponent<Core::ObjectPoolManager>();
    const std::string script = FolderSource(Folder).Read("Gallery.script").value();
    const Task<void> playing = m_application.Do([&] { return Script::Play(Script::Read(script), {}); });
    while (!playing.IsComplete())
    {
        m_clock->Advance(std::chrono::milliseconds(16));
        m_application.Step();
    }
    playing.Result();
    for (const std::string name : {"Gallery-typing.png", "Gallery-selecting.png"})
    {
        std::ifstream file(name, std::ios::binary);
        const std::string picture{std::istreambuf_iterator<char>(file), {}};
        EXPECT_TRUE(Tests::LooksLike(ReadPng(picture).value(), Folder + name));
        std::filesystem::remove(name);
    }
}
