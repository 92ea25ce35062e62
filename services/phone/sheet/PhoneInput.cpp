#include "services/phone/sheet/PhoneInput.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/UntilAnswered.h"
#include "engine/context/Context.h"
#include "engine/objects/Scene.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"

namespace Phones
{

using namespace Engine;

namespace
{

const ApplicationState<bool> s_isOpen;

constexpr float FadeIn = 0.15F; // In seconds.

} // namespace

void PhoneInput::Listen(GameObject& object, std::string name)
{
    auto& button = object.AddComponent<Engine::Button>();
    button.m_targetGraphic = object.GetComponent<Graphic>();
    button.m_onClick.Add([this, name = std::move(name)] { m_pressed.SetResult(name); });
}

void PhoneInput::OnUpdate()
{
    EventSystem::OnUpdate();
    const bool goesBack = std::ranges::count(Input::Current().m_keys, Key::Escape, &KeyEvent::m_key) > 0;
    Input::Current().m_keys.clear();
    if (goesBack)
        m_pressed.SetResult("");
}

bool PhoneInput::IsShowing()
{
    return *s_isOpen;
}

Task<std::string> PhoneInput::ShowUntilPressed(std::function<PhoneInput&()> make)
{
    while (*s_isOpen)
        co_await NextFrame();
    *s_isOpen = true;
    const Absence absence;
    PhoneInput& input = make();
    GameObject& root = input.GetGameObject();
    auto& group = root.AddComponent<CanvasGroup>();
    group.SetAlpha(0);
    Tween::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1.0F, FadeIn).IgnoreTimeScale();
    KeepOnLoad(root);
    std::string pressed = co_await input.m_pressed.GetTask();
    Destroy(&root);
    *s_isOpen = false;
    co_return pressed;
}

} // namespace Phones
