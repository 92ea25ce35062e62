#include "packages/tutorial/steps/StateActions.h"

#include "engine/objects/Values.h"
#include "packages/core/logging/Log.h"
#include "packages/tutorial/LogID.h"
#include "packages/tutorial/manager/TutorialManager.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<CommentAction> s_comment;
const Engine::RegisteredType<DebugLogAction> s_log;
const Engine::RegisteredType<CompleteTutorialAction> s_complete;
const Engine::RegisteredType<ResetTutorialAction> s_reset;
const Engine::RegisteredType<TutorialBulkSaveAction> s_bulkSave;
} // namespace

void DebugLogAction::PerformInstant(TutorialManager& /*manager*/)
{
    Core::Log::Info(LogID::TUTORIAL, m_messageToLog);
}

void CompleteTutorialAction::PerformInstant(TutorialManager& manager)
{
    manager.MarkAndSaveCompleted(m_tutorialId);
}

void ResetTutorialAction::PerformInstant(TutorialManager& manager)
{
    manager.ResetTutorial(m_tutorialId);
}

void TutorialBulkSaveAction::PerformInstant(TutorialManager& manager)
{
    if (m_isBegin)
        manager.StartBulkSave();
    else
        manager.EndBulkSave();
}

void CommentAction::Describe(Engine::TypeBuilder<CommentAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&CommentAction::m_comment>();
}

void DebugLogAction::Describe(Engine::TypeBuilder<DebugLogAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&DebugLogAction::m_messageToLog>();
}

void CompleteTutorialAction::Describe(Engine::TypeBuilder<CompleteTutorialAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&CompleteTutorialAction::m_tutorialId>();
}

void ResetTutorialAction::Describe(Engine::TypeBuilder<ResetTutorialAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&ResetTutorialAction::m_tutorialId>();
}

void TutorialBulkSaveAction::Describe(Engine::TypeBuilder<TutorialBulkSaveAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&TutorialBulkSaveAction::m_isBegin>();
}

} // namespace Tutorial
