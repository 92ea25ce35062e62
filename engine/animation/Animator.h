#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/text/EnumNames.h"

namespace Engine
{

// States with a clip each, and the ways from one to another. It begins in the first.
class AnimatorController : public Asset
{
public:
    enum class Mode
    {
        If, // A truth or trigger that is set.
        IfNot,
        Greater,
        Less,
        Equals,
        NotEqual
    };
    struct Condition
    {
        std::string m_parameter;
        Mode m_mode = Mode::If;
        float m_value = 0;

        void Visit(Archive& archive);
    };
    // Taken when all conditions hold, and the clip has come to the exit time, in its lengths, if there is one.
    struct Transition
    {
        std::string m_to;
        std::vector<Condition> m_conditions;
        float m_exitTime = 0;

        void Visit(Archive& archive);
    };
    struct State
    {
        std::string m_name;
        Ref<AnimationClip> m_clip;
        float m_speed = 1;
        std::vector<Transition> m_transitions;

        void Visit(Archive& archive);
    };

    std::vector<State> m_states;
    std::vector<Transition> m_fromAnyState;
    // Parameters that a transition uses up.
    std::vector<std::string> m_triggers;

    static void Describe(TypeBuilder<AnimatorController>& type);
};
constexpr auto EnumNames(AnimatorController::Mode)
{
    return NamesBetween<AnimatorController::Mode::If, AnimatorController::Mode::NotEqual>();
}

// Runs a controller's states on its object. Parameters come into being when they are set; before that they are 0.
class Animator : public Component
{
public:
    static constexpr int ExecutionOrder = -20000;

    float m_speed = 1;

    void SetTrigger(std::string_view name) { SetFloat(name, 1); }
    void SetBool(std::string_view name, bool value) { SetFloat(name, value ? 1.0F : 0.0F); }
    void SetInteger(std::string_view name, int value) { SetFloat(name, float(value)); }
    void SetFloat(std::string_view name, float value);
    float GetFloat(std::string_view name) const;

    // Empty before the first frame.
    std::string_view CurrentState() const { return m_state ? std::string_view(m_state->m_name) : std::string_view(); }
    // How much of the state's clip has played; more than 1 while it loops or waits at its end.
    float CurrentStateNormalisedTime() const { return m_player.NormalisedTime(); }

    void OnEnable() override;
    void OnLateUpdate() override;
    static void Describe(TypeBuilder<Animator>& type);

private:
    void Enter(std::string_view state);
    bool TakeTransition(const std::vector<AnimatorController::Transition>& transitions);
    bool Holds(const AnimatorController::Condition& condition) const;

    Ref<AnimatorController> m_controller;
    std::vector<std::pair<std::string, float>> m_parameters;
    const AnimatorController::State* m_state = nullptr; // The controller's.
    ClipPlayer m_player;
};

} // namespace Engine
