#include "engine/application/Application.h"
#include "engine/device/Input.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/window/Window.h"
#include "tests/pictures/Pictures.h"

using namespace Engine;

// Drivers leave some memory behind when they are unloaded. The other test programs look for leaks of ours.
extern "C" int __lsan_is_turned_off()
{
    return 1;
}

namespace
{

const std::string Folder = "tests/packages/ui/sampler/";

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
        {.m_clock = m_clock, .m_assets = OpenContent(), .m_fonts = std::make_shared<FreeTypeFonts>()}};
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
