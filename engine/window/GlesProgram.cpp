#include "engine/window/GlesProgram.h"

#include <stdexcept>

namespace Engine
{

namespace
{

void Compile(GLuint program, GLenum stage, const std::string& text, std::string_view name)
{
    const GLuint shader = glCreateShader(stage);
    const char* const source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint isGood = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isGood);
    char log[4096] = "";
    if (!isGood)
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    glAttachShader(program, shader);
    glDeleteShader(shader); // It stays as long as the program.
    if (!isGood)
        throw std::runtime_error("shader " + std::string(name) + ": " + log);
}

struct SetUniform
{
    GLint m_location;

    void operator()(float value) const { glUniform1f(m_location, value); }
    void operator()(const Vector4& value) const { glUniform4fv(m_location, 1, &value.x); }
    void operator()(const Matrix& value) const { glUniformMatrix4fv(m_location, 1, false, value.m_values.data()); }
    void operator()(const Ref<Texture>&) const {}
    void operator()(const std::vector<float>& values) const
    {
        glUniform1fv(m_location, GLsizei(values.size()), values.data());
    }
    void operator()(const std::vector<Vector4>& values) const
    {
        glUniform4fv(m_location, GLsizei(values.size()), reinterpret_cast<const float*>(values.data()));
    }
    void operator()(const std::vector<Matrix>& values) const
    {
        glUniformMatrix4fv(m_location, GLsizei(values.size()), false, reinterpret_cast<const float*>(values.data()));
    }
};

} // namespace

GlesProgram::GlesProgram(const ShaderText& text, std::span<const std::string> keywords)
    : m_text(&text),
      m_keywords(keywords.begin(), keywords.end()),
      m_program(glCreateProgram())
{
    for (const auto& [stage, name] : {std::pair(GL_VERTEX_SHADER, "VERTEX"), {GL_FRAGMENT_SHADER, "FRAGMENT"}})
    {
        std::string whole = std::string("#version 300 es\n#define ") + name + "\n";
        for (const std::string& keyword : keywords)
            whole += "#define " + keyword + "\n";
        whole.append(ShaderText::Common).append(text.m_text);
        Compile(m_program, GLenum(stage), whole, text.m_name);
    }
    glLinkProgram(m_program);
    GLint isGood = 0;
    glGetProgramiv(m_program, GL_LINK_STATUS, &isGood);
    if (!isGood)
    {
        char log[4096] = "";
        glGetProgramInfoLog(m_program, sizeof log, nullptr, log);
        throw std::runtime_error("shader " + std::string(text.m_name) + ": " + log);
    }

    glUniformBlockBinding(m_program, glGetUniformBlockIndex(m_program, "View"), 0);
    m_toWorldLocation = glGetUniformLocation(m_program, "ToWorld");
    m_clipLocation = glGetUniformLocation(m_program, "ClipRect");
    Use();
    glUniform1i(glGetUniformLocation(m_program, "Shadows"), ShadowUnit);
    for (const ShaderText::Property& property : text.m_properties)
    {
        const GLint location = glGetUniformLocation(m_program, std::string(property.m_name).c_str());
        if (location < 0) // This variant doesn't use it.
            continue;
        if (std::holds_alternative<Ref<Texture>>(property.m_default))
        {
            const int unit = ShadowUnit + 1 + int(m_samplers.size());
            glUniform1i(location, unit);
            m_samplers.push_back({property.m_name, unit});
        }
        else
            m_uniforms.push_back({property.m_name, location});
    }
}

void GlesProgram::SetPlace(const Matrix& toWorld, const Vector4& clip)
{
    if (toWorld != m_toWorld)
        glUniformMatrix4fv(m_toWorldLocation, 1, false, toWorld.m_values.data());
    m_toWorld = toWorld;
    if (clip != m_clip)
        glUniform4fv(m_clipLocation, 1, &clip.x);
    m_clip = clip;
}

void GlesProgram::SetProperties(const Material& material)
{
    if (material.InstanceId() == m_material && material.Version() == m_materialVersion)
        return;
    m_material = material.InstanceId();
    m_materialVersion = material.Version();
    for (const Uniform& uniform : m_uniforms)
        std::visit(SetUniform{uniform.m_location}, *material.Find(uniform.m_name));
}

} // namespace Engine
