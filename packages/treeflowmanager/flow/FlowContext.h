#pragma once

#include "engine/objects/Object.h"
#include "packages/treeflowmanager/flow/UserData.h"

#include <typeinfo>

namespace Flow
{

class FlowManager;
class FlowState;

// Tells everybody on the way of a transition where it came from, how far it is and where it goes, and carries the one
// piece of data that a screen is opened with. The flow manager has one for its whole life; who needs these values for
// longer than a call takes a copy.
class FlowContext
{
public:
    explicit FlowContext(FlowManager& manager) : m_manager(&manager) {}

    FlowManager& Manager() const { return *m_manager; }
    FlowState* LastActiveState() const { return m_lastActiveState.Get(); }
    FlowState* CurrentTraversingState() const { return m_currentTraversingState.Get(); }
    FlowState* TargetActiveState() const { return m_targetActiveState.Get(); }

    // Data is there from its trigger to the end of that transition, but not in OnFlowComplete.
    bool HaveUserData() const { return bool(m_userData); }
    template<class T>
    bool UserDataCanCast() const
    {
        return m_userData.As<T>() != nullptr;
    }
    template<class T>
    const T* UserDataOrNull() const
    {
        return m_userData.As<T>();
    }
    // A std::bad_cast when there is nothing of the kind.
    template<class T>
    const T& GetUserData() const
    {
        if (const T* data = m_userData.As<T>())
            return *data;
        throw std::bad_cast();
    }
    const UserData& AnyUserData() const { return m_userData; }
    void SetUserData(UserData userData) { m_userData = std::move(userData); }
    void ClearUserData() { m_userData = {}; }

private:
    friend class FlowManager;

    FlowManager* m_manager;
    Engine::Ref<FlowState> m_lastActiveState;
    Engine::Ref<FlowState> m_currentTraversingState;
    Engine::Ref<FlowState> m_targetActiveState;
    UserData m_userData;
};

} // namespace Flow
