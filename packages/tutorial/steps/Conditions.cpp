#include "packages/tutorial/steps/Conditions.h"

#include "engine/objects/Values.h"
#include "packages/tutorial/manager/TutorialManager.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<CommentCondition> s_comment;
const Engine::RegisteredType<InvertCondition> s_invert;
const Engine::RegisteredType<OrCondition> s_or;
const Engine::RegisteredType<TutorialCompletedCondition> s_completed;
} // namespace

bool TutorialCompletedCondition::IsConditionMet(const TutorialManager& manager) const
{
    return manager.IsTutorialFinished(m_tutorialId);
}

void CommentCondition::Describe(Engine::TypeBuilder<CommentCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Field<&CommentCondition::m_comment>("m_comment");
}

void InvertCondition::Describe(Engine::TypeBuilder<InvertCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Field<&InvertCondition::m_condition>("m_condition");
}

void OrCondition::Describe(Engine::TypeBuilder<OrCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Field<&OrCondition::m_condition1>("m_condition1");
    type.Field<&OrCondition::m_condition2>("m_condition2");
}

void TutorialCompletedCondition::Describe(Engine::TypeBuilder<TutorialCompletedCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Field<&TutorialCompletedCondition::m_tutorialId>("m_tutorialId");
}

} // namespace Tutorial
