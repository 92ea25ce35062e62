#pragma once

#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/UIImage.h"

#include <gtest/gtest.h>

namespace Engine
{

// An application with a screen of 1000 by 2000 pixels, a canvas that fills it and an event system.
class UITest : public testing::Test
{
protected:
    UITest()
    {
        Device::Current().m_screenWidth = 1000;
        Device::Current().m_screenHeight = 2000;
        m_application.Step();
    }

    RectTransform& AddRect(std::string name, Transform* parent = nullptr)
    {
        return RectTransform::Create(std::move(name), parent ? parent : &m_canvas.GetTransform());
    }

    // By its lower left corner in the parent, without following the parent's size.
    RectTransform& AddRect(std::string name, const Rect& place, Transform* parent = nullptr)
    {
        RectTransform& rect = AddRect(std::move(name), parent);
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({0, 0});
        rect.SetPivot({0, 0});
        rect.SetAnchoredPosition(place.Min());
        rect.SetSizeDelta(place.Size());
        return rect;
    }

    UIImage& AddImage(std::string name, const Rect& place, Transform* parent = nullptr)
    {
        return AddRect(std::move(name), place, parent).GetGameObject().AddComponent<UIImage>();
    }

    // An object as it stands in a scene, at the root or below a parent.
    GameObject& Load(const std::string& object, Transform* parent = nullptr)
    {
        ObjectFile::Contents contents;
        ObjectFile("scene", R"({"objects": [)" + object + "]}").Load(contents);
        if (parent)
            contents.m_roots[0]->Place(*parent);
        else
            contents.m_roots[0]->Place(SceneList::Current().Active());
        return *contents.m_roots[0];
    }

    void Act(PointerEvent::Phase phase, Vector2 position, int id = 0)
    {
        Input::Current().m_pointers.push_back({phase, id, position});
    }
    void Tap(Vector2 position)
    {
        Act(PointerEvent::Phase::Down, position);
        Act(PointerEvent::Phase::Up, position);
        m_application.Step();
    }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock, .m_repeatable = true}};
    Context::Scope m_current{m_application.GetContext()};
    Canvas& m_canvas = RectTransform::Create("canvas").GetGameObject().AddComponent<Canvas>();
    EventSystem& m_events = GameObject::Create("events").AddComponent<EventSystem>();
};

// The smallest corner and the largest one of a rectangle in the world, when it isn't turned.
inline Rect WorldRect(const RectTransform& rect)
{
    const auto corners = rect.WorldCorners();
    return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
}

inline void ExpectNear(const Rect& rect, const Rect& expected)
{
    EXPECT_NEAR(rect.x, expected.x, 1e-2F);
    EXPECT_NEAR(rect.y, expected.y, 1e-2F);
    EXPECT_NEAR(rect.width, expected.width, 1e-2F);
    EXPECT_NEAR(rect.height, expected.height, 1e-2F);
}

} // namespace Engine
