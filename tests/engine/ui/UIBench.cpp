/*
 * Measures what a frame of a full interface costs the processor: one benchmark with few changes or
 * none, the other with the graphics marked for building anew. Both set up a Screen and step it
 * before the loop, so that the first build isn't measured, and then change graphics and step in
 * turn.
 */
#include "engine/application/Application.h"
#include "engine/graphics/FrameDrawer.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIText.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "tests/support/Allocations.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

// A screen of 500 graphics: rows of a sliced picture and a text each, arranged by layout groups, half of them in a
// mask.
class Screen
{
public:
    Screen()
    {
        Sprite& sprite = Sprite::Create(Texture::Create(Image(64, 64)));
        sprite.m_border = {16, 16, 16, 16};
        for (int column = 0; column < 10; ++column)
        {
            RectTransform& group = RectTransform::Create("group", &m_canvas.GetTransform());
            group.GetGameObject().AddComponent<VerticalLayoutGroup>();
            if (column % 2 == 0)
            {
                // The mask's own picture isn't kept in m_graphics, which holds 10 * 25 * 2 = 500,
                // so Change passes it by.
                group.GetGameObject().AddComponent<UIImage>();
                group.GetGameObject().AddComponent<Mask>();
            }
            for (int row = 0; row < 25; ++row)
            {
                auto& image = RectTransform::Create("image", &group).GetGameObject().AddComponent<UIImage>();
                image.SetSprite(&sprite);
                image.SetType(UIImage::Type::Sliced);
                auto& text =
                    RectTransform::Create("text", &image.GetTransform()).GetGameObject().AddComponent<UIText>();
                text.SetText("Level 12");
                m_graphics.push_back(&image);
                m_graphics.push_back(&text);
            }
        }
    }

    // A frame, and all that the processor does to draw it.
    void Step()
    {
        m_application.Step();
        m_drawer.Draw();
    }

    // Some of them get another look, each time other ones.
    void Change(std::size_t count)
    {
        // Grows by a hundredth a call and starts again from 0 after reaching 1, so that a graphic
        // whose turn comes again gets a different colour.
        m_shade = m_shade < 1 ? m_shade + 0.01F : 0;
        for (std::size_t i = 0; i < count; ++i)
            m_graphics[m_next++ % m_graphics.size()]->SetColour({m_shade, 1, 1, 1});
    }

    const std::vector<Graphic*>& Graphics() const { return m_graphics; }

private:
    Application m_application;
    // The order of the members matters: the application comes first, then its context is made
    // current, and then the canvas can be created in it.
    Context::Scope m_current{m_application.GetContext()};
    Canvas& m_canvas = RectTransform::Create("canvas").GetGameObject().AddComponent<Canvas>();
    FrameDrawer m_drawer;
    std::vector<Graphic*> m_graphics;
    std::size_t m_next = 0;
    float m_shade = 0;
};

} // namespace

static void InterfaceFrame(benchmark::State& state)
{
    Screen screen;
    for (int i = 0; i < 3; ++i)
        screen.Step();
    // A running total, so the start is taken after the three frames of warming up; kAvgIterations
    // divides the difference by the number of iterations.
    const std::size_t allocations = CountAllocations();
    for (auto _ : state)
    {
        screen.Change(std::size_t(state.range(0)));
        screen.Step();
    }
    state.counters["allocations"] =
        benchmark::Counter(double(CountAllocations() - allocations), benchmark::Counter::kAvgIterations);
}
// Once with nothing changed and once with 20 graphics a frame, so that the 500 come round again
// after 25 frames.
BENCHMARK(InterfaceFrame)->Arg(0)->Arg(20);

static void InterfaceRebuild(benchmark::State& state)
{
    Screen screen;
    screen.Step();
    for (auto _ : state)
    {
        for (Graphic* graphic : screen.Graphics())
            graphic->SetAllDirty();
        screen.Step();
    }
}
BENCHMARK(InterfaceRebuild);
