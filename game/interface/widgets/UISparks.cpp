#include "game/interface/widgets/UISparks.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

#include <numbers>

namespace Game
{

using Engine::Vector2;

namespace
{

const Engine::RegisteredType<UISparks> s_type;

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float Radians = Pi / 180;

} // namespace

void UISparks::OnEnable()
{
    UIImage::OnEnable();
    if (m_playsAtOnce)
        Burst();
}

void UISparks::Burst()
{
    m_sparks.clear();
    for (int i = 0; i < m_count; ++i)
        m_sparks.push_back(MakeSpark());
    SetVerticesDirty();
}

UISparks::Spark UISparks::MakeSpark()
{
    const float heading = (m_direction + m_random.Range(-m_spread, m_spread)) * Radians;
    const Engine::Rect rect = GetRectTransform().GetRect();
    Spark spark;
    spark.m_birth = Engine::Clock::Current().Time() + m_random.Range(0.0F, m_duration);
    spark.m_lifetime = Between(m_lifetime);
    spark.m_start = rect.Min() + Vector2{m_random.Value() * rect.width, m_random.Value() * rect.height};
    spark.m_velocity = Between(m_speed) * Vector2{std::cos(heading), std::sin(heading)};
    spark.m_size = Between(m_size);
    spark.m_turn = m_random.Range(0.0F, 2 * Pi);
    spark.m_spin = Between(m_spin) * Radians;
    spark.m_colour = m_colours[std::size_t(m_random.Range(0, int(m_colours.size())))];
    return spark;
}

void UISparks::OnUpdate()
{
    if (m_sparks.empty())
        return;
    const double now = Engine::Clock::Current().Time();
    const auto isOver = [now](const Spark& spark) { return now > spark.m_birth + spark.m_lifetime; };
    if (!m_loops)
        std::erase_if(m_sparks, isOver);
    for (Spark& spark : m_sparks)
        if (isOver(spark))
            spark = MakeSpark();
    SetVerticesDirty();
}

void UISparks::OnPopulateMesh(Engine::Mesh& mesh)
{
    const double now = Engine::Clock::Current().Time();
    for (const Spark& spark : m_sparks)
        if (now >= spark.m_birth)
            Draw(spark, float(now - spark.m_birth), mesh);
}

// Where drag and fall have brought it by now.
Vector2 UISparks::PlaceOf(const Spark& spark, float age) const
{
    const float drag = std::max(m_drag, 0.01F);
    const float way = -std::expm1(-drag * age) / drag;
    return spark.m_start + way * spark.m_velocity - Vector2{0, m_fall * (age - way) / drag};
}

void UISparks::Draw(const Spark& spark, float age, Engine::Mesh& mesh) const
{
    constexpr float FadesFrom = 0.6F;

    const float life = std::min(age / spark.m_lifetime, 1.0F);
    const float rest = std::min((1 - life) / (1 - FadesFrom), 1.0F);
    const float turn = spark.m_turn + spark.m_spin * age;
    const Vector2 middle = PlaceOf(spark, age);
    const float half = spark.m_size * (0.5F + 0.5F * rest) / 2;
    const float width = m_flutter > 0 ? half * std::cos(2 * Pi * m_flutter * age + spark.m_turn) : half;
    const Vector2 right = width * Vector2{std::cos(turn), std::sin(turn)};
    const Vector2 up = half * Vector2{-std::sin(turn), std::cos(turn)};
    Engine::Colour colour = spark.m_colour * GetColour();
    colour.a *= rest;
    const Engine::Vector4 uv = ActiveSprite() ? ActiveSprite()->OuterUV() : Engine::Vector4{0, 0, 1, 1};

    const auto corner = [&, shade = ToColour32(colour)](float x, float y)
    {
        const Vector2 place = middle + x * right + y * up;
        return Engine::Vertex{
            .m_position = {place.x, place.y, 0}, .m_colour = shade, .m_uv = {x < 0 ? uv.x : uv.z, y < 0 ? uv.y : uv.w}};
    };
    mesh.AddQuad({corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1)});
}

void UISparks::Describe(Engine::TypeBuilder<UISparks>& type)
{
    type.Base<UIImage>();
    type.Fields<
        &UISparks::m_playsAtOnce, &UISparks::m_loops, &UISparks::m_count, &UISparks::m_duration, &UISparks::m_speed,
        &UISparks::m_lifetime, &UISparks::m_size, &UISparks::m_spin, &UISparks::m_colours, &UISparks::m_direction,
        &UISparks::m_spread, &UISparks::m_fall, &UISparks::m_drag, &UISparks::m_flutter>();
    type.Method<&UISparks::Burst>("Burst");
}

} // namespace Game
