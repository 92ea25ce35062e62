#include "engine/graphics/Shader.h"

#include "engine/context/Context.h"
#include "engine/graphics/Texture.h"
#include "engine/objects/Archive.h"

#include <map>
#include <sstream>
#include <stdexcept>

namespace Engine
{

namespace
{

const RegisteredType<Shader> s_shader;

// Filled before main, and never changed again.
std::map<std::string_view, ShaderText>& Texts()
{
    static std::map<std::string_view, ShaderText> s_texts;
    return s_texts;
}

const ApplicationState<std::map<std::string_view, Ref<Shader>>> s_shaders;

std::string_view TakeWord(std::string_view& line)
{
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    const std::string_view word = line.substr(0, line.find_first_of(" \t;"));
    line.remove_prefix(word.size());
    return word;
}

template<class T>
T OneOf(std::string_view word, std::initializer_list<std::pair<std::string_view, T>> values)
{
    for (const auto& [name, value] : values)
        if (name == word)
            return value;
    throw std::invalid_argument("a shader can't have '" + std::string(word) + "'");
}

PropertyValue DefaultOf(std::string_view type, bool isList, std::string_view text)
{
    if (isList)
        return type == "float"  ? PropertyValue(std::vector<float>())
               : type == "vec4" ? PropertyValue(std::vector<Vector4>())
                                : PropertyValue(std::vector<Matrix>());
    std::istringstream numbers{std::string(text)};
    float value[4]{};
    for (float& number : value)
        numbers >> number;
    return OneOf<PropertyValue>(
        type, {{"float", value[0]},
               {"vec4", Vector4{value[0], value[1], value[2], value[3]}},
               {"mat4", Matrix()},
               {"sampler2D", Ref<Texture>()}});
}

} // namespace

ShaderText::ShaderText(std::string_view name, std::string_view text) : m_name(name), m_text(text)
{
    while (!text.empty())
    {
        std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const std::string_view first = TakeWord(line);
        if (first == "#pragma")
            ReadPragma(line);
        else if (first == "uniform")
            ReadUniform(line);
    }
    if (m_usesStencil)
        for (std::size_t i = 0; i < StencilProperties.size(); ++i)
            m_properties.push_back({StencilProperties[i], float(StencilDefaults[i])});
}

void ShaderText::ReadPragma(std::string_view line)
{
    const std::string_view subject = TakeWord(line);
    if (subject == "tag")
    {
        const std::string_view tag = TakeWord(line);
        m_tags.emplace_back(tag, TakeWord(line));
    }
    else if (subject == "stencil")
        m_usesStencil = true;
    else if (subject == "blend")
        m_blend = OneOf<Blend>(TakeWord(line), {{"none", Blend::None}, {"alpha", Blend::Alpha}, {"add", Blend::Add}});
    else if (subject == "cull")
        m_cull = OneOf<Cull>(TakeWord(line), {{"none", Cull::None}, {"back", Cull::Back}, {"front", Cull::Front}});
    else if (subject == "depth")
        m_depth = OneOf<Depth>(TakeWord(line), {{"none", Depth::None}, {"test", Depth::Test}, {"write", Depth::Write}});
}

void ShaderText::ReadUniform(std::string_view line)
{
    const std::string_view type = TakeWord(line);
    std::string_view name = TakeWord(line);
    if (!name.starts_with('_')) // The device's own.
        return;
    const bool isList = name.ends_with(']');
    name = name.substr(0, name.find('['));
    const std::size_t comment = line.find("//");
    m_properties.push_back(
        {name, DefaultOf(type, isList, comment < line.size() ? line.substr(comment + 2) : std::string_view())});
}

const ShaderText::Property* ShaderText::Find(PropertyName name) const
{
    const auto found = std::ranges::find(m_properties, name, [](const Property& p) { return PropertyName(p.m_name); });
    return found != m_properties.end() ? &*found : nullptr;
}

RegisteredShader::RegisteredShader(std::string_view name, std::string_view text)
{
    Texts().try_emplace(name, name, text);
}

Shader::Shader()
{
    static const ShaderText s_none{"", ""};
    m_text = &s_none;
}

Shader* Shader::Find(std::string_view name)
{
    const auto text = Texts().find(name);
    if (text == Texts().end())
        return nullptr;
    Ref<Shader>& shader = (*s_shaders)[text->first];
    if (!shader)
    {
        shader = &Asset::Create<Shader>();
        shader->m_text = &text->second;
        shader->SetName(std::string(name));
    }
    return shader.Get();
}

std::string_view Shader::Tag(std::string_view name) const
{
    const auto found = std::ranges::find(m_text->m_tags, name, &std::pair<std::string_view, std::string_view>::first);
    return found != m_text->m_tags.end() ? found->second : std::string_view();
}

void ShaderReference::Visit(Archive& archive)
{
    std::string name = Get() ? Get()->Name() : std::string();
    archive.Value(name);
    *this = ShaderReference(Shader::Find(name));
    if (!Get() && !name.empty())
        archive.Fail("there is no shader '" + name + "'");
}

} // namespace Engine
