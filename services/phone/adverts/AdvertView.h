#pragma once

#include "engine/async/Task.h"
#include "packages/advertising/Adverts.h"

#include <filesystem>

namespace Engine
{
class GameObject;
} // namespace Engine

namespace Phones
{

// An advert for this very game, made of the folder's pictures.
class AdvertView
{
public:
    explicit AdvertView(std::filesystem::path pictures) : m_pictures(std::move(pictures)) {}

    // Fills the screen until somebody closes it, which they can do when its time is over, or before if it may be
    // skipped. Ends with whether its time was over.
    Engine::Task<bool> ShowFullScreen(float seconds, bool canBeSkipped) const;

    // At an edge of what can be seen of the screen.
    Engine::GameObject& OpenBanner(Adverts::Banner::AdPosition position, Adverts::Banner::AdSize size) const;

private:
    std::filesystem::path m_pictures;
};

} // namespace Phones
