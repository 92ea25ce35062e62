#pragma once

#include "packages/tutorial/data/TutorialData.h"

namespace Tutorial
{

// A note among the conditions, which is always met.
class CommentCondition : public ATutorialCondition
{
public:
    std::string m_comment;

    bool IsConditionMet(const TutorialManager&) const override { return true; }
    static void Describe(Engine::TypeBuilder<CommentCondition>& type);
};

class InvertCondition : public ATutorialCondition
{
public:
    Engine::Ref<ATutorialCondition> m_condition;

    bool IsConditionMet(const TutorialManager& manager) const override { return !m_condition->IsConditionMet(manager); }
    static void Describe(Engine::TypeBuilder<InvertCondition>& type);
};

class OrCondition : public ATutorialCondition
{
public:
    Engine::Ref<ATutorialCondition> m_condition1;
    Engine::Ref<ATutorialCondition> m_condition2;

    bool IsConditionMet(const TutorialManager& manager) const override
    {
        return m_condition1->IsConditionMet(manager) || m_condition2->IsConditionMet(manager);
    }
    static void Describe(Engine::TypeBuilder<OrCondition>& type);
};

class TutorialCompletedCondition : public ATutorialCondition
{
public:
    std::string m_tutorialId;

    bool IsConditionMet(const TutorialManager& manager) const override;
    static void Describe(Engine::TypeBuilder<TutorialCompletedCondition>& type);
};

} // namespace Tutorial
