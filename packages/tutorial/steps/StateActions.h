#pragma once

#include "packages/tutorial/steps/TutorialActions.h"

namespace Tutorial
{

// A note among the steps.
class CommentAction : public AInstantAction
{
public:
    std::string m_comment;

    static void Describe(Engine::TypeBuilder<CommentAction>& type);

protected:
    void PerformInstant(TutorialManager&) override {}
};

class DebugLogAction : public AInstantAction
{
public:
    std::string m_messageToLog;

    static void Describe(Engine::TypeBuilder<DebugLogAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

// Saves that a tutorial is complete, perhaps its own, before its last steps.
class CompleteTutorialAction : public AInstantAction
{
public:
    std::string m_tutorialId;

    static void Describe(Engine::TypeBuilder<CompleteTutorialAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

class ResetTutorialAction : public AInstantAction
{
public:
    std::string m_tutorialId;

    static void Describe(Engine::TypeBuilder<ResetTutorialAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

// What the steps between two of these save reaches the disk together.
class TutorialBulkSaveAction : public AInstantAction
{
public:
    bool m_isBegin = true;

    static void Describe(Engine::TypeBuilder<TutorialBulkSaveAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

} // namespace Tutorial
