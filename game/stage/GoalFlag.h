#pragma once

#include "engine/graphics/Renderer.h"

namespace Game
{

// The flag at a goal. It rolls itself up to change its design.
class GoalFlag : public Engine::Component
{
public:
    // Nothing changes without a design, or with the one that is shown.
    void UpdateFlag(Engine::Material* design, bool playAnim);
    bool HasDesign() const { return bool(m_design); }

    // What it is made of, from the pole's side on.
    static void AddCloth(Engine::Mesh& mesh);

    void OnUpdate() override;

private:
    void Show(Engine::Material& design);

    Engine::Ref<Engine::Material> m_design; // Shown, or to be shown soon.
    float m_animationTime = 0;              // What is left of the change, in seconds.
};

} // namespace Game
