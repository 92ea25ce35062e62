#pragma once

#include "engine/animation/Tween.h"
#include "engine/text/EnumNames.h"
#include "engine/text/Format.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/interface/widgets/LevelUI.h"
#include "game/screens/match/standings/Standings.h"
#include "packages/ui/composites/AInformationComposite.h"
#include "packages/ui/text/LocaliseText.h"

// What the rows of boards are made of. Each component shows one thing about the player at its row's place.
namespace Game
{

class LeaderboardEntryComponent : public Engine::Component, public UI::IInformationView<Standings>
{
public:
    int m_leaderboardIndex = 0; // The row's own.

    void Show(const Standings& standings) override;

protected:
    // Only for a place that is taken.
    virtual void ShowEntry(const Standing& entry, const Standings& standings) = 0;
};

// Follows an animation of its board, from 0 to 1.
class ILeaderboardProgress
{
public:
    virtual ~ILeaderboardProgress() = default;
    virtual void SetProgress(float progress) = 0;
};

class LeaderboardNameComponent : public LeaderboardEntryComponent
{
public:
    static void Describe(Engine::TypeBuilder<LeaderboardNameComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    Engine::Ref<UI::SmartText> m_text;
};

// The place in which the player came into the goal.
class LeaderboardPlacingComponent : public LeaderboardEntryComponent
{
public:
    // From 0; -1 for none.
    void UpdateUI(int placement, bool hasMedal = true);
    static void Describe(Engine::TypeBuilder<LeaderboardPlacingComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    Engine::Ref<UI::SmartText> m_text;
    std::vector<Engine::Ref<Engine::GameObject>> m_medals; // For the first places.
};

// The place on the board, and after it has been sorted anew, the one that the points lead to. Medals are for those who
// have got into a goal.
class LeaderboardTallyPlacingComponent : public LeaderboardPlacingComponent
{
public:
    void SetSorted(bool isSorted);
    static void Describe(Engine::TypeBuilder<LeaderboardTallyPlacingComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    void ShowPlace();

    bool m_isSorted = false; // By points.
    int m_placeByPoints = 0;
    bool m_hasPoints = false;
    bool m_isInGoal = false;
};

// A number of points that changes along the way.
class LeaderboardScoreComponent : public LeaderboardEntryComponent, public ILeaderboardProgress
{
public:
    void SetProgress(float progress) override;
    static void Describe(Engine::TypeBuilder<LeaderboardScoreComponent>& type);

protected:
    void Count(int start, int end, bool isVisible);
    virtual std::string ToText(int points) const { return std::to_string(points); }

private:
    void ShowScore();

    Engine::Ref<UI::SmartText> m_text;
    int m_start = 0;
    int m_end = 0;
    bool m_isVisible = false;
    float m_progress = 0;
};

// The points of this level, which fly away to the others.
class LeaderboardScoreGainedComponent : public LeaderboardScoreComponent
{
public:
    void SetProgress(float progress) override;
    static void Describe(Engine::TypeBuilder<LeaderboardScoreGainedComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;
    std::string ToText(int points) const override { return points > 0 ? Engine::Format("+{0}", points) : ""; }

private:
    Engine::Vector2 m_flight; // How far.
    Engine::Vector2 m_flown;
};

class LeaderboardScoreTotalComponent : public LeaderboardScoreComponent
{
public:
    static void Describe(Engine::TypeBuilder<LeaderboardScoreTotalComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;
};

// A picture, or something else until it is there.
class LeaderboardIconComponent : public LeaderboardEntryComponent
{
public:
    static void Describe(Engine::TypeBuilder<LeaderboardIconComponent>& type);

protected:
    void ShowIcon(Engine::Sprite* icon, const Engine::Colour& colour);

private:
    Engine::Ref<Engine::UIImage> m_frontImage;
    Engine::Ref<Engine::Graphic> m_frontFallbackObject;
};

class LeaderboardPlayerColourComponent : public LeaderboardIconComponent
{
public:
    static void Describe(Engine::TypeBuilder<LeaderboardPlayerColourComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    Engine::Ref<Engine::GameObject> m_plainStripes; // Stay white, whatever the player's colour.
};

class LeaderboardPlayerFlagComponent : public LeaderboardIconComponent
{
public:
    static void Describe(Engine::TypeBuilder<LeaderboardPlayerFlagComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;
};

class LeaderboardLevelComponent : public LeaderboardEntryComponent
{
public:
    static void Describe(Engine::TypeBuilder<LeaderboardLevelComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    Engine::Ref<LevelShieldUI> m_levelShield;
};

// How long the player took to the goal, or how much longer than somebody who was there before.
class LeaderboardGoalTimeComponent : public LeaderboardEntryComponent
{
public:
    enum class DisplayStyle
    {
        RawTime = 0,
        DeltaToNext = 1, // The one who came just before.
        DeltaToLeader = 2
    };
    friend constexpr auto EnumNames(DisplayStyle)
    {
        return Engine::NamesBetween<DisplayStyle::RawTime, DisplayStyle::DeltaToLeader>();
    }

    static void Describe(Engine::TypeBuilder<LeaderboardGoalTimeComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    DisplayStyle m_style = DisplayStyle::RawTime; // The first one has the time in any.
    Engine::Ref<UI::LocaliseSmartText> m_text;
};

// The crown grows on a new leader and shrinks on the old one.
class LeaderboardCrownComponent : public LeaderboardEntryComponent
{
public:
    void OnDestroy() override { m_tween.Kill(); }
    static void Describe(Engine::TypeBuilder<LeaderboardCrownComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    Engine::Ref<Engine::GameObject> m_crownObject;
    float m_tweenTime = 2;

    PlayerId m_player;
    bool m_isShown = false;
    Engine::Tween m_tween;
};

// Lets the rows grow one after the other, while the progress goes from -1 to 1.
class LeaderboardZoomInComponent : public LeaderboardEntryComponent, public ILeaderboardProgress
{
public:
    void SetProgress(float progress) override;
    static void Describe(Engine::TypeBuilder<LeaderboardZoomInComponent>& type);

protected:
    void ShowEntry(const Standing& entry, const Standings& standings) override;

private:
    Engine::Ref<Engine::Transform> m_target;
    bool m_firstToLast = true;
    float m_overlapTime = 0.1F; // Of the whole, before and after each row's part.
    float m_startTime = 0;
    float m_endTime = 1;
};

} // namespace Game
