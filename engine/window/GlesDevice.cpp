#include "engine/window/GlesDevice.h"

#include <stdexcept>

namespace Engine
{

GlesDevice::GlesDevice()
{
    glGenBuffers(1, &m_viewBuffer);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, m_viewBuffer);
    glFrontFace(GL_CW);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
}

GlesDevice::~GlesDevice()
{
    m_picture.reset();
    m_remains->m_buffers.push_back(m_viewBuffer);
    m_remains->Delete();
}

void GlesDevice::SetSizes(int pictureWidth, int pictureHeight, int screenWidth, int screenHeight)
{
    if (!m_picture || m_picture->Width() != pictureWidth || m_picture->Height() != pictureHeight)
        m_picture.emplace(m_remains, pictureWidth, pictureHeight);
    m_screenWidth = screenWidth;
    m_screenHeight = screenHeight;
}

// ---- A picture -----------------------------------------------------------------------------------------------------

void GlesDevice::Draw(const DrawPass& pass)
{
    Begin(pass);
    for (const DrawCall& call : pass.m_calls)
        Draw(call);
    if (pass.m_target)
        OnDevice(*pass.m_target).Finish();
}

void GlesDevice::Begin(const DrawPass& pass)
{
    if (pass.m_target)
        OnDevice(*pass.m_target).Begin();
    else
        m_picture->Begin();

    glBindBuffer(GL_UNIFORM_BUFFER, m_viewBuffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof pass.m_view, &pass.m_view, GL_STREAM_DRAW);
    if (pass.m_shadows)
        UseTexture(GlesProgram::ShadowUnit, *pass.m_shadows);

    // Clearing keeps to what may be written.
    SetPixelState({.m_depth = Depth::Write, .m_stencil = ShaderText::StencilDefaults});
    GLbitfield cleared = GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
    if (pass.m_background)
    {
        const Colour& colour = *pass.m_background;
        glClearColor(colour.r, colour.g, colour.b, colour.a);
        cleared |= GL_COLOR_BUFFER_BIT;
    }
    glClear(cleared);
}

void GlesDevice::Draw(const DrawCall& call)
{
    const Material& material = *call.m_material;
    GlesProgram& program = ProgramFor(material);
    if (&program != m_program)
        program.Use();
    m_program = &program;
    program.SetPlace(call.m_toWorld, call.m_clip);
    program.SetProperties(material);
    UseTextures(program, call);
    SetPixelState(PixelStateOf(material));

    OnDevice(*call.m_mesh).Bind(*call.m_mesh);
    const std::size_t start = call.m_firstIndex * sizeof(std::uint32_t);
    glDrawElements(GL_TRIANGLES, GLsizei(call.m_indexCount), GL_UNSIGNED_INT, reinterpret_cast<const void*>(start));
}

void GlesDevice::Present()
{
    m_picture->Finish();
    m_picture->Show(m_screenWidth, m_screenHeight);
    m_remains->Delete();
    m_textures = {}; // New textures may get the names of old ones.
    if (const GLenum error = glGetError())
        throw std::runtime_error("the drawing device reports error " + std::to_string(error));
}

Image GlesDevice::Read(const RenderTexture* target)
{
    if (m_drawScreen)
        m_drawScreen();
    return target ? OnDevice(*target).Read() : m_picture->Read();
}

// ---- State ---------------------------------------------------------------------------------------------------------

GlesProgram& GlesDevice::ProgramFor(const Material& material)
{
    const ShaderText& text = material.GetShader()->Text();
    if (m_program && m_program->IsFor(text, material.Keywords()))
        return *m_program;
    for (const auto& program : m_programs)
        if (program->IsFor(text, material.Keywords()))
            return *program;
    m_program = nullptr; // Making one uses it.
    return *m_programs.emplace_back(std::make_unique<GlesProgram>(text, material.Keywords()));
}

void GlesDevice::UseTextures(const GlesProgram& program, const DrawCall& call)
{
    for (const GlesProgram::Sampler& sampler : program.Samplers())
    {
        const Texture* texture = call.m_material->GetTexture(sampler.m_name);
        if (call.m_mainTexture && sampler.m_name == Material::MainTexture)
            texture = call.m_mainTexture;
        UseTexture(sampler.m_unit, texture ? *texture : Texture::White());
    }
}

