#include "engine/application/Application.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectMask2D.h"
#include "engine/ui/graphics/UIImage.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "packages/ui/scrollgrid/ScrollGrid.h"

#include <benchmark/benchmark.h>

using namespace Engine;

// A frame in which a list of 100,000 entries flies past, eight new ones in each.
static void ScrollGridFrame(benchmark::State& state)
{
    struct Entries : UI::IScrollGridProvider
    {
        int ScrollGridItemCount() override { return 100'000; }
        UI::ScrollGridObject& ScrollGridTemplate(int) override { return *m_template; }
        void UpdateScrollGridObject(UI::ScrollGridObject& object, int itemIndex) override
        {
            object.GetComponent<UIImage>()->SetColour({float(itemIndex % 10) / 10, 1, 1, 1});
        }
        UI::ScrollGridObject* m_template = nullptr;
    } entries;

    const auto clock = std::make_shared<VirtualClockSource>();
    Application application{{.m_clock = clock}};
    const Context::Scope current(application.GetContext());
    FrameDrawer drawer;
    GameObject::Create("pool").AddComponent<Core::ObjectPoolManager>();
    GameObject& cell = GameObject::CreateDetached("cell", Type::Of<RectTransform>());
    RectTransform::Of(&cell.GetTransform())->SetSizeDelta({500, 100});
    cell.AddComponent<UIImage>();
    entries.m_template = &cell.AddComponent<UI::ScrollGridObject>();

    Canvas& canvas = RectTransform::Create("canvas").GetGameObject().AddComponent<Canvas>();
    RectTransform& view = RectTransform::Create("view", &canvas.GetTransform());
    view.SetSizeDelta({1000, 2000});
    view.GetGameObject().AddComponent<RectMask2D>();
    auto& scroll = view.GetGameObject().AddComponent<ScrollRect>();
    scroll.m_content = &RectTransform::Create("content", &view);
    scroll.m_decelerationRate = 1;
    auto& grid = view.GetGameObject().AddComponent<UI::ScrollGrid>();
    grid.m_scrollRect = &scroll;
    grid.m_columnProfiles = {{0, {{1}, {1}}}};
    grid.SetProvider(&entries);
    view.GetGameObject().AddComponent<UI::ScrollGridTransformChangeListener>().m_scrollGrid = &grid;

    const auto step = [&]
    {
        clock->Advance(std::chrono::milliseconds(16));
        application.Step();
        drawer.Draw();
    };
    step();
    step();
    for (auto _ : state)
    {
        if (grid.NormalisedScrollPosition() > 0.9F)
            grid.MoveToIndex(0, 0);
        scroll.m_velocity = {0, 25'000};
        step();
    }
}
BENCHMARK(ScrollGridFrame);
