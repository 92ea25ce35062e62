#pragma once

#include "engine/events/Event.h"
#include "engine/ui/canvas/Canvas.h"

#include <string>
#include <string_view>

namespace Tutorial
{

// What the views of a tutorial can point at.
class ITarget
{
public:
    virtual ~ITarget() = default;

    virtual bool IsActive() const = 0;
    virtual const std::string& TargetTag() const = 0;
    // Its place among the elements that share its tag; -1 for any other target. The registry sets it.
    virtual int TargetIndex() const = 0;
    virtual void SetTargetIndex(int index) = 0;
    virtual bool IsArrayElement() const = 0;
    // Takes the tag over from whoever has it.
    virtual bool OverwriteExisting() const = 0;
    // These may be none.
    virtual const Engine::RectTransform* Transform() const = 0;
    virtual const Engine::Canvas* RootCanvas() const = 0;
};

// All targets that are on screen, by their tags.
class TutorialTargets
{
public:
    TutorialTargets() = delete;

    // A tag that another one has, and keeps, is a std::invalid_argument.
    static void RegisterTarget(ITarget& target);
    static void UnregisterTarget(ITarget& target);

    // An index below 0 means the one target of that tag, others an element. None when there is none, which is an error
    // in the log unless that is fine.
    static ITarget* GetTarget(std::string_view targetId, int targetIndex, bool isNullOk);

    static Engine::Event<ITarget&>& TargetRemovedEvent();
};

// Makes the element on its object a target while it is on.
class TutorialTarget : public Engine::UIBehaviour, public ITarget
{
public:
    std::string m_targetTag; // Best the screen and the element: "Store.Coins".
    bool m_isArrayElement = false;
    bool m_overwriteExisting = false;

    bool IsActive() const override { return IsActiveAndEnabled(); }
    const std::string& TargetTag() const override { return m_targetTag; }
    int TargetIndex() const override { return m_targetIndex; }
    void SetTargetIndex(int index) override { m_targetIndex = index; }
    bool IsArrayElement() const override { return m_isArrayElement; }
    bool OverwriteExisting() const override { return m_overwriteExisting; }
    const Engine::RectTransform* Transform() const override { return Engine::RectTransform::Of(&GetTransform()); }
    const Engine::Canvas* RootCanvas() const override;

    void OnEnable() override { TutorialTargets::RegisterTarget(*this); }
    void OnDisable() override { TutorialTargets::UnregisterTarget(*this); }
    static void Describe(Engine::TypeBuilder<TutorialTarget>& type);

private:
    int m_targetIndex = -1;
};

} // namespace Tutorial
