#pragma once

#include "engine/animation/Tween.h"
#include "engine/async/Cancellation.h"
#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/UIImage.h"
#include "packages/assetbundles/BundleResourceField.h"

#include <optional>

namespace UI
{

// A picture that comes from an asset bundle when it is needed. It fades in once it is there, and holds on to it for as
// long as it shows it. A wish for another picture ends the last one. The fades are its object's, which has a canvas
// group.
class SpriteAsyncImage : public Engine::Component
{
public:
    enum class UnloadTiming
    {
        OnDisable,
        OnDestroy
    };

    // Nothing happens when it is the one already, unless it shall fade anyway.
    void LoadSprite(const AssetBundles::SpriteResourceField& field, bool forceFade = false);
    void UnloadSprite();
    // One that is there.
    void SetSprite(Engine::Sprite* sprite, bool doFade);
    // Shows nothing, at once.
    void ResetImage();

    void OnDisable() override;
    void OnDestroy() override { ClearState(); }
    static void Describe(Engine::TypeBuilder<SpriteAsyncImage>& type);

private:
    Engine::Task<> ShowLoaded(AssetBundles::SpriteResourceField field, Engine::CancellationToken token);
    void ReleaseLoaded();
    void ClearState();
    Engine::Tween Fade(float alpha);
    Engine::CanvasGroup& Group() const;
    Engine::UIImage& Image() const;

    UnloadTiming m_unload = UnloadTiming::OnDisable;
    Engine::Ref<Engine::UIImage> m_image;                      // None: the one on its object.
    std::optional<AssetBundles::SpriteResourceField> m_loaded; // Or being loaded.
    bool m_isReplaced = false;                                 // It shows only until it has faded out.
    Engine::CancellationSource m_load;
    Engine::Tween m_currentTween;
};
constexpr auto EnumNames(SpriteAsyncImage::UnloadTiming)
{
    return Engine::NamesBetween<SpriteAsyncImage::UnloadTiming::OnDisable, SpriteAsyncImage::UnloadTiming::OnDestroy>();
}

} // namespace UI
