/*
 * Switches objects between tagged sets of bindings by going back to a remembered default state
 * before each switch. The first restore, whether it comes from OnStart or from a rule applied
 * earlier, reads the present state of what the rules touch into m_defaultState; later ones only
 * replay it. UIStateRulesNodeHelper offers bindings a way to set one coordinate alone.
 */
#include "game/interface/UIStateRules.h"

#include "engine/objects/Values.h"
#include "engine/ui/graphics/SpriteGraphic.h"

namespace Game
{

using Binding = Engine::BoundEvent::Binding;

namespace
{
const Engine::RegisteredType<UIStateRules> s_rules;
const Engine::RegisteredType<UIStateRulesNodeHelper> s_helper;
} // namespace

void UIStateRules::OnStart()
{
    // Rules may have been applied before the start, and restoring now would undo them.
    if (!m_defaultStateSetup)
        RestoreDefaults();
}

void UIStateRules::ApplyRulesWithTag(std::string_view ruleTag, bool force)
{
    if (ruleTag.empty() || (ruleTag == m_currentRule && !force))
        return;
    ApplyRulesWithTags({&ruleTag, 1});
    // Set last, because ApplyRulesWithTags clears it.
    m_currentRule = ruleTag;
}

void UIStateRules::ApplyRulesWithTags(std::span<const std::string_view> rulesTags)
{
    RestoreDefaults();
    for (const RuleSet& rules : m_ruleSets)
        if (std::ranges::count(rulesTags, rules.m_tag) > 0)
            rules.m_rules.Invoke();
    m_currentRule.clear();
}

void UIStateRules::RestoreDefaults()
{
    CreateDefaultState();
    m_defaultState.Invoke();
}

void UIStateRules::CreateDefaultState()
{
    // Reads the state once, before the first rule is invoked. Any later, a rule's effect would be
    // taken for the default.
    if (std::exchange(m_defaultStateSetup, true))
        return;
    for (const RuleSet& rules : m_ruleSets)
        for (const Binding& rule : rules.m_rules.m_bindings)
            Remember(rule);
}

void UIStateRules::Remember(const Binding& rule)
{
    // One default for each target and method, however many sets use the pair. What the scene
    // itself put into m_defaultState counts as known, so it wins over the state found now.
    const auto isSame = [&](const Binding& known)
    { return known.m_target == rule.m_target && known.m_method == rule.m_method; };
    if (std::ranges::any_of(m_defaultState.m_bindings, isSame))
        return;
    // Only SetActive and SetSprite have a value that is read back here; a rule with another method
    // gets no default.
    if (const auto* object = dynamic_cast<Engine::GameObject*>(rule.m_target.Get());
        object && rule.m_method == "SetActive")
        m_defaultState.m_bindings.push_back({rule.m_target, rule.m_method, object->ActiveSelf()});
    if (const auto* image = dynamic_cast<Engine::SpriteGraphic*>(rule.m_target.Get());
        image && rule.m_method == "SetSprite")
        m_defaultState.m_bindings.push_back(
            {rule.m_target, rule.m_method, Engine::Ref<Engine::Object>(image->ActiveSprite())});
}

void UIStateRules::RuleSet::Visit(Engine::Archive& archive)
{
    archive.Require("Tag", m_tag);
    archive.Require("Rules", m_rules);
}

void UIStateRules::Describe(Engine::TypeBuilder<UIStateRules>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&UIStateRules::m_ruleSets, &UIStateRules::m_defaultState>();
    type.Method<&UIStateRules::RestoreDefaults>("RestoreDefaults");
}

void UIStateRulesNodeHelper::SetPositionX(float position)
{
    // The position is set as a whole, so y is read back to keep it.
    m_rectTransform->SetAnchoredPosition({position, m_rectTransform->AnchoredPosition().y});
}

void UIStateRulesNodeHelper::SetPositionY(float position)
{
    m_rectTransform->SetAnchoredPosition({m_rectTransform->AnchoredPosition().x, position});
}

void UIStateRulesNodeHelper::Describe(Engine::TypeBuilder<UIStateRulesNodeHelper>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&UIStateRulesNodeHelper::m_rectTransform>();
    type.Method<&UIStateRulesNodeHelper::SetPositionX>("SetPositionX");
    type.Method<&UIStateRulesNodeHelper::SetPositionY>("SetPositionY");
}

} // namespace Game
