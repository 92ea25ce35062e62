#include "packages/ui/button/SuperButton.h"

#include "engine/objects/Values.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<SuperButton> s_type;
} // namespace

void SuperButton::Describe(Engine::TypeBuilder<SuperButton>& type)
{
    type.Base<Engine::Button>();
    type.Fields<&SuperButton::m_contents, &SuperButton::m_type, &SuperButton::m_config>();
}

void SuperButton::SetContent(std::shared_ptr<ISuperButtonContent> content)
{
    // A new type of content may bring other visuals with it.
    if (m_contents.Set(std::move(content)))
        m_applyContents = true;
    else
        m_refreshVisual = true;
}

void SuperButton::SetButtonType(int type)
{
    if (std::exchange(m_type, type) != type)
        m_refreshVisual = true;
}

void SuperButton::DoStateTransition(SelectionState state, bool /*instant*/)
{
    m_selectionState = 1 << int(state);
}

void SuperButton::OnEnable()
{
    m_isFirstFrame = true;
    Button::OnEnable();
    RefreshVisuals(); // There before the first picture.
}

void SuperButton::OnDestroy()
{
    if (Core::ObjectPoolManager::Exists())
        ForEachVisual([](SuperButtonVisual& visual) { Core::ObjectPoolManager::Instance()->DespawnPoolable(visual); });
}

template<class F>
void SuperButton::ForEachVisual(F&& call)
{
    for (const Visual& visual : m_visuals)
        if (SuperButtonVisual* instance = visual.m_instance.Get())
            call(*instance);
}

void SuperButton::ForceVisualUpdate()
{
    if (m_refreshVisual)
        RefreshVisuals();
    else if (m_applyContents)
        ApplyContents();
    const int state = m_selectionState | AdditionalState();
    if (std::exchange(m_shownState, state) != state)
        ForEachVisual([&](SuperButtonVisual& visual)
                      { visual.OnSelectionStateChanged(state, m_type, m_isFirstFrame); });
    m_isFirstFrame = false;
}

void SuperButton::ApplyContents()
{
    m_applyContents = false;
    ForEachVisual([this](SuperButtonVisual& visual) { visual.ApplyContent(m_contents); });
}

void SuperButton::RefreshVisuals()
{
    m_refreshVisual = false;
    std::swap(m_lastVisuals, m_visuals);
    m_visuals.clear();
    if (m_config)
        for (const Engine::Ref<SuperButtonVisual>& original : m_config->m_sortedVisuals)
            if (original && original->CanShowVisual(m_type, m_contents))
                if (SuperButtonVisual* instance = TakeInstance(*original))
                {
                    instance->GetTransform().SetSiblingIndex(m_visuals.size());
                    m_visuals.push_back({original, instance});
                }
    for (const Visual& last : m_lastVisuals)
        if (last.m_instance)
            Core::ObjectPoolManager::Instance()->DespawnPoolable(*last.m_instance);
    m_lastVisuals.clear();
    ApplyContents();
    m_shownState = 0;
}

SuperButtonVisual* SuperButton::TakeInstance(SuperButtonVisual& original)
{
    for (Visual& last : m_lastVisuals)
        if (last.m_template.Get() == &original && last.m_instance)
            return std::exchange(last.m_instance, nullptr).Get();
    return Core::ObjectPoolManager::Instance()->SpawnPoolable(original, &GetTransform());
}

} // namespace UI
