#pragma once

#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/GlesProgram.h"
#include "engine/window/GlesResources.h"

#include <array>
#include <functional>
#include <optional>

namespace Engine
{

// Draws by OpenGL ES 3 in the context that is current on the thread. It changes only state that differs, and hands over
// only data that is new.
class GlesDevice : public GraphicsDevice
{
public:
    GlesDevice();
    ~GlesDevice() override;

    // The drawn picture fills the context's screen, whatever size either has.
    void SetSizes(int pictureWidth, int pictureHeight, int screenWidth, int screenHeight);

    void Draw(const DrawPass& pass) override;
    void Present() override;
    Image Read(const RenderTexture* target) override;

    // Set where the screen is drawn only when its picture is read.
    std::function<void()> m_drawScreen;

private:
    // How pixels come into the picture, as the device was told last.
    struct PixelState
    {
        Blend m_blend = Blend::None;
        Cull m_cull = Cull::None;
        Depth m_depth = Depth::None;
        std::array<int, 6> m_stencil{}; // As the material names its properties.

        bool operator==(const PixelState&) const = default;
    };

    void Begin(const DrawPass& pass);
    void Draw(const DrawCall& call);
    GlesProgram& ProgramFor(const Material& material);
    void UseTextures(const GlesProgram& program, const DrawCall& call);
    void UseTexture(int unit, const Texture& texture);
    void SetPixelState(const PixelState& state);
    static PixelState PixelStateOf(const Material& material);
    GlesMesh& OnDevice(const Mesh& mesh);
    GlesRenderTexture& OnDevice(const RenderTexture& texture);

    GlesRemainsPointer m_remains = std::make_shared<GlesRemains>();
    std::vector<std::unique_ptr<GlesProgram>> m_programs;
    std::optional<GlesTarget> m_picture;
    int m_screenWidth = 0;
    int m_screenHeight = 0;
    GLuint m_viewBuffer = 0;

    static constexpr int UnitCount = 8;
    GlesProgram* m_program = nullptr;
    PixelState m_pixelState;
    std::array<GLuint, UnitCount> m_textures{};
};

} // namespace Engine
