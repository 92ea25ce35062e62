#pragma once

#include "engine/maths/Matrix.h"
#include "engine/objects/Asset.h"

#include <array>
#include <string_view>
#include <variant>
#include <vector>

namespace Engine
{

class Texture;

// The name of a value that shaders take: "_MainTex". Comparing costs a number; names from data work as well.
class PropertyName
{
public:
    constexpr PropertyName(std::string_view name)
    {
        for (const char c : name) // FNV-1a
            m_hash = (m_hash ^ std::uint8_t(c)) * 0x100000001B3;
    }
    constexpr PropertyName(const char* name) : PropertyName(std::string_view(name)) {}

    constexpr auto operator<=>(const PropertyName&) const = default;

private:
    std::uint64_t m_hash = 0xCBF29CE484222325;
};

// Whole numbers are floats too.
using PropertyValue =
    std::variant<float, Vector4, Matrix, Ref<Texture>, std::vector<float>, std::vector<Vector4>, std::vector<Matrix>>;

enum class Blend
{
    None,
    Alpha,
    Add
};

enum class Cull
{
    None,
    Back,
    Front
};

enum class Depth
{
    None,
    Test,
    Write // And test.
};

// The text of a program for the device, in its language, and what it tells of itself in lines of its own:
//
//     #pragma blend alpha             over what is there: none, alpha or add
//     #pragma depth test              against what is nearer: write (and test), test or none
//     #pragma cull none               the sides that aren't drawn: back, front or none
//     #pragma stencil                 the material's stencil and colour mask properties count
//     #pragma tag SoftMaskMaterial Auto
//     uniform vec4 _Colour; // 1 1 1 1
//
// The last is a property that materials may set, with the value that it has before they do. The device sets uniforms
// without the underline itself.
class ShaderText
{
public:
    ShaderText(std::string_view name, std::string_view text);

    // What all texts begin with: the values that the device sets, and the light.
    static const std::string_view Common;
    // Of the material, in place of uniforms: reference, operation, comparison, masks to read and write, colours.
    static constexpr std::array<std::string_view, 6> StencilProperties{
        "_Stencil", "_StencilOp", "_StencilComp", "_StencilReadMask", "_StencilWriteMask", "_ColorMask"};
    static constexpr std::array<int, 6> StencilDefaults{0, 0, 8, 255, 255, 15};

    struct Property
    {
        std::string_view m_name;
        PropertyValue m_default;
    };

    std::string_view m_name;
    std::string_view m_text;
    std::vector<Property> m_properties;
    std::vector<std::pair<std::string_view, std::string_view>> m_tags;
    Blend m_blend = Blend::None;
    Cull m_cull = Cull::Back;
    Depth m_depth = Depth::Write;
    bool m_usesStencil = false;

    const Property* Find(PropertyName name) const;

private:
    void ReadPragma(std::string_view line);
    void ReadUniform(std::string_view line);
};

// Lets materials name a shader. Lives in the .cpp file beside the shader's text:
//
//     const RegisteredShader s_water{"Game/Water",
//     #include "game/course/Water.glsl"
//     };
class RegisteredShader
{
public:
    RegisteredShader(std::string_view name, std::string_view text);
};

// How surfaces are drawn, known by its name.
class Shader : public Asset
{
public:
    // One that draws nothing.
    Shader();
    static Shader* Find(std::string_view name);

    const ShaderText& Text() const { return *m_text; }
    // Empty for a tag that the shader doesn't have.
    std::string_view Tag(std::string_view name) const;

private:
    const ShaderText* m_text;
};

// In data a shader's name.
class ShaderReference : public Ref<Shader>
{
public:
    using Ref<Shader>::Ref;
    void Visit(Archive& archive);
};

} // namespace Engine
