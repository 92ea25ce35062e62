#include "engine/window/GlesResources.h"

#include <array>
#include <cstddef>

namespace Engine
{

namespace
{

constexpr int Samples = 4;

template<class Generator>
GLuint Generate(Generator generator)
{
    GLuint name = 0;
    generator(1, &name);
    return name;
}

void SetTextureFilters(GLint smaller, GLint larger, GLint wrap)
{
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smaller);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, larger);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

} // namespace

void GlesRemains::Delete()
{
    const auto remove = [](std::vector<GLuint>& names, auto function)
    {
        function(GLsizei(names.size()), names.data());
        names.clear();
    };
    remove(m_textures, glDeleteTextures);
    remove(m_buffers, glDeleteBuffers);
    remove(m_vertexArrays, glDeleteVertexArrays);
    remove(m_renderbuffers, glDeleteRenderbuffers);
    remove(m_framebuffers, glDeleteFramebuffers);
}

// ---- Meshes --------------------------------------------------------------------------------------------------------

GlesMesh::GlesMesh(GlesRemainsPointer remains)
    : m_remains(std::move(remains)),
      m_vertexArray(Generate(glGenVertexArrays)),
      m_vertices(Generate(glGenBuffers)),
      m_indices(Generate(glGenBuffers))
{
    glBindVertexArray(m_vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indices);
    const auto attribute = [](GLuint place, int size, GLenum type, bool isFraction, std::size_t offset)
    {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, size, type, isFraction, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, false, offsetof(Vertex, m_position));
    attribute(1, 3, GL_FLOAT, false, offsetof(Vertex, m_normal));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, m_colour));
    attribute(3, 2, GL_FLOAT, false, offsetof(Vertex, m_uv));
    attribute(4, 2, GL_FLOAT, false, offsetof(Vertex, m_uv1));
}

GlesMesh::~GlesMesh()
{
    m_remains->m_vertexArrays.push_back(m_vertexArray);
    m_remains->m_buffers.insert(m_remains->m_buffers.end(), {m_vertices, m_indices});
}

void GlesMesh::Bind(const Mesh& mesh)
{
    glBindVertexArray(m_vertexArray);
    if (m_version == mesh.Version())
        return;
    m_version = mesh.Version();
    Fill(mesh);
}

// New memory each time: the device may still draw from the old one.
void GlesMesh::Fill(const Mesh& mesh) const
{
    glBindBuffer(GL_ARRAY_BUFFER, m_vertices);
    const std::size_t size = mesh.m_vertices.size() * sizeof(Vertex);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(size), mesh.m_vertices.data(), GL_DYNAMIC_DRAW);

    const auto sizeOf = [](const Mesh::Indices& indices) { return indices.size() * sizeof(std::uint32_t); };
    std::size_t total = 0;
    for (const Mesh::Indices& indices : mesh.m_subMeshes)
        total += sizeOf(indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(total), nullptr, GL_DYNAMIC_DRAW);
    std::size_t start = 0;
    for (const Mesh::Indices& indices : mesh.m_subMeshes)
    {
        glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, GLintptr(start), GLsizeiptr(sizeOf(indices)), indices.data());
        start += sizeOf(indices);
    }
}

// ---- Textures ------------------------------------------------------------------------------------------------------

GlesTexture::GlesTexture(GlesRemainsPointer remains) : m_remains(std::move(remains)), m_name(Generate(glGenTextures)) {}

GlesTexture::~GlesTexture()
{
    m_remains->m_textures.push_back(m_name);
}

