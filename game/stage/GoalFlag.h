#pragma once

#include "engine/graphics/Renderer.h"

namespace Game
{

struct RIROPlayer;

// The flag at a goal. It rolls itself up to change its design.
class GoalFlag : public Engine::Component
{
public:
    // Nothing changes before the player's design is loaded, or with the one that is shown.
    void UpdateFlag(const RIROPlayer& player, bool playAnim);
    bool HasDesign() const { return bool(m_design); }

    // What it is made of, from the pole's side on.
    static void AddCloth(Engine::Mesh& mesh);

    void OnUpdate() override;

private:
    void Show();

    Engine::Ref<Engine::Material> m_design; // Shown, or to be shown soon.
    Engine::Ref<Engine::Texture> m_picture; // On top of it; most have none.
    float m_animationTime = 0;              // What is left of the change, in seconds.
};

} // namespace Game