void GlesDevice::UseTexture(int unit, const Texture& texture)
{
    const auto* target = dynamic_cast<const RenderTexture*>(&texture);
    const bool isNew = !target && !texture.m_onDevice;
    if (target)
        OnDevice(*target);
    else if (isNew)
        texture.m_onDevice = std::make_unique<GlesTexture>(m_remains);
    const auto& onDevice = static_cast<const GlesTexture&>(*texture.m_onDevice);
    const Texture::Area changed = texture.TakeChanges();
    const bool hasChanged = isNew || changed.m_right > 0;
    if (m_textures[std::size_t(unit)] == onDevice.Name() && !hasChanged)
        return;

    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(GL_TEXTURE_2D, onDevice.Name());
    m_textures[std::size_t(unit)] = onDevice.Name();
    if (isNew)
        onDevice.Fill(texture);
    else if (hasChanged)
        onDevice.Update(texture, changed);
}

GlesDevice::PixelState GlesDevice::PixelStateOf(const Material& material)
{
    const ShaderText& text = material.GetShader()->Text();
    PixelState state{text.m_blend, text.m_cull, text.m_depth, ShaderText::StencilDefaults};
    if (text.m_usesStencil)
        for (std::size_t i = 0; i < state.m_stencil.size(); ++i)
            state.m_stencil[i] = int(material.GetFloat(ShaderText::StencilProperties[i]));
    return state;
}

void GlesDevice::SetPixelState(const PixelState& state)
{
    const auto toggle = [](GLenum feature, bool isOn) { (isOn ? glEnable : glDisable)(feature); };
    if (state == m_pixelState)
        return;
    if (state.m_blend != m_pixelState.m_blend)
    {
        toggle(GL_BLEND, state.m_blend != Blend::None);
        glBlendFuncSeparate(
            GL_SRC_ALPHA, state.m_blend == Blend::Add ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
            GL_ONE_MINUS_SRC_ALPHA);
    }
    if (state.m_cull != m_pixelState.m_cull)
    {
        toggle(GL_CULL_FACE, state.m_cull != Cull::None);
        glCullFace(state.m_cull == Cull::Front ? GL_FRONT : GL_BACK);
    }
    if (state.m_depth != m_pixelState.m_depth)
    {
        toggle(GL_DEPTH_TEST, state.m_depth != Depth::None);
        glDepthMask(state.m_depth == Depth::Write);
        glDepthFunc(GL_LEQUAL);
    }
    if (state.m_stencil != m_pixelState.m_stencil)
    {
        constexpr int Always = 8;
        constexpr GLenum Operations[] = {GL_KEEP, GL_ZERO,   GL_REPLACE,   GL_INCR,
                                         GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
        const auto [reference, operation, comparison, readMask, writeMask, colours] = state.m_stencil;
        toggle(GL_STENCIL_TEST, comparison != Always || operation != 0);
        glStencilFunc(GLenum(GL_NEVER + comparison - 1), reference, GLuint(readMask));
        glStencilOp(GL_KEEP, GL_KEEP, Operations[operation]);
        glStencilMask(GLuint(writeMask));
        glColorMask(colours & 8, colours & 4, colours & 2, colours & 1);
    }
    m_pixelState = state;
}

// ---- Resources -----------------------------------------------------------------------------------------------------

GlesMesh& GlesDevice::OnDevice(const Mesh& mesh)
{
    if (!mesh.m_onDevice)
        mesh.m_onDevice = std::make_unique<GlesMesh>(m_remains);
    return static_cast<GlesMesh&>(*mesh.m_onDevice);
}

GlesRenderTexture& GlesDevice::OnDevice(const RenderTexture& texture)
{
    if (!texture.m_onDevice)
    {
        texture.m_onDevice = std::make_unique<GlesRenderTexture>(m_remains, texture);
        m_textures = {}; // Making one binds it.
    }
    return static_cast<GlesRenderTexture&>(*texture.m_onDevice);
}

} // namespace Engine
