#include "packages/advertising/Adverts.h"

namespace Adverts
{

bool Interstitial::Show()
{
    if (m_state != AdState::Ready)
        return false;
    m_state = AdState::Showing;
    m_show(m_placementId);
    return true;
}

Engine::Vector2 Banner::SizeInPoints(AdSize size)
{
    constexpr auto Sizes = std::to_array<Engine::Vector2>({{320, 50}, {300, 250}, {320, 90}});
    return Sizes.at(std::size_t(size));
}

} // namespace Adverts
