#pragma once

#include "engine/graphics/Material.h"

#include <GLES3/gl3.h>

namespace Engine
{

// A shader's variant on the device.
class GlesProgram
{
public:
    // A text that the device doesn't take is an error with the device's words.
    GlesProgram(const ShaderText& text, std::span<const std::string> keywords);
    ~GlesProgram() { glDeleteProgram(m_program); }
    GlesProgram(const GlesProgram&) = delete;
    GlesProgram& operator=(const GlesProgram&) = delete;

    bool IsFor(const ShaderText& text, std::span<const std::string> keywords) const
    {
        return &text == m_text && std::ranges::equal(keywords, m_keywords);
    }

    void Use() const { glUseProgram(m_program); }

    // These expect that the program is in use. Each texture has its unit.
    static constexpr int ShadowUnit = 0;
    void SetPlace(const Matrix& toWorld, const Vector4& clip);
    void SetProperties(const Material& material);
    struct Sampler
    {
        PropertyName m_name;
        int m_unit;
    };
    std::span<const Sampler> Samplers() const { return m_samplers; }

private:
    struct Uniform
    {
        PropertyName m_name;
        GLint m_location;
    };

    const ShaderText* m_text;
    std::vector<std::string> m_keywords;
    GLuint m_program;
    GLint m_toWorldLocation;
    GLint m_clipLocation;
    std::vector<Uniform> m_uniforms;
    std::vector<Sampler> m_samplers;

    // What the program has now.
    std::int32_t m_material = 0;
    unsigned m_materialVersion = 0;
    Matrix m_toWorld{{}};
    Vector4 m_clip;
};

} // namespace Engine
