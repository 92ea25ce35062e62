#include "packages/ui/images/SpriteAsyncImage.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<SpriteAsyncImage> s_type;

constexpr float FadeDuration = 0.1F; // For the whole way.

} // namespace

void SpriteAsyncImage::Describe(Engine::TypeBuilder<SpriteAsyncImage>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SpriteAsyncImage::m_unload, &SpriteAsyncImage::m_image>();
}

Engine::CanvasGroup& SpriteAsyncImage::Group() const
{
    if (auto* group = GetComponent<Engine::CanvasGroup>())
        return *group;
    throw std::logic_error("A picture that fades needs a canvas group: " + Name());
}

Engine::UIImage& SpriteAsyncImage::Image() const
{
    if (Engine::UIImage* image = m_image ? m_image.Get() : GetComponent<Engine::UIImage>())
        return *image;
    throw std::logic_error("There is no image to show the picture: " + Name());
}

Engine::Tween SpriteAsyncImage::Fade(float alpha)
{
    const float way = alpha > 0 ? 1 : Group().Alpha();
    return Engine::FadeTo(Group(), alpha, way * FadeDuration).SetEase(Engine::Ease::Linear).IgnoreTimeScale();
}

// ---- What it shows -------------------------------------------------------------------------------------------------

void SpriteAsyncImage::LoadSprite(const AssetBundles::SpriteResourceField& field, bool forceFade)
{
    if (m_loaded == field && !m_isReplaced && !forceFade)
        return;
    const bool hadSprite = m_loaded.has_value();
    ClearState();
    if (hadSprite)
        m_currentTween = Fade(0);
    m_loaded = field;
    m_load = {};
    ShowLoaded(field, m_load.Token()).Forget();
}

Engine::Task<> SpriteAsyncImage::ShowLoaded(AssetBundles::SpriteResourceField field, Engine::CancellationToken token)
{
    co_await field.Load();
    if (token.IsCancelled()) // The component may be gone.
        co_return;
    Image().SetSprite(field.Resource());
    m_currentTween.Kill();
    m_currentTween = Fade(1);
}

void SpriteAsyncImage::UnloadSprite()
{
    ClearState();
    m_currentTween = Fade(0);
}

void SpriteAsyncImage::SetSprite(Engine::Sprite* sprite, bool doFade)
{
    const Engine::Ref<Engine::Sprite> shown(sprite);
    const auto swap = [this, shown]
    {
        ReleaseLoaded();
        Image().SetSprite(shown.Get());
    };
    m_load.Cancel();
    m_isReplaced = true;
    m_currentTween.Kill();
    if (!doFade)
    {
        swap();
        Group().SetAlpha(1);
        return;
    }
    Engine::TweenSequence sequence;
    sequence.IgnoreTimeScale();
    constexpr float Unseen = 0.0001F;
    if (Group().Alpha() <= Unseen)
        swap();
    else
    {
        sequence.Append(Fade(0));
        sequence.AppendCallback(swap);
    }
    sequence.Append(Fade(1));
    m_currentTween = sequence;
}

void SpriteAsyncImage::ResetImage()
{
    Group().SetAlpha(0);
    ClearState();
}

void SpriteAsyncImage::ReleaseLoaded()
{
    m_load.Cancel();
    if (m_loaded)
        m_loaded->Unload();
    m_loaded.reset();
    m_isReplaced = false;
}

void SpriteAsyncImage::ClearState()
{
    ReleaseLoaded();
    m_currentTween.Kill();
}

void SpriteAsyncImage::OnDisable()
{
    if (m_unload == UnloadTiming::OnDisable)
        ClearState();
}

} // namespace UI
