#include "engine/application/Application.h"
#include "packages/ui/composites/AInformationComposite.h"

#include <gtest/gtest.h>

using namespace UI;

namespace
{

class NumberComposite : public AInformationComposite<NumberComposite, int>
{
};

class NumberView : public Engine::Component, public IInformationView<int>
{
public:
    void Show(const int& data) override { m_shown += data; }
    int m_shown = 0;
};

} // namespace

TEST(InformationCompositeTest, EachCompositeShowsItsValueInItsOwnViews)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    Engine::GameObject& screen = Engine::GameObject::Create("screen");
    const auto addView = [](Engine::GameObject& parent) -> NumberView&
    { return Engine::GameObject::Create("view", &parent.GetTransform()).AddComponent<NumberView>(); };
    auto& composite = screen.AddComponent<NumberComposite>();
    const NumberView& own = addView(screen);
    const NumberView& hidden = addView(screen);
    hidden.GetGameObject().SetActive(false);
    Engine::GameObject& row = Engine::GameObject::Create("row", &screen.GetTransform());
    auto& inner = row.AddComponent<NumberComposite>();
    const NumberView& others = addView(row);

    composite.Show(1);
    inner.Show(10);
    EXPECT_EQ(own.m_shown, 1);
    EXPECT_EQ(hidden.m_shown, 1);
    EXPECT_EQ(others.m_shown, 10);

    NumberView& late = addView(screen);
    composite.Show(1);
    EXPECT_EQ(late.m_shown, 0);
    composite.Show(1, true);
    EXPECT_EQ(late.m_shown, 1);
    Engine::DestroyImmediate(&late);
    composite.Show(1);
    EXPECT_EQ(own.m_shown, 4);
}
