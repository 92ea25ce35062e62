#include "game/screens/rewards/RewardUI.h"

#include "engine/animation/Ease.h"
#include "engine/async/FrameLoop.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"

namespace Game
{

using Engine::Vector2;
using Engine::Vector3;

namespace
{

const Engine::RegisteredType<RewardInformationComposite> s_composite;
const Engine::RegisteredType<RewardIndexComponent> s_index;
const Engine::RegisteredType<RewardFlight> s_flight;
const Engine::RegisteredType<RewardUI> s_rewards;
const Engine::RegisteredType<PrizeRows> s_rows;

// In the owner's own time.
Engine::Task<> Wait(const Engine::Component& /*owner*/, float seconds, const float& pace)
{
    for (float passed = 0; passed < seconds; passed += pace * Engine::Clock::Current().DeltaTime())
        co_await Engine::NextFrame();
}

} // namespace

// ---- One copy for each prize ---------------------------------------------------------------------------------------

void RewardUI::Initialise(int totalRewards)
{
    m_prizes.clear();
    for (int i = totalRewards - 1; i >= 0; --i)
    {
        const RewardIndexComponent& prize = Engine::Instantiate(*m_prefab, &GetTransform());
        prize.UpdateIndexInComponents(i);
        m_prizes.push_back(prize.GetComponent<RewardFlight>());
    }
}

Engine::Task<> RewardUI::Reveal()
{
    co_await Wait(*this, m_firstDelay, m_pace);
    for (RewardFlight* prize : m_prizes)
    {
        m_onPrize.Raise();
        const Engine::Task<> flight = prize->Fly({m_origin.Get(), m_spotlight.Get(), m_pace});
        if (m_spotlight && prize->IsGreat())
            co_await flight;
        co_await Wait(*this, m_delay, m_pace);
    }
    m_onRevealed.Raise();
}

void RewardIndexComponent::UpdateIndexInComponents(int newIndex) const
{
    for (IRewardPosition* view : GetGameObject().GetComponentsInChildren<IRewardPosition>(true))
        view->m_rewardIndex = newIndex;
}

// ---- How a prize appears -------------------------------------------------------------------------------------------

void RewardFlight::ShowPrize(const PrizeInstance& prize)
{
    const AVisualDefinition* item = HasCustomization(prize) ? GetDefinition(GetCustomization(prize)) : nullptr;
    const bool isItem = item && prize.m_type != PrizeType::SoftCurrency;
    m_rarity = isItem ? std::size_t(item->m_rarity) : 0;
    m_isGreat = isItem && (item->m_rarity >= CustomizationRarity::Legendary ||
                           CustomizationUtils::IsCustomizationUnlocked(GetCustomization(prize)));
}

Engine::Task<> RewardFlight::Fly(Route route)
{
    const auto placeOf = [this](const Engine::Transform& point)
    { return GetTransform().InverseTransformPoint(point.Position()); };
    const Pose home{{}, 1};
    Pose pose{route.m_from ? placeOf(*route.m_from) : Vector3(), 0};

    TakeGroundColour();
    m_content->GetTransform().SetLocalScale({});
    m_content->SetActive(true);
    if (!m_sounds.empty())
        m_sounds[std::min(m_rarity, m_sounds.size() - 1)].PlayOneShot();
    if (route.m_spotlight && m_isGreat)
    {
        const Pose light{placeOf(*route.m_spotlight), m_spotlightScale};
        m_halo->GetGameObject().SetActive(true);
        Engine::FadeTo(*m_halo, 1, m_flightTime);
        co_await Move(pose, light, m_flightTime, route.m_pace);
        co_await Wait(*this, m_spotlightTime, route.m_pace);
        Engine::FadeTo(*m_halo, 0, m_flightTime)
            .OnComplete([halo = &m_halo->GetGameObject()] { halo->SetActive(false); });
        pose = light;
    }
    co_await Move(pose, home, m_flightTime, route.m_pace);
}

Engine::Task<> RewardFlight::Move(Pose from, Pose to, float seconds, const float& pace) const
{
    Engine::Transform& content = m_content->GetTransform();
    for (float part = 0; part < 1;)
    {
        co_await Engine::NextFrame();
        part = std::min(part + pace * Engine::Clock::Current().DeltaTime() / seconds, 1.0F);
        const float way = Engine::Evaluate(Engine::Ease::OutBack, part);
        content.SetLocalPosition(Lerp(from.m_position, to.m_position, way));
        content.SetLocalScale(std::lerp(from.m_scale, to.m_scale, way) * Vector3::One);
    }
}

void RewardFlight::TakeGroundColour() const
{
    for (const Engine::Ref<Engine::Graphic>& graphic : m_tinted)
    {
        Engine::Colour colour = m_ground->GetColour();
        colour.a = graphic->GetColour().a;
        graphic->SetColour(colour);
    }
}

// ---- Their places --------------------------------------------------------------------------------------------------

void PrizeRows::Rearrange() const
{
    Engine::LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform());
}

void PrizeRows::SetLayoutVertical()
{
    const std::span<Engine::Transform* const> prizes = GetTransform().Children();
    const Vector2 room = GetRectTransform().Size();
    std::size_t columns = 1;
    float scale = 0;
    for (std::size_t rows = 1; rows <= prizes.size(); ++rows)
    {
        const std::size_t across = (prizes.size() + rows - 1) / rows;
        const float fitting =
            std::min({1.0F, room.x / (float(across) * m_cellSize.x), room.y / (float(rows) * m_cellSize.y)});
        if (fitting > scale)
        {
            scale = fitting;
            columns = across;
        }
    }
    const std::size_t rows = (prizes.size() + columns - 1) / columns;
    for (std::size_t i = 0; i < prizes.size(); ++i)
    {
        const std::size_t row = i / columns;
        const std::size_t across = std::min(columns, prizes.size() - row * columns);
        const Vector2 cell{float(i % columns) - float(across - 1) / 2, float(row) - float(rows - 1) / 2};
        auto& rect = static_cast<Engine::RectTransform&>(*prizes[i]);
        rect.SetAnchoredPosition({scale * cell.x * m_cellSize.x, scale * cell.y * m_cellSize.y});
        rect.SetLocalScale(scale * Vector3::One);
    }
}

void RewardFlight::Describe(Engine::TypeBuilder<RewardFlight>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &RewardFlight::m_content, &RewardFlight::m_halo, &RewardFlight::m_ground, &RewardFlight::m_tinted,
        &RewardFlight::m_sounds, &RewardFlight::m_flightTime, &RewardFlight::m_spotlightTime,
        &RewardFlight::m_spotlightScale>();
}

void RewardUI::Describe(Engine::TypeBuilder<RewardUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &RewardUI::m_prefab, &RewardUI::m_firstDelay, &RewardUI::m_delay, &RewardUI::m_origin, &RewardUI::m_spotlight,
        &RewardUI::m_onPrize, &RewardUI::m_onRevealed>();
}

void PrizeRows::Describe(Engine::TypeBuilder<PrizeRows>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<&PrizeRows::m_cellSize>();
}

} // namespace Game
