#pragma once

#include "packages/ui/scrollgrid/AScrollGrid.h"

namespace UI
{

// What a list shows.
class IScrollGridProvider
{
public:
    virtual ~IScrollGridProvider() = default;

    virtual int ScrollGridItemCount() = 0;
    // Its size and spans decide how the item is laid out. The same until the grid is reset.
    virtual ScrollGridObject& ScrollGridTemplate(int itemIndex) = 0;
    // Fills a cell that has come into the window.
    virtual void UpdateScrollGridObject(ScrollGridObject& object, int itemIndex) = 0;
    virtual void ScrollGridObjectHidden(ScrollGridObject& /*object*/) {}
};

// A list of any length, in one or more columns.
class ScrollGrid : public AScrollGrid
{
public:
    IScrollGridProvider* Provider() const { return m_provider; }
    // It has to outlive the grid, or another one has to take its place.
    void SetProvider(IScrollGridProvider* provider);
    // The scene's own templates, for a provider to choose from.
    const std::vector<Engine::Ref<ScrollGridObject>>& DefaultObjects() const { return m_defaultObjects; }

    void RefreshVisibleObjects() override;

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<ScrollGrid>& type);

protected:
    bool IsProviderSet() const override { return m_provider != nullptr; }
    int GroupCount() override { return m_provider->ScrollGridItemCount() > 0 ? 1 : 0; }
    Group GroupAt(int) override { return {m_provider->ScrollGridItemCount()}; }
    Item ItemAt(int group, int item) override;
    ScrollGridObject& ObjectTemplate(int index) override;
    void UpdateObject(ScrollGridObject& object, int index, bool isReused) override;
    void OnObjectHidden(ScrollGridObject& object) override { m_provider->ScrollGridObjectHidden(object); }

private:
    // Shows the templates that stand in the scene, each once.
    class DefaultProvider : public IScrollGridProvider
    {
    public:
        explicit DefaultProvider(const std::vector<Engine::Ref<ScrollGridObject>>& objects) : m_objects(objects) {}
        int ScrollGridItemCount() override { return int(m_objects.size()); }
        ScrollGridObject& ScrollGridTemplate(int itemIndex) override { return *m_objects[std::size_t(itemIndex)]; }
        void UpdateScrollGridObject(ScrollGridObject&, int) override {}

    private:
        const std::vector<Engine::Ref<ScrollGridObject>>& m_objects;
    };

    IScrollGridProvider* m_provider = nullptr;
    std::vector<Engine::Ref<ScrollGridObject>> m_defaultObjects;
    DefaultProvider m_defaultProvider{m_defaultObjects};
};

} // namespace UI
