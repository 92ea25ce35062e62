#pragma once

#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasRenderer.h"
#include "packages/ui/button/SuperButtonVisual.h"

#include <optional>

namespace UI
{

// What the buttons of the developers' menu show besides their text.
struct SuperButtonColourTint : ISuperButtonContent
{
    SuperButtonColourTint(const Engine::Colour& tint = {}) : m_tint(tint) {}
    void Visit(Engine::Archive& archive) override;

    Engine::Colour m_tint;
};

struct SuperButtonToggle : ISuperButtonContent
{
    SuperButtonToggle(std::optional<bool> value = {}) : m_value(value) {}
    void Visit(Engine::Archive& archive) override;

    std::optional<bool> m_value; // None for what can't be switched.
};

class SuperButtonColourTintHandler : public SuperButtonContentHandler<SuperButtonColourTint>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonColourTintHandler>& type);

protected:
    void Apply(const SuperButtonColourTint& content) override;

private:
    Engine::Ref<Engine::CanvasRenderer> m_renderer;
};

// A switch. Its object is there only while there is a value.
class SuperButtonToggleHandler : public SuperButtonContentHandler<SuperButtonToggle>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonToggleHandler>& type);

protected:
    void Apply(const SuperButtonToggle& content) override;

private:
    Engine::Ref<Engine::RectTransform> m_handle;
    Engine::Ref<Engine::CanvasGroup> m_group;
};

} // namespace UI
