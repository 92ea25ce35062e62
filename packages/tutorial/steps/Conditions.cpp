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
    type.Fields<&CommentCondition::m_comment>();
}

void InvertCondition::Describe(Engine::TypeBuilder<InvertCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Fields<&InvertCondition::m_condition>();
}

void OrCondition::Describe(Engine::TypeBuilder<OrCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Fields<&OrCondition::m_condition1, &OrCondition::m_condition2>();
}

void TutorialCompletedCondition::Describe(Engine::TypeBuilder<TutorialCompletedCondition>& type)
{
    type.Base<ATutorialCondition>();
    type.Fields<&TutorialCompletedCondition::m_tutorialId>();
}

} // namespace Tutorial
