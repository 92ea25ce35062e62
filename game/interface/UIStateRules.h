#pragma once

#include "engine/objects/BoundEvent.h"
#include "engine/objects/Component.h"
#include "engine/ui/canvas/RectTransform.h"

#include <span>

namespace Game
{

// Shows a part of a screen in one of several ways, each under its tag. What a rule does to an object's "SetActive" or
// an image's "SetSprite" is undone before the next ones apply; whatever else it does stays.
//
//     "m_ruleSets": [
//         {"Tag": "Playing", "Rules": [{"target": "#clock", "method": "SetActive", "bool": true}]},
//         {"Tag": "Results", "Rules": [{"target": "#badge", "method": "SetSprite", "object": "Resources/.../Trophy"}]}
//     ]
class UIStateRules : public Engine::Component
{
public:
    // Nothing when the tag is the current one already, unless it is forced.
    void ApplyRulesWithTag(std::string_view ruleTag, bool force = false);
    // All sets with one of the tags, in their own order. None of them is the current tag then.
    void ApplyRulesWithTags(std::span<const std::string_view> rulesTags);
    // As everything was before the first rule.
    void RestoreDefaults();

    void OnStart() override;
    static void Describe(Engine::TypeBuilder<UIStateRules>& type);

private:
    struct RuleSet
    {
        std::string m_tag;
        Engine::BoundEvent m_rules;

        void Visit(Engine::Archive& archive);
    };
    void CreateDefaultState();
    void Remember(const Engine::BoundEvent::Binding& rule);

    std::vector<RuleSet> m_ruleSets;
    Engine::BoundEvent m_defaultState; // A scene may name more that belongs to it.
    bool m_defaultStateSetup = false;
    std::string m_currentRule;
};

// Lets rules move an element of the interface.
class UIStateRulesNodeHelper : public Engine::Component
{
public:
    void SetPositionX(float position);
    void SetPositionY(float position);

    static void Describe(Engine::TypeBuilder<UIStateRulesNodeHelper>& type);

private:
    Engine::Ref<Engine::RectTransform> m_rectTransform;
};

} // namespace Game
