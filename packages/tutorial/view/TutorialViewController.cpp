#include "packages/tutorial/view/TutorialViewController.h"

#include "engine/objects/Values.h"
#include "packages/treeflowmanager/flow/FlowManager.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<TutorialViewController> s_type;
} // namespace

void TutorialViewController::OnWake()
{
    BaseSingleton::OnWake();
    HideAll();
}

void TutorialViewController::OnLateUpdate()
{
    for (const Engine::Ref<ATutorialView>& view : m_views)
    {
        const ITarget* target = view->CurrentTarget();
        const Engine::RectTransform* place = m_flow && target ? target->Transform() : nullptr;
        view->SetCovered(place && m_flow->IsCovered(*place->GetGameObject().GetScene()));
    }
}

bool TutorialViewController::AnyVisible() const
{
    return std::ranges::any_of(m_views, [](const auto& view) { return view->Visible(); });
}

void TutorialViewController::HideAll()
{
    for (const Engine::Ref<ATutorialView>& view : m_views)
        view->Hide();
}

void TutorialViewController::Describe(Engine::TypeBuilder<TutorialViewController>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&TutorialViewController::m_views>();
}

} // namespace Tutorial
