#pragma once

#include "engine/maths/Vector.h"
#include "engine/text/EnumNames.h"

#include <functional>
#include <memory>
#include <string>

namespace Adverts
{

enum class AdUnit
{
    Interstitial = 1,
    RewardedVideo = 2,
    OfferWall = 4,
    Banner = 8
};
constexpr auto EnumNames(AdUnit)
{
    return Engine::NamesOf<AdUnit::Interstitial, AdUnit::RewardedVideo, AdUnit::OfferWall, AdUnit::Banner>();
}

// An advert that fills the screen. Its provider makes it when one is ready; whoever asked for it shows it and watches
// its state.
class Interstitial
{
public:
    enum class AdState
    {
        Invalid, // It can't be shown, or showing it has failed.
        Ready,
        Showing,
        Shown // To its end, or until somebody closed it.
    };
    friend constexpr auto EnumNames(AdState) { return Engine::NamesBetween<AdState::Invalid, AdState::Shown>(); }

    Interstitial(std::string placementId, std::function<void(const std::string& placementId)> show)
        : m_placementId(std::move(placementId)),
          m_show(std::move(show))
    {
    }

    // Whether it has begun: only a ready one does.
    bool Show();
    bool HasEnded() const { return m_state == AdState::Shown || m_state == AdState::Invalid; }

    const std::string& PlacementId() const { return m_placementId; }
    AdState State() const { return m_state; }

    // The provider's own.
    void SetState(AdState state) { m_state = state; }
    bool m_hasOpened = false;

private:
    std::string m_placementId;
    std::function<void(const std::string&)> m_show;
    AdState m_state = AdState::Ready;
};

// One that pays for being watched. Whether it does may be known before it has ended, or a moment later.
class Video : public Interstitial
{
public:
    enum class RewardState
    {
        Undetermined,
        Skipped,
        Reward
    };
    friend constexpr auto EnumNames(RewardState)
    {
        return Engine::NamesBetween<RewardState::Undetermined, RewardState::Reward>();
    }

    using Interstitial::Interstitial;

    RewardState m_rewardUserState = RewardState::Undetermined;
};

// A strip at an edge of the screen, which stays until it is destroyed.
class Banner
{
public:
    enum class AdSize
    {
        Size_320x50,
        Size_300x250,
        Size_320x90
    };
    enum class AdPosition
    {
        Top,
        Bottom
    };
    enum class AdState
    {
        Invalid,
        Loading,
        Showing,
        Hidden
    };
    friend constexpr auto EnumNames(AdState) { return Engine::NamesBetween<AdState::Invalid, AdState::Hidden>(); }

    // Of which 160 are an inch.
    static Engine::Vector2 SizeInPoints(AdSize size);

    Banner(AdPosition position, AdSize size) : m_position(position), m_size(size) {}
    Banner(const Banner&) = delete;
    Banner& operator=(const Banner&) = delete;
    virtual ~Banner() = default;

    virtual void Show() = 0;
    virtual void Hide() = 0;

    AdPosition Position() const { return m_position; }
    AdSize Size() const { return m_size; }
    AdState State() const { return m_state; }

protected:
    AdState m_state = AdState::Invalid;

private:
    AdPosition m_position;
    AdSize m_size;
};

// Offers that pay with credits, of which a network keeps the account.
class Offerwall
{
public:
    virtual ~Offerwall() = default;
    virtual int Credits() const = 0;
    // Asks for the account anew.
    virtual void LoadCredits() = 0;
    virtual void SpendCredits(int amount) = 0;
    virtual void Show() = 0;
};

} // namespace Adverts
