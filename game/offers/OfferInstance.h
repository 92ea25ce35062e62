#pragma once

#include "engine/text/EnumNames.h"
#include "engine/time/DateTime.h"

#include <string>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

// A product of the store that is offered for a while. Its times are those of the back-end's clock.
class OfferInstance
{
public:
    enum class OfferType : int
    {
        None = -1,
        FirstTimeOffer = 1,
        Seasonal = 2
    };
    friend constexpr auto EnumNames(OfferType) { return Engine::NamesBetween<OfferType::None, OfferType::Seasonal>(); }

    static constexpr std::int32_t SHOWN_ONCE = -1;

    OfferInstance() = default;
    // Seconds pass between the times when it opens by itself; or it does so once.
    OfferInstance(
        OfferType offerType, std::string productID, Engine::DateTime expiryTime, std::int32_t timeBetweenAutoShow)
        : m_offerType(offerType),
          m_storeProductID(std::move(productID)),
          m_timeBetweenAutoShow(timeBetweenAutoShow),
          m_expiryTime(expiryTime)
    {
    }

    OfferType Type() const { return m_offerType; }
    const std::string& StoreProductID() const { return m_storeProductID; }
    Engine::DateTime ExpiryTime() const { return m_expiryTime; }
    bool HasExpired() const;
    void SetExpiryTime(Engine::DateTime time) { m_expiryTime = time; }

    bool ShouldAutomaticallyShow() const;
    void OnAutomaticallyShown();

    void Visit(Engine::Archive& archive);

private:
    OfferType m_offerType = OfferType::None;
    std::string m_storeProductID;
    std::int32_t m_timeBetweenAutoShow = 0;
    bool m_shownInitial = false;
    Engine::DateTime m_nextTimeToShow;
    Engine::DateTime m_expiryTime;
};

} // namespace Game
