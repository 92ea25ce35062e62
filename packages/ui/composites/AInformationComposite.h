#pragma once

#include "engine/objects/Component.h"

#include <optional>

namespace UI
{

// A component that shows some value, or a part of it.
template<class T>
class IInformationView
{
public:
    virtual ~IInformationView() = default;
    virtual void Show(const T& data) = 0;
};

// Shows one value in all views on its object and below. Each kind of value has a class of its own:
//
//     class RewardInformationComposite : public UI::AInformationComposite<RewardInformationComposite, RewardInstance>
//     {
//     };
//
// Views below another composite of that class are that one's.
template<class Composite, class T>
class AInformationComposite : public Engine::Component
{
public:
    // Views that have come since the first time count when they are looked for again.
    void Show(const T& data, bool reevaluateChildren = false)
    {
        if (!m_components || reevaluateChildren)
            m_components = FindViews();
        for (const View& view : *m_components)
            if (view.m_component)
                view.m_view->Show(data);
    }

private:
    struct View
    {
        Engine::Ref<Engine::Component> m_component;
        IInformationView<T>* m_view;
    };

    std::vector<View> FindViews() const
    {
        std::vector<View> views;
        for (auto* view : GetGameObject().template GetComponentsInChildren<IInformationView<T>>(true))
        {
            auto* component = dynamic_cast<Engine::Component*>(view);
            if (component->GetGameObject().template GetComponentInParent<Composite>(true) == this)
                views.push_back({component, view});
        }
        return views;
    }

    std::optional<std::vector<View>> m_components;
};

} // namespace UI
