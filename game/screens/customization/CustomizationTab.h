#pragma once

#include "game/customization/AVisualDatabase.h"
#include "packages/ui/button/SuperToggle.h"
#include "packages/ui/scrollgrid/ScrollGrid.h"

namespace Game
{

class CustomizationTab;

// Fills the grid of a tab: the player's own items first, then those that are nearest to being theirs.
class CustomizationScrollGridProvider : public UI::IScrollGridProvider
{
public:
    using Item = const AVisualDefinition*;

    Engine::Event<Item> m_onButtonPress;
    Engine::Event<Item> m_onLockedPress; // Of what the player hasn't got.
    // Until then, cells pop up one after the other.
    bool m_hasLoaded = false;

    // The template of the cells, which are RIROSuperToggles that show an item.
    explicit CustomizationScrollGridProvider(UI::ScrollGridObject& prefab) : m_prefab(&prefab) {}
    void SetupAnimation(float animationTime, float animationDelay);
    void SetCustomizations(const CustomizationTab& tab);

    int UnlockedCount() const { return m_unlockedCount; }

    int ScrollGridItemCount() override { return int(m_customizations.size()); }
    UI::ScrollGridObject& ScrollGridTemplate(int) override { return *m_prefab; }
    void UpdateScrollGridObject(UI::ScrollGridObject& object, int itemIndex) override;

private:
    void PopUp(UI::ScrollGridObject& object, int itemIndex) const;

    Engine::Ref<UI::ScrollGridObject> m_prefab;
    float m_animationTime = 0.25F;
    float m_animationDelay = 0.1F;

    std::vector<Item> m_customizations;
    int m_unlockedCount = 0; // They come first.
    Engine::Ref<UI::SuperToggleGroup> m_toggleGroup;
};

// The page of one type of item.
class CustomizationTab : public Engine::Component
{
public:
    CustomizationType m_type = CustomizationType::Balls;
    Engine::Ref<UI::SuperToggleGroup> m_toggleGroup; // Of the cells.
    Engine::Ref<UI::ScrollGrid> m_grid;
    Engine::Ref<Engine::GameObject> m_container;
    Engine::Ref<Engine::Transform> m_buttonContainer; // For scenes; no code uses it.

    // The grid's, once the screen has made one.
    std::unique_ptr<CustomizationScrollGridProvider> m_provider;

    static void Describe(Engine::TypeBuilder<CustomizationTab>& type);
};

} // namespace Game
