#include "services/phone/sheet/Sheet.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/graphics/Sprite.h"
#include "engine/objects/Scene.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "services/phone/sheet/SheetLook.h"

namespace Phones
{

using namespace Engine;

namespace
{

const ApplicationState<bool> s_isOpen;

constexpr float FadeIn = 0.15F; // In seconds.

// Takes all that the person does before the application can see it, even if that one takes no input now.
class SheetInput : public EventSystem
{
public:
    static constexpr int ExecutionOrder = -32000;

    void OnUpdate() override
    {
        EventSystem::OnUpdate();
        const bool goesBack = std::ranges::count(Input::Current().m_keys, Key::Escape, &KeyEvent::m_key) > 0;
        Input::Current().m_keys.clear();
        if (goesBack)
            m_pressed.SetResult("");
    }

    Completion<std::string> m_pressed;
    Ref<Sprite> m_picture;
};

void Listen(SheetInput& input, GameObject& object, const std::string& name)
{
    auto& button = object.AddComponent<Engine::Button>();
    button.m_targetGraphic = object.GetComponent<Graphic>();
    button.m_onClick.Add([&input, name] { input.m_pressed.SetResult(name); });
}

SheetInput& Open(const Sheet& sheet)
{
    const BuiltSheet built = BuildSheet(sheet);
    GameObject& root = built.m_root;
    auto& input = root.AddComponent<SheetInput>();
    input.m_picture = built.m_picture;
    Listen(input, built.m_surroundings, "");
    for (std::size_t i = 0; i < sheet.m_buttons.size(); ++i)
        Listen(input, *built.m_buttons[i], sheet.m_buttons[i].m_name);

    auto& group = root.AddComponent<CanvasGroup>();
    group.SetAlpha(0);
    Tween::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1.0F, FadeIn).IgnoreTimeScale();
    KeepOnLoad(root);
    return input;
}

} // namespace

Task<std::string> ShowSheet(Sheet sheet)
{
    while (*s_isOpen)
        co_await NextFrame();
    *s_isOpen = true;
    SheetInput& input = Open(sheet);
    const Task<std::string> pressing = input.m_pressed.GetTask();
    std::string pressed = co_await pressing;
    Destroy(&input.GetGameObject());
    if (Sprite* picture = input.m_picture.Get())
    {
        Destroy(picture->m_texture.Get());
        Destroy(picture);
    }
    *s_isOpen = false;
    co_return pressed;
}

} // namespace Phones
