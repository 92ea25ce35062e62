#include "packages/models/Model.h"

#include "engine/objects/Values.h"
#include "engine/random/Random.h"
#include "engine/text/Format.h"
#include "engine/text/HtmlColour.h"

namespace Models
{

using namespace Engine;

constexpr auto EnumNames(Model::Shape)
{
    return NamesBetween<Model::Shape::Tube, Model::Shape::Ball>();
}

namespace
{

const RegisteredType<Model> s_model;

std::vector<Ring> RingsOfTurned(const Model::Part& part, const Paint& paint)
{
    std::vector<Step> steps;
    for (const Vector3& point : Soften<Vector3>(part.m_path, part.m_softness))
        steps.push_back({std::max(point.x, 0.0F), point.y, paint});
    return Raise(GroundPlan::Round(part.m_sides), steps);
}

std::vector<Ring> RingsOfTube(const Model::Part& part, const Paint& paint)
{
    std::vector<Vector2> widths = part.m_widths;
    widths.resize(part.m_path.size(), widths.empty() ? Vector2{0.5F, 0.5F} : widths.back());
    return Tube(
        Soften<Vector3>(part.m_path, part.m_softness), Soften<Vector2>(widths, part.m_softness), part.m_sides, paint);
}

std::vector<Ring> RingsOfBox(const Model::Part& part, const Paint& paint)
{
    const Vector3 half = part.m_size / 2;
    const float edge = std::min({part.m_edge, half.x, half.y, half.z});
    const float x = half.x - edge;
    const float z = half.z - edge;
    std::vector<Step> steps;
    AddRoundEdge(steps, edge, half.y, edge, paint, 3);
    std::vector<Step> lower(steps.rbegin(), steps.rend());
    for (Step& step : lower)
        step.m_height *= -1;
    steps.insert(steps.begin(), lower.begin(), lower.end());
    return Raise(GroundPlan::Around(std::array<Vector3, 4>{{{-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z}}}), steps);
}

std::vector<Ring> RingsOfBall(const Model::Part& part, const Paint& paint)
{
    std::vector<Ring> rings =
        Raise(GroundPlan::Round(part.m_sides), Sphere(0.5F, std::max(part.m_sides / 2, 3), paint));
    for (Ring& ring : rings)
        for (Vector3& point : ring.m_points)
            point = Scale(point, part.m_size);
    return rings;
}

std::vector<Ring> RingsOf(const Model::Part& part)
{
    const Paint paint{part.m_colour, part.m_gloss};
    std::vector<Ring> rings = part.m_shape == Model::Shape::Tube     ? RingsOfTube(part, paint)
                              : part.m_shape == Model::Shape::Turned ? RingsOfTurned(part, paint)
                              : part.m_shape == Model::Shape::Box    ? RingsOfBox(part, paint)
                                                                     : RingsOfBall(part, paint);
    for (Ring& ring : rings)
    {
        ring.m_stripeWidth = std::size_t(part.m_stripeWidth);
        ring.m_stripe = {part.m_stripes, part.m_gloss};
    }
    Random random(rings.size() + rings.front().m_points.size());
    const auto stray = [&] { return random.Range(-part.m_roughness, part.m_roughness); };
    if (part.m_roughness > 0)
        for (Ring& ring : rings)
            for (Vector3& point : ring.m_points)
                if (point != ring.m_points.front() || ring.m_points[1] != point) // A tip stays one.
                    point += Vector3{stray(), stray(), stray()};
    return rings;
}

} // namespace

void NamedColour::Visit(Archive& archive)
{
    const Colour32 bytes = ToColour32(*this);
    std::string text = Format("#{0:X2}{1:X2}{2:X2}", bytes.r, bytes.g, bytes.b);
    archive.Value(text);
    const auto colour = ParseHtmlColour(text);
    if (!colour)
        archive.Fail("'" + text + "' is no colour");
    static_cast<Colour&>(*this) = *colour;
}

void Model::Part::Visit(Archive& archive)
{
    archive.Require("shape", m_shape);
    archive.Require("colour", m_colour);
    archive.Field("stripes", m_stripes);
    archive.Field("stripeWidth", m_stripeWidth);
    archive.Field("gloss", m_gloss);
    archive.Field("path", m_path);
    archive.Field("widths", m_widths);
    archive.Field("size", m_size);
    archive.Field("edge", m_edge);
    archive.Field("sides", m_sides);
    archive.Field("softness", m_softness);
    archive.Field("roughness", m_roughness);
    archive.Field("place", m_place);
    archive.Field("turn", m_turn);
    archive.Field("scale", m_scale);
    archive.Field("count", m_count);
    archive.Field("further", m_further);
    if ((m_shape == Shape::Tube || m_shape == Shape::Turned) && m_path.size() < 2)
        archive.Fail("path: it needs two points");
    if (m_sides < 3 || m_softness < 1 || m_stripeWidth < 0)
        archive.Fail("that makes no solid");
}

const Mesh& Model::GetMesh() const
{
    if (m_mesh)
        return *m_mesh;
    ModelBuilder builder;
    for (const Part& part : m_parts)
    {
        Quaternion turn = FromEuler(part.m_turn);
        for (int copy = 0; copy < part.m_count; ++copy)
        {
            const Matrix place = Matrix::Place(part.m_place, turn, part.m_scale);
            std::vector<Ring> rings = RingsOf(part);
            for (Ring& ring : rings)
                for (Vector3& point : ring.m_points)
                    point = TransformPoint(place, point);
            builder.AddSolid(rings);
            turn = FromEuler(part.m_further) * turn;
        }
    }
    m_mesh = &Create<Mesh>();
    builder.AddTo(*m_mesh);
    return *m_mesh;
}

void Model::Describe(TypeBuilder<Model>& type)
{
    type.Base<Asset>();
    type.Fields<&Model::m_parts>();
}

} // namespace Models
