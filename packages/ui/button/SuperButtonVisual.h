#pragma once

#include "engine/ui/controls/Selectable.h"
#include "packages/core/gameobjectpool/Poolable.h"
#include "packages/ui/button/SuperButtonContent.h"

#include <optional>

namespace UI
{

// Shows one type of content, from below a button's visual.
class ISuperButtonContentHandler
{
public:
    virtual ~ISuperButtonContentHandler() = default;
    virtual bool HaveExpectedContent(const SuperButtonContents& contents) const = 0;
    virtual void ApplyContent(const SuperButtonContents& contents) = 0;
};

template<std::derived_from<ISuperButtonContent> T>
class SuperButtonContentHandler : public Engine::Component, public ISuperButtonContentHandler
{
public:
    bool HaveExpectedContent(const SuperButtonContents& contents) const override { return contents.Find<T>(); }
    void ApplyContent(const SuperButtonContents& contents) override
    {
        if (const T* content = contents.Find<T>())
            Apply(*content);
    }

protected:
    virtual void Apply(const T& content) = 0;
};

// Shows the state that a button is in.
class SuperButtonVisualHandler : public Engine::Component
{
public:
    // One of the first five, and whether a toggle is on besides.
    enum SelectionState
    {
        Normal = 1,
        Highlighted = 2,
        Pressed = 4,
        Selected = 8,
        Disabled = 16,
        ToggleOn = 32
    };
    virtual void OnSelectionStateChanged(int selectionState, int buttonType, bool immediate) = 0;
};

// A part of the look of buttons, and the template that buttons copy it from. It is there for some types of buttons, as
// long as they hold what its handlers show.
class SuperButtonVisual : public Core::Poolable
{
public:
    int m_buttonTypeMask = 0; // A bit for each type.

    bool CanShowVisual(int buttonType, const SuperButtonContents& contents);
    void ApplyContent(const SuperButtonContents& contents);
    void OnSelectionStateChanged(int state, int buttonType, bool immediate);

    static void Describe(Engine::TypeBuilder<SuperButtonVisual>& type);

private:
    struct Handlers
    {
        std::vector<ISuperButtonContentHandler*> m_content;
        std::vector<SuperButtonVisualHandler*> m_state;
    };
    const Handlers& GetHandlers();

    std::optional<Handlers> m_handlers; // Once they were needed.
};

// The look of a family of buttons.
class SuperButtonConfig : public Engine::Asset
{
public:
    std::vector<Engine::Ref<SuperButtonVisual>> m_sortedVisuals; // Later ones cover earlier ones.

    static void Describe(Engine::TypeBuilder<SuperButtonConfig>& type);
};

} // namespace UI