void GlesTexture::Fill(const Texture& texture) const
{
    static const Image s_white(1, 1, {255, 255, 255, 255});
    const Image& image = texture.Pixels() ? *texture.Pixels() : s_white;
    glTexImage2D(
        GL_TEXTURE_2D, 0, GL_RGBA8, image.Width(), image.Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE, &image.Pixel(0, 0));
    if (texture.m_hasMipmaps)
        glGenerateMipmap(GL_TEXTURE_2D);
    SetTextureFilters(
        texture.m_hasMipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR, GL_LINEAR,
        texture.m_repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    texture.ForgetPixels();
}

void GlesTexture::Update(const Texture& texture, const Texture::Area& area) const
{
    const Image& image = *texture.Pixels();
    glPixelStorei(GL_UNPACK_ROW_LENGTH, image.Width());
    glTexSubImage2D(
        GL_TEXTURE_2D, 0, area.m_left, area.m_bottom, area.m_right - area.m_left, area.m_top - area.m_bottom, GL_RGBA,
        GL_UNSIGNED_BYTE, &image.Pixel(area.m_left, area.m_bottom));
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    if (texture.m_hasMipmaps)
        glGenerateMipmap(GL_TEXTURE_2D);
}

// ---- Targets -------------------------------------------------------------------------------------------------------

GlesTarget::GlesTarget(GlesRemainsPointer remains, int width, int height, GLuint texture)
    : m_remains(std::move(remains)),
      m_width(width),
      m_height(height),
      m_drawn(Generate(glGenFramebuffers)),
      m_picture(Generate(glGenFramebuffers))
{
    const auto attach = [this](GLenum place, GLenum format, int samples)
    {
        m_renderbuffers.push_back(Generate(glGenRenderbuffers));
        glBindRenderbuffer(GL_RENDERBUFFER, m_renderbuffers.back());
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, m_width, m_height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, m_renderbuffers.back());
    };
    glBindFramebuffer(GL_FRAMEBUFFER, m_drawn);
    attach(GL_COLOR_ATTACHMENT0, GL_RGBA8, Samples);
    attach(GL_DEPTH_STENCIL_ATTACHMENT, GL_DEPTH24_STENCIL8, Samples);
    glBindFramebuffer(GL_FRAMEBUFFER, m_picture);
    if (texture)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    else
        attach(GL_COLOR_ATTACHMENT0, GL_RGBA8, 0);
}

GlesTarget::~GlesTarget()
{
    m_remains->m_framebuffers.insert(m_remains->m_framebuffers.end(), {m_drawn, m_picture});
    m_remains->m_renderbuffers.insert(m_remains->m_renderbuffers.end(), m_renderbuffers.begin(), m_renderbuffers.end());
}

void GlesTarget::Begin() const
{
    glBindFramebuffer(GL_FRAMEBUFFER, m_drawn);
    glViewport(0, 0, m_width, m_height);
}

void GlesTarget::Finish() const
{
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_drawn);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_picture);
    glBlitFramebuffer(0, 0, m_width, m_height, 0, 0, m_width, m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void GlesTarget::Show(int screenWidth, int screenHeight) const
{
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_picture);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, m_width, m_height, 0, 0, screenWidth, screenHeight, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

Image GlesTarget::Read() const
{
    Image image(m_width, m_height);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_picture);
    glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, &image.Pixel(0, 0));
    return image;
}

GlesRenderTexture::GlesRenderTexture(GlesRemainsPointer remains, const RenderTexture& texture)
    : GlesTexture(std::move(remains)),
      m_width(texture.Width()),
      m_height(texture.Height())
{
    glBindTexture(GL_TEXTURE_2D, Name());
    glTexStorage2D(
        GL_TEXTURE_2D, 1, texture.IsDepth() ? GL_DEPTH_COMPONENT24 : GL_RGBA8, texture.Width(), texture.Height());
    SetTextureFilters(GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);
    if (!texture.IsDepth())
    {
        m_picture.emplace(m_remains, m_width, m_height, Name());
        return;
    }
    // Shaders ask whether something is nearer, and get an answer between four pixels.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    m_depth = Generate(glGenFramebuffers);
    glBindFramebuffer(GL_FRAMEBUFFER, m_depth);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, Name(), 0);
}

GlesRenderTexture::~GlesRenderTexture()
{
    m_remains->m_framebuffers.push_back(m_depth);
}

void GlesRenderTexture::Begin() const
{
    if (m_picture)
        return m_picture->Begin();
    glBindFramebuffer(GL_FRAMEBUFFER, m_depth);
    glViewport(0, 0, m_width, m_height);
}

void GlesRenderTexture::Finish() const
{
    if (m_picture)
        m_picture->Finish();
}

Image GlesRenderTexture::Read() const
{
    return m_picture ? m_picture->Read() : Image(m_width, m_height);
}

} // namespace Engine
