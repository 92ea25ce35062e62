#include "engine/graphics/Texture.h"

#include "engine/async/Workers.h"
#include "engine/context/Context.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"

namespace Engine
{

namespace
{
const RegisteredType<Texture> s_texture;
const ApplicationState<Ref<Texture>> s_white;

Image ReadPicture(const AssetSource& source, const std::string& path)
{
    const std::optional<std::string> file = source.Read(path);
    return file ? ReadPng(*file).value_or(Image()) : Image();
}

} // namespace

Texture& Texture::Create(Image image)
{
    auto& texture = Asset::Create<Texture>();
    texture.SetPixels(std::move(image));
    return texture;
}

Texture& Texture::White()
{
    if (!*s_white)
        *s_white = &Create(Image(1, 1, {255, 255, 255, 255}));
    return **s_white;
}

const Image* Texture::Pixels() const
{
    if (!m_isRead && !m_file.empty())
    {
        m_isRead = true;
        m_image = ReadPicture(*Assets::Current().Source(), m_file);
    }
    return m_image.Width() > 0 ? &m_image : nullptr;
}

Task<> Texture::ReadAhead() const
{
    if (!m_reading)
        m_reading = ReadOnWorker();
    return *m_reading;
}

Task<> Texture::ReadOnWorker() const
{
    if (m_isRead || m_onDevice || m_file.empty() || !GraphicsDevice::IsThere())
        co_return;
    const Ref<Texture> self(this);
    Image image = co_await RunOnWorker([source = Assets::Current().Source(), file = m_file]
                                       { return ReadPicture(*source, file); });
    if (!self || m_isRead || m_onDevice || m_file.empty()) // Others have filled it meanwhile.
        co_return;
    m_isRead = true;
    m_image = std::move(image);
}

void Texture::ForgetPixels() const
{
    if (m_file.empty())
        return;
    m_isRead = false;
    m_image = {};
}

Image& Texture::ChangePixels(int left, int bottom, int width, int height)
{
    const bool isFirst = m_changed.m_right == 0;
    m_changed = {
        isFirst ? left : std::min(m_changed.m_left, left), isFirst ? bottom : std::min(m_changed.m_bottom, bottom),
        std::max(m_changed.m_right, left + width), std::max(m_changed.m_top, bottom + height)};
    return m_image;
}

void Texture::SetPixels(Image image)
{
    m_file.clear();
    m_image = std::move(image);
    m_width = m_image.Width();
    m_height = m_image.Height();
    m_onDevice.reset();
}

void Texture::Describe(TypeBuilder<Texture>& type)
{
    type.Base<Asset>();
    type.Fields<&Texture::m_file, &Texture::m_width, &Texture::m_height, &Texture::m_repeats, &Texture::m_hasMipmaps>();
}

RenderTexture& RenderTexture::Create(int width, int height)
{
    auto& texture = Asset::Create<RenderTexture>();
    texture.m_width = width;
    texture.m_height = height;
    return texture;
}

RenderTexture& RenderTexture::CreateDepth(int width, int height)
{
    RenderTexture& texture = Create(width, height);
    texture.m_isDepth = true;
    return texture;
}

} // namespace Engine
