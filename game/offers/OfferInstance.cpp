#include "game/offers/OfferInstance.h"

#include "engine/objects/Values.h"
#include "game/utils/ServerTime.h"

namespace Game
{

bool OfferInstance::HasExpired() const
{
    return m_expiryTime <= Utils::GetServerTime();
}

bool OfferInstance::ShouldAutomaticallyShow() const
{
    return !m_shownInitial || (m_timeBetweenAutoShow != SHOWN_ONCE && m_nextTimeToShow <= Utils::GetServerTime());
}

void OfferInstance::OnAutomaticallyShown()
{
    m_shownInitial = true;
    m_nextTimeToShow = Utils::GetServerTime().AddTicks(m_timeBetweenAutoShow * Engine::DateTime::TicksPerSecond);
}

void OfferInstance::Visit(Engine::Archive& archive)
{
    archive.Field("ID", m_storeProductID);
    archive.Field("SI", m_shownInitial);
    archive.Field("AS", m_timeBetweenAutoShow);
    archive.Field("T", m_offerType);
    archive.Field("ET", m_expiryTime);
    archive.Field("ST", m_nextTimeToShow);
}

} // namespace Game
