#include "packages/script/Whim.h"

#include "engine/device/Device.h"
#include "engine/objects/Find.h"
#include "engine/text/Format.h"
#include "engine/ui/events/EventSystem.h"
#include "packages/script/Sight.h"

namespace Script
{

using namespace Engine;

namespace
{

bool IsForbidden(const Transform* transform, std::span<const std::string> without)
{
    for (; transform; transform = transform->Parent())
        if (std::ranges::any_of(without, [&](const std::string& name) { return HasPath(*transform, name); }))
            return true;
    return false;
}

bool IsForbidden(Vector2 point, std::span<const std::string> without)
{
    const GameObject* reached = EventSystem::Raycast(ToPixels(point)).m_object;
    return reached && IsForbidden(&reached->GetTransform(), without);
}

Whim PressAt(Vector2 point, const std::string& name = "")
{
    return {Press{{{}, point}}, Format("press {0},{1} # {2}", point.x, point.y, name)};
}

Whim DragFrom(Vector2 from, Random& random)
{
    const Vector2 to{random.Value(), random.Value()};
    const float seconds = random.Range(0.0F, 1.0F);
    return {
        Drag{{{}, from}, {{}, to}, false, seconds},
        Format("drag {0},{1} to {2},{3} in {4}", from.x, from.y, to.x, to.y, seconds)};
}

Whim TypeSomething(Random& random)
{
    static constexpr std::string_view Texts[] = {
        "Ann",
        "ABCD",
        "1234",
        " ",
        "<b>",
        "{0}",
        "\xF0\x9F\x98\x80",
        "مرحبا",
        "A name that is far too long for every field in the game"};
    const std::string text(Texts[random.Range(0, int(std::size(Texts)))]);
    return {Type{text}, "type \"" + text + '"'};
}

} // namespace

std::vector<Control> FindControls(std::span<const std::string> without)
{
    const Device& device = Device::Current();
    std::vector<Control> controls;
    for (IPointerClickHandler* handler : FindObjects<IPointerClickHandler>())
    {
        Transform& transform = dynamic_cast<Component&>(*handler).GetTransform();
        const Sight sight = LookAt(transform, true);
        if (sight.m_obstacle.empty() && !IsForbidden(&transform, without))
            controls.push_back(
                {{sight.m_point.x / float(device.m_screenWidth), sight.m_point.y / float(device.m_screenHeight)},
                 transform.Name()});
    }
    return controls;
}

Whim FollowWhim(Random& random, std::span<const std::string> without)
{
    const int mood = random.Range(0, 100);
    if (const std::vector<Control> controls = FindControls(without); mood < 40 && !controls.empty())
    {
        const Control& control = controls[std::size_t(random.Range(0, int(controls.size())))];
        return PressAt(control.m_point, control.m_name);
    }
    const Vector2 point{random.Value(), random.Value()};
    if (mood < 57 && !IsForbidden(point, without))
        return mood < 45 ? PressAt(point) : DragFrom(point, random);
    if (mood >= 57 && mood < 62)
        return TypeSomething(random);
    if (mood >= 62 && mood < 67)
        return {PressKey{Key::Escape}, "key Escape"};
    const float seconds = random.Range(0.0F, mood < 95 ? 0.6F : 6.0F);
    return {Wait{seconds}, Format("wait {0}", seconds)};
}

} // namespace Script
