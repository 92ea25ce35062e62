#pragma once

#include "engine/ui/canvas/Canvas.h"
#include "game/interface/widgets/ButtonContents.h"
#include "packages/ui/button/SuperButton.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

// Tells on a button that something new waits behind it. Each such button has a component that knows what to look for,
// and when; nothing else shows or hides a badge.
class ABadgeComponent : public Engine::Component
{
public:
    void Refresh();

    static void Describe(Engine::TypeBuilder<ABadgeComponent>& type);

protected:
    virtual bool ShouldBadge() = 0;

    SuperButtonBadgeContent::Type m_activeBadgeType = SuperButtonBadgeContent::Type::Exclamation;
    int m_count = 0; // For a badge that shows it.

private:
    Engine::Ref<UI::SuperButton> m_button;
};

// There are messages that the player hasn't seen.
class InboxButtonBadgeComponent : public ABadgeComponent
{
public:
    void OnStart() override;
    static void Describe(Engine::TypeBuilder<InboxButtonBadgeComponent>& type) { type.Base<ABadgeComponent>(); }

protected:
    bool ShouldBadge() override;
};

// The same look on anything that isn't a button.
class BadgeUI : public Engine::Component
{
public:
    using BadgeType = SuperButtonBadgeContent::Type;
    void Show(BadgeType type, int amount);

    static void Describe(Engine::TypeBuilder<BadgeUI>& type);

private:
    Engine::Ref<UI::SmartText> m_text;
    Engine::Ref<Engine::Canvas> m_canvas;
};

} // namespace Game
