#pragma once

#include "engine/random/Random.h"
#include "engine/ui/graphics/UIImage.h"

namespace Game
{

// A burst of small copies of its picture, tinted by its colour. They begin anywhere in its rectangle, and cost one
// mesh, however many there are:
//
//     {"type": "Game::UISparks", "m_Sprite": "Resources/Pictures/Rewards/Spark", "m_count": 40, "m_fall": 1500}
class UISparks : public Engine::UIImage
{
public:
    void Burst();

    void OnEnable() override;
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<UISparks>& type);

protected:
    void OnPopulateMesh(Engine::Mesh& mesh) override;

private:
    struct Spark
    {
        double m_birth = 0;
        float m_lifetime = 1;
        Engine::Vector2 m_start;
        Engine::Vector2 m_velocity;
        float m_size = 0;
        float m_turn = 0; // In radians.
        float m_spin = 0;
        Engine::Colour m_colour;
    };

    Spark MakeSpark();
    float Between(Engine::Vector2 range) { return m_random.Range(range.x, range.y); }
    Engine::Vector2 PlaceOf(const Spark& spark, float age) const;
    void Draw(const Spark& spark, float age, Engine::Mesh& mesh) const;

    bool m_playsAtOnce = true; // Whenever it appears.
    bool m_loops = false;      // Each one comes again.
    int m_count = 24;
    float m_duration = 0; // Over which they come.

    // Each spark draws its own, between the two.
    Engine::Vector2 m_speed{300, 900};
    Engine::Vector2 m_lifetime{0.5F, 1};
    Engine::Vector2 m_size{20, 50};
    Engine::Vector2 m_spin{-180, 180};         // Degrees a second.
    std::vector<Engine::Colour> m_colours{{}}; // One of them.

    float m_direction = 90; // Degrees, 90 for upwards,
    float m_spread = 180;   // and to either side of it.
    float m_fall = 0;       // Speed downwards that they gain in a second.
    float m_drag = 1;       // The share of speed that they lose in a second.
    float m_flutter = 0;    // Turns a second about their own axis, for paper.

    Engine::Random m_random;
    std::vector<Spark> m_sparks;
};

} // namespace Game
