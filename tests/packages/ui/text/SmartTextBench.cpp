#include "engine/application/Application.h"
#include "engine/ui/canvas/Canvas.h"
#include "packages/ui/text/SmartText.h"
#include "tests/support/Allocations.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

class Labels
{
public:
    explicit Labels(std::size_t count)
    {
        Font& font = Asset::Create<Font>();
        for (std::size_t i = 0; i < count; ++i)
        {
            RectTransform& rect = RectTransform::Create("label", &m_canvas.GetTransform());
            rect.SetSizeDelta({600, 60});
            auto& label = rect.GetGameObject().AddComponent<UI::SmartText>();
            label.SetFontData(&UI::FontData::m_font, &font);
            label.SetBidiSetting(UI::SmartText::BidiSetting::DetectFromText);
            m_labels.push_back(&label);
        }
    }

    void Show(const std::string& text)
    {
        for (UI::SmartText* label : m_labels)
            label->SetText(text);
        CanvasUpdateRegistry::Current().Update();
    }

private:
    Application m_application;
    Context::Scope m_current{m_application.GetContext()};
    Canvas& m_canvas = RectTransform::Create("canvas").GetGameObject().AddComponent<Canvas>();
    std::vector<UI::SmartText*> m_labels;
};

} // namespace

// Another text of 40 letters, up to its triangles.
static void SmartTextChange(benchmark::State& state, const std::string& first, const std::string& second)
{
    Labels labels(std::size_t(state.range(0)));
    labels.Show(first);
    labels.Show(second);
    const std::size_t before = CountAllocations();
    for (bool isFirst = true; auto _ : state)
        labels.Show(std::exchange(isFirst, !isFirst) ? first : second);
    state.counters["allocations"] =
        benchmark::Counter(double(CountAllocations() - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK_CAPTURE(
    SmartTextChange, English, "Roll over the <b>hills</b> and be the first!",
    "Mind the water: who falls in starts over")
    ->Arg(1)
    ->Arg(200);
BENCHMARK_CAPTURE(
    SmartTextChange, Arabic, "دحرج الكرة فوق التلال وكن أول من يصل إلى", "احذر الماء: من يسقط فيه يبدأ من جديد ثم")
    ->Arg(1)
    ->Arg(200);
