#include "engine/graphics/effects/ParticleSystem.h"

#include "engine/graphics/Camera.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

#include <numbers>

namespace Engine
{

namespace
{
const RegisteredType<ParticleSystem> s_particleSystem;
} // namespace

// ---- Playing -------------------------------------------------------------------------------------------------------

void ParticleSystem::OnEnable()
{
    Renderer::OnEnable();
    m_particles.clear(); // Of an earlier use.
    const Material* material = SharedMaterial();
    if (const Texture* texture = material ? material->GetTexture(Material::MainTexture) : nullptr)
        texture->ReadAhead().Forget(); // While a match loads, and not when the first particle shows.
    Stop();
    if (m_playsAtOnce)
        Play();
}

void ParticleSystem::OnDestroy()
{
    Renderer::OnDestroy();
    if (m_mesh)
        DestroyImmediate(m_mesh.Get());
}

void ParticleSystem::Play()
{
    if (std::exchange(m_isPaused, false) || m_isSending)
        return;
    Restart();
    m_isSending = true;
}

void ParticleSystem::Pause()
{
    m_isPaused = true;
}

void ParticleSystem::Stop()
{
    m_isSending = m_isPaused = false;
}

void ParticleSystem::Restart()
{
    m_time = -m_delay;
    m_due = float(m_burst);
    m_lastPosition = GetTransform().Position();
}

void ParticleSystem::Simulate(float seconds, bool withChildren, bool restart)
{
    constexpr float StepsPerSecond = 30;

    if (restart)
    {
        m_particles.clear();
        Stop();
    }
    if (IsStopped())
        Play();
    const int steps = int(std::ceil(seconds * StepsPerSecond));
    for (int step = 0; step < steps; ++step)
        Advance(seconds / float(steps));
    Pause();
    if (withChildren)
        for (ParticleSystem* system : GetGameObject().GetComponentsInChildren<ParticleSystem>())
            if (system != this)
                system->Simulate(seconds, false, restart);
}

void ParticleSystem::OnLateUpdate()
{
    if (!m_isPaused && !IsStopped())
        Advance(Clock::Current().DeltaTime() * m_simulationSpeed);
}

// ---- Particles -----------------------------------------------------------------------------------------------------

void ParticleSystem::Advance(float seconds)
{
    const bool wasStopped = IsStopped();
    const float kept = std::max(1 - m_drag * seconds, 0.0F);
    const Vector3 middle = m_staysBehind ? GetTransform().Position() : Vector3();
    const Quaternion swirl = AngleAxis(m_swirl * seconds, Vector3::Up);
    const float closer = std::max(1 - m_pull * seconds, 0.0F);
    for (Particle& particle : m_particles)
    {
        particle.m_age += seconds;
        particle.m_velocity = kept * particle.m_velocity + m_rise * seconds * Vector3::Up;
        particle.m_position += seconds * particle.m_velocity;
        const Vector3 away{particle.m_position.x - middle.x, 0, particle.m_position.z - middle.z};
        particle.m_position += closer * (swirl * away) - away;
        particle.m_turn += seconds * particle.m_spin;
    }
    std::erase_if(m_particles, [](const Particle& particle) { return particle.m_age >= particle.m_lifetime; });
    if (m_isSending)
        Emit(seconds);
    if (IsStopped() && !wasStopped)
        m_onStopped.Raise();
}

void ParticleSystem::Emit(float seconds)
{
    constexpr float Jump = 4; // Who moves further in a frame has been put there, and leaves nothing on the way.

    const Vector3 position = GetTransform().Position();
    if (m_time < 0 || Distance(position, m_lastPosition) > Jump)
        m_lastPosition = position;
    if (m_time < 0)
    {
        m_time += seconds;
        return;
    }
    m_due += m_rate * seconds + m_ratePerMetre * Distance(position, m_lastPosition);
    for (; m_due >= 1; --m_due)
        Add();
    m_lastPosition = position;
    m_time += seconds;
    if (m_time < m_duration)
        return;
    if (m_loops)
    {
        m_time -= m_duration;
        m_due += float(m_burst);
    }
    else
        m_isSending = false;
}

void ParticleSystem::Add()
{
    const auto between = [this](Vector2 range) { return m_random.Range(range.x, range.y); };
    const auto anywhere = [this] { return m_random.Range(-1.0F, 1.0F); };
    const float away = m_random.Range(0.0F, m_spread);
    const Vector3 direction = AngleAxis(m_random.Range(0.0F, 360.0F), Vector3::Forward) *
                              (AngleAxis(away, Vector3::Right) * Vector3::Forward);
    const Vector3 aside = Normalised(Vector3{anywhere(), anywhere(), anywhere()});
    const Vector3 offset = m_radius * m_random.Value() * aside;

    Particle particle{
        .m_position = offset,
        .m_velocity = between(m_speed) * direction,
        .m_age = 0,
        .m_lifetime = between(m_lifetime),
        .m_size = between(m_size),
        .m_turn = between(m_turn),
        .m_spin = between(m_spin),
        .m_colour = m_colours.empty() ? Colour() : m_colours[m_random.Next() % m_colours.size()],
        .m_picture = m_pictures.empty() ? 0 : m_random.Next() % m_pictures.size()};
    if (m_staysBehind)
    {
        // Spread along the way since the last frame.
        const Transform& transform = GetTransform();
        particle.m_position =
            Lerp(transform.Position(), m_lastPosition, m_random.Value()) + transform.Rotation() * offset;
        particle.m_velocity = transform.Rotation() * particle.m_velocity;
    }
    m_particles.push_back(particle);
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

Matrix ParticleSystem::ToWorld() const
{
    return m_staysBehind ? Matrix() : Renderer::ToWorld();
}

Vector4 ParticleSystem::FindUV(const Particle& particle) const
{
    if (m_pictures.empty())
        return {0, 0, 1, 1};
    const auto further = std::size_t(particle.m_age * m_pictureRate);
    const Sprite* picture = m_pictures[(particle.m_picture + further) % m_pictures.size()].Get();
    return picture ? picture->OuterUV() : Vector4{0, 0, 1, 1};
}

const Mesh* ParticleSystem::GetMesh(const Camera& camera)
{
    if (m_particles.empty())
        return nullptr;
    if (!m_mesh)
        m_mesh = &Asset::Create<Mesh>();
    m_mesh->Clear();
    Quaternion facing = camera.GetTransform().Rotation();
    if (!m_staysBehind)
        facing = Inverse(GetTransform().Rotation()) * facing;
    const Vector3 nearer = -m_nearer * (facing * Vector3::Forward);
    for (const Particle& particle : m_particles)
    {
        const float way = particle.m_age / particle.m_lifetime;
        const float half = particle.m_size / 2 * Lerp(1, m_endSize, way);
        const float turn = particle.m_turn * std::numbers::pi_v<float> / 180;
        const Vector3 right = half * (facing * Vector3{std::cos(turn), std::sin(turn), 0});
        const Vector3 up = half * (facing * Vector3{-std::sin(turn), std::cos(turn), 0});
        Colour colour = particle.m_colour;
        colour.a *= Lerp(1, m_endAlpha, std::max((way - m_steady) / (1 - m_steady), 0.0F));
        const Vector4 uv = FindUV(particle);
        const auto corner = [&](float x, float y) -> Vertex
        {
            return {
                .m_position = particle.m_position + nearer + x * right + y * up,
                .m_colour = ToColour32(colour),
                .m_uv = {x < 0 ? uv.x : uv.z, y < 0 ? uv.y : uv.w}};
        };
        m_mesh->AddQuad({corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1)});
    }
    return m_mesh.Get();
}

void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& type)
{
    type.Base<Renderer>();
    type.Fields<
        &ParticleSystem::m_playsAtOnce, &ParticleSystem::m_loops, &ParticleSystem::m_delay, &ParticleSystem::m_duration,
        &ParticleSystem::m_simulationSpeed, &ParticleSystem::m_rate, &ParticleSystem::m_ratePerMetre,
        &ParticleSystem::m_burst, &ParticleSystem::m_lifetime, &ParticleSystem::m_speed, &ParticleSystem::m_size,
        &ParticleSystem::m_turn, &ParticleSystem::m_spin, &ParticleSystem::m_colours, &ParticleSystem::m_pictures,
        &ParticleSystem::m_pictureRate, &ParticleSystem::m_spread, &ParticleSystem::m_radius, &ParticleSystem::m_rise,
        &ParticleSystem::m_drag, &ParticleSystem::m_swirl, &ParticleSystem::m_pull, &ParticleSystem::m_endSize,
        &ParticleSystem::m_endAlpha, &ParticleSystem::m_steady, &ParticleSystem::m_nearer,
        &ParticleSystem::m_staysBehind>();
}

} // namespace Engine
