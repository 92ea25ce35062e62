#pragma once

#include "engine/ui/controls/Button.h"
#include "packages/ui/button/SuperButtonVisual.h"

namespace UI
{

// The types that every game has. Others may follow, up to 31.
namespace SuperButtonType
{

inline constexpr int Default = 0;
inline constexpr int CTA = 1; // Calls for action.
inline constexpr int CTS = 2; // For the store.
inline constexpr int Loading = 3;
inline constexpr int Social = 4;
inline constexpr int Subscription = 5;

} // namespace SuperButtonType

// A button that is told what it is and what it says, and finds its look by itself:
//
//     button.SetButtonType(SuperButtonType::CTA);
//     button.SetContent(SuperButtonText("Play"));
//
// Its config lists all visuals that there are; those for its type and contents are below the button. Changes show with
// the frame's late update.
class SuperButton : public Engine::Button
{
public:
    Engine::Ref<SuperButtonConfig> m_config;

    // In place of the last content of the same type.
    template<std::derived_from<ISuperButtonContent> T>
    void SetContent(T content)
    {
        SetContent(std::shared_ptr<ISuperButtonContent>(std::make_shared<T>(std::move(content))));
    }
    template<std::derived_from<ISuperButtonContent> T>
    void UnsetContent()
    {
        m_refreshVisual |= m_contents.Remove(typeid(T));
    }
    void ClearContent() { m_refreshVisual |= m_contents.Clear(); }

    int ButtonType() const { return m_type; }
    void SetButtonType(int type);

    // Without waiting for the late update.
    void ForceVisualUpdate();
    // After a change of the config.
    void RefreshVisuals();

    void OnEnable() override;
    void OnLateUpdate() override { ForceVisualUpdate(); }
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<SuperButton>& type);

protected:
    void DoStateTransition(SelectionState state, bool instant) override;
    // What its visuals know besides.
    virtual int AdditionalState() const { return 0; }

private:
    // A template of the config, and its copy here if it is shown.
    struct Visual
    {
        Engine::Ref<SuperButtonVisual> m_template;
        Engine::Ref<SuperButtonVisual> m_instance;
    };

    void SetContent(std::shared_ptr<ISuperButtonContent> content);
    SuperButtonVisual* TakeInstance(SuperButtonVisual& original);
    void ApplyContents();
    template<class F>
    void ForEachVisual(F&& call);

    SuperButtonContents m_contents;
    int m_type = SuperButtonType::Default;

    std::vector<Visual> m_visuals;
    std::vector<Visual> m_lastVisuals; // Reused in every refresh.
    bool m_isFirstFrame = true;
    bool m_refreshVisual = false;
    bool m_applyContents = false;
    int m_selectionState = SuperButtonVisualHandler::Normal;
    int m_shownState = 0; // As the visuals have heard last; 0 for not yet.
};

} // namespace UI
