#pragma once

#include "engine/events/Event.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sprite.h"
#include "engine/random/Random.h"

namespace Engine
{

// Sends out particles, along its forward axis unless they spread: flat things that face the viewer. Its fields may be
// changed at any time, and count for the particles that come from then on.
class ParticleSystem : public Renderer
{
public:
    static constexpr int ExecutionOrder = 100; // After what moves it.

    bool m_playsAtOnce = true; // When it becomes active.
    bool m_loops = true;
    float m_delay = 0;    // Seconds until it begins to send out,
    float m_duration = 1; // and how long it does.
    float m_simulationSpeed = 1;
    float m_rate = 10;        // Particles a second,
    float m_ratePerMetre = 0; // and for each unit that it has moved.
    int m_burst = 0;          // At the start of each duration.

    // Each particle draws its own, between the two.
    Vector2 m_lifetime{1, 1};
    Vector2 m_speed{1, 1};
    Vector2 m_size{0.2F, 0.2F};
    Vector2 m_turn{0, 360};                      // Degrees at the start,
    Vector2 m_spin;                              // and a second.
    std::vector<Colour> m_colours{{1, 1, 1, 1}}; // One of them.
    std::vector<Ref<Sprite>> m_pictures;         // One of them, too: parts of the material's texture.
    float m_pictureRate = 0;                     // So many follow each other in a second, from that one on.

    float m_spread = 20; // Degrees from the axis; 180 for all around.
    float m_radius = 0;  // Of the ball in which they begin.
    float m_rise = 0;    // Speed upwards that they gain in a second, below 0 for falling.
    float m_drag = 0;    // The share of speed that they lose in a second.
    float m_swirl = 0;   // Degrees a second that they go around the upright axis through the object,
    float m_pull = 0;    // and the share of their distance to it that they lose. Below 0 they gain it.
    float m_endSize = 0; // At the end of their lives, times the size at the start.
    float m_endAlpha = 0;
    float m_steady = 0;        // The share of their lives until they begin to fade so.
    float m_nearer = 0;        // To the viewer: what stands in their midst cuts them else.
    bool m_staysBehind = true; // Particles don't move along with the object.

    void Play();  // From the start, or on from where it was paused.
    void Pause(); // With its particles, also when it has sent out all.
    void Stop();  // Particles that are there live on.
    bool IsPlaying() const { return m_isSending && !m_isPaused; }
    bool IsStopped() const { return !m_isSending && m_particles.empty(); }
    float Time() const { return m_delay + m_time; }
    void SetRandomSeed(std::uint32_t seed) { m_random.SetSeed(seed); }

    // Moves on by some seconds, or to there from the start, and pauses. With all systems below it, if they shall.
    void Simulate(float seconds, bool withChildren, bool restart);

    // When the last particle of a stopped or finished system has gone.
    Event<>& OnStopped() { return m_onStopped; }

    const Mesh* GetMesh(const Camera& camera) override;
    Matrix ToWorld() const override;

    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
    static void Describe(TypeBuilder<ParticleSystem>& type);

private:
    struct Particle
    {
        Vector3 m_position;
        Vector3 m_velocity;
        float m_age;
        float m_lifetime;
        float m_size;
        float m_turn;
        float m_spin;
        Colour m_colour;
        std::size_t m_picture;
    };

    void Restart();
    void Advance(float seconds);
    void Emit(float seconds);
    void Add();
    Vector4 FindUV(const Particle& particle) const; // From, then to.

    bool m_isSending = false;
    bool m_isPaused = false;
    float m_time = 0; // Below 0 until it begins.
    float m_due = 0;  // Parts of particles.
    Vector3 m_lastPosition;
    std::vector<Particle> m_particles;
    Random m_random;
    Ref<Mesh> m_mesh;
    Event<> m_onStopped;
};

} // namespace Engine
