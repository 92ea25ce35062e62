#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/graphics/Texture.h"

#include <memory>
#include <optional>
#include <vector>

#include <GLES3/gl3.h>

namespace Engine
{

// What textures, meshes and targets leave behind. They may outlive the device, or go when it isn't at hand.
class GlesRemains
{
public:
    void Delete();

    std::vector<GLuint> m_textures;
    std::vector<GLuint> m_buffers;
    std::vector<GLuint> m_vertexArrays;
    std::vector<GLuint> m_renderbuffers;
    std::vector<GLuint> m_framebuffers;
};
using GlesRemainsPointer = std::shared_ptr<GlesRemains>;

class GlesMesh : public DeviceResource
{
public:
    explicit GlesMesh(GlesRemainsPointer remains);
    ~GlesMesh() override;

    // Ready to be drawn, as the mesh is now.
    void Bind(const Mesh& mesh);

private:
    void Fill(const Mesh& mesh) const;

    GlesRemainsPointer m_remains;
    GLuint m_vertexArray;
    GLuint m_vertices;
    GLuint m_indices;
    unsigned m_version = ~0U;
};

class GlesTexture : public DeviceResource
{
public:
    explicit GlesTexture(GlesRemainsPointer remains);
    ~GlesTexture() override;

    GLuint Name() const { return m_name; }
    // These expect that it is bound.
    void Fill(const Texture& texture) const;
    void Update(const Texture& texture, const Texture::Area& area) const;

protected:
    GlesRemainsPointer m_remains;

private:
    GLuint m_name;
};

// Where views are drawn, with several samples for each pixel, which Finish makes a picture of.
class GlesTarget
{
public:
    // The picture is in that texture, or in memory of its own without one.
    GlesTarget(GlesRemainsPointer remains, int width, int height, GLuint texture = 0);
    ~GlesTarget();
    GlesTarget(const GlesTarget&) = delete;
    GlesTarget& operator=(const GlesTarget&) = delete;

    int Width() const { return m_width; }
    int Height() const { return m_height; }

    void Begin() const;
    void Finish() const;
    // These come after Finish: over the context's screen, and for others.
    void Show(int screenWidth, int screenHeight) const;
    Image Read() const;

private:
    GlesRemainsPointer m_remains;
    int m_width;
    int m_height;
    GLuint m_drawn;
    GLuint m_picture;
    std::vector<GLuint> m_renderbuffers;
};

class GlesRenderTexture : public GlesTexture
{
public:
    GlesRenderTexture(GlesRemainsPointer remains, const RenderTexture& texture);
    ~GlesRenderTexture() override;

    void Begin() const;
    void Finish() const;
    Image Read() const;

private:
    int m_width;
    int m_height;
    std::optional<GlesTarget> m_picture;
    GLuint m_depth = 0; // In place of a picture, a framebuffer for how far things are.
};

} // namespace Engine
